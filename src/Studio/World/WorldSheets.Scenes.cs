using SkiaSharp;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Content.Effects;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;

namespace Toybox.Studio;

// The big scenes, as players see them.
internal static partial class WorldSheets
{
    /// <summary>Both areas of the town, the camera between them, and the end of a flight to a house.</summary>
    private static SKBitmap Town(bool fine) => Moments("Menu", "CameraRig", fine, static _ => { }, ("A", 0), ("AtoB", .5), ("B", 0), ("Bto4", 1));

    /// <summary>The globe, turned to the first, a middle, the next and the last chapter.</summary>
    private static SKBitmap Globe(bool fine)
    {
        var rows = Json.Read<List<EarthInfo>>(GameTables.Text("EarthInfo"))!;
        int[] cities = [1, 5, 6, rows.Count];
        return Moments("Earth", "Path", fine, i => SceneWorld.Current.Find("Sphere")!.Angles = rows[cities[i] - 1].rotation,
            ("MapTarget_1", 0), ("MapTarget_5", 0), ("MapTarget_5to6", .6), ($"MapTarget_{rows.Count}", 0));
    }

    /// <summary>A hero steps out of its card: six moments.</summary>
    private static SKBitmap Reveal()
    {
        var sheet = new SKBitmap(360 * 6, 640);
        using var canvas = new SKCanvas(sheet);
        using var host = new HeadlessHost();
        host.Run(static () =>
        {
            GameContent.AddToGame();
            AssetCatalog.Current.Make("reveal_hero20501");
        });
        using var window = GameWindow.Offscreen(360, 640, fine: true);
        int[] moments = [700, 1700, 2420, 2700, 3100, 4200];
        for (int i = 0; i < moments.Length; i++)
        {
            host.Advance(moments[i] - host.Clock.RealTime * 1000);
            window.Frame(host, 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i * 360, 0, new SKSamplingOptions());
        }
        return sheet;
    }

    /// <summary>Every effect on a fighter, a quarter of a second after its start.</summary>
    private static SKBitmap Effects()
    {
        const int Cell = 240;
        string[] keys = [.. EffectBook.Keys];
        int columns = 8, rows = (keys.Length + columns - 1) / columns;
        var sheet = new SKBitmap(columns * Cell, rows * Cell);
        using var canvas = new SKCanvas(sheet);
        using var host = new HeadlessHost();
        host.Run(static () =>
        {
            GameContent.AddToGame();
            EffectStage();
        });
        using var window = GameWindow.Offscreen(Cell, Cell, fine: true, onlyWorld: true);
        for (int i = 0; i < keys.Length; i++)
        {
            var thing = host.Run(() => OnStage(keys[i]));
            host.Advance(EffectMoment);
            window.Frame(host, 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i % columns * Cell, i / columns * Cell, new SKSamplingOptions());
            Caption(host, canvas, keys[i], (i % columns + .5f) * Cell, (i / columns + 1) * Cell - 18, 0xFFFFFFFF);
            host.Run(thing.Destroy);
            host.Advance(20);
        }
        return sheet;
    }

    private const double EffectMoment = 230;

    /// <summary>Sunlit grass, on which effects that only add light would be invisible.</summary>
    private static void EffectStage()
    {
        var b = new MeshBuilder { Gloss = -1 };
        b.Surface(faces: (1, 1), (u, v) => new(u * 60 - 30, 0, 30 - v * 60), (_, _) => 0x8CD05A);
        new SceneObject("Ground").Add(new MeshRenderer(b.Build()) { Ink = false });
        var eye = new SceneObject("Eye");
        eye.Add(new Camera
        {
            FieldOfView = 20, Near = 4, Far = 100,
            Look = new SceneLook { Sky = [new(0, 0x9CD8F8), new(1, 0xDDF4FF)], Ink = .0018f }
        });
    }

    private static SceneObject OnStage(string key)
    {
        bool isField = key.EndsWith("Field"), isBullet = key.StartsWith("Bullet"),
            isOnScreen = key.StartsWith("Eff_UI") || key.StartsWith("Eff_Card") || key.StartsWith("Eff_FuWen") || key == "Eff_planeword";
        var all = new SceneObject("all");
        var eye = SceneWorld.Current.Find("Eye")!;
        float far = isField ? 24 : 9.5f;
        eye.Position = new(0, .8f + far * .5f, far * .87f);
        eye.LookAt(new(0, isField ? 1 : .95f, 0));
        SceneObject parent = all;
        if (isBullet) parent = new SceneObject("flight", all) { Position = new(.3f, 1, .5f), Angles = new(0, 70, 0) };
        else if (isOnScreen)
            parent = new SceneObject("screen", all)
            {
                Position = new(0, .95f, 1),
                Scale = new(key is "Eff_UISphereBurst" or "Eff_UISphereBurst2" or "Eff_UISphereBurstHold"
                    ? .4f
                    : key == "Eff_UIUpgrade" ? 1
                    : .006f)
            };
        else
            for (int i = 0; i < (isField ? 5 : 1); i++)
            {
                var hero = AssetCatalog.Current.Make(key == "Eff_Slash" ? "hero20001" : "hero30001", all);
                hero.Position = isField ? new((i % 3 - 1) * 2.3f, 0, i / 3 * -2.4f + .8f) : default;
                hero.Angles = new(0, 15, 0);
                if (i > 0 || isField) continue;
                string anchor = key is "Eff_Stun" or "Eff_Sleep" or "Eff_Taunt" or "Eff_Rage" or "Eff_Mark" ? "Head"
                    : key is "Eff_Shield" or "Eff_Burn" or "Eff_Poison" or "Eff_Frozen" or "Eff_Slash" || key.EndsWith("Hit") ? "Chest" : "Feet";
                parent = hero.Find("Body/" + anchor)!;
            }
        AssetCatalog.Current.Make(key, parent);
        return all;
    }

    /// <summary>One picture for each state of an animator.</summary>
    private static SKBitmap Moments(string scene, string animated, bool fine, Action<int> prepare, params (string State, double At)[] states)
    {
        using var host = new HeadlessHost();
        host.Wait(() =>
        {
            GameContent.AddToGame();
            StartMgr.inst.SetFogValue(StartMgr.inst.SceneFog[scene]);
            return SceneWorld.Current.Load(scene, additive: false).Task;
        });
        host.Advance(4000);
        using var window = GameWindow.Offscreen(fine: fine);
        var sheet = new SKBitmap(720 * states.Length, 1280);
        using var canvas = new SKCanvas(sheet);
        for (int i = 0; i < states.Length; i++)
        {
            host.Run(() =>
            {
                var animator = SceneWorld.Current.Find(animated)!.Get<Animator>()!;
                animator.PlayFrom(states[i].State, states[i].At);
                animator.Speed = 0;
                prepare(i);
            });
            host.Advance(1200);
            window.Frame(host, 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i * 720, 0, new SKSamplingOptions());
        }
        return sheet;
    }
}
