using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The stored progress of the guides, their overlay, and the pop-ups that the hub opens when no guide is active. The progress is
/// stored as "node_step|weak guides", where each weak guide is followed by a $. Node 12 means that the forced guide is finished.
/// </summary>
public sealed class GuideTests : PlayerTest
{
    private const string ForcedGuideFinished = "12_-1|";

    private static GuideManager Guide => GuideManager.inst;

    /// <param name="serverStep">The step that is stored; -1 if the node has not begun.</param>
    /// <param name="isForced">Whether the forced guide goes on at this node.</param>
    /// <param name="weak">The weak guides that the player has seen.</param>
    [Theory]
    [InlineData("", 1, 0, true, "")]
    [InlineData("3", 3, -1, true, "")] // without a step
    [InlineData("5_2|", 5, 2, true, "")]
    [InlineData("|60$", 1, 0, true, "60")]
    [InlineData("11_-1|", 11, -1, false, "")] // the last node isn't resumed, because it only points at the next fight
    [InlineData("12_-1|60$60$70$", 12, -1, false, "60 60 70")]
    public void The_stored_progress_is_read(string stored, int node, int serverStep, bool isForced, string weak)
    {
        var guide = Load(stored);
        Assert.Equal((node, serverStep), (guide.guideNodeIndex, guide.serverGuideDetailsIndex));
        Assert.Equal(isForced, guide.CheckForcedGuide(node, GuideManager.NotBegun));
        Assert.Equal(weak, string.Join(' ', guide.weakGuides!));
        // The names to choose from are only loaded for the node that asks for the player's name.
        Assert.Equal(node == ForcedGuide.Name, guide.nameList.Count > 0);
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
        Guide.ReadProgress(ForcedGuideFinished);
        hub.m_bagBtn.visible = false;
        Guide.laterCreateMeakGuide(delay: 100, WeakGuide.Arena, guideDetailsIndex: 0, hub.m_bagBtn, isForced: true, isArbit: false,
            GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(1000);
        Assert.Equal($"{ForcedGuideFinished}{WeakGuide.Arena}$", Stored());
        Assert.True(Guide.CheckWeakGuideNext(WeakGuide.Arena, 1));
        // A target counts as lost after five seconds.
        Wait(5000);
        Assert.False(Guide.IsLeading || Guide.CheckWeakGuideNext(WeakGuide.Arena, 1));
        // The guide blocks no taps any more.
        Tap(hub.m_heroBtn);
    }

    [Fact]
    public void A_tap_beside_a_label_but_in_the_hole_enters_the_house_and_a_swipe_does_not_move_the_town()
    {
        var hub = OpenHub();
        Wait(2000);
        // Any step will do. Its hand points at the label of the summoning hall.
        Guide.CreateWeakGuide(WeakGuide.Tower, guideDetailsIndex: 2, hub.m_zh, isForced: true, isArbit: false,
            GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(600);
        var target = GuideFinger.Overlay!.m_hand.Position;
        Finger.Drag(target, new(-400, 0));
        Wait(2000);
        Assert.Equal(target, GuideFinger.Overlay!.m_hand.Position);
        // The hole is higher than the label, which is 54 pixels high.
        Finger.Tap(target with { Y = target.Y + 70 });
        Wait(2000);
        Assert.True(UIMgr.Ins.isOpen<SummonUI>() && !Guide.IsLeading);
    }

    /// <param name="knowsArena">Whether the guide to the arena, which is unlocked at the same moment, was already shown.</param>
    /// <param name="next">What covers the globe afterwards.</param>
    [Theory, InlineData(false, typeof(GuideUI)), InlineData(true, typeof(NewbeeSevenUI))]
    public void The_player_sees_the_way_to_chapter_2_before_anything_covers_it(bool knowsArena, Type next)
    {
        const int LastStageOfChapter1 = 12;
        Player.Stage(LastStageOfChapter1);
        var hub = OpenHub();
        Tap(hub.m_storyBtn);
        Wait(3000);
        // A fight closes the hub, too.
        hub.close();
        int[] shownGuides = [WeakGuide.QuickClaim, WeakGuide.Tower, WeakGuide.Instances, .. knowsArena ? [WeakGuide.Arena] : (int[])[]];
        Guide.ReadProgress(ForcedGuideFinished + string.Concat(shownGuides.Select(static guide => $"{guide}$")));
        Player.Stage(LastStageOfChapter1 + 1);
        HubPopUps.Current.popNewbeeSeven = false;
        string savedBefore = Stored();
        StartUI.Open(StartUI.StoryMap);
        Wait(1000);
        AssertViewsOver(hub);
        // Nor does the page's own hand point at the fight, whose button is still blocked.
        Assert.False(hub.m_mapUI.m_hand.visible);
        // If the program ends now, the guide comes after the next start.
        Assert.Equal(savedBefore, Stored());
        Wait(1500);
        AssertViewsOver(hub, next);
        Assert.False(UiRoot.Ins.IsBlocked);
    }

    /// <summary>The text of step 2 is "tap here to continue".</summary>
    [Theory, InlineData(2, true), InlineData(3, false)]
    public void A_tap_on_the_tip_ends_the_step_only_if_the_tip_asks_for_it(int step, bool asksForTap)
    {
        var hub = OpenHub();
        Guide.CreateWeakGuide(WeakGuide.Boss, step, hub.m_bagBtn, isForced: true, isArbit: false, GuideHandStatus.LeftUp, GuideTipStatus.Top);
        Wait(600);
        var tip = GuideFinger.Overlay!.m_tips.CanvasBox;
        Finger.Tap(new System.Numerics.Vector2(tip.MidX, tip.MidY));
        Wait(1000);
        Assert.Equal((asksForTap, !asksForTap), (UIMgr.Ins.isOpen<InventoryUI>(), Guide.IsLeading));
    }

    [Fact]
    public void The_hub_opens_its_pop_ups_one_after_another_when_nothing_covers_it()
    {
        var shown = HubPopUps.Current;
        // None of the pop-ups was shown yet.
        shown.popNewbeeSeven = shown.popDailyGift = shown.popAfk = false;
        // Up to stage 12, the hub opens none.
        Player.PassTime(TimeSpan.FromHours(3)).Stage(12);
        var hub = OpenHub();
        AssertViewsOver(hub);

        // From stage 13 on it does, but neither over another screen nor below a guide.
        Player.Stage(13);
        var bag = UIMgr.Ins.OpenView<InventoryUI>();
        // The hub looks for pop-ups whenever a view closes.
        UIMgr.Ins.openDialog<CustomsUI>().close();
        AssertViewsOver(hub, typeof(InventoryUI));
        Guide.laterCreateMeakGuide(delay: 100, WeakGuide.QuickClaim, guideDetailsIndex: 1, hub.m_mainBtn, isForced: true, isArbit: false,
            GuideHandStatus.LeftUp, GuideTipStatus.Top);
        bag.close();
        AssertViewsOver(hub, typeof(GuideUI));

        Tap(hub.m_mainBtn);
        AssertViewsOver(hub, typeof(NewbeeSevenUI));
        UIMgr.Ins.getView<NewbeeSevenUI>()!.close();
        AssertViewsOver(hub, typeof(DailyGiftUI));
        UIMgr.Ins.getView<DailyGiftUI>()!.close();
        // The question whether to claim the idle rewards.
        AssertViewsOver(hub, typeof(ccWindow));
        ExpectText("已获得大量挂机收益，是否前往领取?");
        Tap("ccWindow.m_confirmBtn");
        Assert.Equal(StartUI.E_Start_sBtn.Story, hub.curBtnType);
        AssertViewsOver(StartUI.Open(StartUI.HomeArea));
    }

    private void AssertViewsOver(StartUI hub, params Type[] views)
    {
        Wait(1000);
        Assert.Equal(views, UIMgr.Ins.ViewsOver(hub).Select(static view => view.GetType()));
    }

    /// <summary>Stores a progress on the server, and lets a new guide manager read it.</summary>
    private GuideManager Load(string stored)
    {
        Player.Change(account => account.Part<GuideState>().progress = stored);
        var guide = new GuideManager();
        Player.Await(guide.Init);
        return guide;
    }

    /// <summary>The progress on the server.</summary>
    private string Stored() => Player.Await(static () => Requests.Fetch<string>("user.Guide"));
}
