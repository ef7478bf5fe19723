namespace Toybox.Server;

/// <summary>
/// What one shop sells to one player. A shop's row lists groups of goods. Most shops sell all of them. A shop that can be refreshed sells
/// one of each group, and a refresh draws others.
/// </summary>
internal sealed class ShopStock
{
    private readonly Player player;

    /// <summary>All that the shop may ever sell, group by group.</summary>
    private readonly List<List<ShopGroupInfo>> groups;

    public ShopStock(Player player, int shopId)
    {
        this.player = player;
        Row = Tables.Shops[shopId];
        Refusal.If(Row.id == 0, "没有这个商店");
        groups = Groups(Tables, Row);
    }

    public ShopInfo Row { get; }

    private CfgMgr Tables => player.World.Tables;
    private ServerClock Clock => player.World.Clock;

    /// <summary>A refresh costs an item, or is free from time to time.</summary>
    private bool CanRefresh => Row.costId != 0 || Row.freeCD != 0;

    /// <summary>The time after which a free refresh recovers, in milliseconds; 0 when the shop has none.</summary>
    private long FreeRefreshMs => Row.freeCD * 1000L;

    /// <summary>All that a shop may ever sell, group by group.</summary>
    public static List<List<ShopGroupInfo>> Groups(CfgMgr tables, ShopInfo shop) =>
    [
        .. shop.shopGroupId.Split('|', StringSplitOptions.RemoveEmptyEntries)
            .Select(PubUtils.ToInt)
            .Select(group => tables.shopGroupCfg.cfgData.FindAll(entry => entry.groupId == group))
            .Where(group => group.Count > 0),
    ];

    /// <summary>The shop as the client reads it.</summary>
    public ShopInfo Describe()
    {
        var offered = Offered();
        // At the time "expireAt" the client reads the shop again. A daily limit in a weekly shop ends earlier, so the earliest end counts.
        // The shop's own period, "refreshTime", has the same numbers as the limits.
        var periods = offered.Select(entry => entry.limitType).Append((ShopLimitType)Row.refreshTime);
        return new()
        {
            id = Row.id,
            shopType = Row.shopType,
            expireAt = periods.Select(EndOf).Where(end => end > 0).DefaultIfEmpty(0).Min(),
            playerInfo = DescribeRefreshes(),
            goods = offered.ConvertAll(DescribeGoods),
        };
    }

    /// <summary>The goods with their name and contents.</summary>
    public TaskShopGoods DescribeInDetail(ShopGoodsInfo goods)
    {
        var row = Tables.goodsInfoCfg[goods.goodsId];
        var line = player.ToResultItem(row.item!);
        return new()
        {
            goodsId = goods.goodsId, limitType = goods.limitType, limitCount = goods.limitCount, buyCount = goods.buyCount,
            unlocked = goods.unlocked, discount = goods.discount, price = goods.price,
            name = row.name, unlock = row.unlock, unlockVal = row.unlockpre,
            sku = [new() { itemType = line.itemType, itemTypeId = line.itemTypeId, itemName = line.itemName ?? "", count = (int)line.count }],
        };
    }

    /// <summary>The player's refreshes, as the client reads them.</summary>
    public ShopPlayerInfo DescribeRefreshes()
    {
        if (!CanRefresh) return new();
        var offer = CurrentOffer();
        bool isRefreshRecovering = FreeRefreshMs > 0 && offer.freeLeft < Row.freeMax;
        return new()
        {
            refreshCount = offer.paidRefreshes,
            maxRefreshCount = Row.paidMax,
            nextRefreshCost = RefreshCost(offer),
            freeRefreshCount = offer.freeRefreshes,
            freeRefreshCountLeft = offer.freeLeft,
            maxFreeRefreshCount = Row.freeMax,
            nextFreeRefreshTime = isRefreshRecovering ? offer.freeSince + FreeRefreshMs : 0,
        };
    }

