namespace Toybox.Server;

/// <summary>Every shop of the table "shop": its stock, its limits and its refreshes.</summary>
public sealed class Shops : Module
{
    private const int MaxShops = 30;

    public override void NewDay(Player player)
    {
        Reset(player, ShopLimitType.DayLimit);
        var today = DateOnly.FromDayNumber(player.Today);
        int month = today.Year * 12 + today.Month;
        if (player.ReadOnly<ShopState>().month == month) return;
        player.Part<ShopState>().month = month;
        Reset(player, ShopLimitType.MonthLimit);
    }

    public override void NewWeek(Player player) => Reset(player, ShopLimitType.WeekLimit);

    /// <summary>Resets the limits of this period, and the stock of the shops that change with it.</summary>
    private void Reset(Player player, ShopLimitType period)
    {
        var state = player.Part<ShopState>();
        foreach (var shop in Tables.Shops.cfgData)
        {
            var entries = ShopStock.Groups(Tables, shop).SelectMany(group => group);
            foreach (var entry in entries.Where(entry => entry.limitType == period)) state.bought.Remove(ShopState.Key(shop.id, entry.goodsId));
            // ShopRefreshType has the same numbers as ShopLimitType.
            if (shop.refreshTime == (int)period && state.stalls.TryGetValue(shop.id, out var offer)) offer.Reset();
        }
    }

    /// <summary>Locked shops may be read: the client reads some of them at its start.</summary>
    [Call("shop.ShopById")]
    private List<ShopInfo> Read(Player player, ShopsRequest request) => [.. StocksIn(player, request).Select(stock => stock.Describe())];

    [Call("shop.PlayerInfo")]
    private ShopPlayerInfo Refreshes(Player player, ShopRequest request) => new ShopStock(player, request.id).DescribeRefreshes();

    [Call("shop.RefreshShopById")]
    private List<ShopInfo> Refresh(Player player, ShopsRequest request)
    {
        var stocks = StocksIn(player, request);
        foreach (var stock in stocks)
        {
            player.RequireOpen(ShopRules.FeatureOf(stock.Row.id));
            stock.Refresh();
        }
        return [.. stocks.Select(stock => stock.Describe())];
    }

    [Call("shop.Buy")]
    private TaskShopGoods Buy(Player player, PurchaseRequest request)
    {
        var stock = new ShopStock(player, request.shopId);
        // Summoning tickets are sold in the summoning hall, so they can be bought even while the shop is locked.
        if (request.goodsId != ShopRules.SummonTicket) player.RequireOpen(ShopRules.FeatureOf(request.shopId));
        bool isEventShop = SevenDays.IsEventShop(player, request.shopId);
        var goods = stock.Describe().goods.Find(goods => goods.goodsId == request.goodsId) ?? throw new Refusal("这件商品已经下架");
        Refusal.If(request.count is < 1 or > ShopRules.MaxAtOnce, "数量不正确");
        Refusal.If(!goods.unlocked, "商品尚未解锁");
        Refusal.If(request.count > goods.RemainingCount(), "已到达购买上限");

        player.Pay(goods.Price().coinId, (long)goods.Price().price * request.count);
        goods.buyCount += request.count;
        player.Part<ShopState>().bought[ShopState.Key(request.shopId, goods.goodsId)] = goods.buyCount;
        var unit = Tables.goodsInfoCfg[goods.goodsId].item!;
        var bought = new rewardItem(unit.type, unit.id, unit.count * request.count, unit.value);
        // What costs nothing is a reward, and rewards are given in full, even above an item's cap.
        var lines = goods.Price().price == 0 ? player.Give(bought) : player.GivePaid(bought);
        // Shop screens show by themselves what was bought, but don't know what came out of a box. For the event's packs, the reward window
        // always opens.
        bool isBox = unit.Type == rewardItem.RewardType.礼包4;
        if (isEventShop || isBox) player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, lines);
        player.CountForTasks(E_TASK_TARGET.Buy, request.count);
        return stock.DescribeInDetail(goods);
    }

    /// <summary>The shops whose ids the request lists.</summary>
    private static List<ShopStock> StocksIn(Player player, ShopsRequest request)
    {
        Refusal.If(request.id.Length > MaxShops, "一次查询的商店太多");
        return [.. request.id.Distinct().Select(id => new ShopStock(player, id))];
    }

    private sealed record ShopsRequest(int[] id);
    private sealed record ShopRequest(int id);
    private sealed record PurchaseRequest(int shopId, int goodsId, int count);
}

[Part("shops")]
public sealed class ShopState
{
    /// <summary>How often the player has bought each of the goods in the current day, week or month: see <see cref="Key"/>.</summary>
    public Dictionary<string, long> bought = [];

    /// <summary>What the shops whose stock can be refreshed offer to the player, by shop id.</summary>
    public Dictionary<int, ShopOffer> stalls = [];

    /// <summary>The month in which the monthly limits count, as a number of months since the year 0.</summary>
    public int month;

    internal static string Key(int shop, int goods) => $"{shop}/{goods}";
}

/// <summary>What a refreshable shop offers to one player, and his refreshes there.</summary>
public sealed class ShopOffer
{
    /// <summary>The goods on offer; empty until the player looks at them.</summary>
    public List<int> goods = [];

    /// <summary>How often the player has refreshed the offer, since the stock was last reset.</summary>
    public int paidRefreshes, freeRefreshes;

    /// <summary>The free refreshes that the player has now.</summary>
    public int freeLeft;

    /// <summary>When the wait for the next free refresh began.</summary>
    [StoredTime] public long freeSince;

    internal void Reset()
    {
        goods = [];
        paidRefreshes = freeRefreshes = 0;
    }
}
