using Toybox.Client;

namespace Main;

/// <summary>A free gift: a tap takes it.</summary>
public partial class ShopGoodsNode1
{
    private const int Grounds = 4;

    public int shopType, index;
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodsInfo = new();

    private bool IsWaiting => netGoodsInfo is { unlocked: true, buyCount: 0 };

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
        icon = UsefulStuff.toKitUrl($"shop_stress_bg{index % Grounds + 1}");
        title = goodsInfo.name;
        m_gift.url = UsefulStuff.toKitUrl(goodsInfo.icon);
        m_count.text = $"{goodsInfo.item?.count}";
        m_status.selectedPage = !netGoodsInfo.unlocked ? "Lock" : IsWaiting ? "Unclaimed" : "Received";
        m_wiggle.Repeat(IsWaiting);
    }

    public async Task DoBuy()
    {
        if (IsWaiting) await NetworkShop.inst.OnBuy(shopType, netGoodsInfo.goodsId, 1);
    }

    private void OnBuy((int, int) bought)
    {
        if (bought == (shopType, netGoodsInfo.goodsId)) Refresh();
    }
}

/// <summary>A goods with its price and its limit.</summary>
public partial class ShopGoodsNode2
{
    private const int FullPrice = 100;

    public int shopType;
    public ShopGoodsInfo netGoodsInfo = new();
    public GoodsInfo goodInfo = new();

    /// <summary>Fills a list with the goods of a shop; each appears after the seconds that its place gives.</summary>
    public static void Fill(UiList list, ShopInfo shop, Func<int, double> delayOf)
    {
        list.itemRenderer = (index, item) =>
        {
            var cell = (ShopGoodsNode2)item;
            cell.shopType = shop.id;
            cell.Init(shop.goods[index]);
            cell.DoShow(delayOf(index));
        };
        list.numItems = shop.goods.Count;
    }

    /// <summary>Gold lies on yellow and diamonds on blue, so these two need the pictures with an ink line.</summary>
    public static string CoinOnButton(int item) =>
        UsefulStuff.toKitUrl(item switch { E_ITEM_EASY.gold => "gold", E_ITEM_EASY.gem => "gem", _ => UsefulStuff.toItemCfg(item).icon });

    public override void onStart()
    {
        m_button.onClick.Add(DoBuy);
        NetworkShop.inst.onGoodsBuy.On(this, OnBuy);
    }

    public void Init(ShopGoodsInfo shopGoodsInfo)
    {
        netGoodsInfo = shopGoodsInfo;
        goodInfo = CfgMgr.inst.goodsInfoCfg[shopGoodsInfo.goodsId];
        Refresh();
    }

    public void Refresh()
    {
        var goods = netGoodsInfo;
        if (goodInfo.item != null) m_itemNode.init(goodInfo.item);
        title = goodInfo.name;
        m_isDiscount.selectedPage = goods.discount == FullPrice ? "NO" : "YES";
        m_discount.text = $"{goods.discount}%";
        m_limitType.selectedIndex = goods.limitType;
        m_limitBox.visible = goods.limitCount != 0;
        m_limit.text = $"{goods.buyCount}/{goods.limitCount}";

        string status = !goods.unlocked ? "Lock" : goods.Room() > 0 ? "None" : "Empty";
        m_status.selectedPage = status;
        m_itemNode.m_isEmtpy.selectedPage = status == "Empty" ? "YES" : "NO";
        m_lockTitle.text = goodInfo.unlock == (int)GoodUnlockType.PlayerLevel ? $"等级{goodInfo.unlockpre}解锁" : "未解锁";

        var price = goods.Price();
        m_button.icon = CoinOnButton(price.coinId);
        m_button.title = UsefulStuff.ToUnit(price.price);
        m_button.m_payBox.visible = goods.unlocked;
        m_button.m_bg.style = price.coinId == E_ITEM_EASY.gem ? "button.secondary" : "button.primary";
        m_button.greyed = status != "None";
    }

    public void DoShow(double times) => this.Appear(m_show, times);

    public void DoBuy()
    {
        // The dialogs let touches through while they grow and shrink.
        if (UIMgr.Ins.isOpen<ShopBuyUI>() || UIMgr.Ins.isOpen<ShopCheckUI>()) return;
        var price = netGoodsInfo.Price();
        if (!netGoodsInfo.unlocked) MessageUI.Ins.AddMessage(m_lockTitle.text);
        else if (netGoodsInfo.Room() == 0) MessageUI.Ins.AddMessage("已到达购买上限,无法购买。");
        else if (NetworkMgr.inst.getItemCount(price.coinId) < price.price) UIMgr.Ins.openFromWindow(price.coinId);
        else UIMgr.Ins.OpenView<ShopBuyUI>().Init(shopType, netGoodsInfo, null);
    }

    private void OnBuy((int, int) bought)
    {
        if (bought == (shopType, netGoodsInfo.goodsId)) Refresh();
    }
}
