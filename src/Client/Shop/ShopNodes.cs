using Toybox.Client;

namespace Main;

/// <summary>A section of the overview: a heading above a list that doesn't scroll separately.</summary>
internal static class ShopSections
{
    public const double CellSeconds = .05;
    public const int Columns = 3;

    /// <summary>Redraws a section whenever its shop is delivered.</summary>
    public static void Follow(UiComponent shelf, UiList list, ShopType type, Action<ShopInfo> draw) => NetworkShop.inst.On(type, shelf, () =>
    {
        draw(NetworkShop.inst.shopDictionary[type]);
        Fit(shelf, list);
    });

    public static void Fit(UiComponent shelf, UiList list)
    {
        list.FitToRows();
        shelf.height = list.y + list.height;
    }
}

/// <summary>The free gifts.</summary>
public partial class ShopNode1
{
    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.RechargeGift, Init);

    private void Init(ShopInfo shop)
    {
        m_list.FillRow = (index, item) =>
        {
            var cell = (ShopGoodsNode1)item;
            (cell.shopType, cell.index) = (shop.id, index);
            cell.Init(shop.goods[index]);
            cell.Appear(cell.m_show, index * ShopSections.CellSeconds);
        };
        m_list.numItems = shop.goods.Count;
    }
}

/// <summary>The special offers.</summary>
public partial class ShopNode2
{
    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.SpecialOffers,
        shop => ShopGoodsNode2.Fill(m_list, shop, static index => index / ShopSections.Columns * ShopSections.CellSeconds + .1));
}

/// <summary>The buttons that open the shops. The layout's data lists them, separated by ":".</summary>
public partial class ShopNode3
{
    public ShopType[] shopTypes = [];

    public override void onStart() => m_list.RowTapped.Add(OnItemClick);

    public void Init()
    {
        shopTypes = [.. baseUserData.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(static type => (ShopType)PubUtils.ToInt(type))];
        m_list.FillRow = (index, item) => OnItemRender(index, (ShopPageBtn)item);
        m_list.numItems = shopTypes.Length;
        ShopSections.Fit(this, m_list);
    }

    private void OnItemRender(int index, ShopPageBtn button)
    {
        int type = (int)shopTypes[index];
        bool isOpen = UsefulStuff.checkOpen((int)ShopRules.FeatureOf(type));
        button.icon = UsefulStuff.toKitUrl($"shop_page_{type}");
        button.title = CfgMgr.inst.Shops[type].name;
        button.m_icon.greyed = !isOpen;
        button.m_isLocked.SelectedPage = isOpen ? "NO" : "YES";
        button.Appear(button.m_show, index * ShopSections.CellSeconds);
    }

    private void OnItemClick(UiEventArgs args)
    {
        var type = shopTypes[m_list.IndexOfChild((UiObject)args.Data!)];
        if (UsefulStuff.tryOpen((int)ShopRules.FeatureOf((int)type))) ShopUI.onChangePage.Invoke(type);
    }
}

/// <summary>The department shop.</summary>
public partial class ShopNode4
{
    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.department,
        shop => ShopGoodsNode2.Fill(m_list, shop, static index => index * ShopSections.CellSeconds + .3));
}
