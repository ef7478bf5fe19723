using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static Figure[] TableFigures =>
    [
        new("tables: all 45 loaded, from their sources to the rows", "ms", 150, LoadTables),
        new("tables: a hero's build with gear, runes and awakening", "µs", 10, BuildHero),
    ];

    private static double LoadTables() => Median(20, () =>
    {
        using var host = new HeadlessHost();
        // The tables are converted again in each round, as when the program starts.
        var sources = new TableSources();
        foreach (var table in TableDef.All) host.Context.Get<AssetCatalog>().AddText(table.Key, () => sources.Json(table.Key));
        host.Wait(JsonManager.initJsonInfos);
        host.Wait(() => JsonManager.LoadJsonFile<List<GuideNameInfo>>("rename"));
    });

    private static double BuildHero()
    {
        var cfg = new CfgMgr(TableSet.Load(GameTables.Text));
        if (cfg.roleCfg.cfgData.Count == 0) return 0;
        var hero = Power.Example(cfg, cfg.roleCfg.cfgData[^1].id, level: 100, star: 6, rank: 5, gear: 4, gearStar: 10, awake: 2);
        const int Builds = 1000;
        return Median(100, () =>
        {
            for (int i = 0; i < Builds; i++) _ = new RoleInfo(hero, null, cfg).roleCE;
        }) * 1000 / Builds;
    }
}
