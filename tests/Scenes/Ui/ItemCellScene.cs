/*
 * Fills one page with item cells, a row each for qualities, kinds, counts and states, and ends
 * with widgets for choosing an amount. Cell and Put create, scale and place a cell, and then the
 * callback fills it, so content is set only once the cell has its position. The later steps tap
 * widgets of this page, and the chooser test counts on the limit set here.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The item cell with every quality, kind, badge and state.</summary>
public sealed class ItemCellScene : WidgetScene
{
    /// <summary>
    /// This is a property, so the table is searched at each use, after Prepare has set it. First
    /// throws if the table has no such item.
    /// </summary>
    private static int TalentBook => CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.天赋书9).id;

    protected override void Steps()
    {
        Step("all cells", () =>
        {
            StartPage("物品格");
            AddHeading("品质", 104);
            // The ids of equipment are grouped by quality: four kinds in each.
            for (int quality = 1; quality <= 6; quality++)
            {
                // The id is the last one of each group of four: quality 1 takes 4 and quality 6
                // takes 24. The count equals the quality, so the cells differ in number too.
                var equipment = TestReward.Equipment(quality * 4, count: quality);
                Cell(quality - 1, 150, QualityLook.Grade(quality), cell => cell.init(equipment));
            }
            AddHeading("种类", 300);
            Cell(0, 346, "英雄", cell => cell.init(TestReward.Hero(ChangE, stars: 7)));
            var spear = new HttpEquipInfo { equipmentId = StarSpear, count = 1, star = 5, advance = 3, exclusive = ChangE };
            Cell(1, 346, "装备", cell => cell.init(spear));
            Cell(2, 346, "法宝", cell => cell.init(new HttpRuneInfo { runeId = 5 }));
            Cell(3, 346, "天赋书", cell => cell.init(TalentBook, 2));
            Cell(4, 346, "英雄卡", cell => cell.init(E_ITEM_EASY.shen6, 3));
            Cell(5, 346, "礼包", cell => cell.init(TestReward.Box(1)));
            AddHeading("数量与名称", 496);
            Cell(0, 542, "零", cell => cell.init(E_ITEM_EASY.gold, 0));
            Cell(1, 542, "六位数", cell => cell.init(E_ITEM_EASY.gold, 999_999));
            Cell(2, 542, "很多", cell => cell.init(E_ITEM_EASY.gold, Huge));
            // The text is written after init, so it replaces whatever count init has shown. The
            // same order matters for the long name two cells further on.
            Cell(3, 542, "有/需", cell => { cell.init(E_ITEM_EASY.gem, 1); cell.m_countText.text = "128.6万/20万"; });
            // The caption is empty because the cell shows its own name below itself; Put then adds
            // no label.
            Cell(4, 542, "", cell => { cell.init(E_ITEM_EASY.equipRemakeChoose, 8); cell.m_needName.SelectedPage = "yes"; });
            Cell(5, 542, "", cell =>
            {
                cell.init(E_ITEM_EASY.gold, 8);
                cell.m_needName.SelectedPage = "yes";
                cell.m_itemName.text = "名字特别特别长的道具";
            });
            AddHeading("状态", 692);
            Cell(0, 738, "红点", cell =>
            {
                int chest = CfgMgr.inst.itemCfg.cfgData.First(static item => item.itemType == E_ItemType.奖励礼包4).id;
                cell.init(chest, 1);
                cell.checkRed();
            });
            Cell(1, 738, "售罄", cell => { cell.init(E_ITEM_EASY.gem, 60); cell.m_isEmtpy.SelectedPage = "YES"; });
            Cell(2, 738, "灰", cell => { cell.init(E_ITEM_EASY.lvStone, 1); cell.greyed = true; });
            Put(ItemCell2.CreateInstance(), 3, 738, "已领取").init(E_ITEM_EASY.lvStone, 5);
            // The line above ends in init and so keeps no reference to the cell. It is looked up
            // by its name, which a single widget on this page was created with.
            var taken = Find<ItemCell2>("ItemCell2");
            taken.m_IsEmpty.SelectedPage = "YES";
            taken.m_needName.SelectedPage = "no";
            Put(ItemCell3.CreateInstance(), 4, 738, "小格").init(E_ITEM_EASY.gold, Huge);
            AddHeading("选数量", 888);
            var stack = new HttpItemInfo { id = E_ITEM_EASY.equipExp2, count = 3 };
            Place(itemChooseCell.CreateInstance(), 60, 930).init(stack);
            // Two heroes may be chosen, and the list starts with a zero for each. The next step
            // relies on this limit.
            Place(itemChooseCell.CreateInstance(), 250, 930).init(TestReward.Hero(20402), selecList: [0, 0], selectMax: 2);
            var cells = Place(itemList.CreateInstance(), 400, 960);
            cells.SetScale(.42f, .42f);
            // The ids are 201 to 207, seven items, which the check below expects in two rows.
            cells.initData([.. Enumerable.Range(201, 7).Select(static id => TestReward.WonItem(id))]);
            const float rowHeight = 142, gap = 23;
            // The row height includes the gap beneath it, and the last row has none: 2 * 142 - 23
            // = 261. The expected height is in the list's own units, without the scale of .42.
            Assert.Equal(2 * rowHeight - gap, cells.height);
        });
        Step("no more can be chosen than there are", () =>
        {
            // Of the two cells with this name, the one that was added last is found. It allows two heroes.
            for (int i = 0; i < 5; i++) Tap("itemChooseCell.m_addBtn");
            // Five taps stop at the limit of 2, so one step back gives 1. Without the limit it
            // would be 4.
            Tap("itemChooseCell.m_reduceBtn");
            Assert.Equal("1", Find<itemChooseCell>("itemChooseCell").m_chooseValue.text);
        });
        Step("a tap on a cell explains the item", () => Tap("itemCell"));
    }

    /// <summary>Adds an item cell in one of six columns, and fills it.</summary>
    private void Cell(int column, float y, string caption, Action<itemCell> fill) => fill(Put(itemCell.CreateInstance(), column, y, caption));

    private T Put<T>(T cell, int column, float y, string caption) where T : UiComponent
    {
        float x = 42 + column * 108;
        // Both factors use the width, so the cell keeps its proportions and becomes 95 wide. A
        // layout 190 wide would get .5.
        cell.SetScale(95 / cell.width, 95 / cell.width);
        // The caption is 130 wide and starts 17 to the left, so its middle, x + 48, is nearly that
        // of the cell, x + 47.5.
        if (caption.Length > 0) AddCaption(caption, x - 17, y + 101);
        return Place(cell, x, y);
    }
}
