namespace Toybox.Content;

/// <summary>
/// The tables as the program carries them. Their sources are converted once in a process, for all its games and servers;
/// whoever has time before the first game may ask for any text ahead, on a thread of its own.
/// </summary>
public static class GameTables
{
    private static readonly Lazy<IReadOnlyDictionary<string, string>> Texts = new(() =>
    {
        var sources = new TableSources();
        return TableDef.All.ToDictionary(table => table.Key, table => sources.Json(table.Key));
    });

    /// <summary>A table as JSON. A server reads them all with <c>TableSet.Load(GameTables.Text)</c>.</summary>
    public static string Text(string key) => Texts.Value[key];

    /// <summary>Lets a game find every table by its key.</summary>
    public static void AddTo(AssetCatalog catalog)
    {
        foreach (var table in TableDef.All) catalog.AddText(table.Key, () => Text(table.Key));
    }
}
