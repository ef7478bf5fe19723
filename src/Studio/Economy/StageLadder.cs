using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>The stages of the story against the teams that the model players have when each stage is due.</summary>
internal sealed class StageLadder
{
    private const int Players = 8, Casuals = 3, ForceStep = 5, LeastForce = 20, MostForce = 700, BossForce = 1000;

    /// <summary>Up to here the story is set by hand, and must be won without summoning.</summary>
    public const int LastCasual = 48;

    /// <summary>So many stages later it asks for everything that a player has.</summary>
    private const int BlendedStages = 18;

    /// <summary>A team that wins so often gets past a stage within a session.</summary>
    private const int LeastWins = 2, Tries = 6;

    /// <summary>The margin below the mean of what teams can beat. So few teams tell their spread only roughly, hence its bounds.</summary>
    private const double Deviations = 2.2, LeastDeviation = 0.08, MostDeviation = 0.25;

    /// <summary>The days after which a keen player should pass the last stage of each chapter.</summary>
    private static readonly double[] DueDays = [0, 0.01, 0.03, 0.4, 1.5, 3.5, 7, 12, 17.5, 23.5, 30];

    private readonly CfgMgr cfg;
    private readonly BattleTables fights;
    private readonly Diary[] players, casuals;

    public StageLadder(TableSet tables)
    {
        cfg = new(tables);
        fights = new(cfg);
        // Other luck than that of economy.md, so that the page tests the fit.
        players = EconomyPage.Simulate(tables, Players, EconomyPage.Days, firstSeed: 101);
        casuals = EconomyPage.Simulate(tables, Casuals, days: 7, firstSeed: 101, isCasual: true);
    }

    public readonly record struct Step(MapCfg Stage, double Day, int FoeLevel, double Level, double Power, double WinShare);

    public Step[] Climb() => [.. cfg.mapCfg.cfgData.AsParallel().AsOrdered().Select(stage =>
    {
        var (teams, waves) = (KeenTeams(stage), EnemyWaves.Of(cfg, stage.enemy_info));
        double share = teams.Average(team => Wins(team, waves, Tries)) / Tries;
        return new Step(stage, DueDay(stage), LevelOf(waves), teams.Average(team => team.Level), teams.Average(team => team.Power), share);
    })];

    /// <summary>The strength of the enemies in percent, chapter by chapter.</summary>
    public IEnumerable<int[]> Fit() => cfg.mapCfg.cfgData.Where(stage => stage.id > LastCasual).AsParallel().AsOrdered().Select(stage =>
    {
        double keenShare = Math.Min((double)(stage.id - LastCasual) / BlendedStages, 1);
        double keen = FairForce(stage, KeenTeams(stage));
        double casual = keenShare < 1 ? Math.Min(keen, FairForce(stage, CasualTeams(stage))) : keen;
        return (int)double.Lerp(casual, keen, keenShare) / ForceStep * ForceStep;
    }).Chunk(cfg.mapDictionary[1].Count).Select(chapter =>
    {
        // What is easy for most teams can be a wall for a few, so nothing is made much stronger than its neighbours.
        int most = (int)(1.15 * chapter.Order().ElementAt(chapter.Length / 2)) / ForceStep * ForceStep;
        return chapter.Select(force => Math.Min(force, most)).ToArray();
    });

    private double DueDay(MapCfg stage)
    {
        var chapter = cfg.mapDictionary[stage.chapter];
        return double.Lerp(DueDays[stage.chapter - 1], DueDays[stage.chapter], (chapter.IndexOf(stage) + 1.0) / chapter.Count);
    }

    private List<Squad> KeenTeams(MapCfg stage) =>
        [.. players.Select(player => player.Teams.FindLast(team => team.At <= DueDay(stage) * ModelPlayer.Day).Team ?? player.Teams[0].Team)];

    /// <summary>They get there when they have the enemies' level.</summary>
    private List<Squad> CasualTeams(MapCfg stage)
    {
        int level = LevelOf(EnemyWaves.Of(cfg, stage.enemy_info));
        return [.. casuals.Select(player => player.Teams.Find(team => team.Team.Level >= level).Team ?? player.Teams[^1].Team)];
    }

    /// <summary>What a stage may ask for, so that it holds up hardly any team: also those that it suits worse than any of these.</summary>
    private double FairForce(MapCfg stage, List<Squad> teams)
    {
        var limits = teams.ConvertAll(team => Math.Log(StrongestBeaten(stage, team)));
        double mean = limits.Average();
        double deviation = Math.Sqrt(limits.Sum(limit => (limit - mean) * (limit - mean)) / (limits.Count - 1));
        return Math.Max(LeastForce, Math.Exp(mean - Deviations * Math.Clamp(deviation, LeastDeviation, MostDeviation)));
    }

    private int StrongestBeaten(MapCfg stage, Squad team)
    {
        int low = LeastForce / ForceStep, high = MostForce / ForceStep;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (Wins(team, EnemyWaves.Of(cfg, WithForce(stage.enemy_info, middle * ForceStep)), LeastWins) == LeastWins) low = middle;
            else high = middle - 1;
        }
        return low * ForceStep;
    }

    /// <summary>In all formations by turns; it stops counting at enough.</summary>
    private int Wins(Squad team, IReadOnlyList<LineUpOnField> waves, int enough) => Enumerable.Range(0, Tries).Where(seed =>
    {
        var fight = new Fight(new()
        {
            Tables = fights, Own = team.OnField(seed % FieldPlan.formPool.Length), Waves = waves, Seed = (ulong)seed + 1,
            MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story),
        });
        fight.Start();
        return fight.RunToEnd()!.IsWin;
    }).Take(enough).Count();

    private static int LevelOf(IReadOnlyList<LineUpOnField> waves) => waves[0].Seats.Max(enemy => enemy?.Level ?? 1);

    /// <summary>The line-up with another strength in its last part.</summary>
    private static string WithForce(string lineUp, int force)
    {
        int at = lineUp.LastIndexOf('|') + 1;
        return lineUp[..at] + string.Join(':', lineUp[at..].Split(':').Select(old => int.Parse(old) >= BossForce ? BossForce + force : force));
    }
}
