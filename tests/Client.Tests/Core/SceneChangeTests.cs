using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class SceneChangeTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private StartMgr Town()
    {
        host.Run(static () => OfflineGame.Prepare(1, ReferenceTeam.Starters));
        host.Wait(static () => ResourceManager.inst.LoadLabelScene("Menu"));
        host.Advance(50);
        return host.Run(static () => StartMgr.inst);
    }

    private void Run(Action action) => host.Run(action);

    [Fact]
    public void The_town_brings_its_controller_with_everything_that_screens_look_for()
    {
        var town = Town();
        var missing = typeof(StartMgr).GetFields()
            .Where(field => field.FieldType == typeof(SceneObject) && field.Name != "EarthNode" && field.GetValue(town) == null);
        Assert.Empty(missing.Select(field => field.Name));
        Assert.NotNull(town.mainCamera);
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
    public void Every_house_is_hit_also_while_it_is_locked()
    {
        var town = Town();
        (string Area, string Name, SceneObject? Label, SceneObject? House)[] houses =
        [
            ("A", "UI_Button_ck", town.zhBtn, null), ("A", "UI_Button_sd", town.sdBtn, town.Shop), ("A", "UI_Button_yxcz", town.yxczBtn, null),
            ("A", "UI_Button_sqgf", town.sqgfBtn, town.WorkShop), ("A", "UI_Button_Bgm", town.bgmBtn, null), ("B", "UI_Button_jjc", town.jjcBtn, town.JJC),
            ("B", "UI_Button_wjjq", town.wjjqBtn, town.Tower), ("B", "UI_Button_mxtz", town.mxtzBtn, town.Ballon), ("B", "UI_Button_wg", town.wgBtn, town.Sync),
        ];
        foreach (var (area, name, label, house) in houses)
        {
            Run(() =>
            {
                town.cameraAni!.PlayFrom(area, 0);
                house?.Active = true;
            });
            host.Advance(50);
            string? Hit(Vector3 point) => host.Run(() =>
            {
                var seen = town.mainCamera!.WorldToScreen(point);
                Assert.InRange(seen.X, 30, 690);
                Assert.InRange(seen.Y, 130, 1180);
                return Colliders.Current.FindHit(town.mainCamera.ScreenRay(new(seen.X, seen.Y)))?.Object.Name;
            });
            // A label may be next to its building, so that it doesn't cover it.
            Assert.Equal(name, Hit(house == null ? label!.WorldPosition : house.WorldPosition + new Vector3(0, 2, 0)));
            if (house == null) continue;
            Run(() => house.Active = false);
            Assert.Equal(name, Hit(house.WorldPosition + new Vector3(0, 1, 0)));
        }
    }

    [Fact]
    public void The_camera_glides_between_the_areas_turns_back_and_comes_home_from_a_house()
    {
        var town = Town();
        var rig = town.cameraAni!;
        var hub = host.Run(static () => UIMgr.Ins.OpenView<StartUI>());
        Run(() => rig.Object.Get<CameraEventListener>()!.ui = hub);
        float West() => town.mainCamera!.Object.WorldPosition.X;
        Vector3 home = town.mainCamera!.Object.WorldPosition;

        Run(() => rig.SetTrigger("backB"));
        Assert.Equal("AtoB", rig.State);
        host.Advance(1100);
        Assert.Equal(("B", 2), (rig.State, host.Run(static () => StartUI.curSceneID)));
        Assert.True(West() > 15);

        // A swipe moves the camera back slightly and releases it.
        Run(() =>
        {
            rig.PlayFrom("BtoA", .3);
            rig.SetNumber("SpeedCtrl", -1);
        });
        host.Advance(500);
        Assert.Equal(("B", 1f), (rig.State, rig.GetNumber("SpeedCtrl")));

        foreach (string flight in (string[])["Ato1", "Ato2", "Ato3", "Ato4", "Bto1", "Bto2", "Bto3", "Bto4"])
        {
            Run(() => rig.SetTrigger(flight));
            host.Advance(1500);
            Assert.Equal(flight, rig.State);
            Run(() => rig.SetTrigger("backA"));
            host.Advance(700);
            Assert.Equal("A", rig.State);
            Assert.True(Vector3.Distance(home, town.mainCamera.Object.WorldPosition) < .01f);
        }
    }

    [Fact]
    public void The_town_stays_until_the_globe_is_there()
    {
        var town = Town();
        Run(town.TurnToEarth);
        Assert.True(town.MenuNode!.Active);
        host.Until(() => town.EarthNode is { IsActive: true }, what: "the globe");
        Assert.False(town.MenuNode.Active);
        Run(town.loadMapScene);
        Run(town.TurnToMenu);
        host.Advance(700);
        Assert.Equal((true, false), (town.MenuNode.Active, town.EarthNode!.Active));
        Assert.Single(host.Run(static () => SceneWorld.Current.Roots.Where(static root => root.Name == "EarthNode")));
        Assert.Equal(247.3f, host.Run(static () => Fog.Current.End), 1);
    }

    [Fact]
    public void The_globe_turns_to_every_chapter_and_by_hand_within_its_limits()
    {
        var town = Town();
        Run(town.TurnToEarth);
        host.Until(() => town.earthControl != null, what: "the globe");
        var globe = town.earthControl!;
        int chapters = host.Run(static () => JsonManager.earthInfos.Count);
        Assert.Equal(chapters, globe.cityNodes.Count);
        for (int chapter = 1; chapter <= chapters; chapter++)
        {
            Run(() => globe.CheckChapter(chapter, isTween: chapter == 7));
            if (chapter == 7)
            {
                // A finger may stop the globe anywhere on its way: it must not jump then.
                host.Advance(900);
                Assert.Equal(0, MathF.IEEERemainder(globe.sphere!.Angles.Y, 360), .01f);
                host.Advance(1200);
            }
            var city = globe.cityNodes[chapter].city.WorldPosition;
            Assert.True(Vector3.Distance(Vector3.Normalize(city), Vector3.Normalize(globe.cameraCenter!.WorldPosition)) < .01f,
                $"City {chapter} is not before the camera.");
            Assert.True(globe.targetPathAni!.Has($"MapTarget_{chapter}"));
            Assert.Equal(chapter < chapters, globe.targetPathAni.Has($"MapTarget_{chapter}to{chapter + 1}"));
        }
        Run(() => globe.DoRotation(500, -500));
        Assert.Equal(new Vector3(50, 0, 330), globe.sphere!.Angles);
        Run(() => globe.DoRotation(-500, 500));
        Assert.Equal(new Vector3(0, 0, 30), globe.sphere.Angles);
    }

    [Theory]
    [InlineData(E_BATTLE_STAGE.Story)]
    [InlineData(E_BATTLE_STAGE.PVP)]
    public void A_battlefield_that_does_not_open_leads_back_to_the_hub(E_BATTLE_STAGE stage)
    {
        var town = Town();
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
    public void Battles_leave_nothing_behind()
    {
        var town = Town();
        int Objects() => host.Run(static () => SceneWorld.Current.Roots.Sum(static root => Count(root)));
        static int Count(SceneObject o) => 1 + o.Children.Sum(Count);
        void Visit()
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
        Visit();
        var (objects, scenes) = (Objects(), host.Run(static () => SceneWorld.Current.Scenes.Count));
        for (int i = 0; i < 8; i++) Visit();
        Assert.Equal((objects, scenes), (Objects(), host.Run(static () => SceneWorld.Current.Scenes.Count)));
    }
}
