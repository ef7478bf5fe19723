using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A blurred copy of the box with its round corners, for soft shadows and glows.</summary>
internal sealed class SoftStep(AttributeReader reader) : DrawStep
{
    private readonly Measure blur = reader.Measure("blur"), grow = reader.Measure("grow", "0"), down = reader.Measure("down", "0");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float extra = shape.Evaluate(grow), radius = shape.Radius + extra;
        using var filter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, shape.Evaluate(blur));
        using var paint = Fill(color);
        paint.MaskFilter = filter;
        // Blurring a rectangle with round corners is many times faster than blurring any other path.
        canvas.DrawRoundRect(shape.Box.Grown(extra).Moved(0, shape.Evaluate(down)), radius, radius, paint);
    }

    // Beyond three times its radius, a blur is invisible.
    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.Evaluate(grow) + shape.Evaluate(blur) * 3).Moved(0, shape.Evaluate(down));
}

/// <summary>The dark outline: a larger copy of the shape, which the following steps cover except for its edge.</summary>
internal sealed class InkStep(AttributeReader reader) : DrawStep
{
    private readonly Measure width = reader.Measure("width");
    private readonly SKColor color = reader.Color("color", "ink");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        // A stroke extends half of its width to each side of the path.
        using var paint = Stroke(color, shape.Evaluate(width) * 2, SKPaintStyle.StrokeAndFill);
        canvas.DrawPath(shape.Path, paint);
    }

    // Half as much again as the outline, to be safe.
    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.Evaluate(width) * 1.5f);
}

/// <summary>A shadow with hard edges: a copy of the shape, larger by "grow" and moved down.</summary>
internal sealed class DropStep(AttributeReader reader) : DrawStep
{
    private readonly Measure by = reader.Measure("by"), grow = reader.Measure("grow", "0");
    private readonly SKColor color = reader.Color("color", "ink .3");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Stroke(color, shape.Evaluate(grow) * 2, SKPaintStyle.StrokeAndFill);
        using var path = shape.Path.Moved(0, shape.Evaluate(by));
        canvas.DrawPath(path, paint);
    }

    // Half as much again as the shadow, to be safe.
    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.Evaluate(grow) * 1.5f).Moved(0, shape.Evaluate(by));
}

/// <summary>The direction of a gradient. Y goes from top to bottom.</summary>
internal enum Along { Y, X, Diagonal }

/// <summary>Fills the shape with a colour or a gradient.</summary>
internal sealed class FillStep : DrawStep
{
    // On a large area, a gradient is drawn as stripes if there are enough of them for each colour. The area is in square pixels.
    private const float LargeArea = 60_000, MinStripes = 50, StripeHeight = 4;

    private readonly SKColor[] colors;
    /// <summary>The positions of the colours in the gradient, from 0 to 1; null = evenly spaced.</summary>
    private readonly float[]? stops;
    private readonly Along along;

    public FillStep(AttributeReader reader)
    {
        colors = reader.Colors("color");
        along = reader.Choice("along", Along.Y);
        if (reader.Text("at") is not { } at) return;
        stops = [.. at.Split(' ').Select(ParseStop)];
        if (stops.Length == colors.Length && stops.All(stop => stop is >= 0 and <= 1)) return;
        reader.Report($"\"at\" needs a place from 0 to 1 for each of the {colors.Length} colours");
        stops = null;
    }

    private static float ParseStop(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float stop) ? stop : -1;

    private FillStep(SKColor[] colors, float[]? stops, Along along) => (this.colors, this.stops, this.along) = (colors, stops, along);

    public FillStep Faded(float alpha) => new([.. colors.Select(color => color.Faded(alpha))], stops, along);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        bool isVerticalGradient = colors.Length > 1 && along == Along.Y;
        bool hasEnoughStripes = shape.Box.Height >= StripeHeight * MinStripes * (colors.Length - 1);
        if (isVerticalGradient && hasEnoughStripes && shape.Box.Width * shape.Box.Height > LargeArea)
        {
            DrawStripes(canvas, shape);
            return;
        }
        using var paint = Fill(colors[0]);
        using var shader = colors.Length > 1 ? Gradient(shape.Box) : null;
        if (shader != null)
        {
            paint.Color = SKColors.White;
            paint.Shader = shader;
        }
        canvas.DrawPath(shape.Path, paint);
    }

    /// <summary>Draws the gradient as stripes. On a large area they look the same and take a tenth of the time.</summary>
    private void DrawStripes(SKCanvas canvas, Shape shape)
    {
        int saved = canvas.Save();
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, antialias: true);
        using var paint = new SKPaint();
        var area = shape.Extent.Grown(StripeHeight);
        for (float y = area.Top; y < area.Bottom; y += StripeHeight)
        {
            float middle = y + StripeHeight / 2;
            paint.Color = ColorAt(Math.Clamp((middle - shape.Box.Top) / shape.Box.Height, 0, 1));
            canvas.DrawRect(area.Left, y, area.Width, StripeHeight, paint);
        }
        canvas.RestoreToCount(saved);
    }

    /// <summary>The colour of the gradient at a position from 0 to 1.</summary>
    private SKColor ColorAt(float position)
    {
        int next = 1;
        while (next < colors.Length - 1 && Stop(next) < position) next++;
        // The minimum avoids a division by zero between two colours at the same position.
        float distance = Math.Max(1e-6f, Stop(next) - Stop(next - 1));
        float share = (position - Stop(next - 1)) / distance;
        return ColorFormula.Mix(colors[next - 1], colors[next], Math.Clamp(share, 0, 1));

        float Stop(int i) => stops?[i] ?? i / (colors.Length - 1f);
    }

    private SKShader Gradient(SKRect box)
    {
        var end = along switch
        {
            Along.X => new SKPoint(box.Right, box.Top),
            Along.Diagonal => new(box.Right, box.Bottom),
            _ => new(box.Left, box.Bottom),
        };
        return SKShader.CreateLinearGradient(new(box.Left, box.Top), end, colors, stops, SKShaderTileMode.Clamp);
    }
}

/// <summary>A line along the edge of the shape, half inside and half outside.</summary>
internal sealed class LineStep(AttributeReader reader) : DrawStep
{
    private readonly Measure width = reader.Measure("width");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Stroke(color, shape.Evaluate(width));
        canvas.DrawPath(shape.Path, paint);
    }

    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.Evaluate(width));
}

/// <summary>A light strip inside the upper edge ("rim"), or a dark one inside the lower edge ("shade").</summary>
internal sealed class RimStep(AttributeReader reader, bool isAtTop) : DrawStep
{
    private readonly Measure by = reader.Measure("by");
    // A "shade" has no default colour: the theme must set it.
    private readonly SKColor color = reader.Color("color", isAtTop ? "FFFFFF .65" : null);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float height = shape.Evaluate(by);
        using var rim = shape.Path.Rim(0, isAtTop ? height : -height);
        if (rim == null) return;
        using var paint = Fill(color);
        canvas.DrawPath(rim, paint);
    }
}
