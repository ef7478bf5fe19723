using System.Numerics;
using Toybox.Content;
using Toybox.Content.Figures;
using Toybox.Content.Icons;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Tests;

namespace Toybox.Studio;

// ./dev bench: the 3D world: scenes, fights, photos of items, and models of heroes.
internal static partial class Bench
{
    private const string TownScene = "Menu", GlobeScene = "Earth", BattleScene = "map1";

    private static IEnumerable<Measurement> WorldMeasurements =>
    [
        new("a frame of the town, 720 x 1280", "ms", Goal: 16, static () => SceneFrame(TownScene)),
        new("a frame of the globe, 720 x 1280", "ms", Goal: 16, static () => SceneFrame(GlobeScene)),
        new("the town, built and first drawn", "ms", Goal: 500, static () => SceneChange(TownScene)),
        new("the globe, built and first drawn", "ms", Goal: 500, static () => SceneChange(GlobeScene)),
        new("a battlefield, built and first drawn", "ms", Goal: 500, static () => SceneChange(BattleScene)),
        new("meshes that fifty scene changes leave behind", "", Goal: 0, MeshesLeft),
        new("a frame of a fight of ten, with all that is seen of it, 720 x 1280", "ms", Goal: 16, FightFrame),
        new("an icon: built, photographed, given to the interface", "ms", Goal: 4, IconPhoto),
        new("a figure for a fight, built", "ms", Goal: 2, FigureMesh),
    ];

    /// <summary>The median time of a frame in milliseconds.</summary>
    private static double SceneFrame(string scene)
    {
        using var host = new HeadlessHost();
        LoadScene(host, scene);
        using var window = GameWindow.Offscreen();
        for (int i = 0; i < 20; i++) window.Frame(host, FrameSeconds);
        return Median(rounds: 60, () =>
        {
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        });
    }

    private static double SceneChange(string scene)
    {
        using var host = new HeadlessHost();
        host.Run(GameContent.AddToGame);
        using var window = GameWindow.Offscreen();
        // Prepares the window, which isn't part of a change.
        window.Frame(host, seconds: 0);
        return Median(rounds: 3, () =>
        {
            LoadScene(host, scene);
            window.Frame(host, seconds: 0);
            window.WaitForDrawing();
        });
    }

    /// <summary>How many more meshes are on the graphics card after fifty scene changes. Their number shows a leak.</summary>
    private static double MeshesLeft()
    {
        using var host = new HeadlessHost();
        host.Run(GameContent.AddToGame);
        // Small, because only meshes are counted.
        using var window = GameWindow.Offscreen(width: 90, height: 160);
        // With an even number of changes, the last scene is always the globe.
        int MeshesAfter(int sceneChanges)
        {
            for (int i = 0; i < sceneChanges; i++)
            {
                LoadScene(host, i % 2 == 0 ? BattleScene : GlobeScene);
                for (int frame = 0; frame < 3; frame++) window.Frame(host, FrameSeconds);
            }
            // Meshes stay on the graphics card for some seconds, in case they are needed again.
            for (int frame = 0; frame < 900; frame++) window.Frame(host, FrameSeconds);
            return window.MeshCount;
        }
        int before = MeshesAfter(sceneChanges: 2);
        return MeshesAfter(sceneChanges: 50) - before;
    }

    private static void LoadScene(HeadlessHost host, string scene)
    {
        // Only the first call is needed. Further ones do no harm.
        host.Run(GameContent.AddToGame);
        host.Wait(() => SceneWorld.Current.Load(scene, additive: false).Task);
    }

