namespace Toybox.Config;

/// <summary>
/// The shops by id. Mysterious to Meritorious are the pages of the shopping street, which open one after another. 充值商城 is the recharge mall.
/// </summary>
public enum ShopType
{
    Base = 0, SpecialOffers = 1, GoldCoin = 2, Diamond = 3, Equip = 4, Random = 5, RechargeGift = 6,
    Mysterious = 11, department = 12, Hero = 13, GoldCasting = 14, Camp = 15, Competitive = 16, Adventure = 17, Meritorious = 18,
    充值商城 = 19, Growth = 20,
}

public enum ShopLimitType { NoLimit = 0, DayLimit = 1, WeekLimit = 2, MonthLimit = 3 }
public enum ShopRefreshType { NoRefresh = 0, DayRefresh = 1, WeekRefresh = 2, MonthRefresh = 3 }
public enum GoodUnlockType { PlayerLevel = 1 }

/// <summary>
/// One shop: a row of the table "shop" with its texts and refresh settings, and the server's record of it with the goods.
/// </summary>
public sealed class ShopInfo : ConfigData
{
    public string name = "", des = "";
    [Range(1)] public int shopType;
    /// <summary>A <see cref="ShopRefreshType"/>.</summary>
    [Range(0, 3)] public int refreshTime;
    /// <summary>Seconds until a free refresh; 0 for none.</summary>
    [Range(0)] public int freeCD;
    [RefersTo("item")] public int costId;

    // Only in the server's record: when the shop gets new goods (in milliseconds since 1970), the player's refreshes, and the goods.
    public long expireAt;
    public ShopPlayerInfo? playerInfo;
    public List<ShopGoodsInfo> goods = [];

    /// <summary>Currencies that the window shows, two at most; empty for gold and diamonds.</summary>
    [RefersTo("item", "|")] public string coin = "";
    /// <summary>The maximum number of free refreshes.</summary>
    [Range(0)] public int freeMax;
    /// <summary>The maximum number of paid refreshes until the stock resets by itself.</summary>
    [Range(0)] public int paidMax;
    /// <summary>Groups of "shopGroup" that it sells; several joined by "|".</summary>
    [RefersTo("shopGroup.groupId", "|")] public string shopGroupId = "";
    /// <summary>The price of the first refresh and the increase for each further one: first:more.</summary>
    public string costAdd = "";
    /// <summary>Nothing reads them.</summary>
    public string offValue = "", offChange = "";

    /// <summary>
    /// Completes this record from the server with the texts and settings of its table row. The client doesn't need the columns that are left out.
    /// </summary>
    public void MergeInfo(ShopInfo shopInfo)
    {
        name = shopInfo.name;
        des = shopInfo.des;
        shopType = shopInfo.shopType;
        refreshTime = shopInfo.refreshTime;
        freeCD = shopInfo.freeCD;
        costId = shopInfo.costId;
        coin = shopInfo.coin;
    }
}

/// <summary>Table "shopGroup": which goods a group holds, and how many a player may buy.</summary>
public sealed class ShopGroupInfo : ConfigData
{
    [Range(1)] public int groupId;
    [RefersTo("shopGoods", Required = true)] public int goodsId;
    public string goodsName = "";
    [Range(0)] public int limitCount;
    [Range(0, 3)] public ShopLimitType limitType;

    /// <summary>The column's name in the table; the server's records call it limitType.</summary>
    public ShopLimitType limitTime { set => limitType = value; }
}

/// <summary>Table "shopGoods": what is sold, and its price.</summary>
public sealed class GoodsInfo : ConfigData
{
    public string name = "", des = "";
    [Asset("image")] public string icon = "";
    /// <summary>The contents of one unit; null in the default row for an unknown id.</summary>
    public rewardItem? item;
    /// <summary>The id of the contents; their kind is in <see cref="item"/>.</summary>
    public int GoodsId;

    // These columns together describe the contents.
    [Range(1, 6)] public int goodsType { set => Item.type = value; }
    public int goodsId { set => GoodsId = Item.id = value; }
    [Range(1)] public int goodsNum { set => Item.count = value; }

    /// <summary>The currency and the price; for recharge cards the price is real money.</summary>
    [RefersTo("item")] public int exchangeId;
    [Range(0)] public int exchangeCount;
    /// <summary>Percent of the full price; 0 for no discount.</summary>
    [Cell("int")] public string offValue = "0";
    /// <summary>Nothing reads it.</summary>
    public string offChange = "";
    /// <summary>1: only available from the player level in unlockpre.</summary>
    [Range(0, 1)] public int unlock;
    [Range(0)] public int unlockpre;

    /// <summary>The price as a percentage of the full price.</summary>
    public int Percent => PubUtils.ToInt(offValue) is > 0 and < 100 and var off ? off : 100;

    public int Price => (int)((long)exchangeCount * Percent / 100);

    // Created by whichever of the columns is read first.
    private rewardItem Item => item ??= new();
}
