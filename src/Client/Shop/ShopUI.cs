using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

/// <summary>The shop window: an overview of gifts, offers and shops, and the page of one shop.</summary>
public partial class ShopUI
{
    /// <summary>State that is kept while the game runs, also when the window is closed.</summary>
    private sealed class State
    {
        public bool WasOpened;
        public readonly ActionHandler<ShopType> PageChosen = new();
    }

    private const int Columns = 3;

    /// <summary>Seconds between the appearance of one row and the next.</summary>
    private const double RowSeconds = .05;

    /// <summary>With fewer pixels than this left to scroll, the arrow at the bottom is hidden.</summary>
    private const float NearTheEnd = 24;

    /// <summary>How far the panel's upper edge can move down at most, in canvas units.</summary>
    private const float MaxLowered = 760;

    public ShopType curShop;

    /// <summary>Null on the overview, and until the shop has been loaded.</summary>
    public ShopInfo? curShopInfo;

    /// <summary>Whether the player came from the shop's house in the hub. The hub was then closed, and must open again.</summary>
    private bool isInHouse;

    /// <summary>Whether the overview has been loaded.</summary>
    private bool hasOverview;

    /// <summary>How far the panel's upper edge is moved down, because the goods need less space.</summary>
    private float lowered;

    /// <summary>Whether the window has been opened since the game started.</summary>
    public static bool isEnterView => GameContext.Current.Get<State>().WasOpened;

    /// <summary>Called by the overview's buttons with the shop to open.</summary>
    public static ActionHandler<ShopType> onChangePage => GameContext.Current.Get<State>().PageChosen;

    private static NetworkShop Service => NetworkShop.inst;

    [RedDot(Dot.Shop, E_SYSTEM_TYPE.Shop)]
    public static bool IsNew() => !isEnterView;

    [Feature(E_SYSTEM_TYPE.Shop, Shop1, Shop2, Shop3, Shop4, Shop5, Shop6, Shop7, Shop8)]
    public static void Open(E_SYSTEM_TYPE feature)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)feature)) return;
        var page = feature == E_SYSTEM_TYPE.Shop ? ShopType.Base : ShopRules.PageOf(feature);
        UIMgr.Ins.OpenView<ShopUI>(window => window.onOpened(page));
    }

    public override void onStart()
    {
        m_back.onClick.Add(DoBack);
        m_refreshBtn.onClick.Add(DoRefreshShop);
        // The button ignores accidental taps, because a free refresh replaces the goods without asking first.
        m_refreshBtn.IsCostly = true;
        // The animations change the title at the moment when it is hidden.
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
        GameContext.Current.Get<State>().WasOpened = true;
        onChangePage.On(this, OnPageChange);
        Service.onRefreshPlayerInfo.On(this, OnRefreshPlayerInfo);
        var shopsWithPage = Enum.GetValues<ShopType>().Where(static type => type is >= ShopType.Mysterious and <= ShopType.Meritorious);
        foreach (var type in shopsWithPage) Service.On(type, this, () => onRefreshShopList(type));
        OnPageChange(shop);
        // Shows the title at once: the animation changes it only after a moment.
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
        // "zOrder" is the number of views that stay above the hub: this window, which then fades out, and those above it.
        if (isInHouse) StartUI.Open(StartUI.HomeArea, zOrder: UiRoot.Ins.ChildCount - UiRoot.Ins.IndexOfChild(this));
        PubUtils.CloseMaxDialog(this, close);
    }

    /// <summary>Fits the panel's height to the shop's goods. The house picture fills the rest.</summary>
    private void FitPanel()
    {
        bool isOverview = curShop == ShopType.Base;
        if (!isOverview && curShopInfo == null) return;
        var pane = m_shopList.scrollPane!;
        // The space that the list would leave free if the panel weren't lowered.
        float unusedHeight = isOverview ? 0 : MathF.Floor(pane.ViewHeight + lowered - pane.ContentHeight);
        // The house is only shown when there is enough space for it.
        float target = unusedHeight < Showpiece.MinHeight ? 0 : Math.Min(unusedHeight, MaxLowered);
        float change = target - lowered;
        if (change == 0) return;
        lowered = target;
        m_house.height += change;
        foreach (var part in (UiObject[])[m_paper, m_shopNode])
        {
            part.y += change;
            part.height -= change;
        }
    }

    private async Task ShowOverview()
    {
        m_shopType.SelectedPage = "Base";
        m_showPage.Play();
        if (hasOverview) return;
        m_pages.Init();
        // Each section is filled when its shop has been loaded. The random shop is loaded as well, although no section shows it.
        hasOverview = await Service.OnGetShop([ShopType.RechargeGift, ShopType.Random, ShopType.SpecialOffers], wait: true);
        // The summoning screen loads this shop too, so a copy may already be there.
        if (hasOverview) await Service.OnCheckGetShop(ShopType.department);
    }

    /// <summary>Shows the page immediately; the goods appear when the shop has been loaded.</summary>
    private async Task ShowShop(ShopInfo row)
    {
        m_shopType.SelectedPage = "Other";
        m_showShop.Play();
        m_sign.Url = UsefulStuff.toKitUrl($"shop_page_{row.id}");
        // The arrow is only decoration: this text can't be tapped.
        m_tips.text = row.des + "    >";
        m_refresh.SelectedPage = "NO";
        m_renewal.text = "";
        m_shopList.numItems = 0;
        await Service.OnCheckGetShop((ShopType)row.id, wait: true);
    }

    /// <summary>Called when a shop has been loaded: shows its goods if the player is on its page.</summary>
    private void onRefreshShopList(ShopType type)
    {
        if (type != curShop) return;
        var shop = Service.shopDictionary[type];
        curShopInfo = shop;
        ShopGoodsNode2.Fill(m_shopList, shop, delayOf: static index => index / Columns * RowSeconds);
        bool canBeRefreshed = shop.freeCD != 0 || shop.costId != 0;
        m_refresh.SelectedPage = canBeRefreshed ? "YES" : "NO";
        OnCheckRefresh();
    }

    private void OnChangeTitle() => m_title.Url = UsefulStuff.toKitUrl(curShop == ShopType.Base ? "shop_title2" : $"shop_title{(int)curShop}");

    /// <summary>Shows how much the player has of the shop's one or two currencies.</summary>
    /// <param name="cell">Their item ids, separated by "|"; empty for gold and diamonds.</param>
    private void ShowCurrencies(string cell)
    {
        int[] coinIds = cell.Length == 0 ? [E_ITEM_EASY.gold, E_ITEM_EASY.gem] : [.. cell.Split('|').Select(PubUtils.ToInt)];
        ShowCurrency(m_coin, coinIds[0]);
        m_diamond.visible = coinIds.Length > 1;
        if (coinIds.Length > 1) ShowCurrency(m_diamond, coinIds[1]);

        static void ShowCurrency(CurrencyDisplay counter, int coinId)
        {
            counter.Init(coinId);
            // openFromWindow shows where the player can get an item.
            counter.onClick.Set(() => UIMgr.Ins.openFromWindow(coinId));
        }
    }
}
