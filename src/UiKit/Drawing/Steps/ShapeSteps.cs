using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A blurred copy of the box with its round corners: soft shadows and glows.</summary>
internal sealed class SoftStep(AttributeReader reader) : DrawStep
{
    private readonly Measure blur = reader.Measure("blur"), grow = reader.Measure("grow", "0"), down = reader.Measure("down", "0");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        float by = shape.At(grow);
        using var filter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, shape.At(blur));
        using var paint = Solid(color);
        paint.MaskFilter = filter;
        // Blurring a rectangle with round corners is many times quicker than blurring any other path.
        canvas.DrawRoundRect(shape.Box.Grown(by).Moved(0, shape.At(down)), shape.Radius + by, shape.Radius + by, paint);
    }

    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.At(grow) + shape.At(blur) * 3).Moved(0, shape.At(down));
}

/// <summary>The ink line: the same shape, grown outward, behind everything that follows.</summary>
internal sealed class InkStep(AttributeReader reader) : DrawStep
{
    private readonly Measure width = reader.Measure("width");
    private readonly SKColor color = reader.Color("color", "ink");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Stroke(color, shape.At(width) * 2, SKPaintStyle.StrokeAndFill);
        canvas.DrawPath(shape.Path, paint);
    }

    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.At(width) * 1.5f);
}

/// <summary>A hard shadow: the shape with its ink line, moved down.</summary>
internal sealed class DropStep(AttributeReader reader) : DrawStep
{
    private readonly Measure by = reader.Measure("by"), grow = reader.Measure("grow", "0");
    private readonly SKColor color = reader.Color("color", "ink .3");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Stroke(color, shape.At(grow) * 2, SKPaintStyle.StrokeAndFill);
        using var path = shape.Path.Moved(0, shape.At(by));
        canvas.DrawPath(path, paint);
    }

    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.At(grow) * 1.5f).Moved(0, shape.At(by));
}

internal enum Along { Y, X, Diagonal }

internal sealed class FillStep : DrawStep
{
    private const float LargeArea = 60_000, MinStripes = 50, StripeHeight = 4;

    private readonly SKColor[] colors;
    private readonly float[]? stops;
    private readonly Along along;

    public FillStep(AttributeReader reader)
    {
        colors = reader.Colors("color");
        along = reader.Choice("along", Along.Y);
        if (reader.Text("at") is not { } at) return;
        stops = [.. at.Split(' ').Select(part => float.TryParse(part, NumberStyles.Float, CultureInfo.InvariantCulture, out float stop) ? stop : -1)];
        if (stops.Length == colors.Length && stops.All(stop => stop is >= 0 and <= 1)) return;
        reader.Report($"\"at\" needs a place from 0 to 1 for each of the {colors.Length} colours");
        stops = null;
    }

    private FillStep(SKColor[] colors, float[]? stops, Along along) => (this.colors, this.stops, this.along) = (colors, stops, along);

    public FillStep Faded(float alpha) => new([.. colors.Select(color => color.Faded(alpha))], stops, along);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        if (colors.Length > 1 && along == Along.Y && shape.Box.Height >= StripeHeight * MinStripes * (colors.Length - 1)
            && shape.Box.Width * shape.Box.Height > LargeArea)
        {
            DrawStripes(canvas, shape);
            return;
        }
        using var paint = Solid(colors[0]);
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
        canvas.ClipPath(shape.Path, SKClipOperation.Intersect, true);
        using var paint = new SKPaint();
        var all = shape.Extent.Grown(StripeHeight);
        for (float y = all.Top; y < all.Bottom; y += StripeHeight)
        {
            paint.Color = ColorAt(Math.Clamp((y + StripeHeight / 2 - shape.Box.Top) / shape.Box.Height, 0, 1));
            canvas.DrawRect(all.Left, y, all.Width, StripeHeight, paint);
        }
        canvas.RestoreToCount(saved);
    }

    private SKColor ColorAt(float share)
    {
        int next = 1;
        while (next < colors.Length - 1 && Stop(next) < share) next++;
        float between = (share - Stop(next - 1)) / Math.Max(1e-6f, Stop(next) - Stop(next - 1));
        return ColorFormula.Mix(colors[next - 1], colors[next], Math.Clamp(between, 0, 1));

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

internal sealed class LineStep(AttributeReader reader) : DrawStep
{
    private readonly Measure width = reader.Measure("width");
    private readonly SKColor color = reader.Color("color");

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var paint = Stroke(color, shape.At(width));
        canvas.DrawPath(shape.Path, paint);
    }

    public override SKRect Bounds(Shape shape) => shape.Extent.Grown(shape.At(width));
}

/// <summary>Light on the upper edge (rim) or darkness on the lower one (shade).</summary>
internal sealed class RimStep(AttributeReader reader, bool down) : DrawStep
{
    private readonly Measure by = reader.Measure("by");
    private readonly SKColor color = reader.Color("color", down ? "FFFFFF .65" : null);

    public override void Draw(SKCanvas canvas, Shape shape)
    {
        using var rim = shape.Path.Rim(0, shape.At(by) * (down ? 1 : -1));
        if (rim == null) return;
        using var paint = Solid(color);
        canvas.DrawPath(rim, paint);
    }
}
