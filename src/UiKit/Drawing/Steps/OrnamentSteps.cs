using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A reflection of light as in the eyes of the game's heroes: a short white bar with round ends and a dot to the right of it.</summary>
internal sealed class GlintStep(AttributeReader reader) : DrawStep
{
    private readonly Measure x = reader.Measure("x"), y = reader.Measure("y");
    private readonly Measure width = reader.Measure("width"), height = reader.Measure("height", "6");
    private readonly SKColor color = reader.Color("color", "FFFFFF .9");
    private readonly bool dot = reader.Text("dot") != "no";

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float h = shape.Evaluate(height), w = shape.Evaluate(width);
        var bar = SKRect.Create(shape.Box.Left + shape.Evaluate(x), shape.Box.Top + shape.Evaluate(y), w, h);
        using var paint = Fill(color);
        canvas.DrawRoundRect(bar, h / 2, h / 2, paint);
        if (dot) canvas.DrawCircle(bar.Right + h * .95f, bar.MidY, h / 2, paint);
    }
}

/// <summary>
/// The traditional pattern of clouds: rows of arches, each of three rings, that overlap like the scales of a fish. It fades out between two
/// distances from the top.
/// </summary>
internal sealed class CloudsStep(AttributeReader reader) : DrawStep
{
    private const int RingCount = 3;

    private readonly Measure size = reader.Measure("size", "46"), line = reader.Measure("line", "2.5");
    private readonly Measure from = reader.Measure("from", "0"), to = reader.Measure("to", "h");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float archRadius = shape.Evaluate(size), top = shape.Box.Top, end = top + shape.Evaluate(to);
        using var paint = Stroke(SKColors.White, shape.Evaluate(line));
        using var fade = SKShader.CreateLinearGradient(new(0, top + shape.Evaluate(from)), new(0, end), [color, color.WithAlpha(0)],
            SKShaderTileMode.Clamp);
        paint.StrokeCap = SKStrokeCap.Butt;
        paint.Shader = fade;
        int saved = canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, antialias: true);
        using var rings = new SKPathBuilder();
        for (int ring = 1; ring <= RingCount; ring++)
        {
            // The upper half of a circle, without the ends that the next row covers.
            float covered = CoveredDegrees((float)ring / RingCount);
            rings.AddArc(SKRect.Empty.Grown(archRadius * ring / RingCount), 180 + covered, 180 - covered * 2);
        }
        using var arch = rings.Detach();
        int row = 0;
        for (float y = top; y < Math.Min(end, shape.Box.Bottom) + archRadius; y += archRadius / 2, row++)
        {
            float rowShift = row % 2 * archRadius;
            for (float x = shape.Box.Left - archRadius + rowShift; x < shape.Box.Right + archRadius; x += archRadius * 2)
            {
                // Drawn one by one, because each band of a large picture would have to process one long path completely.
                using var path = arch.Moved(x, y);
                canvas.DrawPath(path, paint);
            }
        }
        canvas.RestoreToCount(saved);
    }

    /// <summary>
    /// The angle at each end of a ring that an arch of the next row covers. That arch has the radius 1, and its centre is 1 to the side and .5
    /// below, so the angle follows from the point where both circles intersect.
    /// </summary>
    private static float CoveredDegrees(float ringRadius) =>
        (MathF.Acos((ringRadius * ringRadius + .25f) / (ringRadius * MathF.Sqrt(5))) - MathF.Atan(.5f)) * 180 / MathF.PI;
}

/// <summary>A golden bead at one place, at both ends of a bar, or at all four corners.</summary>
internal sealed class BeadStep(AttributeReader reader) : DrawStep
{
    private const float OutlineWidth = 2.5f;

