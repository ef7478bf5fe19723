namespace Toybox.Config;

/// <summary>How often the player has refreshed a shop, and what the next time costs.</summary>
public class ShopPlayerInfo
{
    /// <summary>Paid refreshes until now. Their maximum is <see cref="maxRefreshCount"/>.</summary>
    public int refreshCount;
    public int freeRefreshCountLeft;
    /// <summary>Free refreshes until now.</summary>
    public int freeRefreshCount;
    /// <summary>How many free refreshes the player can have at the same time.</summary>
    public int maxFreeRefreshCount;
    public int nextRefreshCost;
    /// <summary>In milliseconds since 1970; 0 while the player has all free refreshes.</summary>
    public long nextFreeRefreshTime;
    public int maxRefreshCount;
}

/// <summary>Goods in a shop, with the player's purchases.</summary>
public class ShopGoodsInfo
{
    public int goodsId;
    /// <summary>A <see cref="ShopLimitType"/>: the period in which the player can buy at most "limitCount", and has bought "buyCount".</summary>
    public int limitType;
    public long limitCount;
    public long buyCount;
    public bool unlocked;

    /// <summary>The price in percent of the full price.</summary>
    public int discount;

    public List<GoodsPriceInfo> price = [];
}

/// <summary>A price, with and without the discount.</summary>
public class GoodsPriceInfo
{
    public int coinId;
    public string coinName = "";
    public int price;
    public int originalPrice;
}
