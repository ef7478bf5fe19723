using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Questions, explanations and rewards over the game.</summary>
public sealed class WindowScene : WidgetScene
{
    private const int FirstDaysPacks = 301;

    private readonly List<string> answers = [];

    protected override void Steps()
    {
        Step("a question that costs something", () =>
        {
            Page("窗口");
            UIMgr.Ins.openBBWindow("是否购买英雄上限+5？", E_ITEM_EASY.gem, 100, rightCb: () => answers.Add("bought"));
        });
        Step("yes", () =>
        {
            Tap("bbWindow.m_confirmBtn");
            Assert.Equal(["bought"], answers);
            Assert.False(UIMgr.Ins.isOpen<bbWindow>());
        });
        Step("a second question asked from the first", () =>
        {
            UIMgr.Ins.openTTWindow("英雄槽位不足，建议购买槽位或遣返英雄获得空位", "遣返", "购买", rightCb: () =>
                UIMgr.Ins.openTTWindow("第二个问题也会出现，而且不会被双击误答。", "好的", "再想想", leftCb: () => answers.Add("second"),
                    rightCb: () => answers.Add("unread")));
            Wait(400);
            Tap("ttWindow.m_confirmBtn");
            Tap("ttWindow.m_confirmBtn");
            Assert.Equal(["bought"], answers);
        });
        Step("its answer", () =>
        {
            Tap("ttWindow.m_cancelBtn");
            Assert.Equal(["bought", "second"], answers);
            UIMgr.Ins.openBBWindow("要很多很多金币，您还差得远呢，先去别的地方找找看", E_ITEM_EASY.gold, Huge);
        });
        Step("not enough: where to find it", () => Tap("bbWindow.m_confirmBtn"));
        Step("some was found", () => Has(E_ITEM_EASY.gold, 77));
        Until("and is counted", () => Find<UiText>("itemFromWindow.m_itemCount").text == "77");
        Step("an item", () =>
        {
            Tap("itemFromWindow.m_closeBtn");
            UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(new rewardItem(1, 202, 1, 0)));
        });
        Step("a chest", () => Show(CfgMgr.inst.itemCfg.cfgData.First(item => item.itemType == E_ItemType.自选礼包5)));
        Step("it stands in the middle", () => Assert.Equal((UiRoot.Ins.height - 820) / 2, Find<UiComponent>("itemWindow.m_window").y));
        Step("a shard", () => Show(CfgMgr.inst.itemCfg.cfgData.First(item => item.itemType == E_ItemType.随机英雄碎片7)));
        Step("a hero", () => UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(new rewardItem(2, 10401, 1, 0))));
        Step("a tap beside it closes it", () =>
        {
            UIMgr.Ins.dialogBgs[UIMgr.Ins.getView<itemWindow>()!].SimulateClick();
            Assert.False(UIMgr.Ins.isOpen<itemWindow>());
        });
        Step("a pack of the seven-day shop", () =>
        {
            int goodsId = CfgMgr.inst.shopGroupCfg.cfgData.First(static entry => entry.groupId == FirstDaysPacks).goodsId;
            var pack = new TaskShopGoods
            {
                goodsId = goodsId, name = "七日特惠礼包", discount = 50,
                sku = [new() { itemType = 1, itemTypeId = 202, count = 60 }]
            };
            UIMgr.Ins.openDialog<itemWindow, itemWindow2>(view => view.onOpened(new itemWindow2.Data { shop = new() { goods = [pack] } }));
        });
        Step("its cross closes it", () =>
        {
            Tap("itemWindow2.m_closeBtn");
            Assert.False(UIMgr.Ins.isOpen<itemWindow2>());
        });
        Step("rewards", () => UIMgr.Ins.openDialog<RewardUI>(view => view.onOpened(new List<HttpResultItem>
        {
            new() { itemType = 2, itemTypeId = 10401, count = 1, itemValue = 5 }, new() { itemType = 1, itemTypeId = 201, count = 2400 },
            new() { itemType = 1, itemTypeId = 1, count = Huge },
        })));
        Step("many rewards", () => UIMgr.Ins.openDialog<RewardUI>(view => view.onOpened(Enumerable.Range(201, 9)
            .Select(static id => new HttpResultItem { itemType = 1, itemTypeId = id, count = id }).ToList())));
        Step("a help text", () =>
        {
            UIMgr.Ins.CloseAllView();
            UIMgr.Ins.OpenView<HelperUI>(view => view.onOpened(1));
        });
        Step("the way back", () =>
        {
            Tap("HelperUI.m_dialog.m_closeButton");
            Assert.Empty(UIMgr.Ins.UIPool);
        });
    }

    private static void Show(ItemCfg item) => UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(new rewardItem(1, item.id, 1, 0)));
}

/// <summary>Short messages on top of the game that disappear by themselves.</summary>
public sealed class NoticeScene : WidgetScene
{
    protected override void Steps()
    {
        Step("toasts", () =>
        {
            Page("提示");
            UIMgr.Ins.showToast("通关第5章后开启");
            UIMgr.Ins.showToast(E_PropID.BaseAtk, 214);
            UIMgr.Ins.showToast(E_PropID.CriticalPc, 5);
            UIMgr.Ins.showToast(E_ITEM_EASY.gold, Huge);
            UIMgr.Ins.showToast("等级已到上限，升星后可以继续升级，别着急慢慢来");
        });
        Until("they have gone", () => UIMgr.Ins.noticeShow.Count == 0);
        Step("messages", () =>
        {
            MessageUI.Ins.AddMessage("钻石不足");
            MessageUI.Ins.AddMessage(new rewardItem(1, E_ITEM_EASY.gold, 128_000, 0));
            MessageUI.Ins.AddMessage(new rewardItem(2, 10401, 1, 0));
            MessageUI.Ins.AddMessage(new rewardItem(1, CfgMgr.inst.itemCfg.cfgData.MaxBy(static item => item.name.Length)!.id, 123_456, 0));
            MessageUI.Ins.AddMessage(new MessageInfo
            {
                header = "您的", icon = "kit://Main/item_gem",
                describe = "[color=#ffffff]不足无法刷新[/color]"
            });
        });
        Until("they have gone too", () => MessageUI.Ins.usingList.Count == 0);
    }
}
