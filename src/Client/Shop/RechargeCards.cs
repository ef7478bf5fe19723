using Toybox.Client;

namespace Main;

/// <summary>The cards of the recharge mall ("ChongZhi", 充值). They are only displayed: nothing is sold for real money.</summary>
public partial class ShopNode19ChongZhi
{
    public GoodsInfo[] goods = [];

    public override void onStart()
    {
        var tables = CfgMgr.inst;
        goods =
        [
            .. tables.shopGroupCfg.cfgData.Where(static entry => entry.groupId == ShopRules.RechargeGroup)
                .Select(entry => tables.goodsInfoCfg[entry.goodsId])
                .Where(static row => row.item != null),
        ];
        m_list.FillRow = (index, card) => SetGoodsInfo((ShopChongZhiXiang)card, goods[index], popIdx: index % ShopSections.Columns);
        m_list.numItems = goods.Length;
        ShopSections.Fit(this, m_list);
    }

    /// <param name="popIdx">The card's place in its row, from the left.</param>
    public static void SetGoodsInfo(ShopChongZhiXiang view, GoodsInfo item, int popIdx)
    {
        var soldItem = item.item!;
        // A pack contains the rewards of a box; any other item is shown itself.
        var contents = UsefulStuff.toRewardBoxCfg(UsefulStuff.toItemCfg(soldItem.id).value1).allRewards();
        view.Init(item.name, item.icon, soldItem.count, contents.Count > 0 ? contents : [soldItem], popIdx);
        view.m_okBtn.title = $"￥{item.exchangeCount}";
        view.m_okBtn.m_statCtrl.SelectedPage = item.exchangeCount > 0 ? "Price" : "NotSold";
        // The ribbon with the discount.
        view.m_折扣箭头.visible = UsefulStuff.toCfgInt(item.offValue, 0, ':') > 0;
        view.m_折扣箭头.title = item.offValue + "%";
    }
}

/// <summary>Three packs above the recharge cards ("ChongZhi RuKou", 充值入口, recharge entrance). They are also only displayed.</summary>
public partial class ShopChongZhiRuKou
{
    /// <summary>The item id of the first pack. Those of the others follow.</summary>
    private const int FirstPack = 408;

    public override void onStart()
    {
        ShopChongZhiXiang[] cards = [m_item1, m_item2, m_item3];
        for (int i = 0; i < cards.Length; i++) SetItem(cards[i], UsefulStuff.toItemCfg(FirstPack + i), popIdx: i);
    }

    public static void SetItem(ShopChongZhiXiang view, ItemCfg item, int popIdx) =>
        view.Init(item.name, item.icon, count: 1, UsefulStuff.toRewardBoxCfg(item.value1).allRewards(), popIdx);
}

/// <summary>
/// One card ("ChongZhi Xiang", 充值项, recharge item). A tap on it shows what it contains; a tap on its button only says that it isn't for sale.
/// </summary>
public partial class ShopChongZhiXiang
{
    /// <summary>The point of the card to which the preview points.</summary>
    private static readonly Vector2 PreviewPoint = new(52, 170);

    private TaskRewardNode? preview;

    public override void onStart() => m_okBtn.onClick.Add(SwitchButtonText);

    /// <param name="popIdx">The card's place in its row, from the left. It decides the card's colour, and to which side the preview opens.</param>
    public void Init(string name, string icon, long count, List<rewardItem> contents, int popIdx)
    {
        m_title.text = name;
        if (icon.Length > 0) m_icon.Url = UsefulStuff.toKitUrl(icon);
        // In spite of its name, this element shows the number of items. The price is on the button.
        m_price.text = $"{count}";
        m_bg.m_colorCtrl.selectedIndex = popIdx;
        m_bg.onClick.Set(() =>
        {
            // A tap outside closes the preview. If that tap hits the card, it must not open the preview again.
            if (preview is { IsDisposed: false }) return;
            preview = TaskRewardNode.ShowAt(m_bg, PreviewPoint, node => node.Init(popIdx, contents));
        });
    }

    /// <summary>Changes the button's text from the price to "not sold", and back at the next tap.</summary>
    private void SwitchButtonText()
    {
        var text = m_okBtn.m_statCtrl;
        text.selectedIndex = (text.selectedIndex + 1) % text.PageCount;
    }
}
