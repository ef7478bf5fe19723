using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The eye glint of the figures: a white bean with a round dot behind it.</summary>
internal sealed class GlintStep(AttributeReader reader) : DrawStep
{
    private readonly Measure x = reader.Measure("x"), y = reader.Measure("y");
    private readonly Measure width = reader.Measure("width"), height = reader.Measure("height", "6");
    private readonly SKColor color = reader.Color("color", "FFFFFF .9");
    private readonly bool dot = reader.Text("dot") != "no";

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float h = shape.At(height), w = shape.At(width);
        var bean = SKRect.Create(shape.Box.Left + shape.At(x), shape.Box.Top + shape.At(y), w, h);
        using var paint = Solid(color);
        canvas.DrawRoundRect(bean, h / 2, h / 2, paint);
        if (dot) canvas.DrawCircle(bean.Right + h * .95f, bean.MidY, h / 2, paint);
    }
}

/// <summary>Rows of cloud scales that fade out downward, between two distances from the top.</summary>
internal sealed class CloudsStep(AttributeReader reader) : DrawStep
{
    private readonly Measure size = reader.Measure("size", "46"), line = reader.Measure("line", "2.5");
    private readonly Measure from = reader.Measure("from", "0"), to = reader.Measure("to", "h");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float s = shape.At(size), top = shape.Box.Top, end = top + shape.At(to);
        using var paint = Stroke(SKColors.White, shape.At(line));
        using var fade = SKShader.CreateLinearGradient(new(0, top + shape.At(from)), new(0, end), [color, color.WithAlpha(0)],
            SKShaderTileMode.Clamp);
        paint.StrokeCap = SKStrokeCap.Butt;
        paint.Shader = fade;
        int saved = canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, true);
        using var rings = new SKPathBuilder();
        for (int ring = 1; ring <= 3; ring++)
        {
            float hidden = Hidden(ring / 3f);
            rings.AddArc(SKRect.Empty.Grown(s * ring / 3), 180 + hidden, 180 - hidden * 2);
        }
        using var scale = rings.Detach();
        int row = 0;
        for (float y = top; y < Math.Min(end, shape.Box.Bottom) + s; y += s / 2, row++)
            for (float x = shape.Box.Left - s + row % 2 * s; x < shape.Box.Right + s; x += s * 2)
            {
                // Drawn one by one, because each band of a large picture would have to process one long path completely.
                using var path = scale.Moved(x, y);
                canvas.DrawPath(path, paint);
            }
        canvas.RestoreToCount(saved);
    }

    /// <summary>
    /// The angle at each end of a scale's arc that the next row covers. The next row is shifted by one scale sideways and half a scale
    /// down.
    /// </summary>
    private static float Hidden(float radius) =>
        (MathF.Acos((radius * radius + .25f) / (radius * MathF.Sqrt(5))) - MathF.Atan(.5f)) * 180 / MathF.PI;
}

/// <summary>A golden bead, at one place or at all four corners.</summary>
internal sealed class BeadStep(AttributeReader reader) : DrawStep
{
    private const float Ink = 2.5f;

    private readonly Measure radius = reader.Measure("radius");
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly bool corners = reader.Text("corners") == "yes", ends = reader.Text("ends") == "yes";
    private readonly SKColor ink = reader.Color("ink", "ink"), light = reader.Color("light", "FFF0A8"), dark = reader.Color("dark", "E08A1A");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var box = shape.Box;
        float x = shape.At(at[0]), y = shape.At(at[1]), r = shape.At(radius);
        Draw(canvas, box.Left + x, box.Top + y, r);
        if (corners || ends) Draw(canvas, box.Right - x, box.Top + y, r);
        if (!corners) return;
        Draw(canvas, box.Left + x, box.Bottom - y - 1, r);
        Draw(canvas, box.Right - x, box.Bottom - y - 1, r);
    }

    private void Draw(SKCanvas canvas, float x, float y, float r)
    {
        using var line = Solid(ink);
        using var ball = Solid(SKColors.White);
        using var shader = SKShader.CreateRadialGradient(new(x - r * .3f, y - r * .4f), r * 1.5f, [light, dark], SKShaderTileMode.Clamp);
        ball.Shader = shader;
        canvas.DrawCircle(x, y, r + Ink, line);
        canvas.DrawCircle(x, y, r, ball);
        ball.Shader = null;
        ball.Color = SKColors.White.WithAlpha(242);
        canvas.DrawCircle(x - r * .32f, y - r * .36f, r * .28f, ball);
    }

    public override SKRect Bounds(Shape shape) => shape.Box.Grown(shape.At(radius) + Ink);
}

