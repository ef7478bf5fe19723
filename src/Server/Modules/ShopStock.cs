namespace Toybox.Server;

/// <summary>The current state of one shop for one player. <see cref="Info"/> is what the client reads.</summary>
internal sealed class ShopStock
{
    private readonly Player player;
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

    /// <summary>A shop that can be refreshed has one place for each of its groups, and offers one item of the group there.</summary>
    private bool HasPlaces => Row.costId != 0 || Row.freeCD != 0;

    private long FreeEvery => Row.freeCD * 1000L;

    /// <summary>All that a shop may ever offer, group by group.</summary>
    public static List<List<ShopGroupInfo>> Groups(CfgMgr tables, ShopInfo shop) =>
    [
        .. shop.shopGroupId.Split('|', StringSplitOptions.RemoveEmptyEntries)
            .Select(PubUtils.ToInt)
            .Select(group => tables.shopGroupCfg.cfgData.FindAll(entry => entry.groupId == group))
            .Where(group => group.Count > 0),
    ];

    public ShopInfo Info()
    {
        var offered = Offered();
        // A daily limit in a weekly shop ends earlier, so the earliest end counts.
        var periods = offered.Select(entry => entry.limitType).Append((ShopLimitType)Row.refreshTime);
        return new()
        {
            id = Row.id,
            shopType = Row.shopType,
            expireAt = periods.Select(EndOf).Where(end => end > 0).DefaultIfEmpty(0).Min(),
            playerInfo = Counters(),
            goods = offered.ConvertAll(Goods),
        };
    }

    /// <summary>The goods with their name and contents.</summary>
    public TaskShopGoods Describe(ShopGoodsInfo goods)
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

    public ShopPlayerInfo Counters()
    {
        if (!HasPlaces) return new();
        var offer = Offer();
        return new()
        {
            refreshCount = offer.paidRefreshes,
            maxRefreshCount = Row.paidMax,
            nextRefreshCost = Cost(offer),
            freeRefreshCount = offer.freeRefreshes,
            freeRefreshCountLeft = offer.freeLeft,
            maxFreeRefreshCount = Row.freeMax,
            nextFreeRefreshTime = FreeEvery > 0 && offer.freeLeft < Row.freeMax ? offer.freeSince + FreeEvery : 0,
        };
    }

    /// <summary>Puts new goods in all places. Uses a free refresh if there is one.</summary>
    public void Refresh()
    {
        Refusal.If(!HasPlaces, "这家商店不能刷新");
        var offer = Offer();
        if (offer.freeLeft > 0)
        {
            if (offer.freeLeft >= Row.freeMax) offer.freeSince = Clock.Now;
            offer.freeLeft--;
            offer.freeRefreshes++;
        }
        else
        {
            Refusal.If(offer.paidRefreshes >= Row.paidMax, "您今日的刷新次数已到达上限");
            player.Pay(Row.costId, Cost(offer));
            offer.paidRefreshes++;
        }
        offer.goods = [];
        var bought = player.Part<ShopState>().bought;
        // Goods that can be bought only once stay sold out.
        foreach (var entry in groups.SelectMany(group => group).Where(entry => entry.limitType != ShopLimitType.NoLimit))
            bought.Remove(ShopState.Key(Row.id, entry.goodsId));
    }

    private int Cost(ShopOffer offer) =>
        UsefulStuff.toCfgInt(Row.costAdd, 0, ':') + UsefulStuff.toCfgInt(Row.costAdd, 1, ':') * offer.paidRefreshes;

    /// <summary>The player's offer, with the free refreshes that have recovered since the last call.</summary>
    private ShopOffer Offer()
    {
        var stalls = player.Part<ShopState>().stalls;
        if (!stalls.TryGetValue(Row.id, out var offer)) stalls[Row.id] = offer = new() { freeLeft = Row.freeMax };
        if (FreeEvery == 0 || offer.freeLeft >= Row.freeMax) return offer;
        // If the clock was set back, the wait must not be longer than one full interval.
        offer.freeSince = Math.Min(offer.freeSince, Clock.Now);
        long come = (Clock.Now - offer.freeSince) / FreeEvery;
        offer.freeLeft = (int)Math.Min(Row.freeMax, offer.freeLeft + come);
        offer.freeSince += come * FreeEvery;
        return offer;
    }

    private List<ShopGroupInfo> Offered()
    {
        if (!HasPlaces) return [.. groups.SelectMany(group => group)];
        var offer = Offer();
        var offered = groups.ConvertAll(group =>
            group.Find(entry => offer.goods.Contains(entry.goodsId)) ?? group[player.World.Dice.Range(0, group.Count)]);
        offer.goods = offered.ConvertAll(entry => entry.goodsId);
        return offered;
    }

    private long EndOf(ShopLimitType period) => period switch
    {
        // Monthly limits are rare, so the client simply reloads such a shop every day.
        ShopLimitType.DayLimit or ShopLimitType.MonthLimit => player.DayEnd,
        ShopLimitType.WeekLimit => player.WeekEnd,
        _ => 0,
    };

    private ShopGoodsInfo Goods(ShopGroupInfo entry)
    {
        var goods = Tables.goodsInfoCfg[entry.goodsId];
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
            unlocked = goods.unlock != (int)GoodUnlockType.PlayerLevel || player.ReadOnly<Profile>().level >= goods.unlockpre,
            discount = goods.Percent,
            price = [price],
        };
    }
}