    /// <summary>The median time of a frame in a complete fight with field, fighters, effects, numbers and screen.</summary>
    private static double FightFrame()
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        host.Run(static () => OfflineGame.Prepare(stage: 12, Toybox.Battle.ReferenceTeam.Starters));
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(static () => Client.StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, Toybox.Config.E_BATTLE_STAGE.Story));
        host.Until(static () => Client.UIMgr.Ins.isOpen<Main.ReadyUI>(), limitMs: 20_000, "the formation screen");
        host.Run(static () => Client.UIMgr.Ins.getView<Main.ReadyUI>()!.m_fightBtn.SimulateClick());
        host.Advance(ms: 2000);
        for (int i = 0; i < 60; i++) window.Frame(host, FrameSeconds);
        return Median(rounds: 240, () =>
        {
            window.Frame(host, FrameSeconds);
            window.WaitForDrawing();
        });
    }

    /// <summary>The scene of a fight for ./dev sheets: two sides of five heroes on a field, without the rules or the screen of a fight.</summary>
    internal static void BuildTenFighters()
    {
        FigureTemplates.Register(AssetCatalog.Current);
        BuildField();
        string[] keys = [.. AssetCatalog.Current.TemplateKeys.Where(key => key.StartsWith("hero")).Take(10)];
        // Each side stands in three rows and three columns, with some places empty.
        for (int i = 0; i < keys.Length; i++)
        {
            bool isNearSide = i < 5;
            int row = i % 5 / 2;
            float x = (i % 3 - 1) * 5.3f;
            float z = isNearSide ? 5.2f + row * 5.2f : -5.6f - row * 5.2f;
            var model = AssetCatalog.Current.Make(keys[i]);
            model.Position = new(x, 0, z);
            model.Scale = new(2.3f);
            // The sides look at each other.
            model.Angles = new(0, isNearSide ? 160 : 10, 0);
            if (i % 3 == 0) model.Get<Animator>()!.Play("Victory");
            // The soft shadow below the fighter.
            Blob.Make(parent: null, radius: 1.4f).Position = model.Position + new Vector3(0, .1f, 0);
        }
        new SceneObject("sparks").Add(new SpriteEffect((pen, time) =>
        {
            // All sprites after this call only add light.
            pen.Light();
            for (int i = 0; i < 200; i++)
                pen.Facing(SpriteShape.Glow, new(MathF.Sin(i + time) * 7, 1 + i % 10 * .4f, MathF.Cos(i * 1.7f) * 15),
                    size: .5f, ((Rgba)0xFFA04A).Fade(.5f));
        }));
        // The camera stands and looks as in a real fight.
        var rig = new SceneObject("rig") { Position = new(0, -3, 1), Angles = new(-35, 0, 0) };
        new SceneObject("camera", rig) { Position = new(.25f, .97f, 71), Angles = new(-3.34f, -180, 0) }.Add(new Camera
        {
            FieldOfView = 26, Near = 40, Far = 160,
            Look = new SceneLook { Ink = .00052f, Sky = [new(0, 0x6FC0F4), new(1, 0xBDE8FF)], Shadows = new(new(0, 0, -4), HalfSize: 30, Depth: 90) },
        });
    }

    /// <summary>A meadow with an oval of sand and thirty trees, with about as many faces as a real battlefield.</summary>
    private static void BuildField()
    {
        const int Grass = 0x8CD05A, Sand = 0xE6C68A, Bark = 0x8A5232, Leaves = 0x58B868;
        // A negative gloss is for ground, which has no highlights; 0 is for the trees.
        var b = new MeshBuilder(Detail.Current.Scenery) { Gloss = -1 };
        // The grass is a little lower than the sand, so that it doesn't show through.
        b.Surface(faces: (4, 6), (u, v) => new(-34 + u * 68, -.05f, 48 - v * 110), (_, _) => Grass);
        // An ellipse: u goes around it, v from its edge to the middle. Because of the minus, its upper side is the visible one.
        b.Surface(faces: (44, 1),
            (u, v) => new(MathF.Cos(-u * MathF.Tau) * 9 * (1 - v), 0, MathF.Sin(-u * MathF.Tau) * 21 * (1 - v)), (_, _) => Sand);
        b.Gloss = 0;
        for (int i = 0; i < 30; i++)
        {
            // The first 14 stand behind the field, the others along its left and right side.
            bool isBehind = i < 14;
            float sideX = i % 2 == 0 ? 13 : -13;
            float x = isBehind ? (i - 7) * 4 : sideX;
            float z = isBehind ? -26 - i % 3 * 5 : -18 + (i - 14) * 3;
            b.Drum(new(x, 0, z), radius: .5f, topRadius: .4f, height: 2.4f, Bark, sides: 8);
            for (int k = 0; k < 3; k++) b.Ball(new(x + (k - 1) * 1.3f, 3.6f + k % 2, z), radius: new(1.8f), Leaves, faces: (14, 9), shade: .3f);
        }
        new SceneObject("field").Add(new MeshRenderer(b.Build()) { CastsShadow = true, TakesShadow = true });
    }

    /// <summary>The median time in milliseconds over all icons.</summary>
    private static double IconPhoto()
    {
        using var host = new HeadlessHost();
        host.Run(() => Photographs.Register(PhotoBook.Current));
        using var window = GameWindow.Offscreen();
        return Median([.. Photographs.IconNames.Select(name => Time(() => window.RenderPhoto(host, name)?.Dispose()))]);
    }

    /// <summary>The median time in milliseconds over all models.</summary>
    private static double FigureMesh()
    {
        const float DetailInFight = .34f;
        using var host = new HeadlessHost();
        return host.Run(static () =>
            Median([.. FigureTemplates.Models.Select(static model => Median(rounds: 3, () => model.BuildUncached(DetailInFight)))]));
    }
}
