using Toybox.Config;
using Toybox.Server;

namespace Toybox.Studio;

// The player who knows least, looked at in the moment in which he comes to a stage. What he can do there, everybody can.
internal sealed partial class ModelPlayer
{
    private const int MaxDays = 30;

    public static IEnumerable<(int Stage, Sandbox Server)> VisitStages(TableSet tables, ulong seed, IEnumerable<int> stages)
    {
        using var server = new Sandbox(tables, seed, Opening, Inhabitants);
        var player = new ModelPlayer(server, new(server.World.Tables), seed, PlayStyle.Casual);
        foreach (int stage in stages.Distinct().Order())
        {
            player.PlayTo(stage);
            yield return (stage, server);
        }
    }

    private void PlayTo(int stage)
    {
        if (diary.WorthwhileMinutes.Count == 0) diary.WorthwhileMinutes.Add(0);
        while (Stage < stage)
        {
            if (Now > MaxDays * Day) throw new InvalidOperationException($"After {MaxDays} days he still stands before stage {Stage}.");
            if (Now >= nextRound) MakeRound();
            if (FightStage()) continue;
            // Nothing is left to do: he comes back later.
            RestUntil(Now + SecondSessionAt);
            losses.Clear();
        }
    }
}
