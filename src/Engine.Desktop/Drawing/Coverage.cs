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
        // A sky and a veil both fill the picture.
        if (look.Sky.Length > 0 || list.Veils.Count > 0) return whole;
        var toPicture = lens.ViewProjection;
        // The corners of the visible part. The picture goes from -1 to 1, and y points upwards.
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        bool reachesEye = false;
        foreach (var sprite in list.Sprites)
            if (sprite.Color.A > 0) AddSquare(sprite.Center, sprite.Right, sprite.Up);
        foreach (var item in list.Solids.Concat(list.Soft).Concat(list.AboveVeils))
        {
            // The whole mesh is added at each joint, although only a part follows it. That is a little too much, but fast.
            if (item.Joints == null) AddMesh(item.Mesh, item.Place);
            else foreach (var joint in item.Joints) AddMesh(item.Mesh, joint * item.Place);
        }
        if (reachesEye) return whole;
        bool isEmpty = low.X > high.X;
        if (isEmpty) return default;
        // Points far outside the picture would be too large for pixel numbers.
        (low, high) = (Vector2.Clamp(low, new(-2), new(2)), Vector2.Clamp(high, new(-2), new(2)));
        SKRect inPixels = new((low.X + 1) / 2 * width, (1 - high.Y) / 2 * height, (high.X + 1) / 2 * width, (1 - low.Y) / 2 * height);
        var covered = SKRectI.Ceiling(inPixels, outwards: true);
        return SKRectI.Intersect(SKRectI.Inflate(covered, Margin, Margin), whole);

        // Adds a box around the mesh: its front and its back, as seen by the lens.
        void AddMesh(MeshData mesh, in Matrix4x4 place)
        {
            // The rows of the matrix are the axes of the mesh, and their lengths are its scale.
            float largestScale = Math.Max(place.X.AsVector3().Length(), Math.Max(place.Y.AsVector3().Length(), place.Z.AsVector3().Length()));
            float radius = mesh.Radius * largestScale;
            var middle = Vector3.Transform(mesh.Center, place);
            var towardsEye = Vector3.Cross(lens.Right, lens.Up) * radius;
            AddSquare(middle + towardsEye, lens.Right * radius, lens.Up * radius);
            AddSquare(middle - towardsEye, lens.Right * radius, lens.Up * radius);
        }

        void AddSquare(Vector3 middle, Vector3 right, Vector3 up)
        {
            foreach (var corner in (ReadOnlySpan<Vector3>)[middle - right - up, middle + right - up, middle + right + up, middle - right + up])
            {
                var seen = Vector4.Transform(corner, toPicture);
                // W is the distance from the eye. Points at the eye or behind it have no position in the picture.
                bool isInFront = seen.W > 0;
                reachesEye |= !isInFront;
                var at = new Vector2(seen.X, seen.Y) / seen.W;
                (low, high) = (Vector2.Min(low, at), Vector2.Max(high, at));
            }
        }
    }
}
