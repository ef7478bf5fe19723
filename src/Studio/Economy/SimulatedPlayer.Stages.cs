using Toybox.Config;
using Toybox.Server;

namespace Toybox.Studio;

// Simulates the least experienced player up to the moment in which he reaches a stage. What he can do there, every player can do.
internal sealed partial class SimulatedPlayer
{
    private const int MaxDays = 30;

    public static IEnumerable<(int Stage, Sandbox Server)> VisitStages(TableSet tables, ulong seed, IEnumerable<int> stages)
    {
        using var server = new Sandbox(tables, seed, Opening, Inhabitants);
        var player = new SimulatedPlayer(server, new(server.World.Tables), seed, PlayStyle.Casual);
        foreach (int stage in stages.Distinct().Order())
        {
            player.PlayTo(stage);
            yield return (stage, server);
        }
    }

    private void PlayTo(int stage)
    {
        if (history.WorthwhileMinutes.Count == 0) history.WorthwhileMinutes.Add(0);
        while (Stage < stage)
        {
            if (Now > MaxDays * Day) throw new InvalidOperationException($"After {MaxDays} days he still stands before stage {Stage}.");
            if (Now >= nextRound) MakeRound();
            if (FightStage()) continue;
            // If there is nothing left to do, the player comes back later.
            RestUntil(Now + SecondSessionAt);
            losses.Clear();
        }
    }
}
