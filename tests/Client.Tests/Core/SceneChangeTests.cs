using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The town, the globe and the battlefields, and the changes between them. There is no server.</summary>
public sealed class SceneChangeTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private StartMgr LoadTown()
    {
        host.Run(static () => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters));
        host.Wait(static () => ResourceManager.inst.LoadLabelScene("Menu"));
        host.Advance(50);
        return host.Run(static () => StartMgr.inst);
    }

    private void Run(Action action) => host.Run(action);

    [Fact]
    public void The_town_sets_all_scene_objects_that_the_screens_use()
    {
        var town = LoadTown();
        // The globe ("EarthNode") is only loaded when the player opens the map.
        var missing = typeof(StartMgr).GetFields()
            .Where(field => field.FieldType == typeof(SceneObject) && field.Name != "EarthNode" && field.GetValue(town) == null);
        Assert.Empty(missing.Select(field => field.Name));
        Assert.NotNull(town.mainCamera);
        // The animation moves the parent of the camera.
        Assert.Same(town.mainCamera!.Object, town.cameraAni!.Object.Children[0]);
        // A later scene must not release anything of the town, and another login replaces it with a new one.
        host.Wait(static () => ResourceManager.inst.LoadLabelScene("map1"));
        Assert.False(town.IsReleased);
        host.Wait(static () => ResourceManager.inst.LoadLabelScene("Menu"));
        host.Advance(50);
        Assert.True(town.IsReleased);
        Assert.Single(host.Run(static () => SceneWorld.Current.Roots.Where(static root => root.Name == "StartMgr")));
        Assert.Empty(host.Log.Errors);
    }

    [Fact]
    public void Every_house_can_be_tapped_also_while_it_is_locked()
    {
        var town = LoadTown();
        // The area is the state in which the camera's animation shows the house. Houses that are never locked are null.
        // In area A: the summoning hall, the shop, the hero hall, the beasts and the music stand.
        // In area B: the arena, the tower, the adventures and the resonance.
        (string Area, string Name, SceneObject? Label, SceneObject? House)[] houses =
        [
            ("A", "UI_Button_ck", town.zhBtn, null),
            ("A", "UI_Button_sd", town.sdBtn, town.Shop),
            ("A", "UI_Button_yxcz", town.yxczBtn, null),
            ("A", "UI_Button_sqgf", town.sqgfBtn, town.WorkShop),
            ("A", "UI_Button_Bgm", town.bgmBtn, null),
            ("B", "UI_Button_jjc", town.jjcBtn, town.JJC),
            ("B", "UI_Button_wjjq", town.wjjqBtn, town.Tower),
            ("B", "UI_Button_mxtz", town.mxtzBtn, town.Ballon),
            ("B", "UI_Button_wg", town.wgBtn, town.Sync),
        ];
        foreach (var (area, name, label, house) in houses)
        {
            Run(() =>
            {
                town.cameraAni!.PlayFrom(area, 0);
                house?.Active = true;
            });
            host.Advance(50);
            // A label may be next to its house, so that it doesn't cover it. So tap the house itself, if it is known.
            Assert.Equal(name, TappedName(house == null ? label!.WorldPosition : house.WorldPosition + new Vector3(0, 2, 0)));
            if (house == null) continue;
            // A present stands in the place of a locked house.
            Run(() => house.Active = false);
            Assert.Equal(name, TappedName(house.WorldPosition + new Vector3(0, 1, 0)));
        }

        string? TappedName(Vector3 point) => host.Run(() =>
        {
            // The screen is 720 by 1280 pixels, with bars at its top and bottom.
            var onScreen = town.mainCamera!.WorldToScreen(point);
            Assert.InRange(onScreen.X, 30, 690);
            Assert.InRange(onScreen.Y, 130, 1180);
            return Colliders.Current.FindHit(town.mainCamera.ScreenRay(new(onScreen.X, onScreen.Y)))?.Object.Name;
        });
    }

    [Fact]
    public void The_camera_moves_between_the_areas_and_returns_from_every_house()
    {
        var town = LoadTown();
        // The states of the camera's animation: "A" rests in the home area, "B" in the trials, "AtoB" and "BtoA" move between them.
        var animation = town.cameraAni!;
        var hub = host.Run(static () => UIMgr.Ins.OpenView<StartUI>());
        Run(() => animation.Object.Get<CameraEventListener>()!.ui = hub);
        Vector3 home = town.mainCamera!.Object.WorldPosition;

        Run(() => animation.SetTrigger("backB"));
        Assert.Equal("AtoB", animation.State);
        host.Advance(1100);
        Assert.Equal(("B", StartUI.TrialsArea), (animation.State, host.Run(static () => StartUI.curSceneID)));
        Assert.True(town.mainCamera.Object.WorldPosition.X > 15);

        // A swipe moves the camera back slightly and releases it. At a negative speed, the flight home runs backwards; when it is back at its
        // start, the speed is 1 again.
        Run(() =>
        {
            animation.PlayFrom("BtoA", .3);
            animation.SetNumber("SpeedCtrl", -1);
        });
        host.Advance(500);
        Assert.Equal(("B", 1f), (animation.State, animation.GetNumber("SpeedCtrl")));

        foreach (string flight in (string[])["Ato1", "Ato2", "Ato3", "Ato4", "Bto1", "Bto2", "Bto3", "Bto4"])
        {
            Run(() => animation.SetTrigger(flight));
            host.Advance(1500);
            Assert.Equal(flight, animation.State);
            Run(() => animation.SetTrigger("backA"));
            host.Advance(700);
            Assert.Equal("A", animation.State);
            Assert.True(Vector3.Distance(home, town.mainCamera.Object.WorldPosition) < .01f);
        }
    }

    [Fact]
    public void The_town_stays_visible_until_the_globe_is_loaded()
    {
        var town = LoadTown();
        Run(town.TurnToEarth);
        Assert.True(town.MenuNode!.Active);
        host.Until(() => town.EarthNode is { IsActive: true }, what: "the globe");
        Assert.False(town.MenuNode.Active);
        // A second request must not load a second globe.
        Run(town.loadMapScene);
        Run(town.TurnToMenu);
        host.Advance(700);
        Assert.Equal((true, false), (town.MenuNode.Active, town.EarthNode!.Active));
        Assert.Single(host.Run(static () => SceneWorld.Current.Roots.Where(static root => root.Name == "EarthNode")));
        // The value of the town in StartMgr.SceneFog.
        Assert.Equal(247.3f, host.Run(static () => Fog.Current.End), 1);
    }

    [Fact]
    public void The_globe_turns_to_every_chapter_and_by_touch_only_within_its_limits()
    {
        var town = LoadTown();
        Run(town.TurnToEarth);
        host.Until(() => town.earthControl != null, what: "the globe");
        var globe = town.earthControl!;
        int chapters = host.Run(static () => JsonManager.earthInfos.Count);
        Assert.Equal(chapters, globe.cityNodes.Count);
        // One of the chapters is shown with an animation.
        const int AnimatedChapter = 7;
        for (int chapter = 1; chapter <= chapters; chapter++)
        {
            Run(() => globe.CheckChapter(chapter, isTween: chapter == AnimatedChapter));
            if (chapter == AnimatedChapter)
            {
                // A finger may stop the globe anywhere on its way: it must not jump then.
                host.Advance(900);
                Assert.Equal(0, MathF.IEEERemainder(globe.sphere!.Angles.Y, 360), .01f);
                host.Advance(1200);
            }
            var city = globe.cityNodes[chapter].city.WorldPosition;
            Assert.True(Vector3.Distance(Vector3.Normalize(city), Vector3.Normalize(globe.cameraCenter!.WorldPosition)) < .01f,
                $"City {chapter} is not in front of the camera.");
            Assert.True(globe.targetPathAni!.Has($"MapTarget_{chapter}"));
            Assert.Equal(chapter < chapters, globe.targetPathAni.Has($"MapTarget_{chapter}to{chapter + 1}"));
        }
        // The tilt is limited to 0 to 50 degrees, the rotation to 30 on either side.
        Run(() => globe.DoRotation(500, -500));
        Assert.Equal(new Vector3(50, 0, 330), globe.sphere!.Angles);
        Run(() => globe.DoRotation(-500, 500));
        Assert.Equal(new Vector3(0, 0, 30), globe.sphere.Angles);
    }

    [Theory]
    [InlineData(E_BATTLE_STAGE.Story)]
    [InlineData(E_BATTLE_STAGE.PVP)]
    public void If_a_battlefield_can_not_be_loaded_the_hub_opens_again(E_BATTLE_STAGE stage)
    {
        var town = LoadTown();
        Run(() => town.LoadBattleScene("nowhere", stage));
        host.Until(static () => UIMgr.Ins.isOpen<StartUI>(), what: "the hub");
        host.Advance(1000);
        Assert.Equal((true, false), host.Run(static () => (Camera.Main != null, UIMgr.Ins.isOpen<LoadingUI>())));
        // Another battle can be opened.
        Run(() => town.LoadBattleScene("map1", E_BATTLE_STAGE.Story));
        host.Until(static () => UIMgr.Ins.isOpen<ReadyUI>(), what: "the formation screen");
        Assert.False(town.MenuNode!.Active);
    }

    [Fact]
    public void Battles_leave_no_objects_or_scenes_behind()
    {
        var town = LoadTown();
        VisitBattlefield();
        var afterOne = Counts();
        for (int i = 0; i < 8; i++) VisitBattlefield();
        Assert.Equal(afterOne, Counts());

        void VisitBattlefield()
        {
            Run(() =>
            {
                // The second tap must be ignored.
                town.LoadBattleScene("map1", E_BATTLE_STAGE.Story);
                town.LoadBattleScene("map1", E_BATTLE_STAGE.Story);
            });
            host.Until(static () => UIMgr.Ins.isOpen<ReadyUI>(), what: "the formation screen");
            Run(town.EndBattle);
            host.Advance(3000);
        }

        (int Objects, int Scenes) Counts() => host.Run(static () =>
            (SceneWorld.Current.Roots.Sum(static root => CountWithChildren(root)), SceneWorld.Current.Scenes.Count));

        static int CountWithChildren(SceneObject o) => 1 + o.Children.Sum(CountWithChildren);
    }
}
