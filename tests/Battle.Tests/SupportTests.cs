using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>A support replaces an attacker in the team, so he must be worth it against strong enemies.</summary>
public sealed class SupportTests
{
    private const int Fights = 160, TopLevel = 200;

    private static readonly CfgMgr Cfg = new(TableSet.Load(GameTables.Text));
    private static readonly BattleTables Tables = new(Cfg);

    [Theory]
    [InlineData(2), InlineData(3), InlineData(4), InlineData(5), InlineData(6), InlineData(7), InlineData(8), InlineData(9), InlineData(10)]
    public void With_a_support_a_chapter_is_won_as_often_as_with_another_striker(int chapter)
    {
        var pairs = Enumerable.Range(1, Fights).Select(seed => Teams(new((ulong)seed))).ToList();
        var without = pairs.ConvertAll(pair => pair.Without);
        double more = Cfg.mapCfg.cfgData.Where(stage => stage.chapter == chapter).Average(stage =>
        {
            int level = EvenLevel(without, stage.id);
            return Wins(pairs.Select(pair => pair.With), stage.id, level) - Wins(without, stage.id, level);
        });
        Assert.InRange(more, -.08, .1);
    }

    /// <summary>A difference is most visible at a level where about half of the fights are won.</summary>
    private static int EvenLevel(List<int[]> teams, int stage)
    {
        int low = 1, high = TopLevel;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (Wins(teams, stage, middle) > .6) high = middle;
            else low = middle + 1;
        }
        return low;
    }

    private static double Wins(IEnumerable<int[]> teams, int stage, int level) => teams.AsParallel().Select((team, at) =>
    {
        var fight = new Fight(new ReferenceTeam(Cfg, Tables) { Heroes = team, Level = level, Star = 7 }.Against(stage) with { Seed = (ulong)at + 1 });
        fight.Start();
        return fight.RunToEnd()!.IsWin ? 1.0 : 0;
    }).Average();

    /// <summary>A guard with four attackers, and the same team with a support instead of one attacker of the same quality.</summary>
    private static (int[] Without, int[] With) Teams(BattleDice dice)
    {
        var heroes = Cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);
        dice.Shuffle(heroes);
        var support = heroes.Find(hero => hero.Type == RoleType.辅助)!;
        var strikers = heroes.FindAll(hero => hero.Type is RoleType.战士 or RoleType.法师);
        var replaced = strikers.Find(hero => hero.Quality == support.Quality)!;
        var others = strikers.Where(hero => hero != replaced).Take(3).Prepend(heroes.Find(hero => hero.Type == RoleType.守卫)!).ToList();
        return (Placed(replaced), Placed(support));

        int[] Placed(RoleProperties last) => [.. others.Append(last).OrderBy(hero => TypicalTeam.PlaceOf(hero.Type)).Select(hero => hero.id)];
    }
}
