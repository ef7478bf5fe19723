using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Every item, piece of gear and rune next to its name, to check that the picture shows what the name says.</summary>
public sealed class ItemPicturesScene : WidgetScene
{
    private const int Columns = 5, OnPage = 35, ItemPages = 5;

    private static List<ItemLook> Items =>
        [.. CfgMgr.inst.itemCfg.cfgData.Select(static row => ItemLook.Of(row.id, 1)).Where(static item => item.KindName is not ("装备" or "法宝"))];

    protected override void Steps()
    {
        Step("gear and runes", static () => Lay("装备和法宝",
        [
            .. CfgMgr.inst.equipCfg.cfgData.OrderBy(static row => row.type).Select(static row => ItemLook.Of(new rewardItem(3, row.id, 1, 0))),
            .. CfgMgr.inst.runeInfoCfg.cfgData.Select(static row => ItemLook.Of(new rewardItem(6, row.id, 1, 0))),
        ]));
        foreach (int page in Enumerable.Range(0, ItemPages))
            Step($"items {page + 1}", () => Lay("道具", [.. Items.Skip(page * OnPage).Take(OnPage)]));
        Step("none is left out", static () => Assert.InRange(Items.Count, 1, ItemPages * OnPage));
    }

    private static void Lay(string title, ItemLook[] things)
    {
        StartPage(title);
        for (int i = 0; i < things.Length; i++)
        {
            var cell = itemCell.CreateInstance();
            cell.init(things[i]);
            cell.m_countText.text = "";
            cell.SetPosition(36 + i % Columns * 132, 108 + i / Columns * 162);
            Toybox.UiKit.UiRoot.Ins.AddChild(cell);
            AddCaption(things[i].Name, cell.x - 6, cell.y + 122);
        }
    }
}
