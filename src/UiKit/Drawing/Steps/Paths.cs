using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Creates and changes paths, boxes and colours for the drawing steps.</summary>
internal static class Paths
{
    public static SKPath Moved(this SKPath path, float x, float y)
    {
        using var builder = new SKPathBuilder();
        builder.AddPath(path, x, y, SKPathAddMode.Append);
        return builder.Detach();
    }

    /// <summary>The rim on one side of a shape: what remains when the shape, moved by (x, y), is cut out of it.</summary>
    public static SKPath? Rim(this SKPath path, float x, float y)
    {
        using var moved = path.Moved(x, y);
        return path.Op(moved, SKPathOp.Difference);
    }

    /// <summary>A star with five points around (x, y). The radius of its inner corners is relative to the outer radius.</summary>
    public static SKPath Star(float x, float y, float radius, float innerRadius)
    {
        const int Corners = 10;
        using var builder = new SKPathBuilder();
        for (int i = 0; i < Corners; i++)
        {
            // Begins with the point at the top.
            float angle = MathF.Tau * i / Corners - MathF.PI / 2, distance = i % 2 == 0 ? radius : radius * innerRadius;
            var point = new SKPoint(x + MathF.Cos(angle) * distance, y + MathF.Sin(angle) * distance);
            if (i == 0) builder.MoveTo(point);
            else builder.LineTo(point);
        }
        builder.Close();
        return builder.Detach();
    }

    /// <summary>The colour with its opacity multiplied by alpha.</summary>
    public static SKColor Faded(this SKColor color, float alpha) => color.WithAlpha((byte)MathF.Round(color.Alpha * alpha));
    public static SKRect Grown(this SKRect box, float by) => SKRect.Inflate(box, by, by);
    public static SKRect Moved(this SKRect box, float x, float y) => new(box.Left + x, box.Top + y, box.Right + x, box.Bottom + y);
}
