namespace Toybox.Server;

public sealed class Shops : Module
{
    [Call("shop.ShopById")]
    private List<ShopInfo> Some(Player player, ShopIds request)
    {
        Refusal.If(request.id.Length > 30, "一次查询的商店太多");
        return [.. request.id.Select(id => Tables.Tables.Rows<ShopInfo>().Find(row => row.id == id) ?? throw new Refusal("没有这个商店")).Select(row => Stock(player, row))];
    }

    private ShopInfo Stock(Player player, ShopInfo row)
    {
        var state = player.Look<ShopState>();
        string[] groups = row.shopGroupId.Split('|', StringSplitOptions.RemoveEmptyEntries);
        int level = player.Look<Profile>().level;
        return new()
        {
            id = row.id, shopType = row.shopType,
            expireAt = (ShopRefreshType)row.refreshTime switch
            {
                ShopRefreshType.DayRefresh => World.Clock.NextDay,
                ShopRefreshType.WeekRefresh => World.Clock.NextWeek,
                _ => 0,
            },
            playerInfo = new() { maxFreeRefreshCount = row.freeMax },
            goods = [.. groups.SelectMany(group => Tables.shopGroupCfg.cfgData.Where(entry => entry.groupId == PubUtils.ToInt(group)))
                .Select(entry => Goods(entry, state.bought.GetValueOrDefault(Key(row.id, entry.goodsId)), level))],
        };
    }

    private ShopGoodsInfo Goods(ShopGroupInfo entry, long bought, int level)
    {
        var goods = Tables.goodsInfoCfg[entry.goodsId];
        int off = PubUtils.ToInt(goods.offValue) is > 0 and < 100 and var percent ? percent : 100;
        return new()
        {
            goodsId = goods.id, limitType = (int)entry.limitType, buyCount = bought, discount = off,
            // Nothing but a limit tells the client that something is left.
            limitCount = entry.limitCount > 0 ? entry.limitCount : 999,
            unlocked = goods.unlock != (int)GoodUnlockType.PlayerLevel || level >= goods.unlockpre,
            price = [new()
            {
                coinId = goods.exchangeId, coinName = Tables.itemCfg[goods.exchangeId].name,
                price = goods.exchangeCount * off / 100, originalPrice = goods.exchangeCount,
            }],
        };
    }

    internal static string Key(int shop, int goods) => $"{shop}/{goods}";

    private sealed record ShopIds(int[] id);
}

[Part("shops")]
public sealed class ShopState
{
    /// <summary>Purchases in the running period by shop and goods.</summary>
    public Dictionary<string, long> bought = [];
}
