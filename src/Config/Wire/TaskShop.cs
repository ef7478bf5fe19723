namespace Toybox.Config;

/// <summary>The packs on sale on one day of the seven-day event.</summary>
public class TaskShop
{
    public int id;
    public List<TaskShopGoods> goods = [];
}

public class TaskShopGoods
{
    public int goodsId;
    public string name = "";
    public int limitCount;
    public int buyCount;

    /// <summary>Percentage of the full price that is asked.</summary>
    public int discount;

    /// <summary>What is in the pack.</summary>
    public List<TaskShopSku> sku = [];
    public List<GoodsPriceInfo> price = [];
}

public class TaskShopSku
{
    public int itemType;
    public int itemTypeId;
    public string itemName = "";
    public int count;
}
