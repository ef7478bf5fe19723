using Toybox.Config;
using Toybox.Server;

namespace Toybox.Studio;

// A simulated player who only plays until he reaches certain stages of the story. Tests use his account there. He is a casual player, so what he
// can do there, every player can do.
internal sealed partial class SimulatedPlayer
{
    private const int MaxDays = 30;

    /// <summary>Returns the player's world each time that he reaches one of the stages.</summary>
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
        // Pass() adds the minutes to the last day in this list.
        if (history.WorthwhileMinutes.Count == 0) history.WorthwhileMinutes.Add(0);
        while (Stage < stage)
        {
            if (Now > MaxDays * Day) throw new InvalidOperationException($"After {MaxDays} days, the player still hasn't won stage {Stage}.");
            if (Now >= nextRoundAt) MakeRound();
            if (FightStage()) continue;
            // If there is nothing left to do, the player comes back ten hours later, as for the second session of a day.
            RestUntil(Now + SecondSessionAt);
            losses.Clear();
        }
    }
}
