using System.Globalization;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Tests;

namespace Toybox.Studio;

/// <summary>
/// Simulated players who have just unlocked a feature, each with a world file that the real game can open. They have seen all guides except
/// that of the feature.
/// </summary>
internal sealed class Arrivals : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-arrivals").FullName;
    private readonly Dictionary<(ulong Seed, int Feature), Arrival> known = [];

    /// <summary>One simulation covers all features with a guide.</summary>
    public Arrival Find(ulong seed, int feature)
    {
        // Runs on its own thread, because the simulation blocks it while waiting for the thread pool.
        if (!known.ContainsKey((seed, feature))) Task.Factory.StartNew(() => Live(seed), TaskCreationOptions.LongRunning).GetAwaiter().GetResult();
        return known[(seed, feature)];
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    private void Live(ulong seed)
    {
        var tables = TableSet.Load(GameTables.Text);
        var cfg = new CfgMgr(tables);
        int[] guides = [.. new GuideManager().guideMessages2.Keys];
        var byStage = guides.ToLookup(feature => cfg.systemCfg[feature].openValue);
        foreach (var (stage, server) in SimulatedPlayer.VisitStages(tables, seed, byStage.Select(features => features.Key)))
            foreach (int feature in byStage[stage])
            {
                server.Call("user.SetGuide",
                    new { data = "12_-1|" + string.Concat(guides.Where(other => other != feature).Select(other => $"{other}$")) });
                string file = Path.Combine(folder, $"{seed.ToString(CultureInfo.InvariantCulture)}-{feature}.db");
                server.Save(file, Arrival.Secret);
                known[(seed, feature)] = new(file, server.Player.Uid, server.World.Clock.UtcNow);
            }
    }
}
