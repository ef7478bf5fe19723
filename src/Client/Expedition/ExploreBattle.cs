using Main;

namespace Toybox.Client;

/// <summary>The fights of the expedition ("explore"). Both sides keep their current health from one fight to the next.</summary>
public sealed class ExploreBattle : ChallengeBattle, IBattleRoster
{
    /// <summary>The asset key of the battlefield.</summary>
    private const string Scene = "map2";

    public static ExploreBattle Ins => Of<ExploreBattle>();

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Explore;
    public override string Title => $"第{Service.curMapInfo!.floor + 1}层 {Monsters.name}";

    /// <summary>The heroes to pick from: the party, in place of the player's own heroes.</summary>
    public List<HttpRoleInfo> Heroes => Service.httpRoleInfos;

    private static NetworkExplore Service => NetworkExplore.inst;
    private static ExploreMonsterInfo Monsters => (ExploreMonsterInfo)Service.curMapInfo!.nodeInfo!;

    public void Challenge(ExploreMapInfo node)
    {
        Service.curMapInfo = node;
        Enter(Scene);
    }

    /// <param name="uid">The id of a hero.</param>
    public (float Hp, float MaxHp, bool IsAlive)? StatusOf(string uid) =>
        Service.statusInfosDictionary.TryGetValue(uid, out var status) ? (status.curHp, status.hp, status.alive) : null;

    public override IReadOnlyList<LineUpOnField> Enemies() =>
        EnemyWaves.Of(CfgMgr.inst, Monsters.enemyInfo, [.. Monsters.enemyHp.Select(static enemy => enemy.curHp)]);

    /// <summary>Adds the buffs and passive skills that a hero has collected in this run.</summary>
    public override void Equip(FighterBuild own)
    {
        var status = StatusOf(own);
        own.Buffs = [.. own.Buffs, .. status.buffs];
        own.Skills = [.. own.Skills, .. status.passive];
    }

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        UpdateExploreInfo(result);
        if (!await Service.DoMonsterEvent(isFright: true)) return null;
        TrakMgr.inst.traceEvent("citywar_" + WinOrLose(result));
        return new(result.IsWin ? [.. Monsters.fightRewards] : []);
    }

    /// <summary>Returns to the map. With <c>isAventure</c>, closing it leads to the adventure hub.</summary>
    protected override void OnEndBattle() => UIMgr.Ins.OpenView<ExploreUI>().isAventure = true;

    /// <summary>
    /// Stores the health of both sides after a fight, in the records from which the report is made. If the report fails, they are loaded again.
    /// </summary>
    private static void UpdateExploreInfo(FightResult result)
    {
        Service.curBattleHero = [];
        foreach (var fighter in result.Fighters)
        {
            bool isOwn = fighter.Side == TeamSide.OwnSide;
            // Enemies are kept by their position in the line-up, which isn't their seat.
            var status = isOwn ? StatusOf(fighter.Build) : Monsters.enemyHp[fighter.Build.Info!.m_formIndex];
            status.alive = fighter.IsAlive;
            status.curHp = fighter.IsAlive ? ExpeditionRules.WholeHp(fighter.Hp) : 0;
            if (isOwn) Service.curBattleHero.Add(status);
        }
    }

    private static ExploreHeroInfo StatusOf(FighterBuild own) => Service.statusInfosDictionary[own.Info!.m_httpInfo!.id];
}

/// <summary>The expedition's tile in the adventure hub.</summary>
public sealed class ExploreAdventure : AdventureMode
{
    public override E_SYSTEM_TYPE Feature => E_SYSTEM_TYPE.Explore;
    public override string CountText => NetworkExplore.inst.exploreInfo == null ? "" : $"{NetworkExplore.inst.Percent}%";
    public override long EndTime => NetworkExplore.inst.exploreInfo?.expireAt ?? 0;
    public override bool IsRed => NetworkExplore.CheckRed();

    public override void Open() => UIMgr.Ins.OpenView<ExploreUI>().isAventure = true;
}
