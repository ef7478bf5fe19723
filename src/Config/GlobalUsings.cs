global using System.Numerics;
global using Toybox.Engine;
