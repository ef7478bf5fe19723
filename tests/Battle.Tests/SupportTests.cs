using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>A support takes the place of somebody who strikes, so he must be worth it where enemies hit hard.</summary>
public sealed class SupportTests
{
    private const int Fights = 320, TopLevel = 200;
    private const double Allowed = .07;

    private static readonly CfgMgr Cfg = new(TableSet.Load(GameTables.Text));
    private static readonly BattleTables Tables = new(Cfg);

    [Theory]
    [InlineData(20), InlineData(42), InlineData(57), InlineData(70), InlineData(93)]
    public void With_a_support_a_stage_is_won_as_often_as_with_another_striker(int stage)
    {
        var pairs = Enumerable.Range(1, Fights).Select(seed => Teams(new((ulong)seed))).ToList();
        // Strong enough for an even fight, which shows a difference best.
        int level = Enumerable.Range(1, TopLevel).First(level => Wins(pairs.Take(Fights / 4).Select(pair => pair.Without), stage, level) > .6);
        double without = Wins(pairs.Select(pair => pair.Without), stage, level), with = Wins(pairs.Select(pair => pair.With), stage, level);
        Assert.InRange(with, without - Allowed, without + Allowed);
    }

    private static double Wins(IEnumerable<int[]> teams, int stage, int level) => teams.AsParallel().Select((team, at) =>
    {
        var fight = new Fight(new TrialTeam(Cfg, Tables) { Heroes = team, Level = level, Star = 7 }.Against(stage) with { Seed = (ulong)at + 1 });
        fight.Start();
        return fight.RunToEnd()!.IsWin ? 1.0 : 0;
    }).Average();

    /// <summary>A guard and four who strike, and the same with a support in place of one of them who is as rare.</summary>
    private static (int[] Without, int[] With) Teams(BattleDice dice)
    {
        var heroes = Cfg.roleCfg.cfgData.FindAll(hero => hero.id > 10000);
        dice.Shuffle(heroes);
        var support = heroes.Find(hero => hero.Type == RoleType.辅助)!;
        var strikers = heroes.FindAll(hero => hero.Type is RoleType.战士 or RoleType.法师);
        var replaced = strikers.Find(hero => hero.Quality == support.Quality)!;
        var others = strikers.Where(hero => hero != replaced).Take(3).Prepend(heroes.Find(hero => hero.Type == RoleType.守卫)!).ToList();
        return (Placed(replaced), Placed(support));

        int[] Placed(RoleProperties last) => [.. others.Append(last).OrderBy(hero => TeamHabits.PlaceOf(hero.Type)).Select(hero => hero.id)];
    }
}
