/*
 * Plays through questions, item windows, rewards and a help text, and then through toasts and
 * messages that vanish by themselves. The steps of the first scene form one story: a window opened
 * in one step is answered or closed in a later one, and the answers list collects what the
 * callbacks report. Moving or removing a step therefore changes what the following ones find. The
 * second scene adds its notices in one step and then waits until the matching list is empty.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Questions, explanations and rewards over the game.</summary>
public sealed class WindowScene : WidgetScene
{
    /// <summary>The group of goods for the first of the seven days.</summary>
    private const int FirstDayGoods = 301;

    /// <summary>The answers that the player has given.</summary>
    private readonly List<string> answers = [];

    protected override void Steps()
    {
        Step("a question that costs something", () =>
        {
            StartPage("窗口");
            // The player owns 8450 gems, so the price of 100 can be paid and the confirm button
            // leads to the callback.
            UIMgr.Ins.openBBWindow("是否购买英雄上限+5？", E_ITEM_EASY.gem, 100, rightCb: () => answers.Add("bought"));
        });
        Step("confirm it", () =>
        {
            Tap("bbWindow.m_confirmBtn");
            // The whole list is compared, so a callback that ran twice would fail here as well.
            Assert.Equal(["bought"], answers);
            Assert.False(UIMgr.Ins.isOpen<bbWindow>());
        });
        Step("an answer that opens a second question", () =>
        {
            // The right-hand callback opens the second question in a window of the same type, so
            // the same names then find its buttons.
            UIMgr.Ins.openTTWindow("英雄槽位不足，建议购买槽位或遣返英雄获得空位", "遣返", "购买", rightCb: AskSecondQuestion);
            Wait(400);
            // The second half of a double tap must not answer the second question, which the player hasn't read.
            Tap("ttWindow.m_confirmBtn");
            Tap("ttWindow.m_confirmBtn");
            // The confirm button of the second question would add "unread". An unchanged list
            // shows that the second tap had no effect.
            Assert.Equal(["bought"], answers);
        });
        Step("answer the second question", () =>
        {
            Tap("ttWindow.m_cancelBtn");
            Assert.Equal(["bought", "second"], answers);
            // Huge is far above the 1,286,000 gold the player owns. The next step needs this
            // shortage to reach the window that shows where to get gold.
            UIMgr.Ins.openBBWindow("要很多很多金币，您还差得远呢，先去别的地方找找看", E_ITEM_EASY.gold, Huge);
        });
        Step("not enough gold: a window shows where to get it", () => Tap("bbWindow.m_confirmBtn"));
        Step("the player gets some gold", () => SetItem(E_ITEM_EASY.gold, 77));
        // SetItem sends the refresh event, and this waits for the open window to follow it. The
        // window is not opened again.
        Until("the window shows the new amount", () => Find<UiText>("itemFromWindow.m_itemCount").text == "77");
        Step("an item", () =>
        {
            Tap("itemFromWindow.m_closeBtn");
            UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(TestReward.Item(E_ITEM_EASY.lvStone)));
        });
        // The item is picked by type and not by id, so the step needs just one such row in the
        // table.
        Step("a chest", () => Show(CfgMgr.inst.itemCfg.cfgData.First(item => item.itemType == E_ItemType.自选礼包5)));
        Step("it is centred", () =>
        {
            const float windowHeight = 820;
            // Half of the space left over goes above the window. With a root 1280 high, y would be
            // (1280 - 820) / 2 = 230.
            Assert.Equal((UiRoot.Ins.height - windowHeight) / 2, Find<UiComponent>("itemWindow.m_window").y);
        });
        Step("a shard", () => Show(CfgMgr.inst.itemCfg.cfgData.First(item => item.itemType == E_ItemType.随机英雄碎片7)));
        Step("a hero", () => UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(TestReward.Hero(ChangE))));
        Step("a tap on the backdrop closes the window", () =>
        {
            // The backdrop has no name to tap, so it is looked up by the open window it belongs
            // to. The window must still be open here.
            UIMgr.Ins.dialogBgs[UIMgr.Ins.getView<itemWindow>()!].SimulateClick();
            Assert.False(UIMgr.Ins.isOpen<itemWindow>());
        });
        Step("a pack of the seven-day shop", () =>
        {
            // Only the goods id is read from the table. Name, discount and contents are set by
            // hand below.
            int goodsId = CfgMgr.inst.shopGroupCfg.cfgData.First(static entry => entry.groupId == FirstDayGoods).goodsId;
            var pack = new TaskShopGoods
            {
                goodsId = goodsId, name = "七日特惠礼包", discount = 50,
                sku = [new() { itemType = (int)rewardItem.RewardType.道具1, itemTypeId = E_ITEM_EASY.lvStone, count = 60 }]
            };
            // The dialog is opened with two type arguments, and the second is the one whose
            // onOpened gets the data and which the next step checks.
            UIMgr.Ins.openDialog<itemWindow, itemWindow2>(view => view.onOpened(new itemWindow2.Data { shop = new() { goods = [pack] } }));
        });
        Step("the close button closes the window", () =>
        {
            Tap("itemWindow2.m_closeBtn");
            Assert.False(UIMgr.Ins.isOpen<itemWindow2>());
        });
        Step("rewards", () => ShowRewards(
        [
            TestReward.WonHero(ChangE, stars: 5), TestReward.WonItem(E_ITEM_EASY.heroExp, 2400), TestReward.WonItem(E_ITEM_EASY.gold, Huge),
        ]));
        // The nine ids run from 201 to 209, and each count equals its id, so every cell can be
        // matched to its item.
        Step("many rewards", () => ShowRewards([.. Enumerable.Range(201, 9).Select(static id => TestReward.WonItem(id, count: id))]));
        Step("a help text", () =>
        {
            // The rewards are closed first because the next step expects that no view is left once
            // the help text is gone.
            UIMgr.Ins.CloseAllView();
            UIMgr.Ins.OpenView<HelperUI>(view => view.onOpened(messageId: 1));
        });
        Step("the help text closes", () =>
        {
            Tap("HelperUI.m_dialog.m_closeButton");
            Assert.Empty(UIMgr.Ins.UIPool);
        });
    }

    /// <summary>
    /// The cancel button runs leftCb and adds "second", while the confirm button would add
    /// "unread". The two words tell which button was accepted.
    /// </summary>
    private void AskSecondQuestion() =>
        UIMgr.Ins.openTTWindow("第二个问题也会出现，而且不会被双击误答。", "好的", "再想想",
            leftCb: () => answers.Add("second"), rightCb: () => answers.Add("unread"));

    /// <summary>
    /// Wraps a table row in a reward with a count of 1, since the window is opened with a reward.
    /// </summary>
    private static void Show(ItemCfg item) => UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(TestReward.Item(item.id)));

    private static void ShowRewards(List<HttpResultItem> rewards) => UIMgr.Ins.openDialog<RewardUI>(view => view.onOpened(rewards));
}

/// <summary>Short messages on top of the game that disappear by themselves.</summary>
public sealed class NoticeScene : WidgetScene
{
    protected override void Steps()
    {
        Step("toasts", () =>
        {
            StartPage("提示");
            UIMgr.Ins.showToast("通关第5章后开启");
            // The overloads take a plain text, a property with its value, or an item with its
            // count, and all of them feed the list that the next step waits on.
            UIMgr.Ins.showToast(E_PropID.BaseAtk, 214);
            UIMgr.Ins.showToast(E_PropID.CriticalPc, 5);
            UIMgr.Ins.showToast(E_ITEM_EASY.gold, Huge);
            UIMgr.Ins.showToast("等级已到上限，升星后可以继续升级，别着急慢慢来");
        });
        Until("the toasts disappear", () => UIMgr.Ins.noticeShow.Count == 0);
        Step("messages", () =>
        {
            MessageUI.Ins.AddMessage("钻石不足");
            MessageUI.Ins.AddMessage(TestReward.Item(E_ITEM_EASY.gold, 128_000));
            MessageUI.Ins.AddMessage(TestReward.Hero(ChangE));
            // The item with the longest name tests how much text a message can hold.
            int longestName = CfgMgr.inst.itemCfg.cfgData.MaxBy(static item => item.name.Length)!.id;
            MessageUI.Ins.AddMessage(TestReward.Item(longestName, 123_456));
            MessageUI.Ins.AddMessage(new MessageInfo
            {
                header = "您的", icon = "kit://Main/item_gem",
                describe = "[color=#ffffff]不足无法刷新[/color]"
            });
        });
        // This counts the messages still in use, so the step ends only when the last one has gone.
        Until("the messages disappear", () => MessageUI.Ins.usingList.Count == 0);
    }
}
