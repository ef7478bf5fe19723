using Main;

namespace Toybox.Client;

/// <summary>
/// Caches every shop that the player has opened. Loading a shop replaces its copy and
/// notifies the listeners of that shop; a purchase only changes the count in the copy.
/// </summary>
public sealed class NetworkShop : IStartService
{
    /// <summary>Milliseconds between two checks whether a cached shop is outdated.</summary>
    private const int PollMs = 1000;
    /// <summary>Seconds until the next try after a shop couldn't be loaded.</summary>
    private const int RetrySeconds = 10;
    private const string ReadFailure = "获取商店信息失败:";

    public readonly Dictionary<ShopType, ShopInfo> shopDictionary = [];

    /// <summary>The listeners of each shop, which are called when it has been loaded. Add one with <see cref="On"/>.</summary>
    public readonly Dictionary<ShopType, ActionHandler> onRefreshShop = [];

    /// <summary>Called when a shop has new refresh counters: how often the player can still replace its goods.</summary>
    public readonly ActionHandler<ShopType> onRefreshPlayerInfo = new();

    /// <summary>Called with the shop and the goods after a purchase.</summary>
    public readonly ActionHandler<(int shopType, int goodsId)> onGoodsBuy = new();

    /// <summary>Whether the player has opened the screen with the growth gifts since the game started.</summary>
    public bool HasSeenGrowthGifts;

    /// <summary>Until when the checks skip a shop, in seconds of <see cref="GameClock.RealTime"/>.</summary>
    private readonly Dictionary<ShopType, double> skipUntil = [];

    /// <summary>The player's level when each shop was loaded, because a higher level may unlock goods.</summary>
    private readonly Dictionary<ShopType, int> levelWhenLoaded = [];

    public static NetworkShop inst => GameContext.Current.Get<NetworkShop>();

    private static long Now => NetworkMgr.inst.serverTime;

    public async Task Init()
    {
        await Requests.KeepFresh(ReloadAll);
        TimerManager.instance.doLoop(PollMs, OnUpdate);
    }

    /// <summary>Calls <paramref name="action"/> whenever the shop has been loaded, until the caller, a screen or widget, is closed.</summary>
    public void On(ShopType type, object caller, Action action)
    {
        if (!onRefreshShop.TryGetValue(type, out var handlers)) onRefreshShop[type] = handlers = new();
        handlers.On(caller, action);
    }

    /// <summary>Nothing calls it, because subscriptions end with their owner. Removes a listener from all shops.</summary>
    public void Clear(object caller)
    {
        foreach (var handlers in onRefreshShop.Values) handlers.Clear(caller);
    }

    /// <summary>Nothing calls it. Removes a listener from one shop.</summary>
    public void Clear(object caller, ShopType type) => onRefreshShop.GetValueOrDefault(type)?.Clear(caller);

    /// <summary>Calls the shop's listeners. If the shop is missing in the cache or has expired, it is loaded first. Returns false on failure.</summary>
    public async Task<bool> OnCheckGetShop(ShopType type, bool wait = false)
    {
        // The time is 0 for a shop that never expires, so such a shop is loaded every time.
        if (!shopDictionary.TryGetValue(type, out var shop) || shop.expireAt <= Now) return await OnGetShop([type], wait);
        NotifyScreens(type);
        return true;
    }

    /// <param name="wait">When true, the wait overlay covers the screen, and the player sees an error message.</param>
    public Task<bool> OnGetShop(ShopType[] types, bool wait = false) =>
        Requests.Refresh<List<ShopInfo>>("shop.ShopById", IdsOf(types), Store, wait, ReadFailure);

    /// <summary>Replaces the goods of some shops with new ones, which may cost something.</summary>
    public async Task<bool> OnRefreshShop(ShopType[] types)
    {
        var shops = await Requests.ChangeAndGet<List<ShopInfo>>("shop.RefreshShopById", IdsOf(types), failure: ReadFailure);
        if (shops != null) Store(shops);
        return shops != null;
    }

    /// <summary>Loads the refresh counters of a shop.</summary>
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

    /// <summary>The goods in the cached shop; null if they aren't there.</summary>
    public ShopGoodsInfo? Find(ShopType type, int goodsId) => shopDictionary.GetValueOrDefault(type)?.goods.Find(goods => goods.goodsId == goodsId);

    /// <summary>Whether a growth gift can be claimed, or its screen hasn't been opened since the game started.</summary>
    public bool IsLevelGoodsRed()
    {
        if (!HasSeenGrowthGifts) return true;
        var gifts = shopDictionary.GetValueOrDefault(ShopType.Growth)?.goods ?? [];
        return gifts.Exists(static gift => gift is { unlocked: true, buyCount: 0 });
    }

    /// <summary>Loads all cached shops, and the growth gifts, whose red dot must be known from the start.</summary>
    private Task ReloadAll() => OnGetShop([.. shopDictionary.Keys.Append(ShopType.Growth).Distinct()]);

    private void Store(List<ShopInfo> shops)
    {
        foreach (var shop in shops)
        {
            var type = (ShopType)shop.id;
            // Adds the name and the other values that the server doesn't send.
            shop.MergeInfo(CfgMgr.inst.Shops[shop.id]);
            shopDictionary[type] = shop;
            levelWhenLoaded[type] = NetworkMgr.inst.UserLv;
            NotifyScreens(type);
        }
        RedDots.Changed();
    }

    private void NotifyScreens(ShopType type) => onRefreshShop.GetValueOrDefault(type)?.Invoke();

    /// <summary>Loads the shops that have expired, that may have new goods after a level-up, or whose free refresh is ready.</summary>
    private void OnUpdate()
    {
        foreach (var (type, shop) in shopDictionary.ToArray())
        {
            if (GameClock.Current.RealTime < skipUntil.GetValueOrDefault(type)) continue;
            bool mayUnlockGoods = levelWhenLoaded[type] != NetworkMgr.inst.UserLv && shop.goods.Exists(static goods => !goods.unlocked);
            // A shop that never expires is loaded at every visit anyway.
            bool hasFreeRefresh = shop.expireAt != 0 && HasPassed(shop.playerInfo?.nextFreeRefreshTime ?? 0);
            if (mayUnlockGoods || HasPassed(shop.expireAt)) Load(type, () => OnGetShop([type])).Forget("an expired shop");
            // The reply has the time of the next free refresh, or 0 if the player has all of them, so this isn't repeated every second.
            else if (hasFreeRefresh) Load(type, () => OnPlayerInfo(type)).Forget("a free refresh");
        }
    }

    /// <summary>Sends one request for a shop at a time, and pauses the checks of this shop after a failure.</summary>
    private async Task Load(ShopType type, Func<Task<bool>> request)
    {
        skipUntil[type] = double.MaxValue;
        bool isLoaded = false;
        try
        {
            isLoaded = await request();
        }
        finally
        {
            skipUntil[type] = isLoaded ? 0 : GameClock.Current.RealTime + RetrySeconds;
        }
    }

    /// <param name="moment">In server time; 0 means never.</param>
    private static bool HasPassed(long moment) => moment != 0 && moment <= Now;

    private static Ids IdsOf(ShopType[] types) => new(Array.ConvertAll(types, static type => (int)type));

    // The member names of these requests are part of the server's protocol.
    private sealed record Ids(int[] id);
    private sealed record Id(int id);
    private sealed record BuyInfo(int shopId, int goodsId, int count);
}
