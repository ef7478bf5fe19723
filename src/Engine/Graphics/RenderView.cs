namespace Toybox.Engine;

/// <summary>
/// Renders its object with all children for the interface, again in each frame in which a screen shows it. These objects aren't visible to
/// the cameras of the world.
/// </summary>
public sealed class RenderView : SceneComponent
{
    /// <summary>Size of the picture in canvas pixels.</summary>
    public float Width { get; set; } = 100;
    public float Height { get; set; } = 100;

    /// <summary>In the object's own space.</summary>
    public Vector3 Eye { get; set; } = new(0, 1.2f, 10);
    public Vector3 Target { get; set; } = new(0, 1.1f, 0);

    /// <summary>
    /// The vertical angle in degrees. 0 means a flat view for objects that are measured in canvas pixels: one unit is one pixel, the view
    /// direction is +z, and the object is at <see cref="Origin"/>.
    /// </summary>
    public float FieldOfView { get; set; } = 27;

    /// <summary>
    /// Above 0: used instead of <see cref="Eye"/>. This many units of the object's coordinates fit across the picture, and its lower edge
    /// is at <see cref="LowestUnit"/>.
    /// </summary>
    public float UnitsAcross { get; set; }
    public float LowestUnit { get; set; }

    /// <summary>Only for a flat view: the position of the object's origin in the picture, from its upper left corner.</summary>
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
                // From far away and slightly above, so that perspective hardly changes the sizes.
                const float Distance = 28;
                float halfHeight = UnitsAcross * Height / Width / 2;
                var seen = new Vector3(0, LowestUnit + halfHeight, 0);
                return Lens.Perspective(Vector3.Transform(seen + new Vector3(0, 4, Distance), world), Vector3.Transform(seen, world),
                    2 * MathF.Atan(halfHeight / Distance) * 180 / MathF.PI, Width / Height, near: 5, far: 100);
            }
            if (FieldOfView > 0)
                return Lens.Perspective(Vector3.Transform(Eye, world), Vector3.Transform(Target, world), FieldOfView, Width / Height, near: .1f, far: 500);
            // When looking along +z, the picture's right side is in the direction of -x.
            var middle = new Vector3(Origin.X - Width / 2, Origin.Y - Height / 2, 0);
            return Lens.Flat(Object.WorldPosition + middle, Vector3.UnitZ, Vector3.UnitY, Width, Height, near: -10_000, far: 10_000);
        }
    }
}
