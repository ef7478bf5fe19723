using Toybox.Content.Figures;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Effects.Painting;

namespace Toybox.Content.Scenes.Reveal;

/// <summary>
/// Shows how a summoned hero steps out of a card. There is one for every figure, with the key "reveal_" and the figure's key. It plays by
/// itself. Its animator can jump to another moment, and tells when the animation is over. Child 0 is the hero.
/// </summary>
/// <remarks>
/// X points to the right, y up and z to the viewer. A surface is given by functions of u (across) and v (up), both from 0 to 1. A gloss holds
/// for all following solids, until the next one is set. From a gloss of 2 on, parts glow. The pen keeps its settings: after Light() all
/// shapes add light to the picture, after Solid() they cover it, and TowardsEye moves them towards the camera.
/// </remarks>
public static class RevealStage
{
    /// <summary>High above the town, where its own camera sees nothing else.</summary>
    public static readonly Vector3 Place = new(0, 400, 0);

    private const string Playing = "Reveal", StarName = "Star";

    // Seconds in the animation: the card appears, the hero steps out of it, the end.
    private const float CardStart = 1.2f, Landing = 2.4f, End = 3.6f;

    private const float HeroSize = 1.66f;

    // Far enough to leave room for the name above and the skills below.
    private static readonly Vector3 EyeAt = new(0, 2.5f, 13.8f);

    /// <summary>The position of objects that aren't visible yet.</summary>
    private static readonly Matrix4x4 OutOfSight = Kit.Place.Move(0, -1000, 0);

    private static readonly ClipSet Clips = new(Playing, new Clip(Playing, End));

    private static readonly Rgba[] CampColors = [0x8AD8FF, 0xC86AF0, 0xFFB84A, 0x5AE0A8],
        Confetti = [0xFF5A8A, 0x5AC8FF, 0xFFD24A, 0x7AE05A, 0xB88AFF];

    public static void Register(AssetCatalog catalog)
    {
        foreach (var figure in FigureBook.Current.All.Values) catalog.AddTemplate("reveal_" + figure.Key, () => Make(figure));
    }

    private static SceneObject Make(Figure figure)
    {
        // In the key hero10401, the first 1 is the camp and the 4 is the quality. The common heroes of a camp have a 0 there, which counts as 2.
        // All other figures, such as monsters, get the light of quality 3.
        bool isHero = figure.Key.Length == 9 && figure.Key.StartsWith("hero", StringComparison.Ordinal);
        int quality = isHero ? Math.Clamp(figure.Key[6] - '0', 2, 7) : 3;
        int camp = isHero ? figure.Key[4] - '1' : 0;
        var light = QualityLight.All[quality - 1];
        var (cardColor, rayColor) = (light.Deep, light.Bright);

        var stage = new SceneObject("reveal_" + figure.Key) { Position = Place };
        var animator = new Animator(Clips);
        float Now() => (float)animator.Time;

        var hero = AssetCatalog.Current.Make(figure.Key, stage);
        // Large figures are made smaller, so that they fit in front of the card.
        hero.Scale = new(HeroSize / Max(1, figure.Size * figure.Height / 2.1f));
        // More faces than in a fight, because the hero is much larger in the picture.
        foreach (var renderer in hero.AllInChildren<FigureRenderer>()) renderer.DetailFactor = 2.5f;
        Blob.Make(hero, radius: .6f);

        Part("Dais", Dais, _ => Matrix4x4.Identity);
        Part("Card", detail => Card(detail, cardColor, rayColor), _ => CardAt(Now()));
        for (int i = 0; i < Math.Min(quality, 5); i++)
        {
            int place = i;
            float due = Landing + .35f + .12f * i;
            // A star grows to its size in front of the hero.
            Part(StarName, Star, _ =>
            {
                // If a hero has fewer stars than his quality, the game switches the last ones off. The others stay in the middle.
                int visibleStars = stage.Children.Count(static part => part is { Name: StarName, Active: true });
                float x = (place - (visibleStars - 1) / 2f) * .58f;
                float done = Math.Clamp((Now() - due) / .16f, 0, 1);
                return done == 0 ? OutOfSight : Kit.Place.Size(EaseOutBack(done)) * Kit.Place.Move(x, -.42f + .05f * Abs(x), 3.1f);
            });
        }
        new SceneObject("Behind", stage).Add(new SpriteEffect((pen, seconds) => DrawBehindHero(pen, Now(), seconds, rayColor)));
        var campColor = CampColors[camp % CampColors.Length];
        new SceneObject("Before", stage).Add(new SpriteEffect((pen, seconds) => DrawAroundHero(pen, Now(), seconds, campColor, rayColor)));
        if (light.IsGrand)
            new SceneObject("Fanfare", stage).Add(new SpriteEffect((pen, seconds) =>
            {
                Fanfare.DrawHerald(pen, Now() - Landing, light);
                // The fireworks go on when the animation has ended.
                Fanfare.DrawCelebration(pen, seconds - Landing, light);
            }));
        var eye = AddCamera(stage);
        stage.Add(animator);
        stage.Add(new Entrance(hero, eye, light.IsGrand));
        return stage;

        void Part(string name, Func<float, MeshData> build, Func<float, Matrix4x4> motion) =>
            new SceneObject(name, stage).Add(new MeshRenderer(new MeshModel(name, build)) { Motion = motion });
    }

