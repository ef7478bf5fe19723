using Toybox.Client;

namespace Main;

/// <summary>
/// What the sections of the shop window's overview share. A section has a heading above a list. The list doesn't scroll, so the section is as high
/// as all its rows.
/// </summary>
internal static class ShopSections
{
    /// <summary>Seconds between the appearance of one cell and the next.</summary>
    public const double CellSeconds = .05;
    public const int Columns = 3;

    /// <summary>Fills a section whenever its shop has been loaded.</summary>
    public static void Follow(UiComponent section, UiList list, ShopType type, Action<ShopInfo> fill) => NetworkShop.inst.On(type, section, () =>
    {
        fill(NetworkShop.inst.shopDictionary[type]);
        Fit(section, list);
    });

    /// <summary>Makes a section as high as its rows.</summary>
    public static void Fit(UiComponent section, UiList list)
    {
        list.FitToRows();
        section.height = list.y + list.height;
    }
}

/// <summary>The section with the free gifts.</summary>
public partial class ShopNode1
{
    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.RechargeGift, Init);

    private void Init(ShopInfo shop)
    {
        m_list.FillRow = (index, item) =>
        {
            var cell = (ShopGoodsNode1)item;
            cell.shopType = shop.id;
            cell.index = index;
            cell.Init(shop.goods[index]);
            cell.Appear(cell.m_show, index * ShopSections.CellSeconds);
        };
        m_list.numItems = shop.goods.Count;
    }
}

/// <summary>The section with the special offers.</summary>
public partial class ShopNode2
{
    /// <summary>The section appears after the one above it.</summary>
    private const double FirstRowSeconds = .1;

    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.SpecialOffers, shop => ShopGoodsNode2.Fill(m_list, shop, DelayOf));

    /// <summary>All cells of a row appear together.</summary>
    private static double DelayOf(int index) => FirstRowSeconds + index / ShopSections.Columns * ShopSections.CellSeconds;
}

/// <summary>The section with the buttons that open the shops.</summary>
public partial class ShopNode3
{
    /// <summary>The shops of the buttons. The layout lists their numbers as data, separated by ":".</summary>
    public ShopType[] shopTypes = [];

    public override void onStart() => m_list.RowTapped.Add(OnItemClick);

    public void Init()
    {
        string[] numbers = baseUserData.Split(':', StringSplitOptions.RemoveEmptyEntries);
        shopTypes = Array.ConvertAll(numbers, static number => (ShopType)PubUtils.ToInt(number));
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
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (UsefulStuff.tryOpen((int)ShopRules.FeatureOf((int)type))) ShopUI.onChangePage.Invoke(type);
    }
}

/// <summary>The section with the goods of the department shop.</summary>
public partial class ShopNode4
{
    /// <summary>The section appears after those above it.</summary>
    private const double FirstCellSeconds = .3;

    public override void onStart() => ShopSections.Follow(this, m_list, ShopType.department, shop => ShopGoodsNode2.Fill(m_list, shop, DelayOf));

    private static double DelayOf(int index) => FirstCellSeconds + index * ShopSections.CellSeconds;
}
