using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

/// <summary>The shop window: an overview of gifts, offers and shops, and the page of one shop.</summary>
public partial class ShopUI
{
    private sealed class Run
    {
        public bool IsEntered;
        public readonly ActionHandler<ShopType> PageChosen = new();
    }

    private const int Columns = 3, TownOfTheShop = 1;
    private const double RowSeconds = .05;

    // With fewer pixels than this left to scroll, the arrow is hidden.
    private const float NearTheEnd = 24;
    private const float MaxLowered = 760;

    public ShopType curShop;
    public ShopInfo? curShopInfo;

    /// <summary>Whether the hub was closed for this window, and must open again after it.</summary>
    private bool isInHouse;

    private bool hasOverview;

    /// <summary>How far the panel's upper edge has moved down, because the goods need less space.</summary>
    private float lowered;

    /// <summary>Whether the window has been opened since the game started.</summary>
    public static bool isEnterView => GameContext.Current.Get<Run>().IsEntered;

    /// <summary>Called by the overview's buttons with the shop to open.</summary>
    public static ActionHandler<ShopType> onChangePage => GameContext.Current.Get<Run>().PageChosen;

    private static NetworkShop Service => NetworkShop.inst;

    [RedDot(Dot.Shop, E_SYSTEM_TYPE.Shop)]
    public static bool IsNew() => !isEnterView;

    [Feature(E_SYSTEM_TYPE.Shop, Shop1, Shop2, Shop3, Shop4, Shop5, Shop6, Shop7, Shop8)]
    public static void Open(E_SYSTEM_TYPE feature)
    {
        if (!UsefulStuff.tryOpen((int)feature)) return;
        UIMgr.Ins.OpenView<ShopUI>(window => window.onOpened(feature == E_SYSTEM_TYPE.Shop ? ShopType.Base : ShopRules.PageOf(feature)));
    }

    public override void onStart()
    {
        m_back.onClick.Add(DoBack);
        m_refreshBtn.onClick.Add(DoRefreshShop);
        m_refreshBtn.IsCostly = true;
        m_showPage.OnMark("Change", OnChangeTitle);
        m_showShop.OnMark("Change", OnChangeTitle);
    }

    public override void onOpened() => onOpened(ShopType.Base);

    public void OnOpenedByHouse()
    {
        isInHouse = true;
        onOpened();
    }

    public void onOpened(ShopType shop)
    {
        PubUtils.OpenMaxDialog(this);
        GameContext.Current.Get<Run>().IsEntered = true;
        onChangePage.On(this, OnPageChange);
        Service.onRefreshPlayerInfo.On(this, OnRefreshPlayerInfo);
        foreach (var type in Enum.GetValues<ShopType>().Where(static type => type is >= ShopType.Mysterious and <= ShopType.Meritorious))
            Service.On(type, this, () => onRefreshShopList(type));
        OnPageChange(shop);
        OnChangeTitle();
    }

    public override void OnUpdate()
    {
        FitPanel();
        var pane = (curShop == ShopType.Base ? m_pageList : m_shopList).scrollPane!;
        m_arrow.visible = pane.ContentHeight - pane.ViewHeight - pane.ScrollY > NearTheEnd;
        if (curShopInfo != null) OnUpdateRefreshTime(curShopInfo);
    }

    public void OnPageChange(ShopType shopType)
    {
        curShop = shopType;
        curShopInfo = null;
        var row = CfgMgr.inst.Shops[(int)shopType];
        ShowCurrencies(row.coin);
        if (shopType == ShopType.Base) ShowOverview().Forget("the shops' overview");
        else ShowShop(row).Forget("a shop");
    }

    /// <summary>Goes back from a shop to the overview, or from the overview to the hub.</summary>
    public void DoBack()
    {
        if (curShop != ShopType.Base) OnPageChange(ShopType.Base);
        else DoClose();
    }

    public void DoClose()
    {
        // Opened below this window, which then fades out over the town.
        if (isInHouse) StartUI.Open(TownOfTheShop, zOrder: UiRoot.Ins.ChildCount - UiRoot.Ins.IndexOfChild(this));
        PubUtils.CloseMaxDialog(this, close);
    }

    /// <summary>Fits the panel's height to the shop's goods. The house picture fills the rest.</summary>
    private void FitPanel()
    {
        bool isOverview = curShop == ShopType.Base;
        if (!isOverview && curShopInfo == null) return;
        var pane = m_shopList.scrollPane!;
        float spare = isOverview ? 0 : MathF.Floor(pane.ViewHeight + lowered - pane.ContentHeight);
        float step = (spare < Showpiece.MinHeight ? 0 : Math.Min(spare, MaxLowered)) - lowered;
        if (step == 0) return;
        lowered += step;
        m_house.height += step;
        foreach (var part in (UiObject[])[m_paper, m_shopNode])
        {
            part.y += step;
            part.height -= step;
        }
    }

    private async Task ShowOverview()
    {
        m_shopType.SelectedPage = "Base";
        m_showPage.Play();
        if (hasOverview) return;
        m_pages.Init();
        // Each section is filled when its shop has been loaded.
        hasOverview = await Service.OnGetShop([ShopType.RechargeGift, ShopType.Random, ShopType.SpecialOffers], wait: true);
        if (hasOverview) await Service.OnCheckGetShop(ShopType.department);
    }

    /// <summary>Shows the page immediately; the goods appear when the shop has been loaded.</summary>
    private async Task ShowShop(ShopInfo row)
    {
        m_shopType.SelectedPage = "Other";
        m_showShop.Play();
        m_sign.Url = UsefulStuff.toKitUrl($"shop_page_{row.id}");
        m_tips.text = row.des + "    >";
        m_refresh.SelectedPage = "NO";
        m_renewal.text = "";
        m_shopList.numItems = 0;
        await Service.OnCheckGetShop((ShopType)row.id, wait: true);
    }

    private void onRefreshShopList(ShopType type)
    {
        if (type != curShop) return;
        var shop = curShopInfo = Service.shopDictionary[type];
        ShopGoodsNode2.Fill(m_shopList, shop, static index => index / Columns * RowSeconds);
        m_refresh.SelectedPage = shop.freeCD != 0 || shop.costId != 0 ? "YES" : "NO";
        OnCheckRefresh();
    }

    private void OnChangeTitle() => m_title.Url = UsefulStuff.toKitUrl(curShop == ShopType.Base ? "shop_title2" : $"shop_title{(int)curShop}");

    private void ShowCurrencies(string cell)
    {
        int[] coins = cell.Length == 0 ? [E_ITEM_EASY.gold, E_ITEM_EASY.gem] : [.. cell.Split('|').Select(PubUtils.ToInt)];
        Count(m_coin, coins[0]);
        m_diamond.visible = coins.Length > 1;
        if (coins.Length > 1) Count(m_diamond, coins[1]);

        static void Count(CurrencyDisplay counter, int item)
        {
            counter.Init(item);
            counter.onClick.Set(() => UIMgr.Ins.openFromWindow(item));
        }
    }
}
