using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// Complete runs with real fights on random paths, with teams that have gear and a beast. Reserve heroes replace dead ones. Chests aren't
/// opened, and helpful finds are used.
/// </summary>
public sealed class ExpeditionBalanceTests
{
    private const string Act = "expedition.DoNodeEvent";
    private const int Runs = 60, MaxTries = 5;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    /// <summary>Other seeds change these averages by a few hundredths. A single run can end anywhere.</summary>
    [Theory, InlineData(25), InlineData(60), InlineData(100), InlineData(160)]
    public void Everybody_gets_a_third_of_the_way_and_most_beat_the_boss_but_not_unhurt(int level)
    {
        var ends = Enumerable.Range(1, Runs).Select(seed => Climb((ulong)seed, level)).ToList();
        Assert.All(ends, end => Assert.InRange(end.Floor, 4, 12));
        Assert.InRange(ends.Count(end => end.Floor == 12) / (double)Runs, .6, 1);
        Assert.InRange(ends.Average(end => end.Wounds), .3, 1.2);
    }

    private static Ending Climb(ulong seed, int level)
    {
        using var server = new Sandbox(Tables, seed, new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero), inhabitants: 0);
        server.Change(account =>
        {
            account.Part<Story>().stage = 30;
            account.SetTeam(level);
            foreach (int hero in ReferenceTeam.Starters) account.AddGrownHero(hero, level / 2);
        });
        Dress(server, level);
        var (map, dice) = (server.Call<HttpExploreInfo>("expedition.ChooseMap").map, new Dice(seed));
        var team = Fit();
        var node = map[0][0];
        var (floor, wounds) = (0, 0.0);
        while (Pass(node) && ++floor < map.Count) node = map[floor].Where(node.LeadsTo).MinBy(_ => dice.Next())!;
        return new(floor, wounds);

        List<HttpRoleInfo> Fit() =>
            [.. server.Player.Heroes.Where(hero => HealthOf(hero) > 0).OrderByDescending(hero => hero.CE).Take(5).OrderBy(hero => hero.job != (int)RoleType.守卫)];

        double HealthOf(HttpRoleInfo hero) => server.Player.ReadOnly<ExpeditionState>().health.GetValueOrDefault(hero.id, 1);

        bool Pass(ExploreMapInfo at)
        {
            string text = server.Call<List<string>>("expedition.NodeEvent", new { nodeId = new[] { at.id } })[0];
            var nodeEvent = new ExploreMapInfo { type = at.type, nodeEvent = text }.ReadEvent()!;
            if (nodeEvent is not ExploreMonsterInfo fight)
            {
                string heroId = (nodeEvent as ExploreSurvivorInfo)?.heros[0].id ?? team.MinBy(HealthOf)!.id;
                server.Call(Act, new { nodeId = at.id, skip = nodeEvent.allowSkip, heroId });
                return true;
            }
            double before = team.Average(HealthOf);
            // A healer and a guard who are the last survivors can fight each other endlessly.
            for (int tries = 0; tries < MaxTries && !fight.IsBeaten() && Fit() is { Count: > 0 } fit; tries++)
                fight = server.Call<ExploreMonsterInfo>(Act, Fight(server, fight, fit, dice.Next()));
            wounds += Math.Max(0, before - team.Average(HealthOf));
            if (fight.IsBeaten() && !fight.passed) server.Call("expedition.AddBuff", new { fight.nodeId, buffId = fight.buffList[0] });
            return fight.IsBeaten();
        }
    }

    /// <summary>Gives all heroes the gear that players usually have at this level.</summary>
    private static void Dress(Sandbox server, int level)
    {
        int grade = Math.Min(4, 1 + level / 25);
        var pieces = server.World.Tables.equipCfg.cfgData.Where(piece => piece.lv == grade && piece.suitBox == 0).DistinctBy(piece => piece.type)
            .OrderBy(piece => piece.type).ToList();
        var heroes = server.Player.Heroes.Select(hero => hero.id).ToList();
        server.Change(account => pieces.ForEach(piece => account.AddGear(piece.id, heroes.Count)));
        foreach (string heroUUID in heroes)
            server.Call("hero.UseEquipmentPlus", new { heroUUID, equipmentUUIDs = pieces.Select(piece => $"{piece.id}") });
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
        var side = LineUpOnField.ByPosition([.. own], 0);
        side.AddBeast(new(new HttpBeastInfo { beast_id = 3, level = Math.Max(1, team.Max(hero => hero.level) / 5) }, cfg));
        var battle = new Fight(new()
        {
            Tables = BattleTables.Current, OwnSide = side, Seed = seed,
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

    /// <param name="Wounds">The share of the first five's health that all fights together took.</param>
    private sealed record Ending(int Floor, double Wounds);
}