    private readonly Measure radius = reader.Measure("radius");
    private readonly Position at = reader.Position();
    private readonly bool corners = reader.Text("corners") == "yes", ends = reader.Text("ends") == "yes";
    private readonly SKColor ink = reader.Color("ink", "ink"), light = reader.Color("light", "FFF0A8"), dark = reader.Color("dark", "E08A1A");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var box = shape.Box;
        float x = shape.Evaluate(at.X), y = shape.Evaluate(at.Y), r = shape.Evaluate(radius);
        DrawBead(canvas, box.Left + x, box.Top + y, r);
        if (corners || ends) DrawBead(canvas, box.Right - x, box.Top + y, r);
        if (!corners) return;
        // The border of a panel is slightly thicker at the bottom. One pixel higher, the beads are in its middle there too.
        DrawBead(canvas, box.Left + x, box.Bottom - y - 1, r);
        DrawBead(canvas, box.Right - x, box.Bottom - y - 1, r);
    }

    private void DrawBead(SKCanvas canvas, float x, float y, float r)
    {
        using var outline = Fill(ink);
        using var ball = Fill(SKColors.White);
        // The light comes from the upper left.
        using var shader = SKShader.CreateRadialGradient(new(x - r * .3f, y - r * .4f), r * 1.5f, [light, dark], SKShaderTileMode.Clamp);
        ball.Shader = shader;
        canvas.DrawCircle(x, y, r + OutlineWidth, outline);
        canvas.DrawCircle(x, y, r, ball);
        // The reflection.
        ball.Shader = null;
        ball.Color = SKColors.White.WithAlpha(242);
        canvas.DrawCircle(x - r * .32f, y - r * .36f, r * .28f, ball);
    }

    public override SKRect Bounds(Shape shape) => shape.Box.Grown(shape.Evaluate(radius) + OutlineWidth);
}

/// <summary>Rays of light around a point, cut off at the edge of the shape.</summary>
internal sealed class RaysStep(AttributeReader reader) : DrawStep
{
    /// <summary>"turn" is in rays: with 1, each ray is where the next one would be.</summary>
    private readonly Measure count = reader.Measure("count", "12"), reach = reader.Measure("reach"), turn = reader.Measure("turn", "0");
    private readonly Position at = reader.Position();
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        var center = shape.Evaluate(at);
        float length = shape.Evaluate(reach);
        int rayCount = (int)shape.Evaluate(count);
        using var rays = new SKPathBuilder();
        for (int i = 0; i < rayCount; i++)
        {
            // Rays and the gaps between them have the same width.
            float middle = (i + shape.Evaluate(turn)) * MathF.Tau / rayCount, halfWidth = MathF.Tau / rayCount / 4;
            rays.AddPoly([center, EndPoint(middle - halfWidth), EndPoint(middle + halfWidth)], close: true);
        }
        using var path = rays.Detach();
        using var paint = Fill(SKColors.White);
        using var fade = SKShader.CreateRadialGradient(center, length,
            [color, color.WithAlpha((byte)(color.Alpha * .8f)), color.WithAlpha(0)], [0, .45f, 1], SKShaderTileMode.Clamp);
        paint.Shader = fade;
        int saved = canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, antialias: true);
        canvas.DrawPath(path, paint);
        canvas.RestoreToCount(saved);

        SKPoint EndPoint(float angle) => new(center.X + MathF.Cos(angle) * length, center.Y + MathF.Sin(angle) * length);
    }
}

/// <summary>Fills the shape with light that spreads from a point.</summary>
internal sealed class GlowStep(AttributeReader reader) : DrawStep
{
    private readonly Position at = reader.Position();
    private readonly Measure reach = reader.Measure("reach");
    private readonly SKColor[] colors = reader.Colors("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Fill(SKColors.White);
        // A single colour fades out.
        using var shader = SKShader.CreateRadialGradient(shape.Evaluate(at), shape.Evaluate(reach),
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
        using var paint = Fill(color);
        float maxSize = shape.Evaluate(size);
        for (int i = 0; i < (int)shape.Evaluate(count); i++)
        {
            // The fractions of the multiples of such numbers look random, but are spread evenly. So the sparks form no rows and have all sizes.
            float x = shape.Box.Left + shape.Box.Width * ((i + 1) * .7549f % 1), y = shape.Box.Top + shape.Box.Height * ((i + 1) * .5698f % 1);
            float s = maxSize * (.3f + .7f * (i * .618f % 1));
            using var builder = new SKPathBuilder();
            builder.AddPoly([new(x, y - s * 2), new(x + s / 2, y - s / 2), new(x + s * 2, y), new(x + s / 2, y + s / 2),
                new(x, y + s * 2), new(x - s / 2, y + s / 2), new(x - s * 2, y), new(x - s / 2, y - s / 2)], close: true);
            using var spark = builder.Detach();
            canvas.DrawPath(spark, paint);
        }
    }
}