    /// <summary>Lets the hero appear when its card opens, and moves the camera: slowly in, and back with the flash.</summary>
    private sealed class Entrance(SceneObject hero, SceneObject eye, bool quakes) : SceneComponent
    {
        protected override void OnStart()
        {
            hero.Active = false;
            OnFrame();
        }

        protected override void OnFrame()
        {
            float time = (float)Object.Get<Animator>()!.Time;
            float near = time < Landing ? time / Landing : 1 - EaseOut(Min(1, (time - Landing) / .6f));
            eye.Position = EyeAt + new Vector3(0, 0, -2.2f * near) + (quakes ? Fanfare.CameraOffset(time - Landing) : default);
            bool isThere = time >= Landing;
            if (hero.IsDestroyed || hero.Active == isThere) return;
            hero.Active = isThere;
            if (!isThere) return;
            var body = hero.Get<Animator>()!;
            // If the animation starts after the landing, he has already landed, too.
            body.PlayFrom("Show", (time - Landing) / body.Set.Clips["Show"].Length);
        }
    }

    /// <summary>
    /// The card rises out of the circle with its back to the front, and turns over in the light of the landing, behind the hero. It turns only then
    /// and only once, because a large bright card that spins flashes, which could cause a seizure.
    /// </summary>
    private static Matrix4x4 CardAt(float time)
    {
        float done = Math.Clamp((time - CardStart) / (Landing - CardStart), 0, 1);
        return done == 0 ? OutOfSight : Kit.Place.Size(EaseOutBack(done * 2.5f)) * Kit.Place.Yaw((1 + Pow(done, 4)) * PI)
            * Kit.Place.Move(0, 0, -.75f * done);
    }

    /// <param name="time">The time of the animation, which stops at its end.</param>
    /// <param name="seconds">The time since the stage appeared, for movements that never stop.</param>
    private static void DrawBehindHero(SpritePen pen, float time, float seconds, Rgba rays)
    {
        float open = Math.Clamp((time - Landing + .1f) / .3f, 0, 1);
        pen.TowardsEye = -5;
        pen.Light().Beside(SpriteShape.Glow, new(0, 2.2f), size: 3.5f + 4 * open, rays.Fade(.35f + .4f * open));
        for (int i = 0; i < 18 && open > 0; i++)
        {
            float turn = i * PI / 9 + seconds * .25f, distance = (3 + i % 3) * open;
            pen.Beside(SpriteShape.Ray, new Vector2(0, 2.2f) + Polar(turn, distance), size: .75f, rays.Fade(.5f * open), turn: turn + PI / 2,
                stretch: distance / .75f);
        }
    }

    private static void DrawAroundHero(SpritePen pen, float time, float seconds, Rgba camp, Rgba rays)
    {
        // How strongly the effects before and after the landing are visible.
        float early = Math.Clamp(Min(time * 3, (Landing + .2f - time) * 3), 0, 1), late = Math.Clamp((time - Landing) * 4, 0, 1);
        pen.Flat(SpriteShape.MagicCircle, new(0, .05f, 0), size: 1.75f * EaseOutBack(time * 2), Rgba.Mix(camp, Rgba.White, .35f),
            turn: seconds * 1.4f);
        pen.Light().Flat(SpriteShape.Glow, new(0, .08f, 0), size: 2.6f, camp.Fade(.45f * early));
        for (int i = 0; i < 40; i++)
        {
            float life = (seconds * .55f + i * .27f) % 1, turn = i * GoldenAngle + Min(time, Landing);
            pen.Facing(i % 3 == 0 ? SpriteShape.Glow : SpriteShape.Spark, OnCircle(turn, 1.7f + .6f * late - .5f * life * early, life * 4.6f),
                size: .16f * Sin(life * PI), Rgba.Mix(camp, Rgba.White, i % 2 * .6f).Fade(late > 0 ? .8f : early));
        }
        if (late > 0)
        {
            pen.Solid();
            for (int i = 0; i < 34; i++)
            {
                float fall = seconds + i * .13f, x = Sin(i * 2.4f) * 2.4f + .15f * Sin(seconds * 3 + i);
                float y = 4.9f - (fall * (.8f + i % 4 * .15f) + i * .7f) % 5.6f;
                pen.Facing(SpriteShape.Disc, new(x, y, 1.1f + i % 3 * .4f), size: .085f, Confetti[i % Confetti.Length].Fade(late),
                    turn: seconds * 2 + i, stretch: .35f + .3f * Abs(Sin(seconds * 4 + i)));
            }
        }
        // The flash in which the hero appears.
        float flash = 1 - Math.Clamp(Abs(time - Landing - .02f) / .22f, 0, 1);
        pen.TowardsEye = 3;
        pen.Light().Beside(SpriteShape.Glow, new(0, 1.8f), size: 9, Rgba.Mix(rays, Rgba.White, .7f).Fade(flash));
        pen.Beside(SpriteShape.Disc, new(0, 1.8f), size: 9, Rgba.White.Fade(flash * flash * .9f));
    }

