using SkiaSharp;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Content.Effects;
using Toybox.Content.Kit;
using Toybox.Desktop;
using Toybox.Engine;

namespace Toybox.Studio;

// ./dev sheets: pictures of the big scenes as players see them, and of the effects.
internal static partial class WorldSheets
{
    /// <summary>Both areas of the town, the camera between them, and the end of a flight to a house.</summary>
    private static SKBitmap Town(bool fine) =>
        Moments(scene: "Menu", animated: "CameraRig", fine, static _ => { }, ("A", 0), ("AtoB", .5), ("B", 0), ("Bto4", 1));

    /// <summary>The globe, turned to the first, a middle, the next and the last chapter.</summary>
    private static SKBitmap Globe(bool fine)
    {
        var rows = Json.Read<List<EarthInfo>>(GameTables.Text("EarthInfo"))!;
        int last = rows.Count;
        // Each chapter has a city. The globe must be turned to it, because only the path between the cities is animated.
        int[] cities = [1, 5, 6, last];
        return Moments(scene: "Earth", animated: "Path", fine, i => SceneWorld.Current.Find("Sphere")!.Angles = rows[cities[i] - 1].rotation,
            ("MapTarget_1", 0), ("MapTarget_5", 0), ("MapTarget_5to6", .6), ($"MapTarget_{last}", 0));
    }

    /// <summary>A hero steps out of his card after a summon: six moments side by side.</summary>
    private static SKBitmap Reveal()
    {
        const int Width = 360, Height = 640;
        int[] momentsMs = [700, 1700, 2420, 2700, 3100, 4200];
        var sheet = new SKBitmap(Width * momentsMs.Length, Height);
        using var canvas = new SKCanvas(sheet);
        using var host = new HeadlessHost();
        host.Run(static () =>
        {
            GameContent.AddToGame();
            AssetCatalog.Current.Make("reveal_hero20501");
        });
        using var window = GameWindow.Offscreen(Width, Height, fine: true);
        for (int i = 0; i < momentsMs.Length; i++)
        {
            host.Advance(momentsMs[i] - host.Clock.RealTime * 1000);
            window.Frame(host, seconds: 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i * Width, 0, new SKSamplingOptions());
        }
        return sheet;
    }

    /// <summary>Every effect on a fighter, a quarter of a second after its start.</summary>
    private static SKBitmap Effects()
    {
        const int Cell = 240; // pixels
        string[] keys = [.. EffectBook.Keys];
        int columns = 8, rows = (keys.Length + columns - 1) / columns;
        var sheet = new SKBitmap(columns * Cell, rows * Cell);
        using var canvas = new SKCanvas(sheet);
        using var host = new HeadlessHost();
        host.Run(static () =>
        {
            GameContent.AddToGame();
            BuildEffectStage();
        });
        using var window = GameWindow.Offscreen(Cell, Cell, fine: true, onlyWorld: true);
        for (int i = 0; i < keys.Length; i++)
        {
            var scene = host.Run(() => PutOnStage(keys[i]));
            host.Advance(EffectMomentMs);
            window.Frame(host, seconds: 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i % columns * Cell, i / columns * Cell, new SKSamplingOptions());
            Caption(host, canvas, keys[i], (i % columns + .5f) * Cell, (i / columns + 1) * Cell - CaptionHeight, color: 0xFFFFFFFF);
            host.Run(scene.Destroy);
            // Objects disappear at the end of a frame.
            host.Advance(ms: 20);
        }
        return sheet;
    }

    private const double EffectMomentMs = 230;

