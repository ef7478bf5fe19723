using Toybox.Battle;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Studio;

// How the simulated player explores the maze of the expedition (迷城探险). Each node of its map holds a fight, a merchant, or something else.
internal sealed partial class SimulatedPlayer
{
    private const string NodeCall = "expedition.DoNodeEvent";

    /// <summary>The run that he has given up, known by the time when it ends.</summary>
    private long abandonedRunExpireAt;

    /// <summary>Enters the next node. Returns false when there is none.</summary>
    private bool ExploreMaze()
    {
        if (!Visit(E_SYSTEM_TYPE.Explore)) return false;
        var run = Read<HttpExploreInfo>("expedition.ChooseMap");
        if (run.expireAt == abandonedRunExpireAt || NextNode(run) is not { } node) return false;
        server.Call("expedition.NodeEvent", new { nodeId = new[] { node.id } });
        // The health of his own and the hired heroes, by hero.
        var statuses = run.heros.Concat(run.hireHeros.Select(hired => hired.heroStatus)).ToDictionary(status => status.id);
        switch (node.ReadEvent())
        {
            case ExploreMonsterInfo guards:
                FightGuards(run, guards, statuses);
                break;
            case ExploreSurvivorInfo survivors:
                // Hires the strongest of the survivors.
                Tap(NodeCall, new { nodeId = node.id, heroId = survivors.heros.MaxBy(hero => hero.CE)!.id });
                break;
            case ExploreMerchantInfo merchant:
                foreach (var goods in merchant.shop.goods.Where(Wants)) Tap(NodeCall, new { nodeId = node.id, goods.goodsId, count = 1 });
                Tap(NodeCall, new { nodeId = node.id, skip = true });
                break;
            default:
                // A cemetery restores one hero: the most wounded one of the team needs it most. Hospitals and chests ignore the hero's id.
                Tap(NodeCall, new { nodeId = node.id, heroId = teamUids.MinBy(uid => (double)statuses[uid].curHp / statuses[uid].hp) });
                break;
        }
        return true;
    }

    /// <summary>With wounded heroes, the player looks for a node that heals. Otherwise any path will do.</summary>
    private ExploreMapInfo? NextNode(HttpExploreInfo run)
    {
        var nodes = run.map.SelectMany(floor => floor).ToList();
        if (nodes.Find(node => node.id == run.curMapNodeId) is not { } current) return run.map[0][0];
        if (!current.ReadEvent()!.passed) return current;
        bool isHurt = run.heros.Exists(status => teamUids.Contains(status.id) && status.curHp < status.hp / 2);
        bool IsWanted(ExploreMapInfo node) => isHurt && (ExploreMapType)node.type is ExploreMapType.Hospital or ExploreMapType.Cemetery;
        return nodes.Where(current.LeadsTo).MaxBy(node => (IsWanted(node), dice.Next()));
    }

    private void FightGuards(HttpExploreInfo run, ExploreMonsterInfo guards, Dictionary<string, ExploreHeroInfo> statuses)
    {
        var living = Account.Heroes.Concat(run.hireHeros.Select(hired => hired.heroInfo)).Where(hero => statuses[hero.id].alive);
        var party = SquadOf(living.OrderByDescending(hero => hero.CE).DistinctBy(hero => hero.heroId).Take(FieldPlan.Positions));
        // Most heroes are dead.
        if (party.Power < squad.Power / 4)
        {
            if (Held(ExpeditionRules.ReviveItem) > 0) Tap("expedition.Revive");
            else if (guards.allowSkip) Tap(NodeCall, new { guards.nodeId, skip = true });
            else abandonedRunExpireAt = run.expireAt;
            return;
        }

        // Heroes keep their wounds and blessings from fight to fight.
        var own = party.OnField();
        foreach (var build in own.Seats.OfType<FighterBuild>())
        {
            var status = statuses[build.Info!.m_httpInfo!.id];
            build.Hp = build.Stats[PropType.MaxHp] * status.curHp / status.hp;
            build.Buffs = [.. build.Buffs, .. status.buffs];
        }
        var waves = EnemyWaves.Of(Tables, guards.enemyInfo, [.. guards.enemyHp.Select(enemy => enemy.curHp)]);
        var result = Watch(CreateFight(E_BATTLE_STAGE.Explore, own, waves), isWorthwhile: result => result.IsWin);

        var report = new DoMonsterInfo { nodeId = guards.nodeId, heroHp = [], enemyHp = guards.enemyHp };
        foreach (var fighter in result.Fighters)
        {
            int hp = fighter.IsAlive ? ExpeditionRules.WholeHp(fighter.Hp) : 0;
            if (fighter.Side == TeamSide.OwnSide) report.heroHp[fighter.Build.Info!.m_httpInfo!.id] = hp;
            else report.enemyHp[fighter.Build.Info!.m_formIndex].curHp = hp;
        }
        var after = (ExploreMonsterInfo)Tap(NodeCall, report, result.IsWin)!;
        // After a win, the player can choose a blessing.
        if (after.buffList.Count > 0) Tap("expedition.AddBuff", new { guards.nodeId, buffId = after.buffList[0] });
        // If neither side can kill the other, the player would be stuck here forever, so he gives up the run.
        if (!result.IsWin && report.heroHp.Values.All(hp => hp > 0)) abandonedRunExpireAt = run.expireAt;
    }
}
