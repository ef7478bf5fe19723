namespace Toybox.Config;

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

public class GoodsPriceInfo
{
    public int coinId;
    public string coinName = "";
    public int price;
    public int originalPrice;
}
