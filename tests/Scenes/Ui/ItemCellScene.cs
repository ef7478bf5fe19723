using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The item cell with every quality, kind, badge and state.</summary>
public sealed class ItemCellScene : WidgetScene
{
    private static int TalentBook => CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.天赋书9).id;

    protected override void Steps()
    {
        Step("all cells", () =>
        {
            Page("物品格");
            Heading("品质", 104);
            for (int lv = 1; lv <= 6; lv++) Cell(lv - 1, 150, QualityLook.Grade(lv), cell => cell.init(new rewardItem(3, lv * 4, lv, 0)));
            Heading("种类", 300);
            Cell(0, 346, "英雄", cell => cell.init(new rewardItem(2, 10401, 1, 7)));
            Cell(1, 346, "装备", cell => cell.init(new HttpEquipInfo { equipmentId = 17, count = 1, star = 5, advance = 3, exclusive = 10401 }));
            Cell(2, 346, "法宝", cell => cell.init(new HttpRuneInfo { runeId = 5 }));
            Cell(3, 346, "天赋书", cell => cell.init(TalentBook, 2));
            Cell(4, 346, "英雄卡", cell => cell.init(E_ITEM_EASY.shen6, 3));
            Cell(5, 346, "礼包", cell => cell.init(new rewardItem(4, 1, 1, 0)));
            Heading("数量与名称", 496);
            Cell(0, 542, "零", cell => cell.init(1, 0));
            Cell(1, 542, "六位数", cell => cell.init(1, 999_999));
            Cell(2, 542, "很多", cell => cell.init(1, Huge));
            Cell(3, 542, "有/需", cell => { cell.init(2, 1); cell.m_countText.text = "128.6万/20万"; });
            Cell(4, 542, "", cell => { cell.init(231, 8); cell.m_needName.SelectedPage = "yes"; });
            Cell(5, 542, "", cell => { cell.init(1, 8); cell.m_needName.SelectedPage = "yes"; cell.m_itemName.text = "名字特别特别长的道具"; });
            Heading("状态", 692);
            Cell(0, 738, "红点", cell =>
            {
                cell.init(CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.奖励礼包4).id,
                1); cell.checkRed();
            });
            Cell(1, 738, "售罄", cell => { cell.init(2, 60); cell.m_isEmtpy.SelectedPage = "YES"; });
            Cell(2, 738, "灰", cell => { cell.init(203, 1); cell.greyed = true; });
            Put(ItemCell2.CreateInstance(), 3, 738, "已领取").init(202, 5);
            var taken = Find<ItemCell2>("ItemCell2");
            taken.m_IsEmpty.selectedIndex = 1;
            taken.m_needName.SelectedPage = "no";
            Put(ItemCell3.CreateInstance(), 4, 738, "小格").init(1, Huge);
            Heading("选数量", 888);
            var stack = new HttpItemInfo { id = E_ITEM_EASY.equipExp2, count = 3 };
            Place(itemChooseCell.CreateInstance(), 60, 930).init(stack);
            Place(itemChooseCell.CreateInstance(), 250, 930).init(new rewardItem(2, 20402, 1, 0), [0, 0], 2);
            var cells = Place(itemList.CreateInstance(), 400, 960);
            cells.SetScale(.42f, .42f);
            cells.initData([.. Enumerable.Range(201, 7).Select(static id => new HttpResultItem { itemType = 1, itemTypeId = id, count = 1 })]);
            Assert.Equal(261, cells.height);
        });
        Step("choose no more than there are", () =>
        {
            for (int i = 0; i < 5; i++) Tap("itemChooseCell.m_addBtn");
            Tap("itemChooseCell.m_reduceBtn");
            Assert.Equal("1", Find<itemChooseCell>("itemChooseCell").m_chooseValue.text);
        });
        Step("a tap explains it", () => Tap("itemCell"));
    }

    private void Cell(int column, float y, string caption, Action<itemCell> fill) => fill(Put(itemCell.CreateInstance(), column, y, caption));

    private T Put<T>(T cell, int column, float y, string caption) where T : UiComponent
    {
        float x = 42 + column * 108;
        cell.SetScale(95 / cell.width, 95 / cell.width);
        if (caption.Length > 0) Caption(caption, x - 17, y + 101);
        return Place(cell, x, y);
    }
}
