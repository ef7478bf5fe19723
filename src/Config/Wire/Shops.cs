namespace Toybox.Config;

/// <summary>How often the player has refreshed a shop, and what the next time costs.</summary>
public class ShopPlayerInfo
{
    public int refreshCount;
    public int freeRefreshCountLeft;
    public int freeRefreshCount;
    public int maxFreeRefreshCount;
    public int nextRefreshCost;
    public long nextFreeRefreshTime;
    public int maxRefreshCount;
}

/// <summary>Goods in a shop, with the player's purchases.</summary>
public class ShopGoodsInfo
{
    public int goodsId;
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
