using SkiaSharp;

namespace Toybox.UiKit.Drawing;

internal static class Paths
{
    public static SKPath Moved(this SKPath path, float x, float y)
    {
        using var builder = new SKPathBuilder();
        builder.AddPath(path, x, y, SKPathAddMode.Append);
        return builder.Detach();
    }

    /// <summary>The rim of a shape: what remains when the shifted shape is subtracted from it.</summary>
    public static SKPath? Rim(this SKPath path, float x, float y)
    {
        using var moved = path.Moved(x, y);
        return path.Op(moved, SKPathOp.Difference);
    }

    public static SKPath Star(float x, float y, float radius, float inner)
    {
        using var builder = new SKPathBuilder();
        for (int i = 0; i < 10; i++)
        {
            float angle = MathF.PI * i / 5 - MathF.PI / 2, r = i % 2 == 0 ? radius : radius * inner;
            var point = new SKPoint(x + MathF.Cos(angle) * r, y + MathF.Sin(angle) * r);
            if (i == 0) builder.MoveTo(point);
            else builder.LineTo(point);
        }
        builder.Close();
        return builder.Detach();
    }

    public static SKColor Faded(this SKColor color, float alpha) => color.WithAlpha((byte)MathF.Round(color.Alpha * alpha));
    public static SKRect Grown(this SKRect box, float by) => SKRect.Inflate(box, by, by);
    public static SKRect Moved(this SKRect box, float x, float y) => new(box.Left + x, box.Top + y, box.Right + x, box.Bottom + y);
}
