namespace Toybox.Engine;

/// <summary>A shape that rays can hit. It is on the layer of its object.</summary>
public abstract class Collider : SceneComponent
{
    /// <summary>In the object's own space.</summary>
    public Vector3 Center { get; set; }

    /// <summary>Distance at which a ray in the object's own space enters the shape; null when it misses.</summary>
    public abstract float? Enter(Ray ray);

    protected override void OnEnabled() => Colliders.Current.Add(this);
    protected override void OnDisabled() => Colliders.Current.Remove(this);
}

public sealed class BoxCollider : Collider
{
    public Vector3 Size { get; set; } = Vector3.One;

    // The ray is inside the box where it is between both sides in all three axes.
    public override float? Enter(Ray ray)
    {
        Vector3 to = Center - ray.Origin, half = Vector3.Abs(Size) / 2;
        float near = 0, far = float.MaxValue;
        for (int axis = 0; axis < 3; axis++)
        {
            float d = ray.Direction[axis];
            bool isParallel = MathF.Abs(d) < 1e-9f;
            if (isParallel)
            {
                if (MathF.Abs(to[axis]) > half[axis]) return null;
                continue;
            }
            float a = (to[axis] - half[axis]) / d, b = (to[axis] + half[axis]) / d;
            near = Math.Max(near, Math.Min(a, b));
            far = Math.Min(far, Math.Max(a, b));
        }
        return near <= far ? near : null;
    }
}

public sealed class SphereCollider : Collider
{
    public float Radius { get; set; } = .5f;

    // Solves a * t² + 2 * b * t + c = 0 for the distance t.
    public override float? Enter(Ray ray)
    {
        Vector3 from = ray.Origin - Center;
        float a = ray.Direction.LengthSquared(), b = Vector3.Dot(from, ray.Direction), c = from.LengthSquared() - Radius * Radius;
        bool beginsInside = c <= 0;
        if (beginsInside) return 0;
        float root = b * b - a * c;
        // No solution means that the ray misses. With b above 0, the sphere lies behind the start of the ray.
        return root < 0 || b > 0 ? null : (-b - MathF.Sqrt(root)) / a;
    }
}

public readonly record struct RayHit(SceneObject Object, Vector3 Point, float Distance);

/// <summary>All shapes that rays can hit now.</summary>
public sealed class Colliders
{
    private readonly List<Collider> enabled = [];

    public static Colliders Current => GameContext.Current.Get<Colliders>();

    internal void Add(Collider collider) => enabled.Add(collider);
    internal void Remove(Collider collider) => enabled.Remove(collider);

    /// <summary>The nearest object that a ray hits on these layers (bit n is layer n).</summary>
    public RayHit? FindHit(Ray ray, int layerMask = ~0)
    {
        RayHit? nearest = null;
        foreach (var collider in enabled)
        {
            if ((layerMask & (1 << collider.Object.Layer)) == 0) continue;
            if (!Matrix4x4.Invert(collider.Object.World, out var toLocal)) continue;
            // The direction isn't normalised after the transformation, so the distances remain those of the world.
            var local = new Ray(Vector3.Transform(ray.Origin, toLocal), Vector3.TransformNormal(ray.Direction, toLocal));
            if (collider.Enter(local) is { } distance && (nearest is not { } best || distance < best.Distance))
                nearest = new(collider.Object, ray.At(distance), distance);
        }
        return nearest;
    }
}
