namespace Toybox.Engine;

/// <summary>One colour of the sky: 0 is the upper edge of the picture, 1 the lower one.</summary>
public readonly record struct SkyBand(float At, Rgba Color);

/// <summary>The area of the world in which static objects cast shadows: a square around a point, seen from the sun.</summary>
public readonly record struct ShadowArea(Vector3 Center, float HalfSize, float Depth = 80);

/// <summary>Light, ink, mist and sky of a scene. Colours are screen values, 1 is full.</summary>
public sealed record SceneLook
{
    /// <summary>Where the light comes from.</summary>
    public Vector3 Sun { get; init; } = new(-.42f, .62f, .80f);
    public Vector3 SunColor { get; init; } = new(1.08f, 1.04f, .97f);
    public Vector3 ShadeColor { get; init; } = new(.80f, .66f, .78f);
    public Vector3 RimColor { get; init; } = new(.62f, .72f, .85f);

    /// <summary>The share of light that remains in a shadow.</summary>
    public float ShadowFloor { get; init; } = .2f;
    public ShadowArea? Shadows { get; init; }

    /// <summary>Width of the ink line, as a share of the distance to the eye; 0 for none.</summary>
    public float Ink { get; init; } = .0021f;

    /// <summary>How much of a distant object the fog can hide. Its colour and distances are those in <see cref="Fog"/>.</summary>
    public float FogAmount { get; init; }

    /// <summary>From top to bottom. If empty, the background of the picture is transparent.</summary>
    public SkyBand[] Sky { get; init; } = [];
}

/// <summary>The mist of the game, the same for all scenes.</summary>
public sealed class Fog
{
    public static Fog Current => GameContext.Current.Get<Fog>();

    public bool Enabled { get; set; } = true;

    /// <summary>In linear colour space, as 3D programs export it.</summary>
    public Vector3 Color { get; set; } = new(.130963f, .130963f, .254717f);
    public float Start { get; set; } = 2.9f;
    public float End { get; set; } = 247.3f;

    public Vector3 ScreenColor => new(Screen(Color.X), Screen(Color.Y), Screen(Color.Z));

    private static float Screen(float linear) => MathF.Pow(Math.Max(0, linear), 1 / ScreenGamma);

    private const float ScreenGamma = 2.2f;
}
