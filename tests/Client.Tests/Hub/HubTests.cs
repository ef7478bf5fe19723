using System.Numerics;
using Main;
using SkiaSharp;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

namespace Toybox.Tests;

/// <summary>The town under the hub.</summary>
public sealed class HubTests : HubGame
{
    [Theory]
    [InlineData(1280, 1)]
    [InlineData(1280, 200)]
    [InlineData(1660, 1)]
    [InlineData(1660, 200)]
    public void Labels_are_on_the_screen_and_do_not_overlap(int height, int stage)
    {
        Game(() =>
        {
            GameScreen.Current.Resize(720, height);
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = stage;
            UIMgr.Ins.OpenView<StartUI>();
        });
        foreach (string tab in (string[])["StartUI.m_mainBtn", "StartUI.m_trailBtn"])
        {
            Tap(tab);
            program.Pass(2_500);
            Game(() =>
            {
                UiObject[] shown = [.. Labels.Where(static label => label.visible)];
                Assert.InRange(shown.Length, 4, 5);
                UiObject[] others = [Hub.m_topRoot, Hub.m_goldBtn, Hub.m_gemBtn, Hub.m_bottomRoot, Hub.m_leftRoot, Hub.m_rightRoot, Hub.m_handRoot];
                foreach (var label in shown)
                {
                    var box = label.CanvasBox;
                    Assert.True(new SKRect(0, 0, 720, height).Contains(box), $"{label.Name} lies at {box}.");
                    foreach (var other in shown.Concat(others))
                        if (other != label) Assert.False(box.IntersectsWith(other.CanvasBox), $"{label.Name} lies over {other.Name}.");
                }
            });
        }
    }

