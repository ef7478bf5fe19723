global using Toybox.Engine;
global using Toybox.Config;
