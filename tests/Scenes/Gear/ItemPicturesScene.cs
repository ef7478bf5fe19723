/*
 * Shows the configured items, equipment and runes as captioned cells in a grid, one page per step.
 * Steps registers a fixed number of pages, and each takes its slice of Items when it is played. A
 * last step checks that the slices cover the whole list.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Every item, piece of gear and rune next to its name, to check that the picture shows what the name says.</summary>
public sealed class ItemPicturesScene : WidgetScene
{
    private const int Columns = 5, ItemsOnPage = 35, ItemPages = 5;

    /// <summary>All items except equipment and runes, which have a page of their own.</summary>
    private static List<ItemLook> Items =>
        [.. CfgMgr.inst.itemCfg.cfgData.Select(static row => ItemLook.Of(row.id, 1)).Where(static item => item.KindName is not ("装备" or "法宝"))];

    protected override void Steps()
    {
        Step("gear and runes", static () => ShowPage("装备和法宝",
        [
            .. CfgMgr.inst.equipCfg.cfgData.OrderBy(static row => row.type).Select(static row => LookOf(rewardItem.RewardType.装备3, row.id)),
            .. CfgMgr.inst.runeInfoCfg.cfgData.Select(static row => LookOf(rewardItem.RewardType.符文6, row.id)),
        ]));
        foreach (int page in Enumerable.Range(0, ItemPages))
            Step($"items {page + 1}", () => ShowPage("道具", [.. Items.Skip(page * ItemsOnPage).Take(ItemsOnPage)]));
        // Five pages of 35 hold 175 items. With more, the last ones would appear on no page, so
        // ItemPages has to grow with the configuration.
        Step("there are enough pages for all items", static () => Assert.InRange(Items.Count, 1, ItemPages * ItemsOnPage));
    }

    private static ItemLook LookOf(rewardItem.RewardType type, int id) => ItemLook.Of(new rewardItem((int)type, id, _count: 1, _value: 0));

    private static void ShowPage(string title, ItemLook[] items)
    {
        const int left = 36, top = 108, columnWidth = 132, rowHeight = 162;
        StartPage(title);
        for (int i = 0; i < items.Length; i++)
        {
            var cell = itemCell.CreateInstance();
            cell.init(items[i]);
            cell.m_countText.text = "";
            // Fills the rows from left to right. Index 7 is column 2 of row 1, at x = 36 + 2 * 132
            // = 300 and y = 108 + 162 = 270.
            cell.SetPosition(left + i % Columns * columnWidth, top + i / Columns * rowHeight);
            Toybox.UiKit.UiRoot.Ins.AddChild(cell);
            AddCaption(items[i].Name, cell.x - 6, cell.y + 122);
        }
    }
}