/// <summary>Wedges of light around a point, clipped to the shape.</summary>
internal sealed class RaysStep(AttributeReader reader) : DrawStep
{
    private readonly Measure count = reader.Measure("count", "12"), reach = reader.Measure("reach"), turn = reader.Measure("turn", "0");
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var center = new SKPoint(shape.Box.Left + shape.At(at[0]), shape.Box.Top + shape.At(at[1]));
        float r = shape.At(reach);
        int rays = (int)shape.At(count);
        using var wedges = new SKPathBuilder();
        for (int i = 0; i < rays; i++)
        {
            float middle = (i + shape.At(turn)) * MathF.Tau / rays, half = MathF.PI / rays / 2;
            wedges.AddPoly([center, At(middle - half), At(middle + half)], true);
        }
        using var path = wedges.Detach();
        using var paint = Solid(SKColors.White);
        using var fade = SKShader.CreateRadialGradient(center, r,
            [color, color.WithAlpha((byte)(color.Alpha * .8f)), color.WithAlpha(0)], [0, .45f, 1], SKShaderTileMode.Clamp);
        paint.Shader = fade;
        int saved = canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, true);
        canvas.DrawPath(path, paint);
        canvas.RestoreToCount(saved);

        SKPoint At(float angle) => new(center.X + MathF.Cos(angle) * r, center.Y + MathF.Sin(angle) * r);
    }
}

/// <summary>Fills the shape with light that spreads from a point.</summary>
internal sealed class GlowStep(AttributeReader reader) : DrawStep
{
    private readonly Measure[] at = reader.Measures("at", 2, "w/2 h/2");
    private readonly Measure reach = reader.Measure("reach");
    private readonly SKColor[] colors = reader.Colors("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var center = new SKPoint(shape.Box.Left + shape.At(at[0]), shape.Box.Top + shape.At(at[1]));
        using var paint = Solid(SKColors.White);
        using var shader = SKShader.CreateRadialGradient(center, shape.At(reach),
            colors.Length > 1 ? colors : [colors[0], colors[0].WithAlpha(0)], SKShaderTileMode.Clamp);
        paint.Shader = shader;
        canvas.DrawPath(shape.Path, paint);
    }
}

/// <summary>Small four-pointed sparks, always at the same places.</summary>
internal sealed class SparksStep(AttributeReader reader) : DrawStep
{
    private readonly Measure count = reader.Measure("count"), size = reader.Measure("size", "7");
    private readonly SKColor color = reader.Color("color", "FFFFFF .65");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Solid(color);
        float largest = shape.At(size);
        for (int i = 0; i < (int)shape.At(count); i++)
        {
            // Multiples of these two numbers are spread evenly over a square without forming rows.
            float x = shape.Box.Left + shape.Box.Width * ((i + 1) * .7549f % 1), y = shape.Box.Top + shape.Box.Height * ((i + 1) * .5698f % 1);
            float s = largest * (.3f + .7f * (i * .618f % 1));
            using var builder = new SKPathBuilder();
            builder.AddPoly([new(x, y - s * 2), new(x + s / 2, y - s / 2), new(x + s * 2, y), new(x + s / 2, y + s / 2),
                new(x, y + s * 2), new(x - s / 2, y + s / 2), new(x - s * 2, y), new(x - s / 2, y - s / 2)], true);
            using var spark = builder.Detach();
            canvas.DrawPath(spark, paint);
        }
    }
}
