using Toybox.Client;

namespace Main;

/// <summary>The tabs of the bag. "Puzzle" means hero shards; "Max" is the number of tabs.</summary>
public enum E_Inventory_Tag { All, Box, Puzzle, Equip, Rune, Other, Max }

/// <summary>The bag: everything that the player owns except heroes, on six tabs.</summary>
[Feature(E_SYSTEM_TYPE.Inventory)]
public partial class InventoryUI
{
    /// <summary>The picture of each tab, and the hint that an empty tab shows, in the order of <see cref="E_Inventory_Tag"/>.</summary>
    private static readonly (string Picture, string EmptyHint)[] Tabs =
    [
        ("all", "去剧情里找点东西回来吧"), ("gift", "任务和商店里有宝箱"), ("puzzle", "集齐碎片就能召唤英雄"),
        ("equip", "剧情挂机会掉落装备"), ("rune", "虚空秘境里有法宝"), ("other", "去剧情里找点东西回来吧"),
    ];

    /// <summary>All items, and those on the selected tab.</summary>
    public List<HttpItemInfo> httpItemDatas = [], filterDatas = [];
    public List<HttpEquipInfo> httpEquipDatas = [];
    public List<HttpRuneInfo> httpRuneDatas = [];
    public E_Inventory_Tag curTag;
    /// <summary>Whether these tabs have a red dot.</summary>
    public bool allRed, boxRed, puzzleRed;

    private static NetworkMgr Player => NetworkMgr.inst;

    [RedDot(Dot.Bag, E_SYSTEM_TYPE.Inventory)]
    public static bool HasSomethingToUse() => Player.m_httpItemInfo.Exists(IsUsable);

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        m_dialog.m_black.onClick.Set(close);
        ReadItemsAndGear();
        httpRuneDatas = [.. Player.m_httpRuneInfo!.OrderByDescending(static rune => new RuneInfo(rune).calCE())];
        EventMgr.Ins.OnceAFrame(this, refreshItems, E_HttpEvent.REFRESH_ITEMS, E_HttpEvent.REFRESH_ALL_EQUIP, E_HttpEvent.REFRESH_ALL_RUNE);
        setItemList(E_Inventory_Tag.All);
        setTagList(E_Inventory_Tag.All);
        CheckGuide();
    }

    /// <summary>Called when the player's items or gear have changed.</summary>
    public void refreshItems()
    {
        ReadItemsAndGear();
        // By quality, and not by combat power as at the opening. That is meant.
        httpRuneDatas = [.. Player.m_httpRuneInfo!.OrderByDescending(static rune => rune.runeId)];
        setItemList(curTag);
        // Fills the tabs again, for their red dots.
        m_tagList.numItems = Tabs.Length;
    }

    public void checkRedTag()
    {
        var usable = httpItemDatas.FindAll(IsUsable);
        allRed = usable.Count > 0;
        boxRed = usable.Exists(static item => ItemUse.IsBox(RowOf(item)));
        puzzleRed = usable.Exists(static item => ItemUse.IsShard(RowOf(item)));
    }

    public void setTagList(E_Inventory_Tag eTag)
    {
        m_tagList.FillRow = renderTagList;
        m_tagList.numItems = Tabs.Length;
        m_tagList.RowTapped.Set(tagBtnOnClick);
        m_tagList.Select((int)eTag);
    }

    public void renderTagList(int index, UiObject go)
    {
        if (go is not lButton tab) return;
        tab.icon = UsefulStuff.toKitUrl(Tabs[index].Picture + "gray");
        tab.m_iconselect.Url = UsefulStuff.toKitUrl(Tabs[index].Picture + "select");
        bool isRed = (E_Inventory_Tag)index switch
        {
            E_Inventory_Tag.All => allRed,
            E_Inventory_Tag.Box => boxRed,
            E_Inventory_Tag.Puzzle => puzzleRed,
            _ => false,
        };
        tab.m_rednewState.selectedIndex = isRed ? 1 : 0;
    }

    public void tagBtnOnClick()
    {
        setItemList((E_Inventory_Tag)m_tagList.selectedIndex);
        m_itemList.scrollPane!.ScrollToTop();
        m_itemList.Play(UiAnimation.Page);
    }

    public void setItemList(E_Inventory_Tag eTag)
    {
        curTag = eTag;
        filterList(eTag);
        m_itemList.FillRow = renderItemList;
        m_itemList.numItems = eTag switch
        {
            E_Inventory_Tag.Equip => httpEquipDatas.Count,
            E_Inventory_Tag.Rune => httpRuneDatas.Count,
            _ => filterDatas.Count,
        };
        m_empty.visible = m_itemList.numItems == 0;
        m_emptyHint.text = Tabs[(int)eTag].EmptyHint;
    }

    public void filterList(E_Inventory_Tag eTag) => filterDatas =
    [
        .. httpItemDatas.Where(item => item.count > 0 && IsOnTab(RowOf(item), eTag))
            .OrderBy(static item => RowOf(item).sort)
            .ThenBy(static item => RowOf(item).id),
    ];

    public void renderItemList(int index, UiObject go)
    {
        if (go is not itemCell cell) return;
        cell.m_needName.SelectedPage = "yes";
        switch (curTag)
        {
            case E_Inventory_Tag.Rune:
                var rune = httpRuneDatas[index];
                cell.init(rune);
                cell.onClick.Set(() => UIMgr.Ins.openDialog<RuneInfoUI>(view => view.onOpened(rune)));
                break;
            case E_Inventory_Tag.Equip:
                var piece = httpEquipDatas[index];
                cell.init(piece);
                cell.onClick.Set(() => UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(piece)));
                break;
            default:
                var item = filterDatas[index];
                cell.init(item);
                cell.onClick.Set(() => iCellOnClick(item));
                cell.checkRed();
                break;
        }
    }

    /// <summary>Opens the dialog for using several items at once, or the one for a single item.</summary>
    public void iCellOnClick(HttpItemInfo item)
    {
        bool hasSeveralUses = ItemUse.Uses(RowOf(item), item.count) >= 2;
        if (hasSeveralUses) UIMgr.Ins.openDialog<ItemBatchUI>(view => view.onOpened(item));
        else UIMgr.Ins.openDialog<ItemManualUI>(view => view.onOpened(item));
    }

    private void ReadItemsAndGear()
    {
        httpItemDatas = Player.m_httpItemInfo;
        httpEquipDatas = [.. Player.m_httpEquipInfo!.OrderByDescending(static piece => new EquipInfo(piece).calCE())];
        checkRedTag();
    }

    private static bool IsOnTab(ItemCfg row, E_Inventory_Tag tab) => tab switch
    {
        E_Inventory_Tag.All => true,
        E_Inventory_Tag.Box => ItemUse.IsBox(row),
        E_Inventory_Tag.Puzzle => ItemUse.IsShard(row),
        E_Inventory_Tag.Other => row.itemType is E_ItemType.货币1 or E_ItemType.材料2 or E_ItemType.镜魂8,
        _ => false,
    };

    private static bool IsUsable(HttpItemInfo item) => UsefulStuff.checkItemRed(item.id, item.count);
    private static ItemCfg RowOf(HttpItemInfo item) => UsefulStuff.toItemCfg(item.id);
}