    private static SceneObject AddCamera(SceneObject stage)
    {
        var eye = new SceneObject("Camera", stage) { Position = EyeAt };
        eye.LookAt(Place + new Vector3(0, 1.38f, 0));
        eye.Add(new Camera
        {
            // Of all active cameras, only the one with the highest depth is used: this one, and not the town's.
            FieldOfView = 36, Near = 1, Far = 60, Depth = 5,
            // Ink: the width of the dark outlines, as a share of the distance to the camera.
            Look = new SceneLook
            {
                Sky = [new(0, 0x1C1248), new(.5f, 0x3A1E6A), new(1, 0x1A1044)], Sun = new(-.30f, .55f, .85f), SunColor = new(1.12f, 1.05f, .97f),
                ShadeColor = new(.88f, .66f, .80f),
                RimColor = new(1, .78f, .42f), Ink = .0019f,
            },
        });
        return eye;
    }

    /// <summary>The round steps that the hero stands on.</summary>
    private static MeshData Dais(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .3f };
        b.Drum(new(0, -.62f, 0), radius: 2.75f, topRadius: 2.65f, height: .34f, 0x5A3A9E, sides: 44, bevel: .05f, bottomBrightness: .7f,
            lidColor: 0xB080D8);
        b.Drum(new(0, -.28f, 0), radius: 1.95f, topRadius: 1.88f, height: .27f, 0x6A4ABE, sides: 40, bevel: .05f, bottomBrightness: .7f,
            lidColor: 0xC8A8E8);
        b.Gloss = .8f;
        b.Ring(new(0, -.29f, 0), radius: 2.68f, tubeRadius: .05f, Paint.Gold, faces: (44, 5));
        return b.Build();
    }

    private static MeshData Card(float detail, Rgba face, Rgba bright)
    {
        // Half its width, half its height, and the height of its middle.
        const float HalfWidth = 1.62f, HalfHeight = 2.35f, Middle = 2.42f;
        var b = new MeshBuilder(detail) { Gloss = .2f };
        b.Box(new(0, Middle, 0), half: new(HalfWidth, HalfHeight, .07f), face, bevel: .05f);
        b.Gloss = 2;
        // Brighter in the middle, behind the hero.
        b.Surface(faces: (6, 8), (u, v) => new((u - .5f) * 2 * (HalfWidth - .12f), Middle + (v - .5f) * 2 * (HalfHeight - .12f), .09f), (u, v) =>
            Rgba.Mix(Rgba.Mix(bright, Rgba.White, .3f), face, 2.1f * new Vector2(u - .5f, (v - .42f) * .9f).Length()));
        b.Gloss = .85f;
        foreach (int side in (int[])[-1, 1])
        {
            b.Box(new(side * HalfWidth, Middle, .03f), half: new(.12f, HalfHeight + .08f, .14f), Paint.Gold, bevel: .04f);
            b.Box(new(0, Middle + side * HalfHeight, .03f), half: new(HalfWidth + .1f, .12f, .14f), Paint.Gold, bevel: .04f);
            foreach (int end in (int[])[-1, 1])
                b.Bead(new(side * HalfWidth, Middle + end * HalfHeight, .12f), radius: .19f, 0xE83C6A, faces: (14, 10));
            b.Horn(new(side * .45f, Middle + HalfHeight + .1f, .05f), bend: new(side * .95f, Middle + HalfHeight + .42f, .05f),
                tip: new(side * 1.45f, Middle + HalfHeight + .12f, .05f), radius: .10f, Paint.Gold);
        }
        // The back, which is seen until it turns over.
        b.Plate(new(0, Middle, -.12f), Outline.Star(5, outer: 1.05f, inner: .5f), halfDepth: .04f, bevel: .03f, 0xFFD24A, edgeColor: 0xE8962C,
            dome: .05f);
        b.Plate(new(0, Middle + HalfHeight + .32f, .12f), Outline.Star(5, outer: .44f, inner: .21f), halfDepth: .09f, bevel: .05f, 0xFFD24A,
            edgeColor: 0xE8962C, dome: .07f);
        return b.Build();
    }

    private static MeshData Star(float detail)
    {
        var b = new MeshBuilder(detail) { Gloss = .8f };
        b.Plate(default, Outline.Star(5, outer: .29f, inner: .14f), halfDepth: .07f, bevel: .04f, 0xFFD24A, edgeColor: 0xE8962C, dome: .06f);
        return b.Build();
    }
}
