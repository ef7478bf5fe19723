global using System.Numerics;
global using Toybox.Engine;
global using Toybox.Config;
global using Toybox.Battle;
global using Toybox.UiKit;
// The names that lines such as "let price = 60 * id" define in the sources of tables, with their parameters and formulas.
global using Names = System.Collections.Immutable.ImmutableDictionary<string, (string[] Parameters, Toybox.Content.Formula Formula)>;
