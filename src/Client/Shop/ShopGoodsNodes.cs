using Toybox.Client;

namespace Main;

/// <summary>A free gift in the shop. The player claims it with a tap.</summary>
public partial class ShopGoodsNode1
{
    /// <summary>The number of background pictures, which the gifts use in turn.</summary>
    private const int BackgroundCount = 4;

    public int shopType, index;

    /// <summary>The goods as the server has sent them, and their row in the table.</summary>
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodsInfo = new();

    private bool CanBeClaimed => netGoodsInfo is { unlocked: true, buyCount: 0 };

    public override void onStart()
    {
        onClick.Add(DoBuy);
        NetworkShop.inst.onGoodsBuy.On(this, OnBuy);
    }

    public void Init(ShopGoodsInfo good)
    {
        netGoodsInfo = good;
        goodsInfo = CfgMgr.inst.goodsInfoCfg[good.goodsId];
        Refresh();
    }

    public void Refresh()
    {
        icon = UsefulStuff.toKitUrl($"shop_stress_bg{index % BackgroundCount + 1}");
        title = goodsInfo.name;
        m_gift.Url = UsefulStuff.toKitUrl(goodsInfo.icon);
        m_count.text = $"{goodsInfo.item?.count}";
        if (netGoodsInfo.unlocked) m_status.SelectedPage = CanBeClaimed ? "Unclaimed" : "Received";
        else m_status.SelectedPage = "Lock";
        m_wiggle.Repeat(CanBeClaimed);
    }

    public async Task DoBuy()
    {
        if (CanBeClaimed) await NetworkShop.inst.OnBuy(shopType, netGoodsInfo.goodsId, count: 1);
    }

    private void OnBuy((int ShopType, int GoodsId) bought)
    {
        if (bought == (shopType, netGoodsInfo.goodsId)) Refresh();
    }
}

/// <summary>A shop item with its price and its purchase limit.</summary>
public partial class ShopGoodsNode2 : IGoodsCell
{
    public int shopType { get; set; }
    public ShopGoodsInfo netGoodsInfo { get; set; } = new();

    GoodsParts IGoodsCell.Parts => new(m_itemNode, m_status, m_lockTitle, m_isDiscount, m_discount, m_limitType, m_limitBox, m_limit, m_button);

    /// <summary>Fills a list with the goods of a shop.</summary>
    /// <param name="delayOf">After how many seconds the goods with this index appear.</param>
    public static void Fill(UiList list, ShopInfo shop, Func<int, double> delayOf)
    {
        list.FillRow = (index, item) =>
        {
            var cell = (ShopGoodsNode2)item;
            cell.shopType = shop.id;
            cell.Init(shop.goods[index]);
            cell.DoShow(delayOf(index));
        };
        list.numItems = shop.goods.Count;
    }

    /// <summary>The gold button is yellow and the diamond button blue, so their coins need the icons with an outline.</summary>
    public static string CoinOnButton(int item) =>
        UsefulStuff.toKitUrl(item switch { E_ITEM_EASY.gold => "gold", E_ITEM_EASY.gem => "gem", _ => UsefulStuff.toItemCfg(item).icon });

    public override void onStart() => this.BindGoods();

    /// <param name="times">The delay in seconds.</param>
    public void DoShow(double times) => this.Appear(m_show, delay: times);
}

/// <summary>The same as <see cref="ShopGoodsNode2"/>, as a wide row.</summary>
public partial class ShopGoodsNode3 : IGoodsCell
{
    public int shopType { get; set; }
    public ShopGoodsInfo netGoodsInfo { get; set; } = new();

    GoodsParts IGoodsCell.Parts => new(m_itemNode, m_status, m_lockTitle, m_isDiscount, m_discount, m_limitType, m_limitBox, m_limit, m_button);

    public override void onStart() => this.BindGoods();

    /// <param name="times">The delay in seconds.</param>
    public void DoShow(double times) => this.Appear(m_show, delay: times);
}
