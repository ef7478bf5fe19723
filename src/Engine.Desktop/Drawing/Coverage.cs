using SkiaSharp;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Finds the part of a picture that isn't empty. Effects usually fill only a small part of their area, and this saves rendering the rest.
/// </summary>
internal static class Coverage
{
    // A margin for outlines and antialiased edges, in pixels.
    private const int Margin = 6;

    /// <summary>In pixels from the upper left corner; empty when nothing is visible.</summary>
    public static SKRectI Of(DrawList list, Lens lens, SceneLook look, int width, int height)
    {
        SKRectI whole = new(0, 0, width, height);
        if (look.Sky.Length > 0 || list.Veils.Count > 0) return whole;
        var toPicture = lens.ViewProjection;
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        bool reachesEye = false;
        foreach (var sprite in list.Sprites)
            if (sprite.Color.A > 0) AddSquare(sprite.Center, sprite.Right, sprite.Up);
        foreach (var item in list.Solids.Concat(list.Soft).Concat(list.AboveVeils))
        {
            if (item.Joints == null) AddBall(item.Mesh, item.Place);
            else foreach (var joint in item.Joints) AddBall(item.Mesh, joint * item.Place);
        }
        if (reachesEye) return whole;
        if (low.X > high.X) return default;
        (low, high) = (Vector2.Clamp(low, new(-2), new(2)), Vector2.Clamp(high, new(-2), new(2)));
        var covered = SKRectI.Ceiling(new((low.X + 1) / 2 * width, (1 - high.Y) / 2 * height, (high.X + 1) / 2 * width,
            (1 - low.Y) / 2 * height), outwards: true);
        return SKRectI.Intersect(SKRectI.Inflate(covered, Margin, Margin), whole);

        void AddBall(MeshData mesh, in Matrix4x4 place)
        {
            float scale = Math.Max(place.X.AsVector3().Length(), Math.Max(place.Y.AsVector3().Length(), place.Z.AsVector3().Length()));
            float radius = mesh.Radius * scale;
            Vector3 middle = Vector3.Transform(mesh.Center, place), depth = Vector3.Cross(lens.Right, lens.Up) * radius;
            AddSquare(middle + depth, lens.Right * radius, lens.Up * radius);
            AddSquare(middle - depth, lens.Right * radius, lens.Up * radius);
        }

        void AddSquare(Vector3 middle, Vector3 right, Vector3 up)
        {
            foreach (var corner in (ReadOnlySpan<Vector3>)[middle - right - up, middle + right - up, middle + right + up, middle - right + up])
            {
                var seen = Vector4.Transform(corner, toPicture);
                reachesEye |= !(seen.W > 0);
                var at = new Vector2(seen.X, seen.Y) / seen.W;
                (low, high) = (Vector2.Min(low, at), Vector2.Max(high, at));
            }
        }
    }
}
