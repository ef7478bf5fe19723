using Main;

namespace Toybox.Client;

// What the party does at the nodes of the expedition's map. Each method returns whether the server has accepted the action; only then does the
// party move to that node. In spite of their names, the classes "Res…" are requests, and "Req…" is a reply.
public sealed partial class NetworkExplore
{
    /// <summary>The buffs of this run; null until they are loaded.</summary>
    public List<int>? addedBuffs;

    /// <summary>The last request for <see cref="addedBuffs"/>.</summary>
    public Task addedBuffsOperation = Task.CompletedTask;

    /// <summary>Whether that request is still running.</summary>
    public bool isGainAddedBuffs => !addedBuffsOperation.IsCompleted;

    /// <summary>Reports the fight at <see cref="curMapInfo"/>, or skips the node.</summary>
    /// <param name="isFright">True for a fight ("fright" means "fight"), false to skip.</param>
    public Task<bool> DoMonsterEvent(bool isFright)
    {
        var monsters = (ExploreMonsterInfo)curMapInfo!.nodeInfo!;
        var report = new DoMonsterInfo { nodeId = curMapInfo.id, skip = !isFright };
        if (isFright)
        {
            report.enemyHp = monsters.enemyHp;
            report.heroHp = curBattleHero.ToDictionary(static hero => hero.id, static hero => hero.curHp);
        }
        // The server decides whether the node is passed: after a fight, the player may still have to choose a buff.
        return RunEvent<ExploreMonsterInfo>(report.nodeId, report, after =>
        {
            monsters.enemyHp = after.enemyHp;
            monsters.buffList = after.buffList;
            monsters.passed = after.passed;
            monsters.buffReceived = after.buffReceived;
            monsters.skiped = after.skiped;
            monsters.allowSkip = after.allowSkip;
        }, passesNode: false);
    }

    /// <summary>Rescues a hero, who then fights for the party until the run ends.</summary>
    public Task<bool> DoSurvivorEvent(int nodeId, string heroId) => RunEvent<ReqExploreSurvivorInfo>(nodeId, new ResMapId(nodeId, heroId), rescued =>
    {
        exploreInfo!.hireHeros.Add(new() { heroInfo = rescued.heroInfo, heroStatus = rescued.heroStatus });
        Join(rescued.heroInfo, rescued.heroStatus);
    });

    /// <summary>Heals all heroes who are alive.</summary>
    public Task<bool> DoHospitalEvent(int nodeId) => RunEvent<Dictionary<string, int>>(nodeId, new ResMapId(nodeId), healed =>
    {
        // The reply has the full health of each healed hero.
        foreach (var (uid, hp) in healed)
            if (statusInfosDictionary.TryGetValue(uid, out var status)) status.hp = status.curHp = hp;
    });

    /// <summary>Restores one hero to full health, dead or alive.</summary>
    public Task<bool> DoReviveEvent(int nodeId, string heroId) =>
        RunEvent<ExploreHeroInfo>(nodeId, new ResMapId(nodeId, heroId), revived => Update([revived]));

    public Task<bool> DoOpenTreasure(int nodeId, bool isSkip) => RunEvent<object>(nodeId, OpenOrSkip(nodeId, isSkip));

    /// <summary>Opens a chest that may have a trap, which hurts the party.</summary>
    public Task<bool> DoOpenTrapTreasure(int nodeId, bool isSkip) => RunEvent<ExploreTreasureResult?>(nodeId, OpenOrSkip(nodeId, isSkip), trap =>
    {
        if (trap == null) return;
        if (TrapText(trap.trapType) is { } text) MessageUI.Ins.AddMessage(text);
        Update(trap.heroStatus);
    });

    /// <summary>Buys from the merchant. The party stays at the node, and can buy more.</summary>
    public Task<bool> DobuyGoods(int nodeId, int goodsId, long count) =>
        RunEvent<ShopGoodsInfo>(nodeId, new ResExploreShopInfo(nodeId, goodsId, count), passesNode: false);

    /// <summary>Leaves the merchant.</summary>
    public Task<bool> DoSkipShop(int nodeId) => RunEvent<object>(nodeId, new ResMapskip(nodeId, skip: true));

    /// <summary>Restores all heroes to full health. This uses an item.</summary>
    public Task<bool> DoAllRevive() => Change<object>("expedition.Revive", request: null, _ =>
    {
        foreach (var status in statusInfosDictionary.Values)
        {
            status.alive = true;
            status.curHp = status.hp;
        }
    });

    /// <summary>Gives the party one of the buffs that a node offers after its fight. This passes the node.</summary>
    public Task<bool> DoAddBuff(int nodeId, int buffId) =>
        Change<List<ExploreHeroInfo>>("expedition.AddBuff", new ResMapId(nodeId, buffId: buffId), statuses =>
    {
        mapDictionary.GetValueOrDefault(nodeId)?.nodeInfo?.passed = true;
        Update(statuses);
        ToGetAddedBuff();
    });

    /// <summary>Loads the party's buffs again.</summary>
    public void ToGetAddedBuff()
    {
        addedBuffs = null;
        addedBuffsOperation = GetAddedBuff();
    }

    private Task<bool> GetAddedBuff() =>
        Requests.Refresh<List<int>>("expedition.HeroBuffList", request: null, buffs => addedBuffs = buffs, failure: NodeFailure);

    /// <summary>Requests an action at a node. On success, the party moves to the node.</summary>
    /// <param name="apply">Receives the reply.</param>
    /// <param name="passesNode">Whether the action finishes the node, so that the party can go on.</param>
    private Task<bool> RunEvent<T>(int nodeId, object request, Action<T>? apply = null, bool passesNode = true) =>
        Change<T>("expedition.DoNodeEvent", request, reply =>
    {
        if (!mapDictionary.TryGetValue(nodeId, out var node)) return;
        exploreInfo!.curMapNodeId = nodeId;
        curFloor = node.floor;
        if (passesNode) node.nodeInfo?.passed = true;
        apply?.Invoke(reply);
    });

    /// <summary>Requests a change of the run.</summary>
    private async Task<bool> Change<T>(string call, object? request, Action<T> apply)
    {
        bool isDone = await Requests.Change<T>(call, request, reply =>
        {
            apply(reply);
            RedDots.Changed();
            return Task.CompletedTask;
        }, failure: NodeFailure);
        // The server may have done it although its reply was lost, so the map must be read again.
        if (!isDone) isStale = true;
        return isDone;
    }

    private static object OpenOrSkip(int nodeId, bool isSkip) => isSkip ? new ResMapskip(nodeId, skip: true) : new ResMapId(nodeId);

    private static string? TrapText(int trapType) => trapType switch
    {
        ExploreTreasureResult.Faint => "在开宝箱时，有一名伙伴过于激动晕了过去，血量-50%",
        ExploreTreasureResult.Pitfall => "在开宝箱时，有一名伙伴落入了陷阱，逝者安息~",
        ExploreTreasureResult.Poison => "在开宝箱时，全员中毒，损失了20%血量！",
        _ => null,
    };

    // The member names of these requests are part of the server's protocol.
    private sealed record MapReq(int mapId, List<int>? nodeId = null);
    private sealed record ResMapId(int nodeId, string? heroId = null, int goodsId = 0, int count = 0, int buffId = 0);
    private sealed record ResMapskip(int nodeId, bool skip);
    private sealed record ResExploreShopInfo(int nodeId, int goodsId, long count);
}
