using Main;

namespace Toybox.Client;

/// <summary>
/// Caches every shop that the player has opened. Loading a shop replaces its copy and
/// notifies the listeners of that shop; a purchase only changes the count in the copy.
/// </summary>
public sealed class NetworkShop : IStartService
{
    private const int PollMs = 1000, RetrySeconds = 10;
    private const string ReadFailure = "获取商店信息失败:";

    public readonly Dictionary<ShopType, ShopInfo> shopDictionary = [];
    public readonly Dictionary<ShopType, ActionHandler> onRefreshShop = [];

    /// <summary>Called after the refresh counters of a shop were replaced.</summary>
    public readonly ActionHandler<ShopType> onRefreshPlayerInfo = new();

    /// <summary>Called with the shop and the goods after a purchase.</summary>
    public readonly ActionHandler<(int shopType, int goodsId)> onGoodsBuy = new();

    /// <summary>Set when the screen with the growth gifts opens.</summary>
    public bool HasSeenGrowthGifts;

    /// <summary>The real time until which the polling skips a shop.</summary>
    private readonly Dictionary<ShopType, double> pollAfter = [];

    /// <summary>The player's level when each shop was loaded, because a higher level may unlock goods.</summary>
    private readonly Dictionary<ShopType, int> readAtLevel = [];

    public static NetworkShop inst => GameContext.Current.Get<NetworkShop>();

    private static long Now => NetworkMgr.inst.serverTime;

    public async Task Init()
    {
        await Requests.KeepFresh(ReadKnown);
        TimerManager.instance.doLoop(PollMs, OnUpdate);
    }

    public void On(ShopType type, object caller, Action action)
    {
        if (!onRefreshShop.TryGetValue(type, out var handlers)) onRefreshShop[type] = handlers = new();
        handlers.On(caller, action);
    }

    public void Clear(object caller)
    {
        foreach (var handlers in onRefreshShop.Values) handlers.Clear(caller);
    }

    public void Clear(object caller, ShopType type) => onRefreshShop.GetValueOrDefault(type)?.Clear(caller);

    /// <summary>Delivers a shop from the cache, or loads it when it is missing or expired. Returns false on failure.</summary>
    public async Task<bool> OnCheckGetShop(ShopType type, bool wait = false)
    {
        if (!shopDictionary.TryGetValue(type, out var shop) || shop.expireAt <= Now) return await OnGetShop([type], wait);
        NotifyScreens(type);
        return true;
    }

    /// <param name="wait">When true, the wait overlay covers the screen, and the player sees an error message.</param>
    public Task<bool> OnGetShop(ShopType[] types, bool wait = false) =>
        Requests.Refresh<List<ShopInfo>>("shop.ShopById", IdsOf(types), Store, wait, ReadFailure);

    /// <summary>Requests new goods.</summary>
    public async Task<bool> OnRefreshShop(ShopType[] types)
    {
        var shops = await Requests.ChangeAndGet<List<ShopInfo>>("shop.RefreshShopById", IdsOf(types), failure: ReadFailure);
        if (shops != null) Store(shops);
        return shops != null;
    }

    public Task<bool> OnPlayerInfo(ShopType shopType) => Requests.Refresh<ShopPlayerInfo>("shop.PlayerInfo", new Id((int)shopType), counters =>
    {
        shopDictionary.GetValueOrDefault(shopType)?.playerInfo = counters;
        onRefreshPlayerInfo.Invoke(shopType);
    }, failure: "获取商店个人信息失败:");

    /// <summary>Buys from any shop, cached or not. The player sees what he has bought, or why it failed.</summary>
    public async Task<bool> OnBuy(int shopType, int goodsId, int count)
    {
        var bought = await Requests.ChangeAndGet<ShopGoodsInfo>("shop.Buy", new BuyInfo(shopType, goodsId, count), failure: "购买商品失败:");
        if (bought == null) return false;
        Find((ShopType)shopType, goodsId)?.buyCount = bought.buyCount;
        onGoodsBuy.Invoke((shopType, goodsId));
        RedDots.Changed();
        MessageUI.Ins.AddMessage("你已成功获取" + CfgMgr.inst.goodsInfoCfg[goodsId].name);
        TrakMgr.inst.traceEvent($"shopbuy_{goodsId}");
        return true;
    }

    public ShopGoodsInfo? Find(ShopType type, int goodsId) => shopDictionary.GetValueOrDefault(type)?.goods.Find(goods => goods.goodsId == goodsId);

    /// <summary>Whether a growth gift can be claimed, or its screen hasn't been opened since the game started.</summary>
    public bool IsLevelGoodsRed() =>
        !HasSeenGrowthGifts
            || shopDictionary.GetValueOrDefault(ShopType.Growth)?.goods.Exists(static goods => goods is { unlocked: true, buyCount: 0 }) == true;

    private Task ReadKnown() => OnGetShop([.. shopDictionary.Keys.Append(ShopType.Growth).Distinct()]);

    private void Store(List<ShopInfo> shops)
    {
        foreach (var shop in shops)
        {
            var type = (ShopType)shop.id;
            shop.MergeInfo(CfgMgr.inst.Shops[shop.id]);
            shopDictionary[type] = shop;
            readAtLevel[type] = NetworkMgr.inst.UserLv;
            NotifyScreens(type);
        }
        RedDots.Changed();
    }

    private void NotifyScreens(ShopType type) => onRefreshShop.GetValueOrDefault(type)?.Invoke();

    private void OnUpdate()
    {
        foreach (var (type, shop) in shopDictionary.ToArray())
        {
            if (GameClock.Current.RealTime < pollAfter.GetValueOrDefault(type)) continue;
            bool mayUnlock = readAtLevel[type] != NetworkMgr.inst.UserLv && shop.goods.Exists(static goods => !goods.unlocked);
            if (mayUnlock || HasPassed(shop.expireAt)) Poll(type, () => OnGetShop([type])).Forget("an expired shop");
            else if (shop.expireAt != 0 && HasPassed(shop.playerInfo?.nextFreeRefreshTime ?? 0))
                Poll(type, () => OnPlayerInfo(type)).Forget("a free refresh");
        }
    }

    /// <summary>One request for a shop at a time, and a pause after one that failed.</summary>
    private async Task Poll(ShopType type, Func<Task<bool>> read)
    {
        pollAfter[type] = double.MaxValue;
        bool isRead = false;
        try
        {
            isRead = await read();
        }
        finally
        {
            pollAfter[type] = isRead ? 0 : GameClock.Current.RealTime + RetrySeconds;
        }
    }

    private static bool HasPassed(long moment) => moment != 0 && moment <= Now;

    private static Ids IdsOf(ShopType[] types) => new(Array.ConvertAll(types, static type => (int)type));

    private sealed record Ids(int[] id);
    private sealed record Id(int id);
    private sealed record BuyInfo(int shopId, int goodsId, int count);
}
