namespace Toybox.Config;

/// <summary>The rows of all tables, in the order of their texts. A game has one in its context; a server is given one.</summary>
public sealed class TableSet
{
    private readonly Dictionary<Type, object> lists = [];

    public static TableSet Current => GameContext.Current.Get<TableSet>();

    /// <summary>Loads all tables at once from texts that are already available.</summary>
    public static TableSet Load(Func<string, string> textOf)
    {
        var set = new TableSet();
        foreach (var table in TableDef.All) table.Read(set, textOf(table.Key));
        return set;
    }

    /// <summary>The table with rows of this class.</summary>
    public List<T> Rows<T>() =>
        Find<T>() ?? throw new InvalidOperationException($"The table with rows of {typeof(T).Name} has not been loaded.");

    public List<T>? Find<T>() => lists.TryGetValue(typeof(T), out var list) ? (List<T>)list : null;

    public bool Has(TableDef table) => lists.ContainsKey(table.Row);

    public void Store<T>(List<T> rows) => lists[typeof(T)] = rows;
}
