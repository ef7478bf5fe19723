namespace Toybox.Engine;

/// <summary>
/// A picture of its object and all below it, taken anew in each frame in which a screen shows it. The cameras of the
/// world don't see these things.
/// </summary>
public sealed class RenderView : SceneComponent
{
    /// <summary>Size of the picture in canvas pixels.</summary>
    public float Width { get; set; } = 100;
    public float Height { get; set; } = 100;

    /// <summary>In the object's own space.</summary>
    public Vector3 Eye { get; set; } = new(0, 1.2f, 10);
    public Vector3 Target { get; set; } = new(0, 1.1f, 0);

    /// <summary>Vertical, in degrees. 0 is a flat view for things measured in canvas pixels: one unit is one pixel, the
    /// viewer looks along +z, and the object stands at <see cref="Origin"/>.</summary>
    public float FieldOfView { get; set; } = 27;

    /// <summary>Above 0, instead of the eye: so many units of the object's own space fit across the picture, whatever its shape,
    /// and its lower edge lies at <see cref="LowestUnit"/>.</summary>
    public float UnitsAcross { get; set; }
    public float LowestUnit { get; set; }

    /// <summary>Only for a flat view: where the object's own middle lies in the picture, from its upper left corner.</summary>
    public Vector2 Origin { get; set; }

    public SceneLook Look { get; set; } = new();

    /// <summary>The part of the picture in which something was seen when it was last taken, in shares of its size from the upper left.</summary>
    public System.Drawing.RectangleF Covered { get; set; }

    public Lens Lens
    {
        get
        {
            var world = Object.World;
            if (UnitsAcross > 0)
            {
                const float Distance = 28;
                float halfHeight = UnitsAcross * Height / Width / 2;
                var seen = new Vector3(0, LowestUnit + halfHeight, 0);
                return Lens.Perspective(Vector3.Transform(seen + new Vector3(0, 4, Distance), world), Vector3.Transform(seen, world),
                    2 * MathF.Atan(halfHeight / Distance) * 180 / MathF.PI, Width / Height, 5, 100);
            }
            if (FieldOfView > 0)
                return Lens.Perspective(Vector3.Transform(Eye, world), Vector3.Transform(Target, world), FieldOfView, Width / Height, .1f, 500);
            // Looking along +z, the right edge of the picture lies towards -x.
            var middle = new Vector3(Origin.X - Width / 2, Origin.Y - Height / 2, 0);
            return Lens.Flat(Object.WorldPosition + middle, Vector3.UnitZ, Vector3.UnitY, Width, Height, -10_000, 10_000);
        }
    }
}