    /// <summary>
    /// Sunlit grass and a camera. An effect that only adds light can't be seen on such a bright surface, so the sheet shows this mistake.
    /// </summary>
    private static void BuildEffectStage()
    {
        // A negative gloss is for ground, which has no highlights.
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

    /// <summary>
    /// Starts an effect where the game shows it: on a hero, over a whole team, on a screen, or in flight. Returns the parent of everything that was
    /// added.
    /// </summary>
    private static SceneObject PutOnStage(string effect)
    {
        bool isForTeam = effect.EndsWith("Field");
        bool isBullet = effect.StartsWith("Bullet");
        bool isOnScreen = effect.StartsWith("Eff_UI") || effect.StartsWith("Eff_Card") || effect.StartsWith("Eff_FuWen") || effect == "Eff_planeword";
        var root = new SceneObject("all");
        LookFrom(distance: isForTeam ? 24 : 9.5f, height: isForTeam ? 1 : .95f);
        SceneObject parent = root;
        if (isBullet) parent = new SceneObject("flight", root) { Position = new(.3f, 1, .5f), Angles = new(0, 70, 0) };
        else if (isOnScreen) parent = new SceneObject("screen", root) { Position = new(0, .95f, 1), Scale = new(ScaleOnScreen(effect)) };
        else if (isForTeam)
        {
            for (int i = 0; i < 5; i++) AddHero("hero30001").Position = new((i % 3 - 1) * 2.3f, 0, i / 3 * -2.4f + .8f);
        }
        else parent = AddHero(effect == "Eff_Slash" ? "hero20001" : "hero30001").Find("Body/" + AnchorOf(effect))!;
        AssetCatalog.Current.Make(effect, parent);
        return root;

        SceneObject AddHero(string key)
        {
            var hero = AssetCatalog.Current.Make(key, root);
            hero.Angles = new(0, 15, 0);
            return hero;
        }
    }

    /// <summary>Moves the camera, which looks down at an angle of 30 degrees at a point above the middle of the stage.</summary>
    private static void LookFrom(float distance, float height)
    {
        var eye = SceneWorld.Current.Find("Eye")!;
        eye.Position = new(0, .8f + distance * .5f, distance * .87f);
        eye.LookAt(new(0, height, 0));
    }

    /// <summary>Makes an effect for a screen small enough for the stage. Most are measured in pixels, a few in larger units.</summary>
    private static float ScaleOnScreen(string effect) => effect switch
    {
        "Eff_UISphereBurst" or "Eff_UISphereBurst2" or "Eff_UISphereBurstHold" => .4f,
        "Eff_UIUpgrade" => 1,
        _ => .006f,
    };

    /// <summary>The part of a hero's body where a fight shows the effect.</summary>
    private static string AnchorOf(string effect) => effect switch
    {
        "Eff_Stun" or "Eff_Sleep" or "Eff_Taunt" or "Eff_Rage" or "Eff_Mark" => "Head",
        "Eff_Shield" or "Eff_Burn" or "Eff_Poison" or "Eff_Frozen" or "Eff_Slash" => "Chest",
        _ => effect.EndsWith("Hit") ? "Chest" : "Feet",
    };

    /// <summary>Pictures of a scene side by side, one for each moment of an animation.</summary>
    /// <param name="animated">The name of the object whose animation is shown.</param>
    /// <param name="prepare">Called before each picture, with its index.</param>
    /// <param name="states">States of the animator, and the share of their length at which the picture is taken.</param>
    private static SKBitmap Moments(string scene, string animated, bool fine, Action<int> prepare, params (string Name, double Share)[] states)
    {
        using var host = new HeadlessHost();
        host.Wait(() =>
        {
            GameContent.AddToGame();
            StartMgr.inst.SetFogValue(StartMgr.inst.SceneFog[scene]);
            return SceneWorld.Current.Load(scene, additive: false).Task;
        });
        // Lets the scene settle first.
        host.Advance(ms: 4000);
        const int Width = 720, Height = 1280;
        using var window = GameWindow.Offscreen(Width, Height, fine);
        var sheet = new SKBitmap(Width * states.Length, Height);
        using var canvas = new SKCanvas(sheet);
        for (int i = 0; i < states.Length; i++)
        {
            host.Run(() =>
            {
                var animator = SceneWorld.Current.Find(animated)!.Get<Animator>()!;
                animator.PlayFrom(states[i].Name, states[i].Share);
                // Stands still at this moment.
                animator.Speed = 0;
                prepare(i);
            });
            host.Advance(ms: 1200);
            window.Frame(host, seconds: 0);
            using var shot = window.Screenshot();
            using var image = SKImage.FromBitmap(shot);
            canvas.DrawImage(image, i * Width, 0, new SKSamplingOptions());
        }
        return sheet;
    }
}
