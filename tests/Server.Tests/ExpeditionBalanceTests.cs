using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Whole runs with real fights, by ways of chance. The bench stays out, and so do the chests; finds that help are used.</summary>
public sealed class ExpeditionBalanceTests
{
    private const string Act = "expedition.DoNodeEvent";
    private const int Runs = 60, MaxTries = 5;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    /// <summary>Other seeds move these means by some hundredths. A single run may end anywhere.</summary>
    [Theory]
    [InlineData(15, false), InlineData(40, false), InlineData(100, false), InlineData(160, false)]
    [InlineData(15, true), InlineData(40, true), InlineData(100, true), InlineData(160, true)]
    public void A_team_of_any_level_mostly_beats_the_boss_but_not_unhurt(int level, bool isChoice)
    {
        var ends = Enumerable.Range(1, Runs).Select(seed => Climb((ulong)seed, level, isChoice)).ToList();
        Assert.InRange(ends.Count(end => end.IsCleared) / (double)Runs, isChoice ? .85 : .65, 1);
        Assert.InRange(ends.Average(end => end.Health), .3, .85);
        Assert.InRange(ends.Average(end => end.Wounds), isChoice ? .25 : .4, 1);
    }

    private static Ending Climb(ulong seed, int level, bool isChoice)
    {
        using var server = new Sandbox(Tables, seed, new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero), inhabitants: 0);
        server.Change(account =>
        {
            account.Part<Story>().stage = 30;
            if (isChoice) account.FieldTeam(level);
            else foreach (int hero in TrialTeam.Starters) account.AddGrownHero(hero, level, 0);
        });
        var (map, dice) = (server.Call<HttpExploreInfo>("expedition.ChooseMap").map, new Dice(seed));
        var team = server.Player.Heroes.OrderByDescending(hero => hero.CE).Take(5).OrderBy(hero => hero.job != (int)RoleType.守卫).ToList();
        var node = map[0][0];
        var (floor, wounds) = (0, 0.0);
        while (Pass(node) && ++floor < map.Count) node = map[floor].Where(node.LeadsTo).MinBy(_ => dice.Next())!;
        return new(floor == map.Count, team.Average(HealthOf), wounds);

        double HealthOf(HttpRoleInfo hero) => server.Player.Look<ExpeditionState>().health.GetValueOrDefault(hero.id, 1);

        bool Pass(ExploreMapInfo at)
        {
            string text = server.Call<List<string>>("expedition.NodeEvent", new { nodeId = new[] { at.id } })[0];
            var happening = new ExploreMapInfo { type = at.type, nodeEvent = text }.ReadEvent()!;
            if (happening is not ExploreMonsterInfo fight)
            {
                string heroId = (happening as ExploreSurvivorInfo)?.heros[0].id ?? team.MinBy(HealthOf)!.id;
                server.Call(Act, new { nodeId = at.id, skip = happening.allowSkip, heroId });
                return true;
            }
            double before = team.Average(HealthOf);
            // A last healer and a last guard can hold each other off for ever.
            for (int tries = 0; tries < MaxTries && !fight.IsBeaten() && team.Exists(hero => HealthOf(hero) > 0); tries++)
                fight = server.Call<ExploreMonsterInfo>(Act, Fight(server, fight, team, dice.Next()));
            wounds += Math.Max(0, before - team.Average(HealthOf));
            if (fight.IsBeaten() && !fight.passed) server.Call("expedition.AddBuff", new { fight.nodeId, buffId = fight.buffList[0] });
            return fight.IsBeaten();
        }
    }

    private static DoMonsterInfo Fight(Sandbox server, ExploreMonsterInfo fight, List<HttpRoleInfo> team, ulong seed)
    {
        var cfg = server.World.Tables;
        var statuses = server.Call<List<ExploreHeroInfo>>("expedition.HeroStatus").ToDictionary(status => status.id);
        var context = new GameContext();
        context.Set(Tables);
        context.Set(cfg);
        using var entered = context.Enter();
        var own = team.Select(hero =>
        {
            var build = FighterBuild.Of(new RoleInfo(hero, server.Player, cfg));
            (build.Hp, build.Buffs) = (statuses[hero.id].curHp, statuses[hero.id].buffs);
            return statuses[hero.id].alive ? build : null;
        });
        var battle = new Fight(new()
        {
            Tables = BattleTables.Current, Own = LineUpOnField.ByPosition([.. own], 0), Seed = seed,
            Waves = EnemyWaves.Of(cfg, fight.enemyInfo, [.. fight.enemyHp.Select(enemy => enemy.curHp)]),
        });
        battle.Start();
        battle.RunToEnd();
        var report = new DoMonsterInfo
        {
            nodeId = fight.nodeId, heroHp = [],
            enemyHp = [.. fight.enemyHp.Select(_ => new ExploreHeroInfo { curHp = 0 })]
        };
        foreach (var fighter in battle.Result!.Fighters)
        {
            int hp = fighter.IsAlive ? ExpeditionRules.WholeHp(fighter.Hp) : 0;
            if (fighter.Side == TeamSide.OwnSide) report.heroHp[fighter.Build.Info!.m_httpInfo!.id] = hp;
            else report.enemyHp[fighter.Build.Info!.m_formIndex].curHp = hp;
        }
        return report;
    }

    /// <param name="Health">The share that the team has left.</param>
    /// <param name="Wounds">The share that all fights together took. Unlike what is left, it doesn't depend on a hospital before the boss.</param>
    private sealed record Ending(bool IsCleared, double Health, double Wounds);
}
