using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>Compares the stages of the story with the teams that simulated players have when they reach them.</summary>
internal sealed class StageLadder
{
    private const int Players = 8, ForceStep = 5, MinForce = 20, MaxForce = 990, BossForce = 1000;

    private readonly CfgMgr cfg;
    private readonly BattleTables fights;
    private readonly PlayerHistory[] players;

    public StageLadder(TableSet tables)
    {
        cfg = new(tables);
        fights = new(cfg);
        // Uses other seeds than economy.md, so that the page is an independent test of these results.
        players = EconomyPage.Simulate(tables, Players, EconomyPage.Days, firstSeed: 101);
    }

    /// <param name="Day">The day on which half of the players have reached the stage.</param>
    /// <param name="Force">The strength of the enemies in percent.</param>
    /// <param name="Beaten">The enemy strength that each team could beat, from the weakest team to the strongest.</param>
    public readonly record struct Step(MapCfg Stage, double Day, int FoeLevel, double Level, double Power, int Force, int[] Beaten);

    public Step[] Climb() => [.. cfg.mapCfg.cfgData.AsParallel().AsOrdered().Select(stage =>
    {
        var arrivals = players.Select(player => player.Arrivals.GetValueOrDefault(stage.id)).OfType<PlayerHistory.Arrival>().OrderBy(arrival => arrival.At).ToList();
        if (arrivals.Count == 0) return new Step(stage, double.PositiveInfinity, 0, 0, 0, ForceOf(stage), []);
        return new Step(
            stage, arrivals[arrivals.Count / 2].At / SimulatedPlayer.Day, EnemyWaves.Of(cfg, stage.enemy_info)[0].Seats.Max(enemy => enemy?.Level ?? 1),
            arrivals.Average(arrival => arrival.Team.Level), arrivals.Average(arrival => arrival.Team.Power), ForceOf(stage),
            [.. arrivals.Select(arrival => StrongestBeaten(stage, arrival.Team)).Order()]);
    })];

    private int StrongestBeaten(MapCfg stage, Squad team)
    {
        int low = MinForce / ForceStep, high = MaxForce / ForceStep;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (MostlyWins(team, EnemyWaves.Of(cfg, WithForce(stage.enemy_info, middle * ForceStep)))) low = middle;
            else high = middle - 1;
        }
        return low * ForceStep;
    }

    private bool MostlyWins(Squad team, IReadOnlyList<LineUpOnField> waves)
    {
        const int Tries = 5;
        int wins = 0;
        for (ulong seed = 1; seed <= Tries; seed++)
        {
            var fight = new Fight(new() { Tables = fights, OwnSide = team.OnField(), Waves = waves, Seed = seed, MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story) });
            fight.Start();
            if (fight.RunToEnd()!.IsWin) wins++;
        }
        return 2 * wins > Tries;
    }

    // The last part of a line-up names the strength for each position; that of a boss is a thousand higher.
    private static int ForceOf(MapCfg stage) => stage.enemy_info.Split('|')[^1].Split(':').Min(int.Parse) % BossForce;

    private static string WithForce(string lineUp, int force)
    {
        int at = lineUp.LastIndexOf('|') + 1;
        return lineUp[..at] + string.Join(':', lineUp[at..].Split(':').Select(old => int.Parse(old) >= BossForce ? BossForce + force : force));
    }
}
