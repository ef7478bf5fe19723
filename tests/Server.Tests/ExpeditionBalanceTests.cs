using Toybox.Battle;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// How difficult expeditions are: simulates complete runs with real fights on random paths. The teams have gear and a beast, and other heroes
/// replace dead ones. Chests aren't opened, and helpful finds are used.
/// </summary>
public sealed class ExpeditionBalanceTests
{
    /// <summary>Each try is a fight to the end. What the enemies have lost in it stays lost.</summary>
    private const int MaxTriesPerNode = 5;

    private const int Runs = 60, Floors = 12;

    private static readonly TableSet Tables = TableSet.Load(GameTables.Text);

    /// <summary>Other seeds change these averages by a few hundredths. A single run can end anywhere.</summary>
    [Theory, InlineData(25), InlineData(60), InlineData(100), InlineData(160)]
    public void Every_team_wins_a_third_of_the_floors_and_most_beat_the_boss_but_lose_health(int level)
    {
        var results = Enumerable.Range(1, Runs).Select(seed => SimulateRun((ulong)seed, level)).ToList();
        Assert.All(results, result => Assert.InRange(result.FloorsPassed, Floors / 3, Floors));
        Assert.InRange(results.Count(result => result.FloorsPassed == Floors) / (double)Runs, .6, 1);
        Assert.InRange(results.Average(result => result.HealthLost), .3, 1.2);
    }

    private static RunResult SimulateRun(ulong seed, int level)
    {
        using var server = new Sandbox(Tables, seed, new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero), inhabitants: 0);
        server.Change(account =>
        {
            // Unlocks expeditions.
            account.Part<Story>().stage = 30;
            account.SetTeam(level);
            // Weaker heroes, who replace dead ones.
            foreach (int hero in ReferenceTeam.Starters) account.AddGrownHero(hero, level / 2);
        });
        EquipHeroes(server, level);
        var map = server.Call<HttpExploreInfo>("expedition.ChooseMap").map;
        var dice = new Dice(seed);
        var firstTeam = StrongestAlive();
        double healthLost = 0;
        int floorsPassed = 0;
        var node = map[0][0];
        while (Pass(node))
        {
            floorsPassed++;
            if (floorsPassed == map.Count) break;
            node = map[floorsPassed].Where(node.LeadsTo).MinBy(_ => dice.Next())!;
        }
        return new(floorsPassed, healthLost);

        // Guards come first, because they stand in front.
        List<HttpRoleInfo> StrongestAlive() =>
        [
            .. server.Player.Heroes.Where(hero => HealthOf(hero) > 0).OrderByDescending(hero => hero.CE).Take(5)
                .OrderByDescending(hero => hero.job == (int)RoleType.守卫),
        ];

        // The share of his full health that a hero still has.
        double HealthOf(HttpRoleInfo hero) => server.Player.ReadOnly<ExpeditionState>().health.GetValueOrDefault(hero.id, 1);

        // Does what there is to do on a node. Returns false if the team was defeated there.
        bool Pass(ExploreMapInfo nodeOnMap)
        {
            string json = server.Call<List<string>>("expedition.NodeEvent", new { nodeId = new[] { nodeOnMap.id } })[0];
            var nodeEvent = new ExploreMapInfo { type = nodeOnMap.type, nodeEvent = json }.ReadEvent()!;
            if (nodeEvent is ExploreMonsterInfo fight) return Defeat(fight);

            // The hero to hire or to revive. Other events ignore him.
            string heroId = nodeEvent is ExploreSurvivorInfo survivors ? survivors.heros[0].id : firstTeam.MinBy(HealthOf)!.id;
            server.Call("expedition.DoNodeEvent", new { nodeId = nodeOnMap.id, skip = nodeEvent.allowSkip, heroId });
            return true;
        }

        bool Defeat(ExploreMonsterInfo fight)
        {
            double healthBefore = firstTeam.Average(HealthOf);
            // Some fights end without a winner: a healer and a guard who are the last survivors can fight each other endlessly.
            for (int tries = 0; tries < MaxTriesPerNode && !fight.IsBeaten(); tries++)
            {
                var team = StrongestAlive();
                if (team.Count == 0) break;
                fight = server.Call<ExploreMonsterInfo>("expedition.DoNodeEvent", SimulateFight(server, fight, team, dice.Next()));
            }
            healthLost += Math.Max(0, healthBefore - firstTeam.Average(HealthOf));
            if (!fight.IsBeaten()) return false;
            // The choice of a blessing completes the node. The boss has none.
            if (!fight.passed) server.Call("expedition.AddBuff", new { fight.nodeId, buffId = fight.buffList[0] });
            return true;
        }
    }

    /// <summary>Gives all heroes the gear that players usually have at this level.</summary>
    private static void EquipHeroes(Sandbox server, int level)
    {
        int grade = Math.Min(4, 1 + level / 25);
        var pieces = server.World.Tables.equipCfg.cfgData.Where(piece => piece.lv == grade && piece.suitBox == 0).DistinctBy(piece => piece.type)
            .OrderBy(piece => piece.type).ToList();
        var heroes = server.Player.Heroes.Select(hero => hero.id).ToList();
        server.Change(account => pieces.ForEach(piece => account.AddGear(piece.id, heroes.Count)));
        foreach (string heroUUID in heroes)
            server.Call("hero.UseEquipmentPlus", new { heroUUID, equipmentUUIDs = pieces.Select(piece => $"{piece.id}") });
    }

    /// <summary>Fights with the present health of both sides, and returns the client's report of the health that is left.</summary>
    private static DoMonsterInfo SimulateFight(Sandbox server, ExploreMonsterInfo fight, List<HttpRoleInfo> team, ulong seed)
    {
        var cfg = server.World.Tables;
        var statuses = server.Call<List<ExploreHeroInfo>>("expedition.HeroStatus").ToDictionary(status => status.id);
        // The battle finds its tables through the context.
        var context = new GameContext();
        context.Set(Tables);
        context.Set(cfg);
        using var entered = context.Enter();
        var fighters = team.Select(hero =>
        {
            var status = statuses[hero.id];
            if (!status.alive) return null;
            var build = FighterBuild.Of(new RoleInfo(hero, server.Player, cfg));
            (build.Hp, build.Buffs) = (status.curHp, status.buffs);
            return build;
        });
        var ownSide = LineUpOnField.ByPosition([.. fighters], formation: 0);
        int beastLevel = Math.Max(1, team.Max(hero => hero.level) / 5);
        ownSide.AddBeast(new(new HttpBeastInfo { beast_id = 3, level = beastLevel }, cfg));
        var battle = new Fight(new()
        {
            Tables = BattleTables.Current, OwnSide = ownSide, Seed = seed,
            Waves = EnemyWaves.Of(cfg, fight.enemyInfo, [.. fight.enemyHp.Select(enemy => enemy.curHp)]),
        });
        battle.Start();
        battle.RunToEnd();

        // Fighters who died before aren't in the result, so their health stays 0.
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

    /// <param name="HealthLost">
    /// The health that the first team lost in all fights, as a share of its full health. More than 1 is possible, because heroes are healed.
    /// </param>
    private sealed record RunResult(int FloorsPassed, double HealthLost);
}
