using System.Collections.Concurrent;

namespace Toybox.Config;

// Reads cells that hold several numbers.
public sealed partial class CfgMgr
{
    private readonly ConcurrentDictionary<string, double[][]> cells = [];

    /// <summary>The numbers of a cell such as 1:10|2:30. They are cached, because hero stats need the same cells again and again.</summary>
    internal double[][] CellNumbers(string cell) =>
        cells.TryGetValue(cell, out var numbers) ? numbers : cells[cell] = UsefulStuff.toCfgDoubleArray(cell);

    /// <summary>The numbers of a global parameter such as 10|20|30.</summary>
    public int[] Numbers(E_GLOBALPAR row) => GlobalParCfg.ToIntArr(globalParCfg[(int)row].parameter, '|');
}
