using Toybox.Content.Effects;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Scenes.SceneParts;

namespace Toybox.Content.Scenes.Globe;

/// <summary>
/// The scene of the story's map: a globe with a city for each chapter, the way between them, and a camera that looks down on the current one.
/// </summary>
public static class GlobeScene
{
    public const string Key = "Earth";

    private const float CitySize = .165f;

    /// <summary>How far cities and their effects are lifted, so that the ground doesn't cover them; a share of the globe's radius.</summary>
    private const float AboveGround = .012f;

    /// <summary>The number of cities that are visible before the player's progress is known; the later ones are under clouds.</summary>
    private const int CitiesSeenAtFirst = 4;

    /// <summary>Builds the scene step by step, and returns the progress from 0 to 1 after each step.</summary>
    public static IEnumerable<float> Build(Scene _)
    {
        var node = new SceneObject("EarthNode");
        var sphere = new SceneObject("Sphere", node);
        Vector3[] cities = [.. CityRotations().Select(GlobeLand.CityAt)];
        float Height(Vector3 direction) => GlobeLand.Height(direction, cities);

        // Sea and land have no dark outlines ("ink").
        sphere.Add(new MeshRenderer(BuildNow("sea", GlobeLand.Sea)) { Ink = false, TakesShadow = true });
        var land = BuildNow("land", detail => GlobeLand.Land(detail, cities));
        new SceneObject("Land", sphere).Add(new MeshRenderer(land) { Ink = false, TakesShadow = true });
        yield return .35f;
        var things = BuildNow("things", detail => GlobeLand.Things(detail, cities));
        new SceneObject("Things", sphere).Add(new MeshRenderer(things) { CastsShadow = true });
        yield return .6f;
        var (places, effects) = (new SceneObject("CityNode", sphere), new SceneObject("EffectBox", sphere));
        var clouds = BuildNow("clouds", GlobeCity.Clouds);
        var flag = BuildNow("flag", GlobeCity.Flag);
        var flags = new Material[cities.Length];
        for (int i = 0; i < cities.Length; i++)
        {
            flags[i] = AddCity(places, i + 1, cities[i], Height(cities[i]), flag, clouds);
            SetPose(new SceneObject($"{i + 1}", effects), GlobeLand.PlaceOn(cities[i], CitySize, height: Height(cities[i]) + AboveGround));
        }
        yield return .8f;
        var path = new SceneObject("Path", sphere);
        path.Add(new Animator(PathMarks.Clips(cities.Length)));
        path.Add(new PathMarks(cities, Height, flags));
        AddWeather(sphere, cities);
        var eye = AddCamera(node);
        // A component of the client, with the objects for its members of these names.
        node.Add("EarthControl", ("CityNode", places), ("effBox", effects), ("sphere", sphere), ("earthCamera", eye), ("targetPathAni", path),
            ("cameraCenter", new SceneObject("cameraCenter", node) { Position = GlobeLand.Front * GlobeLand.Radius }));
    }

    /// <summary>The globe's rotation for each chapter, from the same table that the game uses.</summary>
    private static IEnumerable<Vector3> CityRotations() =>
        Json.Read<List<EarthInfo>>(GameTables.Text("EarthInfo"))!.OrderBy(static row => row.node).Select(static row => row.rotation);

    /// <summary>
    /// Adds a city and returns the material of its flag. The first child is its model; the game shows it when the city is unlocked. Until then,
    /// clouds cover the city.
    /// </summary>
    private static Material AddCity(SceneObject places, int number, Vector3 direction, float height, MeshModel flag, MeshModel clouds)
    {
        var city = new SceneObject($"{number}", places);
        SetPose(city, GlobeLand.PlaceOn(direction, CitySize, height: height + AboveGround));
        bool isSeen = number <= CitiesSeenAtFirst;
        var model = new SceneObject("City", city) { Scale = new(1.1f), Active = isSeen };
        model.Add(new MeshRenderer(BuildNow($"city{number}", detail => GlobeCity.Build(number - 1, detail: detail * .8f))) { CastsShadow = true });
        var material = new Material();
        new SceneObject("Flag", model) { Position = new(.25f, .6f, .75f) }.Add(new MeshRenderer(flag)
        {
            Material = material, Motion = time => Place.Yaw(.3f * Sin(time * 2 + number)),
        });
        var cover = new SceneObject("Clouds", city) { Active = !isSeen, Scale = new(1.1f) };
        cover.Add(new MeshRenderer(clouds) { Ink = false, Motion = time => Place.Move(.12f * Sin(time * .6f + number), .1f, 0) });
        model.Add(new InactiveReplacement(cover));
        return material;
    }

