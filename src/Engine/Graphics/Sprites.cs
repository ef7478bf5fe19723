namespace Toybox.Engine;

/// <summary>The flat shapes that effects are made of. All are white; the sprite sets the colour.</summary>
public enum SpriteShape
{
    Glow, Spark, Ring, Puff, Crescent, Ray, Flame, Burst, MagicCircle, Disc, Chevron, Plus, Bubble,
    Star, Heart, Hexagon, Snow, Leaf, Note, Drop,
    Crystal, Bolt, Stroke, Feather, Seal, Rock, Eye, Zed, Anger,
}

/// <summary>A flat picture in the world: its centre, and half its width and height as vectors.</summary>
/// <param name="Light">Whether it adds light to the background instead of covering it.</param>
public readonly record struct Sprite(SpriteShape Shape, bool Light, Vector3 Center, Vector3 Right, Vector3 Up, Rgba Color);

/// <summary>Paints one effect for one moment. Its places are in the effect's own space.</summary>
public delegate void SpriteRecipe(SpritePen pen, float time);

/// <summary>
/// Collects the sprites of a frame. <see cref="Solid"/> and <see cref="Light"/> set whether the next ones cover the background or add light
/// to it.
/// </summary>
public sealed class SpritePen
{
    private Matrix4x4 world = Matrix4x4.Identity;
    private Vector3 right = Vector3.UnitX, up = Vector3.UnitY;
    private float scale = 1;
    private bool light;

    public List<Sprite> Sprites { get; } = [];

    /// <summary>Moves the following sprites towards the eye, so that they aren't hidden inside a body.</summary>
    public float TowardsEye { get; set; }

    /// <summary>Starts an effect at a position; the other parameters are the viewer's right and up directions.</summary>
    public void Begin(Matrix4x4 place, Vector3 eyeRight, Vector3 eyeUp)
    {
        (world, right, up, light, TowardsEye) = (place, eyeRight, eyeUp, false, 0);
        // The length of the x axis.
        scale = new Vector3(place.M11, place.M12, place.M13).Length();
    }

    public SpritePen Solid()
    {
        light = false;
        return this;
    }

    public SpritePen Light()
    {
        light = true;
        return this;
    }

    /// <summary>Draws a sprite that faces the viewer.</summary>
    /// <param name="size">Half of the width.</param>
    /// <param name="turn">In radians, counter-clockwise.</param>
    /// <param name="stretch">The height divided by the width.</param>
    public void Facing(SpriteShape shape, Vector3 at, float size, Rgba color, float turn = 0, float stretch = 1)
    {
        float c = MathF.Cos(turn) * size * scale, s = MathF.Sin(turn) * size * scale;
        Put(shape, Vector3.Transform(at, world), right * c + up * s, (up * c - right * s) * stretch, color);
    }

    /// <summary>Draws a sprite that faces the viewer. The offset to the right and upwards is in the viewer's directions.</summary>
    public void Beside(SpriteShape shape, Vector2 offset, float size, Rgba color, float turn = 0, float stretch = 1)
    {
        float c = MathF.Cos(turn) * size * scale, s = MathF.Sin(turn) * size * scale;
        Put(shape, world.Translation + (right * offset.X + up * offset.Y) * scale, right * c + up * s, (up * c - right * s) * stretch, color);
    }

    /// <summary>Draws a sprite that lies on the ground.</summary>
    public void Flat(SpriteShape shape, Vector3 at, float size, Rgba color, float turn = 0)
    {
        float c = MathF.Cos(turn) * size, s = MathF.Sin(turn) * size;
        Standing(shape, at, new(c, 0, s), new(s, 0, -c), color);
    }

    /// <summary>Draws a sprite with the given directions for half its width and half its height.</summary>
    public void Standing(SpriteShape shape, Vector3 at, Vector3 halfRight, Vector3 halfUp, Rgba color) =>
        Put(shape, Vector3.Transform(at, world), Vector3.TransformNormal(halfRight, world), Vector3.TransformNormal(halfUp, world), color);

    private void Put(SpriteShape shape, Vector3 center, Vector3 halfRight, Vector3 halfUp, Rgba color)
    {
        if (color.A == 0) return;
        var towardsEye = Vector3.Cross(right, up) * (TowardsEye * scale);
        Sprites.Add(new(shape, light, center + towardsEye, halfRight, halfUp, color));
    }
}

/// <summary>
/// Plays a sprite recipe in game time, starting when it is enabled. The recipe depends on the time only, so nothing is calculated while the
/// effect isn't drawn.
/// </summary>
public sealed class SpriteEffect : SceneComponent
{
    private const double SecondsPerDay = 86_400;

    private double startedAt;

    public SpriteEffect() { }
    public SpriteEffect(SpriteRecipe recipe, double length = double.PositiveInfinity) => (Recipe, Length) = (recipe, length);

    public SpriteRecipe? Recipe { get; set; }

    /// <summary>The duration in seconds; after that nothing is visible.</summary>
    public double Length { get; set; } = double.PositiveInfinity;

    /// <summary>The size of one unit in the recipe, in units of the object.</summary>
    public float Size { get; init; } = 1;

    /// <summary>Whether the effect repeats after its length.</summary>
    public bool Loops { get; set; }

    public void Play() => startedAt = GameClock.Current.Time;

    protected override void OnEnabled() => Play();

    public void Paint(SpritePen pen, Vector3 eyeRight, Vector3 eyeUp)
    {
        double age = GameClock.Current.Time - startedAt;
        if (Recipe == null || age > Length && !Loops) return;
        pen.Begin(Matrix4x4.CreateScale(Size) * Object.World, eyeRight, eyeUp);
        // An endless effect begins anew every day, because in a game that stays open for weeks, a float would be too coarse for it.
        Recipe(pen, (float)(age % (Loops ? Length : SecondsPerDay)));
    }
}
