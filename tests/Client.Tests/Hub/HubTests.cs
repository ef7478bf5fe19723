using System.Numerics;
using Main;
using SkiaSharp;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;
using Toybox.UiKit.Drawing;

namespace Toybox.Tests;

/// <summary>The town in the hub: its houses, their labels and the camera.</summary>
public sealed class HubTests : HubGame
{
    // The values of Where when the camera rests in one of the two areas of the town.
    private static readonly (int, string, StartUI.E_Start_sBtn) AtHome = (StartUI.HomeArea, "A", StartUI.E_Start_sBtn.Main);
    private static readonly (int, string, StartUI.E_Start_sBtn) AtTrials = (StartUI.TrialsArea, "B", StartUI.E_Start_sBtn.Trial);

    /// <summary>In each height of the window, for a new player and for one who has unlocked all houses.</summary>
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
                // Each area has four houses, and the home area also has the music stand.
                Assert.InRange(shown.Length, 4, 5);
                UiObject[] others = [Hub.m_topRoot, Hub.m_goldBtn, Hub.m_gemBtn, Hub.m_bottomRoot, Hub.m_leftRoot, Hub.m_rightRoot, Hub.m_handRoot];
                foreach (var label in shown)
                {
                    var box = label.CanvasBox;
                    Assert.True(new SKRect(0, 0, 720, height).Contains(box), $"{label.Name} is at {box}.");
                    foreach (var other in shown.Concat(others))
                        if (other != label) Assert.False(box.IntersectsWith(other.CanvasBox), $"{label.Name} overlaps {other.Name}.");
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
        Tap("StartUI.m_heroBtn", thenMs: 500);
        Tap("StartUI.m_heroBtn", thenMs: 500);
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
        Assert.Equal(AtTrials, Where);
        Assert.True(IsOpen<StartUI>());
    }

    [Theory]
    [InlineData(-2f)]
    [InlineData(-35f)]
    [InlineData(35f)]
    [InlineData(-35f, -5f)]
    public void A_tap_opens_a_house_even_if_the_finger_moves_a_little(params float[] places)
    {
        Player.Stage(60);
        Game(() =>
        {
            var start = TouchSimulator.PlaceOn(Hub.m_sd);
            UiStage.Current.StartTouch(id: 0, start);
            foreach (float x in places)
            {
                program.Pass(50);
                UiStage.Current.MoveTouch(id: 0, start + new Vector2(x, 0));
            }
            UiStage.Current.EndTouch(id: 0, UiStage.Current.LastTouchPosition);
        });
        program.Pass(2_500);
        Assert.True(IsOpen<ShopUI>());
    }

    [Fact]
    public void A_flick_or_a_long_drag_changes_the_area_and_a_short_drag_does_not()
    {
        // Too short even for a flick.
        Swipe(pixels: -80, ms: 100);
        Assert.Equal(AtHome, Where);
        Swipe(pixels: 80, ms: 100);
        Assert.Equal(AtHome, Where);
        Swipe(pixels: -300, ms: 200);
        Assert.Equal(AtTrials, Where);
        // Slow, so only the distance counts: less than half of the way, and then more.
        Swipe(pixels: 200, ms: 900);
        Assert.Equal(AtTrials, Where);
        Swipe(pixels: 500, ms: 900);
        Assert.Equal(AtHome, Where);
        // A swipe back stops a camera flight that has begun.
        Tap("StartUI.m_trailBtn", thenMs: 500);
        Swipe(pixels: 200, ms: 100);
        Assert.Equal(AtHome, Where);
    }

    [Theory]
    [InlineData(StartUI.HomeArea, "m_trailBtn", "m_heroBtn", "m_mainBtn")]
    [InlineData(StartUI.HomeArea, "m_trailBtn", "m_mainBtn")]
    [InlineData(StartUI.TrialsArea, "m_trailBtn", "m_storyBtn", "m_mainBtn", "m_heroBtn", "m_trailBtn")]
    public void When_several_tabs_are_tapped_quickly_the_last_one_counts(int area, params string[] tabs)
    {
        foreach (string tab in tabs)
        {
            Tap("StartUI." + tab);
            program.Pass(100);
        }
        program.Pass(4_000);
        Assert.Equal(area == StartUI.HomeArea ? AtHome : AtTrials, Where);
    }

