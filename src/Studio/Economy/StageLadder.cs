using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>How strong teams must be to win the stages of the story, found by trying.</summary>
internal sealed class StageLadder(CfgMgr cfg)
{
    private const int Fights = 52;

    // Who is there before anybody is summoned, in the order in which the tutorial gives them. The first evening must be won with them.
    private static readonly int[] Beginners = [30001, 10001, 30403, 30402, 20001];
    private const int FirstEvening = 24;

    // One of each job and one more to strike, as players have them; every stage suits some teams better than others.
    private static readonly int[][] Teams =
    [
        [40401, 10402, 30402, 40403, 30403], [10502, 20502, 10401, 20402, 40501], [20403, 30401, 40402, 20601, 40601], [30501, 40502, 20501, 10501, 30502],
    ];

    private readonly BattleTables fights = new(cfg);

    public readonly record struct Step(MapCfg Stage, int FoeLevel, int Level, int Power);

    /// <summary>For each stage the level and power of heroes who win more often than not.</summary>
    public Step[] Climb() => [.. cfg.mapCfg.cfgData.AsParallel().AsOrdered().Select(stage =>
    {
        var waves = EnemyWaves.Of(cfg, stage.enemy_info);
        int level = First(1, 255, 1, level => Wins(stage, level, waves) > Fights / 2);
        return new Step(stage, LevelOf(waves), level, (int)TeamsFor(stage, level).Average(team => team.Sum(hero => hero.Info!.roleCE)));
    })];

    /// <summary>
    /// The strength of the enemies, in percent, with which teams of their level win three of four fights, and the first ones
    /// all. On the way through a chapter it gets a little harder.
    /// </summary>
    public IEnumerable<int[]> Fit() => cfg.mapCfg.cfgData.AsParallel().AsOrdered().Select(stage =>
    {
        // Nobody has to have grown before the tutorial ends.
        int level = stage.id <= 5 ? 1 : LevelOf(EnemyWaves.Of(cfg, stage.enemy_info));
        if (stage.id <= FirstEvening) level = Math.Min(level, 10 + stage.id / 6);
        double share = stage.id <= 5 ? 1 : 0.85 - 0.02 * ((stage.id - 1) % 12 + 1);
        return First(20, 700, 5, force => Wins(stage, level, EnemyWaves.Of(cfg, WithForce(stage.enemy_info, force))) < Fights * share) - (stage.id <= 5 ? 15 : 5);
    }).Chunk(12).Select(chapter =>
    {
        // What is easy for most teams can be a wall for a few, so nothing is made much stronger than its neighbours.
        int most = (int)(1.15 * chapter.Order().ElementAt(6) / 5) * 5;
        return chapter.Select(force => Math.Clamp(force, 20, most)).ToArray();
    });

    /// <summary>The first number of a row at which something is so, if it stays so from there on.</summary>
    private static int First(int low, int high, int step, Func<int, bool> isSo)
    {
        int from = 0, to = (high - low) / step;
        while (from < to)
        {
            int middle = (from + to) / 2;
            if (isSo(low + middle * step)) to = middle;
            else from = middle + 1;
        }
        return low + from * step;
    }

    private static int LevelOf(IReadOnlyList<LineUpOnField> waves) => waves[0].Seats.Max(enemy => enemy?.Level ?? 1);

    private int Wins(MapCfg stage, int level, IReadOnlyList<LineUpOnField> waves)
    {
        var teams = TeamsFor(stage, level);
        return Enumerable.Range(1, Fights).Count(seed =>
        {
            var fight = new Fight(new() { Tables = fights, Own = LineUpOnField.ByPosition(teams[seed % teams.Length], formation: 0), Waves = waves, Seed = (ulong)seed });
            fight.Start();
            return fight.RunToEnd()!.IsWin;
        });
    }

    /// <summary>With the heroes, stars and gear that players have at that stage and level: see economy.md.</summary>
    private FighterBuild[][] TeamsFor(MapCfg stage, int level)
    {
        if (stage.id <= FirstEvening)
            return [[.. Beginners.Take(stage.id switch { 1 => 2, <= 3 => 3, <= 5 => 4, _ => 5 }).Select(hero => Build(hero, level, cfg.roleCfg[hero].star, grade: stage.id < 6 ? 0 : 1))]];
        int star = Math.Max(cfg.getLvNeedStar(level), level switch { < 12 => 4, < 30 => 5, < 90 => 6, < 150 => 7, _ => 8 });
        int grade = level switch { < 8 => 0, < 14 => 1, < 28 => 2, < 45 => 3, < 75 => 4, < 130 => 5, _ => 6 };
        return [.. Teams.Select(team => team.Select(hero => Build(hero, level, star, grade)).ToArray())];
    }

    private FighterBuild Build(int hero, int level, int star, int grade) =>
        FighterBuild.Of(new(Power.Example(cfg, hero, Math.Min(level, cfg.heroStarCfg[star].lv), star, cfg.getLvNeedAdv(level), grade, gearStar: grade < 2 ? 0 : Math.Min(grade, 5)), null, cfg));

    /// <summary>The line-up with another strength in its last part; a boss is named by 1000 more.</summary>
    private static string WithForce(string lineUp, int force)
    {
        int at = lineUp.LastIndexOf('|') + 1;
        return lineUp[..at] + string.Join(':', lineUp[at..].Split(':').Select(old => int.Parse(old) >= 1000 ? 1000 + force : force));
    }
}
