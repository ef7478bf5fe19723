using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The item cell with every kind, quality, badge and state.</summary>
public sealed class ItemCellScene : WidgetScene
{
    protected override void Steps() => Step("all cells", () =>
    {
        Page("物品格");
        Heading("品质", 108);
        for (int lv = 1; lv <= 6; lv++) Cell(lv - 1, 0, $"{lv}", cell => cell.init(new rewardItem(3, lv, lv, 0)), lv);
        Heading("种类", 312);
        Cell(0, 1, "道具", cell => cell.init(E_ITEM_EASY.gold, 12_800));
        Cell(1, 1, "英雄", cell => cell.init(new rewardItem(2, 10401, 1, 7)));
        Cell(2, 1, "装备", cell => cell.init(new HttpEquipInfo { equipmentId = 17, count = 1, star = 5, advance = 3, exclusive = 10401 }));
        Cell(3, 1, "法宝", cell => cell.init(new HttpRuneInfo { runeId = 5 }));
        Cell(4, 1, "天赋书", cell => cell.init(CfgMgr.inst.itemCfg.cfgData.First(item => item.itemType == E_ItemType.天赋书9).id, 2));
    });

    private void Cell(int column, int row, string caption, Action<itemCell> fill, int quality = -1)
    {
        float x = 40 + column * 108, y = 160 + row * 204;
        var cell = Place(itemCell.CreateInstance(), x, y);
        cell.SetScale(.8f, .8f);
        fill(cell);
        if (quality >= 0) cell.m_quaState.selectedIndex = quality;
        Caption(caption, x - 16, y + 104);
    }
}