    [Theory]
    [InlineData("m_trailBtn", StartUI.TrialsArea)]
    [InlineData("m_trailBtn", StartUI.HomeArea, "m_mainBtn")]
    [InlineData("m_storyBtn", StartUI.HomeArea, "m_mainBtn")]
    public void A_tap_on_the_town_does_not_reverse_the_camera(string tab, int area, string? then = null)
    {
        // From the story, too, the camera comes from the other area.
        if (tab == "m_storyBtn") Tap("StartUI.m_trailBtn", thenMs: 2_000);
        Tap("StartUI." + tab, thenMs: 300);
        if (then != null) Tap("StartUI." + then, thenMs: 300);
        TapAt(360, 900);
        program.Pass(4_000);
        Assert.Equal(area == StartUI.HomeArea ? AtHome : AtTrials, Where);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_resonance_ring_shows_the_best_hero_as_soon_as_the_trials_are_shown(bool bySwipe)
    {
        Player.Stage(60);
        if (bySwipe) Swipe(pixels: -300, ms: 200);
        else Tap("StartUI.m_trailBtn", thenMs: 2_000);
        // syncTop1 is the place of the best hero.
        var model = Game(() => Assert.Single(StartMgr.inst.syncTop1!.Children));
        Tap("StartUI.m_mainBtn", thenMs: 2_000);
        Tap("StartUI.m_trailBtn", thenMs: 2_000);
        Assert.Same(model, Game(() => Assert.Single(StartMgr.inst.syncTop1!.Children)));
    }

    [Fact]
    public void While_the_camera_moves_only_houses_in_the_next_area_can_be_entered()
    {
        // The summoning hall stands in the home area, which the camera leaves here.
        Tap("StartUI.m_trailBtn", thenMs: 100);
        TapOn(() => Hub.m_zh, thenMs: 2_000);
        Assert.Equal(AtTrials, Where);
        // Now the camera comes back to it.
        Tap("StartUI.m_mainBtn", thenMs: 750);
        Assert.Equal("BtoA", Where.Camera);
        TapOn(() => Hub.m_zh, thenMs: 0);
        program.Until(IsOpen<SummonUI>, 5_000, "the summoning hall");
        Tap("SummonUI.m_returnBtn", thenMs: 3_000);
        Assert.Equal(AtHome, Where);
    }

    [Theory]
    [InlineData(null, "m_mainBtn")]
    [InlineData(StartUI.StoryMap, "m_mainBtn")]
    [InlineData(StartUI.StoryMap, "m_trailBtn")]
    public void After_a_return_to_the_hub_the_camera_leaves_the_house(int? place, string tab)
    {
        TapOn(() => Hub.m_zh, thenMs: 0);
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall");
        // The camera is still at the house from which the player comes back.
        Game(() => StartUI.Open(place));
        program.Pass(1_000);
        Tap("StartUI." + tab, thenMs: 3_000);
        int area = tab == "m_mainBtn" ? StartUI.HomeArea : StartUI.TrialsArea;
        Assert.Equal(area == StartUI.HomeArea ? AtHome : AtTrials, Where);
        // The labels are invisible while the camera is at a house.
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
    }

    [Fact]
    public void Houses_open_their_screens_and_locked_houses_say_when_they_open()
    {
        // The house of the beasts is locked for a new player.
        TapOn(() => Hub.m_sqgf);
        Assert.Contains(Game(UiReader.Texts), text => text.Contains("后开启"));
        Assert.False(Game(() => Hub.isLockCamera));

        // A tap on the house itself does the same as one on its label.
        TapAt(340, 340); // the summoning hall
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall, after a tap on the house");
        Game(() => StartUI.Open(StartUI.HomeArea));
        program.Until(IsOpen<StartUI>, 5_000, "the way back");
        program.Pass(2_000);

        // A double tap opens only one screen.
        TapOn(() => Hub.m_zh, thenMs: 0);
        // The camera already flies to the hall, so this tap hits another place of the town.
        TapAt(360, 600);
        program.Until(() => !IsOpen<StartUI>(), 5_000, "the hall");
        Game(() => StartUI.Open(StartUI.HomeArea));
        program.Pass(2_000);
        Assert.Equal(AtHome, Where);
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
    }

    /// <param name="y">In pixels below the label's upper edge. A label is 54 pixels high.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(53)]
    public void A_tap_on_the_edge_of_a_label_opens_its_house(float y)
    {
        var label = Game(() => Hub.m_zh.CanvasBox);
        TapAt(label.MidX, label.Top + y);
        program.Until(IsOpen<SummonUI>, 5_000, "the hall");
    }

    [Fact]
    public void The_combat_power_is_updated_when_a_hero_has_put_on_gear()
    {
        string before = Game(() => Hub.m_ceText.text);
        Tap("StartUI.m_heroBtn", thenMs: 800);
        Tap("StartUI.m_heroUI.m_growthBtn", thenMs: 800);
        Tap("HeroGrowthUI.m_equipTag", thenMs: 300);
        Tap("HeroGrowthUI.m_okEquipBtn", thenMs: 800);
        Tap("HeroGrowthUI.m_backBtn", thenMs: 800);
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
        Assert.Equal(AtHome, Where);
        Assert.False(Game(() => Hub.isLockCamera));
        Assert.Equal(1, Game(() => Hub.m_zh.alpha));
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Fact]
    public void The_music_stand_plays_its_four_tunes_in_turn()
    {
        List<string> titles = [];
        for (int i = 0; i < 5; i++)
        {
            TapOn(() => Hub.m_bgmTitle);
            titles.Add(Game(() => Hub.m_bgmTitle.m_bgmName.text));
        }
        Assert.Equal(4, titles.Distinct().Count());
        Assert.Equal(titles[0], titles[4]);
        // The town's normal music.
        Assert.DoesNotContain("玩具小镇", titles);
    }

    /// <summary>
    /// The labels of the summoning hall, the shop, the hero hall and the beasts, of the arena, the tower, the adventures and the resonance, and of
    /// the music stand.
    /// </summary>
    private static UiObject[] Labels => [Hub.m_zh, Hub.m_sd, Hub.m_yxcz, Hub.m_sqgf, Hub.m_jjc, Hub.m_wjjq, Hub.m_mxtz, Hub.m_wg, Hub.m_bgmTitle];

    /// <summary>The area, the state of the camera, and the selected tab.</summary>
    private (int Area, string Camera, StartUI.E_Start_sBtn Tab) Where =>
        Game(() => (StartUI.curSceneID, StartMgr.inst.cameraAni!.State, Hub.curBtnType));

    private void TapOn(Func<UiObject> label, double thenMs = 300)
    {
        var box = Game(() => label().CanvasBox);
        TapAt(box.MidX, box.MidY);
        program.Pass(thenMs);
    }

    /// <param name="pixels">Positive to the right, which moves the camera back to the home area.</param>
    private void Swipe(float pixels, double ms)
    {
        Game(() => new TouchSimulator(program.Pass).Drag(new Vector2(360, 640), new(pixels, 0), ms));
        program.Pass(2_000);
    }
}
