using Toybox.Content.Effects;
using Toybox.Content.Kit;

namespace Toybox.Content.Scenes;

/// <summary>
/// The scene behind the loading screen and the login: an open toy box with a hero of each camp in it. Its object "Boot" starts the game.
/// </summary>
public static partial class FirstScene
{
    public const string Key = "First", TestKey = "FirstTest";

    // The heroes in the box, in the order in which they drop into it. Turn is in degrees.
    private static readonly (string Key, Vector3 At, float Turn)[] Heroes =
    [
        ("hero10402", new(-.85f, .4f, .5f), 4), ("hero30401", new(.85f, .4f, .5f), -4),
        ("hero10401", new(-1.6f, 1.5f, -.3f), 8), ("hero40601", new(1.6f, 1.42f, -.3f), -8), ("hero20501", new(0, 2.1f, -.85f), 0),
    ];

    public static IEnumerable<float> Build(Scene scene) => Build(scene, isTest: false);

    /// <summary>The same for the test bench of skills, which needs neither a login nor a server.</summary>
    public static IEnumerable<float> BuildTest(Scene scene) => Build(scene, isTest: true);

    private static IEnumerable<float> Build(Scene scene, bool isTest)
    {
        // "LoadingStart" is a component of the client. Its object must be made in this method, which runs only while the scene is built: if it
        // were made before, it would belong to the scene that this one replaces, and be removed with it.
        new SceneObject("Boot").Add("LoadingStart", ("isTest", isTest));
        foreach (float progress in View(scene)) yield return progress;
    }

    /// <summary>Only what is visible, without the object that starts the game. As the scene is small, it returns no progress in between.</summary>
    public static IEnumerable<float> View(Scene scene)
    {
        var eye = new SceneObject("Camera") { Position = new(0, 4.6f, 20) };
        eye.LookAt(new(0, 2.45f, 0));
        eye.Add(new Camera
        {
            FieldOfView = 26, Near = 5, Far = 90,
            // Ink: the width of the dark outlines, as a share of the distance to the camera.
            Look = new SceneLook
            {
                Sky = [new(0, 0x5AA9EE), new(.45f, 0xA8DCFA), new(.72f, 0xFFE9CF), new(1, 0xFFD9B0)],
                Sun = new(-.45f, .70f, .60f), SunColor = new(1.14f, 1.08f, 1.0f), ShadeColor = new(.80f, .68f, .90f), Ink = .0013f,
                Shadows = new(Center: new(0, 1, 0), HalfSize: 8),
            },
        });
        new SceneObject("Table").Add(new MeshRenderer(new("table", Table)) { Ink = false, TakesShadow = true });
        new SceneObject("Clouds").Add(new MeshRenderer(new("clouds", Clouds)) { Ink = false });
        new SceneObject("Box").Add(new MeshRenderer(new("box", ToyBox)) { CastsShadow = true, TakesShadow = true });
        new SceneObject("Toys").Add(new MeshRenderer(new("toys", Toys)) { CastsShadow = true });
        new SceneObject("Heroes").Add<Arrivals>();
        new SceneObject("Sparks") { Position = new(0, 1.2f, 0) }.Add(new SpriteEffect(Sparks));
        yield break;
    }

    /// <summary>
    /// The heroes drop into the box one after another, so that the first picture needn't wait for them. Later, one of them hops from time
    /// to time.
    /// </summary>
    private sealed class Arrivals : SceneComponent
    {
        // In seconds: before the first hero, between two heroes, between two hops, and for a hop.
        private const double First = .25, Between = .17, Rest = 2.2, Hop = .88;

        private readonly List<Animator> arrived = [];
        private double next;
        private Animator? hopping;

        protected override void OnStart() => next = GameClock.Current.Time + First;

        protected override void OnFrame()
        {
            double now = GameClock.Current.Time;
            if (now < next) return;
            if (arrived.Count < Heroes.Length)
            {
                Arrive(Heroes[arrived.Count]);
                next = now + (arrived.Count < Heroes.Length ? Between : Rest);
            }
            else if (hopping == null)
            {
                hopping = arrived[Dice.Global.Range(0, arrived.Count)];
                hopping.Play("Victory");
                next = now + Hop;
            }
            else
            {
                hopping.Play("Wait");
                hopping = null;
                next = now + Rest;
            }
        }

        private void Arrive((string Key, Vector3 At, float Turn) hero)
        {
            var model = AssetCatalog.Current.Make(hero.Key, Object);
            (model.Position, model.Angles, model.Scale) = (hero.At, new(0, hero.Turn, 0), new(1.42f));
            // They are larger in the picture than in a fight, so they get more faces.
            foreach (var figure in model.AllInChildren<FigureRenderer>()) figure.DetailFactor = 1.5f;
            var animator = model.Get<Animator>()!;
            animator.Play("Show");
            arrived.Add(animator);
        }
    }

    /// <summary>Gold dust that continuously rises out of the box. "life" is the age of a grain, from 0 to 1.</summary>
    private static void Sparks(SpritePen pen, float time)
    {
        pen.Light();
        for (int i = 0; i < 26; i++)
        {
            float life = (time * .11f + i * Painting.GoldenStep) % 1, sway = MathF.Sin(time * .7f + i * 2.4f);
            float fade = MathF.Min(1, MathF.Min(life * 6, (1 - life) * 2.5f));
            var at = new Vector3(((i * .377f) % 1 - .5f) * 5.4f + sway * .25f, life * 5.2f, 1.6f - i % 4 * .9f);
            pen.Facing(i % 3 == 0 ? SpriteShape.Star : SpriteShape.Glow, at, size: i % 3 == 0 ? .10f : .07f + i % 5 * .012f,
                ((Rgba)0xFFD66A).Fade(.8f * fade), turn: time * .5f + i);
        }
    }
}