    private static void SetPose(SceneObject o, Matrix4x4 place)
    {
        Matrix4x4.Decompose(place, out var size, out var turn, out var at);
        (o.Position, o.Rotation, o.Scale) = (at, turn, size);
    }

    /// <summary>Clouds above the globe, but not above cities.</summary>
    private static void AddWeather(SceneObject sphere, Vector3[] cities)
    {
        var weather = BuildNow("weather", detail =>
        {
            var b = new MeshBuilder(detail);
            var dice = new Dice(5);
            for (int i = 0; i < 30; i++)
            {
                float tilt = dice.Range(-.2f, 1.5f), turn = dice.Value() * 2 * PI;
                var direction = new Vector3(Cos(turn) * Cos(tilt), Sin(tilt), Sin(turn) * Cos(tilt));
                float size = .12f + .08f * dice.Value();
                if (Array.Exists(cities, city => Vector3.Distance(city, direction) < .2f)) continue;
                b.At(GlobeLand.PlaceOn(direction, size, height: .085f, dice.Range(-.4f, .4f)), () =>
                    Town.Land.Cloud(b, default, size: 1, balls: 4, seed: i));
            }
            return b.Build();
        });
        new SceneObject("Weather", sphere).Add(new MeshRenderer(weather) { Ink = false, CastsShadow = true });
    }

    private static SceneObject AddCamera(SceneObject node)
    {
        // The camera looks down by Tilt, but a little above the middle of the globe.
        const float Tilt = 35 * PI / 180, Above = 6 * PI / 180;
        var eye = new SceneObject("Camera", node) { Position = new Vector3(0, Sin(Tilt), Cos(Tilt)) * 9 };
        eye.LookAt(eye.Position - new Vector3(0, Sin(Tilt - Above), Cos(Tilt - Above)));
        eye.Add(new Camera
        {
            FieldOfView = 37, Near = 1, Far = 40,
            Look = new SceneLook
            {
                Sky = [new(0, 0x3B2A86), new(.35f, 0x7A58C8), new(1, 0x9A78DC)], Sun = new(-.55f, .75f, .55f), SunColor = new(1.15f, 1.08f, 1),
                ShadeColor = new(.74f, .64f, .92f),
                ShadowFloor = .25f, Ink = .0011f, FogAmount = .85f, Shadows = new(Center: new(0, 1.2f, 1.2f), HalfSize: 3.4f, Depth: 10),
            },
        });
        eye.Add("CameraControl");
        new SceneObject("Stars", node).Add(new SpriteEffect(Stars));
        return eye;
    }

    /// <summary>The glow around the globe, and twinkling stars behind it.</summary>
    private static void Stars(SpritePen pen, float time)
    {
        pen.Light();
        pen.Facing(SpriteShape.Glow, default, size: GlobeLand.Radius * 1.75f, ((Rgba)0x8A9CFF).Fade(.95f));
        pen.Facing(SpriteShape.Glow, default, size: GlobeLand.Radius * 1.42f, ((Rgba)0xB8E0FF).Fade(.9f));
        // Away from the eye: the stars are behind the globe.
        pen.TowardsEye = -7;
        for (int i = 0; i < 70; i++)
        {
            float bright = .6f + .4f * Sin(time * 1.5f + i * 2.4f);
            var at = new Vector2((i * Painting.GoldenStep % 1 - .5f) * 8, 2.2f + i * .377f % 1 * 5);
            pen.Beside(SpriteShape.Spark, at, size: (.04f + .10f * (i % 5) * .25f) * bright, Rgba.White.Fade(.9f * bright));
        }
    }
}
