/*
 * Lays the shared widgets out on hand-placed pages and taps a few of them. The first step builds
 * one page through At, which sizes a widget if asked and hands it to Place. The next two steps
 * work on that page: a tap on a chest opens a preview, and another tap closes it. ShowSmallWidgets
 * then starts a new page, which disposes the first one, so steps that need the chests have to run
 * before it. The last step adds its widget to that second page.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Shared buttons, tabs, counters and chests.</summary>
public sealed class ButtonsScene : WidgetScene
{
    private const int SummonTicket = 203;

    protected override void Steps()
    {
        Step("buttons", () =>
        {
            StartPage("按钮与计数");
            AddHeading("按钮", 104);
            string[] colors = ["yellow", "blue", "green", "red", "purple", "white"];
            for (int i = 0; i < colors.Length; i++)
            {
                // The remainder picks one of three columns and the quotient picks the row. For i =
                // 4 that is column 1 in row 1, so x = 40 + 214 = 254 and y = 152 + 92 = 244.
                var button = At(bButton.CreateInstance(), 40 + i % 3 * 214, 152 + i / 3 * 92, 204, 80);
                button.title = colors[i] == "white" ? "取消" : "确定";
                button.m_color.SelectedPage = colors[i];
                button.m_red.visible = colors[i] == "blue";
            }
            // This row continues the grid above: 152 + 2 * 92 = 336.
            var withPrice = At(bButton.CreateInstance(), 40, 336, 204, 92);
            (withPrice.title, withPrice.m_price.text, withPrice.m_item.Url) = ("刷新", "1.2亿", "item_gem");
            withPrice.m_state.SelectedPage = "price";
            At(bButton.CreateInstance(), 254, 336, 204, 92).icon = UsefulStuff.toKitUrl("equip");
            var disabled = At(bButton.CreateInstance(), 468, 336, 204, 92);
            (disabled.title, disabled.greyed) = ("未开启", true);
            string[] types = ["plain", "price", "count"];
            for (int i = 0; i < types.Length; i++)
            {
                var button = At(yButton.CreateInstance(), 40 + i * 214, 440, 204, 96);
                button.title = "升级";
                // Icon, price and count are the same for all three buttons, so any difference
                // between them comes from this page alone.
                button.m_typeState.SelectedPage = types[i];
                (button.m_itemIcon.Url, button.m_price.text, button.m_meat.text) = ("item_gold", "3.2万", "×5");
            }
            AddHeading("计数", 556);
            At(CurrencyDisplay.CreateInstance(), 56, 604).Init(E_ITEM_EASY.gold);
            // Prepare gives the player only gold and gems, so this amount has to be stored before
            // the display for it is set up.
            SetItem(E_ITEM_EASY.heroPoint, Huge);
            At(CurrencyDisplay.CreateInstance(), 262, 604).Init(E_ITEM_EASY.heroPoint);
            var limited = At(CurrencyDisplay.CreateInstance(), 474, 604);
            (limited.redValue, limited.maxValue) = (2000, 20_000);
            limited.Init(E_ITEM_EASY.explorePoint);
            // The count is an argument here, so the cell gets Huge and not the 8450 gems that the
            // player owns.
            At(resCell.CreateInstance(), 56, 674).setInfo(E_ITEM_EASY.gem, Huge, onClick: null);
            At(headIcon.CreateInstance(), 300, 668).init("");
            At(PayButton2.CreateInstance(), 440, 666).title = "免费";
            AddHeading("宝箱", 770);
            (bool valid, bool received)[] states = [(false, false), (true, false), (true, true)];
            // The chests stand for 5, 10 and 15 fights, and go from not valid, through valid, to
            // valid and already received.
            for (int i = 0; i < states.Length; i++)
                At(TreasureBox.CreateInstance(), 40 + i * 120, 812)
                    .Init(new FightRewardItem
                    {
                        totalFightCount = 5 * (i + 1), valid = states[i].valid, received = states[i].received,
                        rewards = [TestReward.WonItem(E_ITEM_EASY.gold, 500), TestReward.WonItem(SummonTicket)]
                    }, i);
            At(formLine.CreateInstance(), 30, 950);
            AddHeading("页签", 1052);
            (string Selection, string Mark)[] tabs = [("normal", "red"), ("selected", "normal"), ("locked", "locked")];
            for (int i = 0; i < tabs.Length; i++)
            {
                // Each entry of tabs holds two pages that are assigned together below: first the
                // selection, then the mark.
                var tab = At(mButton.CreateInstance(), 40 + i * 150, 1110);
                (tab.title, tab.icon) = ("英雄", "hero");
                (tab.m_selectState.SelectedPage, tab.m_rednewState.SelectedPage) = tabs[i];
            }
            At(chooseRace.CreateInstance(), 500, 1130).SetScale(.55f, .55f);
        });
        // Three chests share this name. If the one added last is found, as ItemCellScene notes for
        // its cells, this is the received chest for 15 fights.
        Step("a tap shows what is in a chest", () => Tap("TreasureBox"));
        Step("a tap anywhere closes the preview", () =>
        {
            Tap("bButton");
            // The preview gets 400 ms to go away. Without the wait, the check below could still
            // meet it among the children of the root.
            Wait(400);
            Assert.DoesNotContain(UiRoot.Ins._children, static child => child is TaskRewardNode);
        });
        Step("small widgets", ShowSmallWidgets);
        // There is no StartPage here, so the small widgets stay on the stage beneath this one.
        Step("the dark edges of a battlefield", () => At(ViewBlackBg.CreateInstance(), 0, 0));
    }

    private void ShowSmallWidgets()
    {
        StartPage("小部件");
        AddHeading("价格按钮", 104);
        (int Width, int Height)[] sizes = [(140, 66), (176, 84), (260, 104)];
        // The columns start at 40, 230 and 420. The last button is 260 wide and so ends at 680,
        // exactly where the headings end (40 + 640).
        for (int i = 0; i < sizes.Length; i++)
        {
            var button = At(bButton.CreateInstance(), 40 + i * 190, 152, sizes[i].Width, sizes[i].Height);
            (button.title, button.m_price.text, button.m_item.Url) = ("免费刷新", "123.4万", "item_gem");
            button.m_state.SelectedPage = "price";
        }
        var buy = At(buyButton.CreateInstance(), 40, 280);
        (buy.m_itemIcon.Url, buy.m_itemCount.text) = ("item_gem", "2700");
        var pay = At(PayButton.CreateInstance(), 400, 290);
        (pay.title, pay.icon) = ("12.3万", "item_gem");
        AddHeading("数值", 404);
        // The need of 12,300,000 is above the 1,286,000 gold from Prepare, so this shows a price
        // the player can't pay.
        At(resNeed.CreateInstance(), 40, 452).Show(E_ITEM_EASY.gold, 12_300_000);
        string[] directions = ["Up", "Down"];
        for (int i = 0; i < directions.Length; i++)
        {
            var change = At(ChangeValue.CreateInstance(), 300 + i * 140, 460);
            change.title = "12345";
            change.m_status.SelectedPage = directions[i];
        }
        var yield = At(resTimeCell.CreateInstance(), 40, 530, 220, 52);
        (yield.icon, yield.m_count.text) = ("item_gold", "123.4万");
        var amount = At(batchSlider.CreateInstance(), 300, 560);
        (amount.max, amount.value, amount.m_customTitle.text) = (999, 500, "500");
        AddHeading("页签", 640);
        // The three widgets have different types. The declared element type lets one loop place
        // them and set their titles.
        UiButton[] tabs = [IntegralStackBtn.CreateInstance(), PageButton.CreateInstance(), lButton.CreateInstance()];
        for (int i = 0; i < tabs.Length; i++) At(tabs[i], 40 + i * 216, 690).title = "每日任务";
        AddHeading("其他", 830);
        At(SelectedBtn.CreateInstance(), 40, 886).title = "已选";
        At(rButton2.CreateInstance(), 230, 880).m_status.SelectedPage = "red";
        At(closebtn.CreateInstance(), 400, 876).m_red.visible = true;
        At(CampNode.CreateInstance(), 490, 878).m_Camp.SelectedPage = "c2";
        At(cellMask.CreateInstance(), 576, 860).m_icon.Url = "item_gold";
        At(proBarBoss.CreateInstance(), 40, 1000).value = .6;
        var time = At(CustomTime.CreateInstance(), 40, 1060);
        (time.title, time.m_input.text) = ("倍速", "1.5");
    }

    /// <param name="width">0 keeps the size of the layout.</param>
    private T At<T>(T widget, float x, float y, float width = 0, float height = 0) where T : UiObject
    {
        // Only the width decides whether the size changes, so pass both values or neither: a
        // height without a width is ignored.
        if (width > 0) widget.SetSize(width, height);
        return Place(widget, x, y);
    }
}
