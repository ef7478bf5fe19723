using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class GuideTests : PlayerTest
{
    private static GuideManager Guide => GuideManager.inst;

    [Theory]
    [InlineData("", 1, 0, true, "")]
    [InlineData("3", 3, -1, true, "")]
    [InlineData("5_2|", 5, 2, true, "")]
    [InlineData("|60$", 1, 0, true, "60")]
    [InlineData("11_-1|", 11, -1, false, "")]
    [InlineData("12_-1|60$60$70$", 12, -1, false, "60 60 70")]
    public void The_stored_progress_is_read(string stored, int node, int serverStep, bool isForced, string weak)
    {
        var guide = Load(stored);
        Assert.Equal((node, serverStep, isForced), (guide.guideNodeIndex, guide.serverGuideDetailsIndex, guide.CheckForcedGuide(node, -1)));
        Assert.Equal(weak, string.Join(' ', guide.weakGuides!));
        Assert.Equal(node == 1, guide.nameList.Count > 0);
    }

    [Theory, InlineData("x_1|"), InlineData("-4_0|"), InlineData("3_0|99999999999$")]
    public void Invalid_progress_starts_no_guide_and_is_not_overwritten(string stored)
    {
        Player.Stage(40);
        var guide = Load(stored);
        Assert.False(guide.isGuideForced || guide.CheckWeakGuide(WeakGuide.Arena));
        Player.Await(guide.SetGuideProgress);
        Assert.Equal(stored, Stored());
    }

    [Fact]
    public void A_step_whose_target_is_missing_ends_its_guide()
    {
        var hub = OpenHub();
        Guide.ReadProgress("12_-1|");
        hub.m_bagBtn.visible = false;
        Guide.laterCreateMeakGuide(100, WeakGuide.Arena, 0, hub.m_bagBtn, true, false, GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(1000);
        Assert.Equal("12_-1|60$", Stored());
        Assert.True(Guide.CheckWeakGuideNext(WeakGuide.Arena, 1));
        Wait(5000);
        Assert.False(Guide.IsLeading || Guide.CheckWeakGuideNext(WeakGuide.Arena, 1));
        Tap(hub.m_heroBtn);
    }

    [Fact]
    public void A_tap_beside_a_label_but_in_the_hole_enters_the_house_and_a_swipe_does_not_move_the_town()
    {
        var hub = OpenHub();
        Wait(2000);
        Guide.CreateWeakGuide(WeakGuide.Tower, 2, hub.m_zh, true, false, GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(600);
        var at = GuideFinger.Overlay!.m_hand.Position;
        Finger.Drag(at, new(-400, 0));
        Wait(2000);
        Assert.Equal(at, GuideFinger.Overlay!.m_hand.Position);
        Finger.Tap(at with { Y = at.Y + 70 });
        Wait(2000);
        Assert.True(UIMgr.Ins.isOpen<SummonUI>() && !Guide.IsLeading);
    }

    [Theory, InlineData(2, true), InlineData(3, false)]
    public void A_tap_on_the_tip_ends_the_step_only_if_the_tip_asks_for_it(int step, bool goesOn)
    {
        var hub = OpenHub();
        Guide.CreateWeakGuide(WeakGuide.Boss, step, hub.m_bagBtn, true, false, GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(600);
        var tip = GuideFinger.Overlay!.m_tips.CanvasBox;
        Finger.Tap(new System.Numerics.Vector2(tip.MidX, tip.MidY));
        Wait(1000);
        Assert.Equal((goesOn, !goesOn), (UIMgr.Ins.isOpen<InventoryUI>(), Guide.IsLeading));
    }

    [Fact]
    public void The_hub_opens_its_pop_ups_one_after_another_when_nothing_covers_it()
    {
        var shown = HubPopUps.Current;
        shown.popNewbeeSeven = shown.popDailyGift = shown.popAfk = false;
        Player.PassTime(TimeSpan.FromHours(3)).Stage(12);
        var hub = OpenHub();
        AssertOver(hub);

        // It appears neither over another screen nor below a guide.
        Player.Stage(13);
        var bag = UIMgr.Ins.OpenView<InventoryUI>();
        UIMgr.Ins.openDialog<CustomsUI>().close();
        AssertOver(hub, typeof(InventoryUI));
        Guide.laterCreateMeakGuide(100, WeakGuide.QuickClaim, 1, hub.m_mainBtn, true, false, GuideHandStatus.LeftUp, GuideTipStatus.Top);
        bag.close();
        AssertOver(hub, typeof(GuideUI));

        Tap(hub.m_mainBtn);
        AssertOver(hub, typeof(NewbeeSevenUI));
        UIMgr.Ins.getView<NewbeeSevenUI>()!.close();
        AssertOver(hub, typeof(DailyGiftUI));
        UIMgr.Ins.getView<DailyGiftUI>()!.close();
        AssertOver(hub, typeof(ccWindow));
        ExpectText("已获得大量挂机收益，是否前往领取?");
        Tap("ccWindow.m_confirmBtn");
        Assert.Equal(StartUI.E_Start_sBtn.Story, hub.curBtnType);
        AssertOver(StartUI.Open(1));
    }

    private void AssertOver(StartUI hub, params Type[] views)
    {
        Wait(1000);
        Assert.Equal(views, UIMgr.Ins.ViewsOver(hub).Select(static view => view.GetType()));
    }

    private GuideManager Load(string stored)
    {
        Player.Change(account => account.Part<GuideState>().progress = stored);
        var guide = new GuideManager();
        Player.Await(guide.Init);
        return guide;
    }

    private string Stored() => Player.Await(static () => Requests.Fetch<string>("user.Guide"));
}