    /// <summary>Replaces all goods. Uses a free refresh if the player has one, otherwise he pays.</summary>
    public void Refresh()
    {
        Refusal.If(!CanRefresh, "这家商店不能刷新");
        var offer = CurrentOffer();
        if (offer.freeLeft > 0)
        {
            // The first refresh that is used starts the wait for the next one.
            if (offer.freeLeft >= Row.freeMax) offer.freeSince = Clock.Now;
            offer.freeLeft--;
            offer.freeRefreshes++;
        }
        else
        {
            Refusal.If(offer.paidRefreshes >= Row.paidMax, "您今日的刷新次数已到达上限");
            player.Pay(Row.costId, RefreshCost(offer));
            offer.paidRefreshes++;
        }
        // New goods are drawn when the shop is next read.
        offer.goods = [];
        var bought = player.Part<ShopState>().bought;
        // The player can buy goods with a limit per day, week or month again. Goods without such a period can be bought only once, and stay
        // sold out.
        foreach (var entry in groups.SelectMany(group => group).Where(entry => entry.limitType != ShopLimitType.NoLimit))
            bought.Remove(ShopState.Key(Row.id, entry.goodsId));
    }

    /// <summary>The price of the next refresh. It rises each time.</summary>
    private int RefreshCost(ShopOffer offer)
    {
        int firstCost = UsefulStuff.toCfgInt(Row.costAdd, 0, ':'), increase = UsefulStuff.toCfgInt(Row.costAdd, 1, ':');
        return firstCost + increase * offer.paidRefreshes;
    }

    /// <summary>The player's offer, after adding the free refreshes that have recovered since the last call.</summary>
    private ShopOffer CurrentOffer()
    {
        var offers = player.Part<ShopState>().stalls;
        if (!offers.TryGetValue(Row.id, out var offer)) offers[Row.id] = offer = new() { freeLeft = Row.freeMax };
        if (FreeRefreshMs == 0 || offer.freeLeft >= Row.freeMax) return offer;
        // If the clock was set back, the wait must not be longer than one full interval.
        offer.freeSince = Math.Min(offer.freeSince, Clock.Now);
        long recovered = (Clock.Now - offer.freeSince) / FreeRefreshMs;
        offer.freeLeft = (int)Math.Min(Row.freeMax, offer.freeLeft + recovered);
        offer.freeSince += recovered * FreeRefreshMs;
        return offer;
    }

    /// <summary>The goods that the player can buy now.</summary>
    private List<ShopGroupInfo> Offered()
    {
        if (!CanRefresh) return [.. groups.SelectMany(group => group)];
        var offer = CurrentOffer();
        // Groups without goods in the offer get new ones.
        var offered = groups.ConvertAll(group => group.Find(entry => offer.goods.Contains(entry.goodsId)) ?? Draw(group));
        offer.goods = offered.ConvertAll(entry => entry.goodsId);
        return offered;

        ShopGroupInfo Draw(List<ShopGroupInfo> group) => group[player.World.Dice.Range(0, group.Count)];
    }

    /// <summary>When the current day or week ends, in milliseconds since 1970; 0 for no limit.</summary>
    private long EndOf(ShopLimitType period) => period switch
    {
        // Monthly limits are rare, so the client simply reloads such a shop every day.
        ShopLimitType.DayLimit or ShopLimitType.MonthLimit => player.DayEnd,
        ShopLimitType.WeekLimit => player.WeekEnd,
        _ => 0,
    };

    private ShopGoodsInfo DescribeGoods(ShopGroupInfo entry)
    {
        var goods = Tables.goodsInfoCfg[entry.goodsId];
        bool needsPlayerLevel = goods.unlock == (int)GoodUnlockType.PlayerLevel;
        var price = new GoodsPriceInfo
        {
            coinId = goods.exchangeId,
            coinName = Tables.itemCfg[goods.exchangeId].name,
            price = goods.Price,
            originalPrice = goods.exchangeCount,
        };
        return new()
        {
            goodsId = goods.id,
            limitType = (int)entry.limitType,
            limitCount = entry.limitCount,
            buyCount = player.ReadOnly<ShopState>().bought.GetValueOrDefault(ShopState.Key(Row.id, goods.id)),
            unlocked = !needsPlayerLevel || player.ReadOnly<Profile>().level >= goods.unlockpre,
            discount = goods.Percent,
            price = [price],
        };
    }
}
