global using System.Numerics;
global using Toybox.Engine;
global using Toybox.Config;
