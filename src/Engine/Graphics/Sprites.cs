namespace Toybox.Engine;

/// <summary>Flat pictures of which effects are made. All are white; the sprite gives the colour.</summary>
public enum SpriteShape
{
    Glow, Spark, Ring, Puff, Crescent, Ray, Flame, Burst, MagicCircle, Disc, Chevron, Plus, Bubble,
    Star, Heart, Hexagon, Snow, Leaf, Note, Drop,
    Crystal, Bolt, Stroke, Feather, Seal, Rock, Eye, Zed, Anger,
}

/// <summary>One flat picture in the world: its centre, and the half width and half height as directions.</summary>
/// <param name="Light">Adds light to what is behind it; otherwise it covers it.</param>
public readonly record struct Sprite(SpriteShape Shape, bool Light, Vector3 Center, Vector3 Right, Vector3 Up, Rgba Color);

/// <summary>Paints one effect for one moment. Its places are in the effect's own space.</summary>
public delegate void SpriteRecipe(SpritePen pen, float time);

/// <summary>Collects the sprites of a frame. <see cref="Solid"/> and <see cref="Light"/> choose how the next ones are laid on.</summary>
public sealed class SpritePen
{
    private Matrix4x4 world = Matrix4x4.Identity;
    private Vector3 right = Vector3.UnitX, up = Vector3.UnitY;
    private float scale = 1;
    private bool light;

    public List<Sprite> Sprites { get; } = [];

    /// <summary>Brings what follows towards the eye, out of the body that it would else be hidden in.</summary>
    public float TowardsEye { get; set; }

    /// <summary>Starts an effect at its place, seen by an eye with these directions.</summary>
    public void Begin(Matrix4x4 place, Vector3 eyeRight, Vector3 eyeUp)
    {
        (world, right, up, light, TowardsEye) = (place, eyeRight, eyeUp, false, 0);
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

    /// <summary>Faces the viewer.</summary>
    /// <param name="size">Half the width.</param>
    /// <param name="turn">Radians, against the clock.</param>
    /// <param name="stretch">Height by width.</param>
    public void Facing(SpriteShape shape, Vector3 at, float size, Rgba color, float turn = 0, float stretch = 1)
    {
        float c = MathF.Cos(turn) * size * scale, s = MathF.Sin(turn) * size * scale;
        Put(shape, Vector3.Transform(at, world), right * c + up * s, (up * c - right * s) * stretch, color);
    }

    /// <summary>Faces the viewer, so far to the right of the effect's middle and above it as the viewer sees it.</summary>
    public void Beside(SpriteShape shape, Vector2 offset, float size, Rgba color, float turn = 0, float stretch = 1)
    {
        float c = MathF.Cos(turn) * size * scale, s = MathF.Sin(turn) * size * scale;
        Put(shape, world.Translation + (right * offset.X + up * offset.Y) * scale, right * c + up * s, (up * c - right * s) * stretch, color);
    }

    /// <summary>Lies on the ground.</summary>
    public void Flat(SpriteShape shape, Vector3 at, float size, Rgba color, float turn = 0)
    {
        float c = MathF.Cos(turn) * size, s = MathF.Sin(turn) * size;
        Standing(shape, at, new(c, 0, s), new(s, 0, -c), color);
    }

    /// <summary>Stands where its two half sides put it.</summary>
    public void Standing(SpriteShape shape, Vector3 at, Vector3 halfRight, Vector3 halfUp, Rgba color) =>
        Put(shape, Vector3.Transform(at, world), Vector3.TransformNormal(halfRight, world), Vector3.TransformNormal(halfUp, world), color);

    private void Put(SpriteShape shape, Vector3 center, Vector3 halfRight, Vector3 halfUp, Rgba color)
    {
        if (color.A > 0) Sprites.Add(new(shape, light, center + Vector3.Cross(right, up) * (TowardsEye * scale), halfRight, halfUp, color));
    }
}

/// <summary>
/// Plays a sprite recipe in game time from the moment at which it is switched on. The recipe is a function of time alone,
/// so nothing has to be moved while nobody looks.
/// </summary>
public sealed class SpriteEffect : SceneComponent
{
    private double startedAt;

    public SpriteEffect() { }
    public SpriteEffect(SpriteRecipe recipe, double length = double.PositiveInfinity) => (Recipe, Length) = (recipe, length);

    public SpriteRecipe? Recipe { get; set; }

    /// <summary>Seconds after which nothing is left to see.</summary>
    public double Length { get; set; } = double.PositiveInfinity;

    /// <summary>The unit of its recipe. It stays whatever scale the object is given.</summary>
    public float Size { get; init; } = 1;

    /// <summary>Starts anew after its length.</summary>
    public bool Loops { get; set; }

    public void Play() => startedAt = GameClock.Current.Time;

    protected override void OnEnabled() => Play();

    public void Paint(SpritePen pen, Vector3 eyeRight, Vector3 eyeUp)
    {
        double age = GameClock.Current.Time - startedAt;
        if (Recipe == null || age > Length && !Loops) return;
        pen.Begin(Matrix4x4.CreateScale(Size) * Object.World, eyeRight, eyeUp);
        Recipe(pen, (float)(Loops ? age % Length : age));
    }
}
