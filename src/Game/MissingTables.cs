using Toybox.Config;
using Toybox.Content;

namespace Toybox.Game;

/// <summary>Plain rows in place of the tables that nobody has written yet. Goes when all are there.</summary>
internal static class MissingTables
{
    public static TableSet Server()
    {
        var set = TableSet.Load(GameTables.Text);
        Fill(set);
        return set;
    }

    public static void Fill(TableSet set)
    {
        foreach (var table in TableDef.All)
        {
            if (Find(set, table.Row) is System.Collections.ICollection { Count: 0 }) ((dynamic)set).Store((dynamic)Find(MissingRows.All, table.Row)!);
        }
    }

    private static object? Find(TableSet set, Type row) => typeof(TableSet).GetMethod(nameof(TableSet.Find))!.MakeGenericMethod(row).Invoke(set, null);
}
