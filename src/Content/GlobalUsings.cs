global using System.Numerics;
global using Toybox.Engine;
global using Toybox.Config;
global using Toybox.Battle;
global using Toybox.UiKit;
global using Names = System.Collections.Immutable.ImmutableDictionary<string, (string[] Parameters, Toybox.Content.Formula Formula)>;
