/*
 * Loads the game's tables in a headless host from JSON texts held in memory, then checks what
 * JsonManager and CfgMgr offer. Game registers a text for the tables, host.Wait runs
 * JsonManager.initJsonInfos to its end or to its exception, and only then are results read. The
 * static members are read after host.Enter or inside host.Run, so that they belong to the test's
 * own host.
 */
namespace Toybox.Config.Tests;

/// <summary>How the tables are loaded when the game starts.</summary>
public sealed class LoadTests
{
    /// <summary>A game whose tables are empty except for these. A text that is null leaves the table out.</summary>
    private static HeadlessHost Game(params (string table, string? text)[] changed)
    {
        var host = new HeadlessHost();
        // Starting from "[]" for each known key lets a test name only the tables it is about. The
        // cast allows null as a value later.
        var texts = TableDef.All.ToDictionary(table => table.Key, _ => (string?)"[]");
        foreach (var (table, text) in changed) texts[table] = text;
        foreach (var (table, text) in texts)
            if (text is not null) host.Context.Get<AssetCatalog>().AddText(table, () => text);
        return host;
    }

    [Fact]
    public void All_tables_are_there_after_the_start()
    {
        using var host = Game(("zone", """[{"id":1,"type":2},{"id":2,"type":1},{"id":3,"type":2}]"""),
            ("tower", """[{"id":10},{"id":30},{"id":20}]"""),
            ("map", """[{"id":3,"chapter":2,"comment":"?"},{"id":1,"chapter":2}]"""));
        host.Wait(JsonManager.initJsonInfos);
        using var _ = host.Enter();
        // The tower lists its highest floor first. Stages are sorted by id.
        Assert.Equal([30, 20, 10], JsonManager.towerInfos.Select(floor => floor.id));
        // Stages are grouped by type: 1 and 3 have type 2. A type without stages has no key at
        // all, so callers can't index it blindly.
        Assert.Equal([1, 3], JsonManager.stuffInfos[StuffType.Hero].Select(stage => stage.id));
        Assert.False(JsonManager.stuffInfos.ContainsKey(StuffType.Runes));
        Assert.Equal([1, 3], CfgMgr.inst.mapDictionary[2].Select(stage => stage.id));
        Assert.Equal("zone", JsonManager.loadingName);
        Assert.All(TableDef.All.Except([TableDef.Names]), table => Assert.True(TableSet.Current.Has(table), $"Nothing loads {table}."));
    }

    [Fact]
    public void A_missing_table_stops_the_start()
    {
        using var host = Game(("map", null));
        Assert.Throws<MissingAssetException>(() => host.Wait(JsonManager.initJsonInfos));
        using var _ = host.Enter();
        // The other tables of the first group were read, those that are loaded after it weren't.
        Assert.Empty(JsonManager.itemCfgs);
        Assert.Throws<InvalidOperationException>(() => JsonManager.roleProperties);
    }

    [Fact]
    public void A_wrong_cell_is_named()
    {
        using var host = Game(("RoleProperties", """[{"id":7,"skill":"1:x","hp":"many"},{"id":8,"skill":"1"}]"""));
        // Reading goes on after a wrong cell, so one exception lists both mistakes of row 7.
        var mistakes = Assert.Throws<TableException>(() => host.Wait(JsonManager.initJsonInfos)).Mistakes;
        Assert.Equal([("RoleProperties", "7", "skill", "1:x"), ("RoleProperties", "7", "hp", "many")],
            mistakes.Select(found => (found.Table, found.Row, found.Column, found.Value)));
    }

    [Fact]
    public void Enemy_tables_can_be_read_again()
    {
        string text = """[{"id":1,"hp_1":5}]""";
        using var host = Game();
        // Replaces the "[]" from Game. The lambda reads the variable at each load, so the new text
        // below reaches refreshEnemyJson.
        host.Context.Get<AssetCatalog>().AddText("enemyproperties", () => text);
        host.Wait(JsonManager.initJsonInfos);
        Assert.Equal(5, host.Run(() => CfgMgr.inst.enemyPropCfg[1].hp_1));
        text = """[{"id":1,"hp_1":6}]""";
        host.Wait(JsonManager.refreshEnemyJson);
        Assert.Equal(6, host.Run(() => CfgMgr.inst.enemyPropCfg[1].hp_1));
    }
}
