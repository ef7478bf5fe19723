using Main;

namespace Toybox.Client;

// The party's actions at the nodes. Each returns whether the server has accepted it; only then does the party move there.
public sealed partial class NetworkExplore
{
    /// <summary>The buffs of this run; null until they are loaded.</summary>
    public List<int>? addedBuffs;

    /// <summary>The latest fetch of <see cref="addedBuffs"/>.</summary>
    public Task addedBuffsOperation = Task.CompletedTask;

    public bool isGainAddedBuffs => !addedBuffsOperation.IsCompleted;

    /// <summary>Reports the fight at <see cref="curMapInfo"/>, or skips the node.</summary>
    public Task<bool> DoMonsterEvent(bool isFright)
    {
        var monsters = (ExploreMonsterInfo)curMapInfo!.nodeInfo!;
        var report = new DoMonsterInfo { nodeId = curMapInfo.id, skip = !isFright };
        if (isFright)
        {
            report.enemyHp = monsters.enemyHp;
            report.heroHp = curBattleHero.ToDictionary(static hero => hero.id, static hero => hero.curHp);
        }
        return Act<ExploreMonsterInfo>(report.nodeId, report, after =>
        {
            (monsters.enemyHp, monsters.buffList) = (after.enemyHp, after.buffList);
            (monsters.passed, monsters.buffReceived) = (after.passed, after.buffReceived);
            (monsters.skiped, monsters.allowSkip) = (after.skiped, after.allowSkip);
        }, passes: false);
    }

    public Task<bool> DoSurvivorEvent(int nodeId, string heroId) => Act<ReqExploreSurvivorInfo>(nodeId, new ResMapId(nodeId, heroId), rescued =>
    {
        exploreInfo!.hireHeros.Add(new() { heroInfo = rescued.heroInfo, heroStatus = rescued.heroStatus });
        Join(rescued.heroInfo, rescued.heroStatus);
    });

    public Task<bool> DoHospitalEvent(int nodeId) => Act<Dictionary<string, int>>(nodeId, new ResMapId(nodeId), healed =>
    {
        foreach (var (uid, hp) in healed)
            if (statusInfosDictionary.TryGetValue(uid, out var status)) status.hp = status.curHp = hp;
    });

    public Task<bool> DoReviveEvent(int nodeId, string heroId) =>
        Act<ExploreHeroInfo>(nodeId, new ResMapId(nodeId, heroId), revived => Update([revived]));

    public Task<bool> DoOpenTreasure(int nodeId, bool isSkip) => Act<object>(nodeId, OpenOrSkip(nodeId, isSkip));

    public Task<bool> DoOpenTrapTreasure(int nodeId, bool isSkip) => Act<ExploreTreasureResult?>(nodeId, OpenOrSkip(nodeId, isSkip), trap =>
    {
        if (trap == null) return;
        if (TrapText(trap.trapType) is { } text) MessageUI.Ins.AddMessage(text);
        Update(trap.heroStatus);
    });

    public Task<bool> DobuyGoods(int nodeId, int goodsId, long count) =>
        Act<ShopGoodsInfo>(nodeId, new ResExploreShopInfo(nodeId, goodsId, count), passes: false);

    public Task<bool> DoSkipShop(int nodeId) => Act<object>(nodeId, new ResMapskip(nodeId, true));

    public Task<bool> DoAllRevive() => Change<object>("expedition.Revive", null, _ =>
    {
        foreach (var status in statusInfosDictionary.Values) (status.alive, status.curHp) = (true, status.hp);
    });

    public Task<bool> DoAddBuff(int nodeId, int buffId) =>
        Change<List<ExploreHeroInfo>>("expedition.AddBuff", new ResMapId(nodeId, buffId: buffId), statuses =>
    {
        mapDictionary.GetValueOrDefault(nodeId)?.nodeInfo?.passed = true;
        Update(statuses);
        ToGetAddedBuff();
    });

    public void ToGetAddedBuff()
    {
        addedBuffs = null;
        addedBuffsOperation = GetAddedBuff();
    }

    private Task<bool> GetAddedBuff() =>
        Requests.Refresh<List<int>>("expedition.HeroBuffList", null, buffs => addedBuffs = buffs, failure: NodeFailure);

    private Task<bool> Act<T>(int nodeId, object request, Action<T>? apply = null, bool passes = true) =>
        Change<T>("expedition.DoNodeEvent", request, reply =>
    {
        if (!mapDictionary.TryGetValue(nodeId, out var node)) return;
        exploreInfo!.curMapNodeId = nodeId;
        curFloor = node.floor;
        if (passes) node.nodeInfo?.passed = true;
        apply?.Invoke(reply);
    });

    private async Task<bool> Change<T>(string call, object? request, Action<T> apply)
    {
        bool isDone = await Requests.Change<T>(call, request, reply =>
        {
            apply(reply);
            RedDots.Changed();
            return Task.CompletedTask;
        }, failure: NodeFailure);
        // The server may have done it although its reply was lost, so the map must be read again.
        isStale |= !isDone;
        return isDone;
    }

    private static object OpenOrSkip(int nodeId, bool isSkip) => isSkip ? new ResMapskip(nodeId, true) : new ResMapId(nodeId);

    private static string? TrapText(int trapType) => trapType switch
    {
        ExploreTreasureResult.Faint => "在开宝箱时，有一名伙伴过于激动晕了过去，血量-50%",
        ExploreTreasureResult.Pitfall => "在开宝箱时，有一名伙伴落入了陷阱，逝者安息~",
        ExploreTreasureResult.Poison => "在开宝箱时，全员中毒，损失了20%血量！",
        _ => null,
    };

    private sealed record MapReq(int mapId, List<int>? nodeId = null);
    private sealed record ResMapId(int nodeId, string? heroId = null, int goodsId = 0, int count = 0, int buffId = 0);
    private sealed record ResMapskip(int nodeId, bool skip);
    private sealed record ResExploreShopInfo(int nodeId, int goodsId, long count);
}
