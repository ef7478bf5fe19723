namespace Toybox.Config;

/// <summary>Shop rules that the screens and the server share.</summary>
public static class ShopRules
{
    /// <summary>The goods that are offered when the player has too few tickets for a summon.</summary>
    public const int SummonTicket = 120101;

    /// <summary>How many pieces one purchase can contain at most.</summary>
    public const int MaxAtOnce = 999;

    /// <summary>The group of "shopGroup" whose goods are the cards of the recharge mall.</summary>
    public const int RechargeGroup = 1901;

    // The id of a shop page's feature is the shop's id plus this number.
    private const int PageFeatures = 20;
    private const int FirstSevenDayShop = 101;

    /// <summary>The feature that must be unlocked before this shop sells anything.</summary>
    public static E_SYSTEM_TYPE FeatureOf(int shop) => (ShopType)shop switch
    {
        >= ShopType.Mysterious and <= ShopType.Meritorious => (E_SYSTEM_TYPE)(shop + PageFeatures),
        ShopType.Growth => E_SYSTEM_TYPE.Event,
        >= (ShopType)FirstSevenDayShop => E_SYSTEM_TYPE.QiRi,
        _ => E_SYSTEM_TYPE.Shop,
    };

    /// <summary>The shop page of one of the features Shop1 to Shop8.</summary>
    public static ShopType PageOf(E_SYSTEM_TYPE feature) => (ShopType)((int)feature - PageFeatures);

    /// <summary>The first price, which is the only one that is used.</summary>
    public static GoodsPriceInfo Price(this ShopGoodsInfo goods) => goods.price.Count > 0 ? goods.price[0] : new();

    /// <summary>How many more the player may buy. A limit without a period never resets; 0 means that there is no limit.</summary>
    public static long RemainingCount(this ShopGoodsInfo goods) => goods.limitCount == 0 ? MaxAtOnce : Math.Max(0, goods.limitCount - goods.buyCount);
}