    [Fact]
    public void While_the_camera_flies_to_a_house_the_hub_ignores_taps()
    {
        Player.Change(AccountGrants.MakeVeteran);
        Game(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.JJC));
        program.Pass(200);
        var shop = Game(static () => Hub.m_shopBtn.CanvasBox);
        TapAt(shop.MidX, shop.MidY);
        program.Pass(3_000);
        Assert.Equal([typeof(IntegralView)], Game(static () => Views().Select(static view => view.GetType()).ToArray()));
    }

    [Fact]
    public void A_tab_that_is_tapped_twice_stays_selected()
    {
        Tap("StartUI.m_heroBtn", 500);
        Tap("StartUI.m_heroBtn", 500);
        Game(static () => Assert.Equal([FrameState.Selected, FrameState.Normal],
            new[] { Hub.m_heroBtn, Hub.m_mainBtn }.Select(static tab => tab.m_ground.State)));
    }

    [Fact]
    public void A_new_player_has_red_dots_only_at_the_story_and_the_heroes()
    {
        Game(() =>
        {
            mButton[] tabs = [Hub.m_trailBtn, Hub.m_storyBtn, Hub.m_heroBtn];
            Assert.Equal([Hub.m_storyBtn, Hub.m_heroBtn], tabs.Where(static tab => tab.m_rednewState.selectedIndex == 1));
            Assert.DoesNotContain([Hub.m_jjc, Hub.m_wjjq, Hub.m_mxtz, Hub.m_wg, Hub.m_sqgf], static label => label.m_red.visible);
        });
    }

    [Fact]
    public void A_swipe_may_begin_on_a_label()
    {
        Player.Stage(60);
        Game(() => new TouchSimulator(program.Pass).Drag(Hub.m_sd, new(-300, 0)));
        program.Pass(2_500);
        Assert.Equal((2, "B", 1), Where);
        Assert.True(IsOpen<StartUI>());
    }

    [Fact]
    public void A_flick_or_a_long_drag_changes_the_area_and_a_short_drag_does_not()
    {
        Swipe(-80, 100);
        Assert.Equal((1, "A", 0), Where);
        Swipe(80, 100);
        Assert.Equal((1, "A", 0), Where);
        Swipe(-300, 200);
        Assert.Equal((2, "B", 1), Where);
        Swipe(200, 900);
        Assert.Equal((2, "B", 1), Where);
        Swipe(500, 900);
        Assert.Equal((1, "A", 0), Where);
        // A swipe back stops a camera flight that has begun.
        Tap("StartUI.m_trailBtn", 500);
        Swipe(200, 100);
        Assert.Equal((1, "A", 0), Where);
    }

    [Theory]
    [InlineData(1, "m_trailBtn", "m_heroBtn", "m_mainBtn")]
    [InlineData(1, "m_trailBtn", "m_mainBtn")]
    [InlineData(2, "m_trailBtn", "m_storyBtn", "m_mainBtn", "m_heroBtn", "m_trailBtn")]
    public void When_several_tabs_are_tapped_quickly_the_last_one_counts(int area, params string[] tabs)
    {
        foreach (string tab in tabs)
        {
            Tap("StartUI." + tab);
            program.Pass(100);
        }
        program.Pass(4_000);
        Assert.Equal((area, area == 1 ? "A" : "B", area - 1), Where);
    }

    [Theory]
    [InlineData("m_trailBtn", 2)]
    [InlineData("m_trailBtn", 1, "m_mainBtn")]
    [InlineData("m_storyBtn", 1, "m_mainBtn")]
    public void A_tap_on_the_town_does_not_reverse_the_camera(string tab, int area, string? then = null)
    {
        // From the story, too, the camera comes from the other area.
        if (tab == "m_storyBtn") Tap("StartUI.m_trailBtn", 2_000);
        Tap("StartUI." + tab, 300);
        if (then != null) Tap("StartUI." + then, 300);
        TapAt(360, 900);
        program.Pass(4_000);
        Assert.Equal((area, area == 1 ? "A" : "B", area - 1), Where);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_resonance_ring_shows_the_best_hero_as_soon_as_the_trials_are_shown(bool bySwipe)
    {
        Player.Stage(60);
        if (bySwipe) Swipe(-300, 200);
        else Tap("StartUI.m_trailBtn", 2_000);
        var leader = Game(() => Assert.Single(StartMgr.inst.syncTop1!.Children));
        Tap("StartUI.m_mainBtn", 2_000);
        Tap("StartUI.m_trailBtn", 2_000);
        Assert.Same(leader, Game(() => Assert.Single(StartMgr.inst.syncTop1!.Children)));
    }

    [Fact]
    public void While_the_camera_moves_only_houses_in_the_next_area_can_be_entered()
    {
        void TapHall()
        {
            var label = Game(() => Hub.m_zh.CanvasBox);
            TapAt(label.MidX, label.MidY);
        }
        Tap("StartUI.m_trailBtn", 100);
        TapHall();
        program.Pass(2_000);
        Assert.Equal((2, "B", 1), Where);
        Tap("StartUI.m_mainBtn", 750);
        Assert.Equal("BtoA", Where.Item2);
        TapHall();
        program.Until(IsOpen<SummonUI>, 5_000, "the hall");
        Tap("SummonUI.m_returnBtn", 3_000);
        Assert.Equal((1, "A", 0), Where);
    }

    [Theory]
    [InlineData(null, "m_mainBtn")]
    [InlineData(3, "m_mainBtn")]
    [InlineData(3, "m_trailBtn")]
    public void After_a_return_to_the_hub_the_camera_leaves_the_house(int? opened, string tab)
    {
        TapOn(() => Hub.m_zh, pass: 0);
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall");
        // When the player jumps here from the screen of a building, the building must not matter.
        Game(() => StartUI.Open(opened));
        program.Pass(1_000);
        Tap("StartUI." + tab, 3_000);
        int area = tab == "m_mainBtn" ? 1 : 2;
        Assert.Equal((area, area == 1 ? "A" : "B", area - 1), Where);
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
    }

    [Fact]
    public void Houses_open_their_screens_and_locked_houses_say_when_they_open()
    {
        TapOn(() => Hub.m_sqgf);
        Assert.Contains(Game(UiReader.Texts), text => text.Contains("后开启"));
        Assert.False(Game(() => Hub.isLockCamera));

        // A tap on the house itself does the same as one on its label.
        TapAt(340, 340);
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall, by its house");
        Game(() => StartUI.Open(1));
        program.Until(IsOpen<StartUI>, 5_000, "the way back");
        program.Pass(2_000);

        // A double tap opens only one screen.
        TapOn(() => Hub.m_zh, pass: 0);
        TapAt(360, 600);
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall");
        Game(() => StartUI.Open(1));
        program.Pass(2_000);
        Assert.Equal((1, "A", 0), Where);
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(53)]
    public void A_tap_on_the_edge_of_a_label_opens_its_house(float y)
    {
        var sign = Game(() => Hub.m_zh.CanvasBox);
        TapAt(sign.MidX, sign.Top + y);
        program.Until(IsOpen<SummonUI>, 5_000, "the hall");
    }

    [Fact]
    public void The_combat_power_is_updated_when_a_hero_has_put_on_gear()
    {
        string before = Game(() => Hub.m_ceText.text);
        Tap("StartUI.m_heroBtn", 800);
        Tap("StartUI.m_heroUI.m_growthBtn", 800);
        Tap("HeroGrowthUI.m_equipTag", 300);
        Tap("HeroGrowthUI.m_okEquipBtn", 800);
        Tap("HeroGrowthUI.m_backBtn", 800);
        Assert.NotEqual(before, Game(() => Hub.m_ceText.text));
        Assert.Equal(Game(static () => UsefulStuff.ToUnit(NetworkMgr.inst.UserCE)), Game(() => Hub.m_ceText.text));
    }

    [Fact]
    public void Without_a_server_a_house_stays_closed_and_the_hub_can_still_be_used()
    {
        program.Server!.Stop();
        TapOn(() => Hub.m_zh);
        program.Until(() => UiReader.Texts().Any(static text => text.Contains("打不开")), 40_000, "a reason");
        program.Pass(3_000);
        Assert.Equal((1, "A", 0), Where);
        Assert.False(Game(() => Hub.isLockCamera));
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Fact]
    public void The_music_stand_plays_its_four_tunes_in_turn()
    {
        List<string> heard = [];
        for (int i = 0; i < 5; i++)
        {
            TapOn(() => Hub.m_bgmTitle);
            heard.Add(Game(() => Hub.m_bgmTitle.m_bgmName.text));
        }
        Assert.Equal(4, heard.Distinct().Count());
        Assert.Equal(heard[0], heard[4]);
        Assert.DoesNotContain("玩具小镇", heard);
    }

    private static UiObject[] Labels => [Hub.m_zh, Hub.m_sd, Hub.m_yxcz, Hub.m_sqgf, Hub.m_jjc, Hub.m_wjjq, Hub.m_mxtz, Hub.m_wg, Hub.m_bgmTitle];

    /// <summary>The area, the state of the camera, and the selected tab.</summary>
    private (int Scene, string Camera, int Tab) Where => Game(() => (StartUI.curSceneID, StartMgr.inst.cameraAni!.State, (int)Hub.curBtnType));

    private void TapOn(Func<UiObject> label, double pass = 300)
    {
        var box = Game(() => label().CanvasBox);
        TapAt(box.MidX, box.MidY);
        program.Pass(pass);
    }

    private void Swipe(float by, double ms)
    {
        Game(() => new TouchSimulator(program.Pass).Drag(new Vector2(360, 640), new(by, 0), ms));
        program.Pass(2_000);
    }
}
