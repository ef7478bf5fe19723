using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>./dev power stages: compares the stages of the story with the teams that simulated players have when they reach them.</summary>
internal sealed class StageLadder
{
    private const int Players = 8;

    /// <summary>The "force" of enemies in percent, as in map.txt. Only multiples of the step have a row in the tables.</summary>
    private const int ForceStep = 5, MinForce = 20, MaxForce = 990;

    /// <summary>The number that marks a boss is added to its force.</summary>
    private const int BossMark = 1000;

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
    /// <param name="TeamLevel">The average of all players' teams when they reach the stage.</param>
    /// <param name="TeamPower">The average of all players' teams when they reach the stage.</param>
    /// <param name="Force">The strength of the enemies in percent.</param>
    /// <param name="Beaten">The enemy strength that each team could beat, from the weakest team to the strongest.</param>
    public readonly record struct Step(MapCfg Stage, double Day, int EnemyLevel, double TeamLevel, double TeamPower, int Force, int[] Beaten);

    public Step[] Climb() => [.. cfg.mapCfg.cfgData.AsParallel().AsOrdered().Select(StepOf)];

    private Step StepOf(MapCfg stage)
    {
        var tries = players.Select(player => player.FirstTries.GetValueOrDefault(stage.id)).OfType<PlayerHistory.FirstTry>()
            .OrderBy(first => first.At).ToList();
        if (tries.Count == 0)
            return new(stage, Day: double.PositiveInfinity, EnemyLevel: 0, TeamLevel: 0, TeamPower: 0, ForceOf(stage), Beaten: []);
        return new(
            stage,
            Day: tries[tries.Count / 2].At / SimulatedPlayer.Day,
            EnemyLevel: EnemyWaves.Of(cfg, stage.enemy_info)[0].Seats.Max(enemy => enemy?.Level ?? 1),
            TeamLevel: tries.Average(first => first.Team.Level),
            TeamPower: tries.Average(first => first.Team.Power),
            ForceOf(stage),
            Beaten: [.. tries.Select(first => StrongestBeatenForce(stage, first.Team)).Order()]);
    }

    /// <summary>The highest force at which the team still wins most fights in the stage. Found by halving the range.</summary>
    private int StrongestBeatenForce(MapCfg stage, Squad team)
    {
        int lowestStep = MinForce / ForceStep, highestStep = MaxForce / ForceStep;
        while (lowestStep < highestStep)
        {
            int middle = (lowestStep + highestStep + 1) / 2;
            var waves = EnemyWaves.Of(cfg, WithForce(stage.enemy_info, middle * ForceStep));
            if (WinsMostFights(team, waves)) lowestStep = middle;
            else highestStep = middle - 1;
        }
        return lowestStep * ForceStep;
    }

    private bool WinsMostFights(Squad team, IReadOnlyList<LineUpOnField> waves)
    {
        const int Tries = 5;
        int wins = 0;
        for (ulong seed = 1; seed <= Tries; seed++)
        {
            var fight = new Fight(new()
            {
                Tables = fights, OwnSide = team.OnField(), Waves = waves, Seed = seed, MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story),
            });
            fight.Start();
            if (fight.RunToEnd()!.IsWin) wins++;
        }
        return 2 * wins > Tries;
    }

    /// <summary>The last part of a line-up's text is the force of each enemy, such as "100:100:1100:100:100" with a boss in the middle.</summary>
    private static int ForceOf(MapCfg stage) => stage.enemy_info.Split('|')[^1].Split(':').Min(int.Parse) % BossMark;

    /// <summary>The same line-up with another force.</summary>
    private static string WithForce(string lineUp, int force)
    {
        int forcesStart = lineUp.LastIndexOf('|') + 1;
        var forces = lineUp[forcesStart..].Split(':').Select(int.Parse).Select(old => old >= BossMark ? BossMark + force : force);
        return lineUp[..forcesStart] + string.Join(':', forces);
    }
}
