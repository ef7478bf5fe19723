using System.Numerics;
using Toybox.Content;
using Toybox.Content.Figures;
using Toybox.Content.Icons;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Tests;

namespace Toybox.Studio;

internal static partial class Bench
{
    private static IEnumerable<Figure> World() =>
    [
        new("a frame of the town, 720 x 1280", "ms", 16, static () => SceneFrame("Menu")),
        new("a frame of the globe, 720 x 1280", "ms", 16, static () => SceneFrame("Earth")),
        new("the town, built and first drawn", "ms", 500, static () => SceneChange("Menu")),
        new("the globe, built and first drawn", "ms", 500, static () => SceneChange("Earth")),
        new("a battlefield, built and first drawn", "ms", 500, static () => SceneChange("map1")),
        new("meshes that fifty scene changes leave behind", "", 0, MeshesLeft),
        new("a frame of a fight of ten, with all that is seen of it, 720 x 1280", "ms", 16, FightFrame),
        new("an icon: built, photographed, given to the interface", "ms", 4, IconPhoto),
        new("a figure for a fight, built", "ms", 2, FigureMesh),
    ];

    private static double SceneFrame(string key)
    {
        using var host = new HeadlessHost();
        Open(host, key);
        using var window = GameWindow.Offscreen();
        for (int i = 0; i < 20; i++) window.Frame(host, 1 / 60.0);
        return Median(60, () =>
        {
            window.Frame(host, 1 / 60.0);
            window.WaitForDrawing();
        });
    }

    private static double SceneChange(string key)
    {
        using var host = new HeadlessHost();
        host.Run(GameContent.AddToGame);
        using var window = GameWindow.Offscreen();
        window.Frame(host, 0);
        return Median(3, () =>
        {
            Open(host, key);
            window.Frame(host, 0);
            window.WaitForDrawing();
        });
    }

    /// <summary>Meshes stay on the graphics card for some seconds, in case they are needed again.</summary>
    private static double MeshesLeft()
    {
        using var host = new HeadlessHost();
        host.Run(GameContent.AddToGame);
        using var window = GameWindow.Offscreen(90, 160);
        int Held(int changes)
        {
            for (int i = 0; i < changes; i++)
            {
                Open(host, i % 2 == 0 ? "map1" : "Earth");
                for (int frame = 0; frame < 3; frame++) window.Frame(host, 1 / 60.0);
            }
            for (int frame = 0; frame < 900; frame++) window.Frame(host, 1 / 60.0);
            return window.MeshCount;
        }
        int first = Held(2);
        return Held(50) - first;
    }

    private static void Open(HeadlessHost host, string key)
    {
        host.Run(GameContent.AddToGame);
        host.Wait(() => SceneWorld.Current.Load(key, additive: false).Task);
    }

    /// <summary>A complete fight with field, fighters, effects, numbers and screen.</summary>
    private static double FightFrame()
    {
        using var host = new HeadlessHost();
        using var window = GameWindow.Offscreen();
        host.Run(static () => OfflineGame.Prepare(stage: 12, Toybox.Battle.ReferenceTeam.Starters));
        window.Layer = host.Run(static () => new StageLayer());
        host.Run(static () => Client.StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, Toybox.Config.E_BATTLE_STAGE.Story));
        host.Until(static () => Client.UIMgr.Ins.isOpen<Main.ReadyUI>(), 20_000, "the formation screen");
        host.Run(static () => Client.UIMgr.Ins.getView<Main.ReadyUI>()!.m_fightBtn.SimulateClick());
        host.Advance(2000);
        for (int i = 0; i < 60; i++) window.Frame(host, 1 / 60.0);
        return Median(240, () =>
        {
            window.Frame(host, 1 / 60.0);
            window.WaitForDrawing();
        });
    }

    internal static void TenFighters()
    {
        FigureTemplates.Register(AssetCatalog.Current);
        Field();
        string[] keys = [.. AssetCatalog.Current.TemplateKeys.Where(key => key.StartsWith("hero")).Take(10)];
        for (int i = 0; i < keys.Length; i++)
        {
            var model = AssetCatalog.Current.Make(keys[i]);
            model.Position = new((i % 3 - 1) * 5.3f, 0, (i < 5 ? 5.2f : -5.6f) + (i < 5 ? 1 : -1) * (i % 5 / 2) * 5.2f);
            model.Scale = new(2.3f);
            model.Angles = new(0, i < 5 ? 160 : 10, 0);
            if (i % 3 == 0) model.Get<Animator>()!.Play("Victory");
            Blob.Make(null, 1.4f).Position = model.Position + new Vector3(0, .1f, 0);
        }
        new SceneObject("sparks").Add(new SpriteEffect((pen, time) =>
        {
            pen.Light();
            for (int i = 0; i < 200; i++)
                pen.Facing(SpriteShape.Glow, new(MathF.Sin(i + time) * 7, 1 + i % 10 * .4f, MathF.Cos(i * 1.7f) * 15),
                    .5f, ((Rgba)0xFFA04A).Fade(.5f));
        }));
        var rig = new SceneObject("rig") { Position = new(0, -3, 1), Angles = new(-35, 0, 0) };
        new SceneObject("camera", rig) { Position = new(.25f, .97f, 71), Angles = new(-3.34f, -180, 0) }.Add(new Camera
        {
            FieldOfView = 26, Near = 40, Far = 160,
            Look = new SceneLook { Ink = .00052f, Sky = [new(0, 0x6FC0F4), new(1, 0xBDE8FF)], Shadows = new(new(0, 0, -4), 30, 90) },
        });
    }

    // A meadow with a sand court and trees, about as heavy as the real one.
    private static void Field()
    {
        var b = new MeshBuilder(Detail.Current.Scenery) { Gloss = -1 };
        b.Surface(faces: (4, 6), (u, v) => new(-34 + u * 68, -.05f, 48 - v * 110), (_, _) => 0x8CD05A);
        b.Surface(faces: (44, 1), (u, v) => new(MathF.Cos(-u * MathF.Tau) * 9 * (1 - v), 0, MathF.Sin(-u * MathF.Tau) * 21 * (1 - v)), (_, _) => 0xE6C68A);
        b.Gloss = 0;
        for (int i = 0; i < 30; i++)
        {
            float x = i < 14 ? (i - 7) * 4 : (i % 2 == 0 ? 13 : -13), z = i < 14 ? -26 - i % 3 * 5 : -18 + (i - 14) * 3;
            b.Drum(new(x, 0, z), .5f, .4f, 2.4f, 0x8A5232, 8);
            for (int k = 0; k < 3; k++) b.Ball(new(x + (k - 1) * 1.3f, 3.6f + k % 2, z), radius: new(1.8f), 0x58B868, faces: (14, 9), shade: .3f);
        }
        new SceneObject("field").Add(new MeshRenderer(b.Build()) { CastsShadow = true, TakesShadow = true });
    }

    private static double IconPhoto()
    {
        using var host = new HeadlessHost();
        host.Run(() => Photographs.Register(PhotoBook.Current));
        using var window = GameWindow.Offscreen();
        return Median([.. Photographs.IconNames.Select(name => Time(() => window.RenderPhoto(host, name)?.Dispose()))]);
    }

    private static double FigureMesh()
    {
        using var host = new HeadlessHost();
        return host.Run(static () => Median([.. FigureTemplates.Models.Select(static model => Median(3, () => model.BuildUncached(.34f)))]));
    }
}
