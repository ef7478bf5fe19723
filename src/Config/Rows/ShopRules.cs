namespace Toybox.Config;

/// <summary>What the shop screens and the server must agree on.</summary>
public static class ShopRules
{
    /// <summary>The goods that is offered where a summon lacks tickets.</summary>
    public const int SummonTicket = 120101;

    public const int MaxAtOnce = 999;

    /// <summary>The group of "shopGroup" whose goods are the cards of the recharge mall.</summary>
    public const int RechargeGroup = 1901;

    // The features of the shop pages have the ids of their shops, and so much more.
    private const int PageFeatures = 20;
    private const int FirstSevenDayShop = 101;

    /// <summary>What must be open before a shop sells.</summary>
    public static E_SYSTEM_TYPE FeatureOf(int shop) => (ShopType)shop switch
    {
        >= ShopType.Mysterious and <= ShopType.Meritorious => (E_SYSTEM_TYPE)(shop + PageFeatures),
        ShopType.Growth => E_SYSTEM_TYPE.Event,
        >= (ShopType)FirstSevenDayShop => E_SYSTEM_TYPE.QiRi,
        _ => E_SYSTEM_TYPE.Shop,
    };

    /// <summary>The shop page of one of the features Shop1 to Shop8.</summary>
    public static ShopType PageOf(E_SYSTEM_TYPE feature) => (ShopType)((int)feature - PageFeatures);

    /// <summary>The price that counts: the first.</summary>
    public static GoodsPriceInfo Price(this ShopGoodsInfo goods) => goods.price.Count > 0 ? goods.price[0] : new();

    /// <summary>How many more may be bought. A limit without a period holds for ever; a limit of 0 is none.</summary>
    public static long Room(this ShopGoodsInfo goods) => goods.limitCount == 0 ? MaxAtOnce : Math.Max(0, goods.limitCount - goods.buyCount);
}
