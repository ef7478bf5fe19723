namespace Toybox.Content;

/// <summary>
/// The game's tables as JSON. They are converted from the embedded sources when the first one is requested, once per process for all games and
/// servers in it. To save time later, any text can be requested in advance on another thread.
/// </summary>
public static class GameTables
{
    private static readonly Lazy<IReadOnlyDictionary<string, string>> Texts = new(() =>
    {
        var sources = new TableSources();
        return TableDef.All.ToDictionary(table => table.Key, table => sources.Json(table.Key));
    });

    /// <summary>
    /// A text that is the same in all games with the same tables. It is a hash of the sources, because calculated numbers can differ in their
    /// last digits between computers.
    /// </summary>
    public static string Version() => new TableSources().Version();

    /// <summary>A table as JSON. A server reads them all with <c>TableSet.Load(GameTables.Text)</c>.</summary>
    public static string Text(string key) => Texts.Value[key];

    /// <summary>Lets a game find every table by its key.</summary>
    public static void AddTo(AssetCatalog catalog)
    {
        foreach (var table in TableDef.All) catalog.AddText(table.Key, () => Text(table.Key));
    }
}
