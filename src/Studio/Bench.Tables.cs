using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;

namespace Toybox.Studio;

// ./dev bench: loading the tables, and calculating a hero from them.
internal static partial class Bench
{
    private static IEnumerable<Measurement> TableMeasurements =>
    [
        new("tables: all 45 loaded, from their sources to the rows", "ms", Goal: 150, LoadTables),
        new("tables: a hero's build with gear, runes and awakening", "µs", Goal: 10, BuildHero),
    ];

    private static double LoadTables() => Median(rounds: 20, () =>
    {
        using var host = new HeadlessHost();
        // The tables are converted again in each round, as when the program starts.
        var sources = new TableSources();
        foreach (var table in TableDef.All) host.Context.Get<AssetCatalog>().AddText(table.Key, () => sources.Json(table.Key));
        host.Wait(JsonManager.initJsonInfos);
        // The game loads the halves of random names separately.
        host.Wait(() => JsonManager.LoadJsonFile<List<GuideNameInfo>>("rename"));
    });

    /// <summary>The microseconds to calculate the stats and the combat power of one hero.</summary>
    private static double BuildHero()
    {
        var cfg = new CfgMgr(TableSet.Load(GameTables.Text));
        var hero = Power.Example(cfg, cfg.roleCfg.cfgData[^1].id, level: 100, star: 6, rank: 5, gear: 4, gearStar: 10, awake: 2);
        const int Builds = 1000;
        double ms = Median(rounds: 100, () =>
        {
            // Combat power is calculated when it is read.
            for (int i = 0; i < Builds; i++) _ = new RoleInfo(hero, player: null, cfg).roleCE;
        });
        return ms * 1000 / Builds;
    }
}
