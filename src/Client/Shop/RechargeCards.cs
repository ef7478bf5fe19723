using Toybox.Client;

namespace Main;

/// <summary>The cards of the recharge mall. They are only displayed: nothing is sold for real money.</summary>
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
        m_list.FillRow = (index, card) => SetGoodsInfo((ShopChongZhiXiang)card, goods[index], index % ShopSections.Columns);
        m_list.numItems = goods.Length;
        ShopSections.Fit(this, m_list);
    }

    public static void SetGoodsInfo(ShopChongZhiXiang view, GoodsInfo item, int popIdx)
    {
        var look = item.item!;
        var contents = UsefulStuff.toRewardBoxCfg(UsefulStuff.toItemCfg(look.id).value1).allRewards();
        view.Init(item.name, item.icon, look.count, contents.Count > 0 ? contents : [look], popIdx);
        view.m_okBtn.title = $"￥{item.exchangeCount}";
        view.m_okBtn.m_statCtrl.selectedIndex = item.exchangeCount <= 0 ? 1 : 0;
        view.m_折扣箭头.visible = UsefulStuff.toCfgInt(item.offValue, 0, ':') > 0;
        view.m_折扣箭头.title = item.offValue + "%";
    }
}

/// <summary>The three packs of the shopkeepers, also only for display.</summary>
public partial class ShopChongZhiRuKou
{
    private const int FirstPack = 408;

    public override void onStart()
    {
        ShopChongZhiXiang[] cards = [m_item1, m_item2, m_item3];
        for (int i = 0; i < cards.Length; i++) SetItem(cards[i], UsefulStuff.toItemCfg(FirstPack + i), i);
    }

    public static void SetItem(ShopChongZhiXiang view, ItemCfg item, int popIdx) =>
        view.Init(item.name, item.icon, 1, UsefulStuff.toRewardBoxCfg(item.value1).allRewards(), popIdx);
}

/// <summary>One card. A tap shows what is in it; its button only says that it isn't for sale.</summary>
public partial class ShopChongZhiXiang
{
    // The position of the preview.
    private static readonly Vector2 Corner = new(52, 170);

    private TaskRewardNode? preview;

    public override void onStart() => m_okBtn.onClick.Add(TurnButton);

    public void Init(string name, string icon, long count, List<rewardItem> contents, int popIdx)
    {
        m_title.text = name;
        if (icon.Length > 0) m_icon.Url = UsefulStuff.toKitUrl(icon);
        m_price.text = $"{count}";
        m_bg.m_colorCtrl.selectedIndex = popIdx;
        m_bg.onClick.Set(() =>
        {
            // A tap outside closes the preview. If that tap hits the card, it must not open the preview again.
            if (preview is null or { IsDisposed: true }) preview = TaskRewardNode.ShowAt(m_bg, Corner, node => node.Init(popIdx, contents));
        });
    }

    private void TurnButton() => m_okBtn.m_statCtrl.selectedIndex = (m_okBtn.m_statCtrl.selectedIndex + 1) % m_okBtn.m_statCtrl.PageCount;
}
