using Toybox.Client;

namespace Main;

/// <summary>The members that all cells for items have in common.</summary>
public interface IItemCell
{
    /// <summary>The kind of the shown item, as in <see cref="rewardItem.type"/>; 0 for shop goods.</summary>
    int itemType { get; set; }
    int itemID { get; set; }
    long itemCount { get; set; }
    /// <summary>Whether a tap opens an explanation.</summary>
    bool showTip { get; set; }

    ItemParts Parts { get; }
}

/// <summary>The elements of a cell. Small cells don't have all of them.</summary>
public readonly record struct ItemParts(UiLoader Icon, Controller Quality, UiText Count)
{
    public UiText? Name { get; init; }
    public Controller? HasStars { get; init; }
    public starRoot? Stars { get; init; }
    public Controller? Camp { get; init; }
    public UiObject? Exclusive { get; init; }
    public UiLoader? Rank { get; init; }
    public UiObject? Red { get; init; }
}

/// <summary>Fills a cell from any record. Every call sets all elements, because lists reuse their cells.</summary>
public static class ItemCells
{
    // Runes and equipment are explained by the text of an item. The item's id is the id of the rune or piece plus this number.
    private const int RuneToTip = 230, EquipToTip = 236;

    extension(IItemCell cell)
    {
        public void init(HttpResultItem data) => cell.init(ItemLook.Of(data));
        public void init(rewardItem data) => cell.init(ItemLook.Of(data));
        public void init(HttpEquipInfo data) => cell.init(ItemLook.Of(data));
        public void init(HttpRuneInfo data) => cell.init(ItemLook.Of(data));
        public void init(HttpItemInfo data) => cell.init(ItemLook.Of(data));
        public void init(int itemid, long count) => cell.init(ItemLook.Of(itemid, count));

        public void init(ItemLook look)
        {
            (cell.itemType, cell.itemID, cell.itemCount) = (look.Kind, look.Id, look.Count);
            var parts = cell.Parts;
            look.ShowIcon(parts.Icon);
            parts.Quality.selectedIndex = Math.Min(look.Quality, parts.Quality.PageCount - 1);
            // Reward boxes and stats of runes have no count.
            bool hasCount = look.Kind is not ((int)rewardItem.RewardType.礼包4 or (int)rewardItem.RewardType.符文属性5);
            parts.Count.text = hasCount ? look.CountText : "";
            parts.Name?.text = look.Name;
            parts.HasStars?.SelectedPage = look.Star > 0 ? "yes" : "no";
            parts.Stars?.setStar(look.Star, isMiddle: true);
            parts.Camp?.selectedIndex = look.Camp;
            parts.Exclusive?.visible = look.IsExclusive;
            if (parts.Rank is { } rank)
            {
                rank.visible = look.Rank > 0 || look.IsShard;
                rank.Url = rank.visible ? UsefulStuff.toKitUrl(look.IsShard ? "shard" : $"T{look.Rank}") : "";
            }
            parts.Red?.visible = false;
            // Small cells, which show no name, don't react to taps.
            if (parts.Name != null) ((UiObject)cell).onClick.Set(cell.tipOnClick);
        }

        /// <summary>Shows a red dot on gifts, and on shards that are enough for a hero.</summary>
        public void checkRed()
        {
            if (cell.itemType == (int)rewardItem.RewardType.道具1) cell.Parts.Red?.visible = UsefulStuff.checkItemRed(cell.itemID, cell.itemCount);
        }

        /// <summary>Opens the explanation.</summary>
        public void tipOnClick()
        {
            if (!cell.showTip) return;
            const int item = (int)rewardItem.RewardType.道具1;
            var (kind, id) = (rewardItem.RewardType)cell.itemType switch
            {
                // Runes. The first one has no such item: 231 is something else.
                rewardItem.RewardType.符文6 when cell.itemID > 1 => (item, cell.itemID + RuneToTip),
                // Equipment.
                rewardItem.RewardType.装备3 => (item, cell.itemID + EquipToTip),
                _ => (cell.itemType, cell.itemID),
            };
            UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(new rewardItem(kind, id, cell.itemCount, _value: 0)));
        }
    }
}
