using System.Globalization;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Tests;

namespace Toybox.Studio;

/// <summary>
/// Accounts for the scripts of ./dev play that begin where a feature is unlocked. A simulated player plays until then, and his world is saved to
/// a file that the real game can open. He has seen all guides except that of the feature.
/// </summary>
internal sealed class Arrivals : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-arrivals").FullName;
    private readonly Dictionary<(ulong Seed, int Feature), Arrival> saved = [];

    /// <summary>The first call for a seed takes long, because it simulates the player for all features.</summary>
    public Arrival Find(ulong seed, int feature)
    {
        // A thread of its own, because the simulation makes its world the current game of the thread. The caller waits for the result.
        if (!saved.ContainsKey((seed, feature)))
            Task.Factory.StartNew(() => PlayAndSave(seed), TaskCreationOptions.LongRunning).GetAwaiter().GetResult();
        return saved[(seed, feature)];
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    private void PlayAndSave(ulong seed)
    {
        var tables = TableSet.Load(GameTables.Text);
        var cfg = new CfgMgr(tables);
        // A guide has the id of its feature.
        int[] features = [.. new GuideManager().guideMessages2.Keys];
        var featuresByStage = features.ToLookup(feature => cfg.systemCfg[feature].openValue);
        foreach (var (stage, server) in SimulatedPlayer.VisitStages(tables, seed, featuresByStage.Select(group => group.Key)))
            foreach (int feature in featuresByStage[stage])
            {
                // The text names the last step of the tutorial, and then the guides that the player has seen.
                string seenGuides = string.Concat(features.Where(other => other != feature).Select(other => $"{other}$"));
                server.Call("user.SetGuide", new { data = $"12_-1|{seenGuides}" });
                string file = Path.Combine(folder, $"{seed.ToString(CultureInfo.InvariantCulture)}-{feature}.db");
                server.Save(file);
                saved[(seed, feature)] = new(file, server.Player.Uid, server.World.Clock.UtcNow);
            }
    }
}
