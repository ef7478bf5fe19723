global using System.Diagnostics.CodeAnalysis;
global using System.Numerics;
global using Toybox.Engine;
global using Toybox.Config;
global using Toybox.Battle;
