namespace Toybox.Server;

/// <summary>Every shop of the table "shop": its stock, its limits and its refreshes.</summary>
public sealed class Shops : Module
{
    private const int MaxShops = 30;

    public override void NewDay(Player player)
    {
        Renew(player, ShopLimitType.DayLimit);
        var today = DateOnly.FromDayNumber(player.Today);
        int month = today.Year * 12 + today.Month;
        if (player.ReadOnly<ShopState>().month == month) return;
        player.Part<ShopState>().month = month;
        Renew(player, ShopLimitType.MonthLimit);
    }

    public override void NewWeek(Player player) => Renew(player, ShopLimitType.WeekLimit);

    /// <summary>Resets the limits of this period, and the stock of the shops that change with it.</summary>
    private void Renew(Player player, ShopLimitType period)
    {
        var state = player.Part<ShopState>();
        foreach (var shop in Tables.Shops.cfgData)
        {
            foreach (var entry in ShopStock.Groups(Tables, shop).SelectMany(group => group).Where(entry => entry.limitType == period))
                state.bought.Remove(ShopState.Key(shop.id, entry.goodsId));
            if (shop.refreshTime == (int)period && state.stalls.TryGetValue(shop.id, out var stall)) stall.Renew();
        }
    }

    /// <summary>Locked shops may be looked at: the client reads some of them at its start.</summary>
    [Call("shop.ShopById")]
    private List<ShopInfo> Read(Player player, ShopIds request) => [.. Named(player, request).Select(stock => stock.Info())];

    [Call("shop.PlayerInfo")]
    private ShopPlayerInfo Counters(Player player, ShopId request) => new ShopStock(player, request.id).Counters();

    [Call("shop.RefreshShopById")]
    private List<ShopInfo> Refresh(Player player, ShopIds request)
    {
        var stocks = Named(player, request);
        foreach (var stock in stocks)
        {
            player.RequireOpen(ShopRules.FeatureOf(stock.Row.id));
            stock.Refresh();
        }
        return [.. stocks.Select(stock => stock.Info())];
    }

    [Call("shop.Buy")]
    private TaskShopGoods Buy(Player player, Purchase request)
    {
        var stock = new ShopStock(player, request.shopId);
        // Summoning tickets are sold in the summoning hall, so they can be bought even while the shop is locked.
        if (request.goodsId != ShopRules.SummonTicket) player.RequireOpen(ShopRules.FeatureOf(request.shopId));
        bool isPack = SevenDays.CheckShop(player, request.shopId);
        var goods = stock.Info().goods.Find(goods => goods.goodsId == request.goodsId) ?? throw new Refusal("这件商品已经下架");
        Refusal.If(request.count is < 1 or > ShopRules.MaxAtOnce, "数量不正确");
        Refusal.If(!goods.unlocked, "商品尚未解锁");
        Refusal.If(request.count > goods.RemainingCount(), "已到达购买上限");

        player.Pay(goods.Price().coinId, (long)goods.Price().price * request.count);
        goods.buyCount += request.count;
        player.Part<ShopState>().bought[ShopState.Key(request.shopId, goods.goodsId)] = goods.buyCount;
        var item = Tables.goodsInfoCfg[goods.goodsId].item!;
        var bought = new rewardItem(item.type, item.id, item.count * request.count, item.value);
        var lines = goods.Price().price == 0 ? player.Give(bought) : player.GivePaid(bought);
        // The shop screen knows the names of the goods, but not what came out of a box.
        if (isPack || item.Type == rewardItem.RewardType.礼包4) player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, lines);
        player.CountForTasks(E_TASK_TARGET.Buy, request.count);
        return stock.Describe(goods);
    }

    private static List<ShopStock> Named(Player player, ShopIds request)
    {
        Refusal.If(request.id.Length > MaxShops, "一次查询的商店太多");
        return [.. request.id.Distinct().Select(id => new ShopStock(player, id))];
    }

    private sealed record ShopIds(int[] id);
    private sealed record ShopId(int id);
    private sealed record Purchase(int shopId, int goodsId, int count);
}

[Part("shops")]
public sealed class ShopState
{
    /// <summary>Purchases in the running period by shop and goods.</summary>
    public Dictionary<string, long> bought = [];

    /// <summary>The shops whose stock can be refreshed, by id.</summary>
    public Dictionary<int, ShopOffer> stalls = [];

    /// <summary>The month that the monthly limits count in.</summary>
    public int month;

    internal static string Key(int shop, int goods) => $"{shop}/{goods}";
}

/// <summary>What a refreshable shop offers to one player, and his refreshes there.</summary>
public sealed class ShopOffer
{
    /// <summary>The goods of each place; none until the player looks.</summary>
    public List<int> goods = [];

    public int paidRefreshes, freeRefreshes;
    public int freeLeft;

    /// <summary>When the wait for the next free refresh began.</summary>
    [StoredTime] public long freeSince;

    internal void Renew()
    {
        goods = [];
        paidRefreshes = freeRefreshes = 0;
    }
}
