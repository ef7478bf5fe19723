using Toybox.Content;

namespace Toybox.Battle.Tests;

/// <summary>
/// A support takes the place of an attacker in the team. Against strong enemies, a team with him must win about as often as without him.
/// </summary>
public sealed class SupportTests
{
    private const int Fights = 160, TopLevel = 200;

    private static readonly CfgMgr Cfg = new(TableSet.Load(GameTables.Text));
    private static readonly BattleTables Tables = new(Cfg);

    [Theory]
    [InlineData(2), InlineData(3), InlineData(4), InlineData(5), InlineData(6), InlineData(7), InlineData(8), InlineData(9), InlineData(10)]
    public void A_team_with_a_support_wins_a_chapter_as_often_as_a_team_with_another_attacker(int chapter)
    {
        var pairs = Enumerable.Range(1, Fights).Select(seed => CreateTeams(new((ulong)seed))).ToList();
        var withSupport = pairs.ConvertAll(pair => pair.WithSupport);
        var withoutSupport = pairs.ConvertAll(pair => pair.WithoutSupport);
        double difference = Cfg.mapCfg.cfgData.Where(stage => stage.chapter == chapter).Average(stage =>
        {
            int level = EvenLevel(withoutSupport, stage.id);
            return ShareOfWins(withSupport, stage.id, level) - ShareOfWins(withoutSupport, stage.id, level);
        });
        Assert.InRange(difference, -.08, .1);
    }

    /// <summary>The lowest level of the heroes at which more than 60 % of the fights are won: there a difference is most visible.</summary>
    private static int EvenLevel(List<int[]> teams, int stage)
    {
        int low = 1, high = TopLevel;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (ShareOfWins(teams, stage, middle) > .6) high = middle;
            else low = middle + 1;
        }
        return low;
    }

    private static double ShareOfWins(IEnumerable<int[]> teams, int stage, int level) => teams.AsParallel().Select((team, index) =>
    {
        var heroes = new ReferenceTeam(Cfg, Tables) { Heroes = team, Level = level, Star = 7 };
        var fight = new Fight(heroes.Against(stage) with { Seed = (ulong)index + 1 });
        fight.Start();
        return fight.RunToEnd()!.IsWin ? 1.0 : 0;
    }).Average();

    /// <summary>A guard with four attackers, and the same team with a support instead of one attacker of the same quality.</summary>
    private static (int[] WithoutSupport, int[] WithSupport) CreateTeams(BattleDice dice)
    {
        var heroes = Cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);
        dice.Shuffle(heroes);
        var guard = heroes.Find(hero => hero.Type == RoleType.守卫)!;
        var support = heroes.Find(hero => hero.Type == RoleType.辅助)!;
        var attackers = heroes.FindAll(hero => hero.Type is RoleType.战士 or RoleType.法师);
        var replaced = attackers.Find(hero => hero.Quality == support.Quality)!;
        RoleProperties[] others = [guard, .. attackers.Where(hero => hero != replaced).Take(3)];
        return (TeamWith(replaced), TeamWith(support));

        int[] TeamWith(RoleProperties last) => [.. others.Append(last).OrderBy(hero => TypicalTeam.PlaceOf(hero.Type)).Select(hero => hero.id)];
    }
}
