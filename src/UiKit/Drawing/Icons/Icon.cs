using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>An icon made of a few simple shapes in a box of 100 units. Each shape has an outline and is lit from the upper left.</summary>
internal sealed class Icon
{
    private const float OuterInk = 13, InnerInk = 5.5f, Margin = 4;
    // A star smaller than this is drawn as a detail on another shape.
    private const float SmallStar = 30;

    private static readonly SKColor ink = new(0xFF2B1733), warmShadow = new(0xFF5A1E50);

    private readonly List<Solid> solids = [];

    private sealed record Solid(SKPath Path, SKColor Color, bool Detail);

    /// <summary>Parses the shapes; throws a <see cref="FormatException"/> that says what is wrong.</summary>
    public Icon(string text)
    {
        foreach (string part in text.Split('|', StringSplitOptions.TrimEntries)) solids.Add(Read(part));
    }

    public void Draw(SKCanvas canvas, SKRect place, bool grey = false)
    {
        int saved = canvas.Save();
        canvas.Translate(place.Left, place.Top);
        canvas.Scale(place.Width / 100, place.Height / 100);
        using var greys = grey ? new SKPaint { ColorFilter = Greyscale.Filter } : null;
        if (greys != null) canvas.SaveLayer(greys);
        canvas.Translate(Margin, Margin);
        canvas.Scale(1 - Margin * 2 / 100);
        using var line = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeJoin = SKStrokeJoin.Round,
            StrokeCap = SKStrokeCap.Round,
            Color = ink,
        };
        line.StrokeWidth = OuterInk;
        foreach (var solid in solids) if (!solid.Detail) canvas.DrawPath(solid.Path, line);
        line.StrokeWidth = InnerInk;
        foreach (var solid in solids)
        {
            if (!solid.Detail) canvas.DrawPath(solid.Path, line);
            Draw(canvas, solid);
        }
        canvas.RestoreToCount(saved);
    }

    private static void Draw(SKCanvas canvas, Solid solid)
    {
        var box = solid.Path.Bounds;
        using var fill = new SKPaint { IsAntialias = true };
        var above = ColorFormula.Mix(solid.Color, SKColors.White, solid.Detail ? .10f : .26f);
        var below = ColorFormula.Mix(solid.Color, warmShadow, solid.Detail ? .06f : .20f);
        using var shader = SKShader.CreateLinearGradient(new(0, box.Top), new(0, box.Bottom), [above, below], SKShaderTileMode.Clamp);
        fill.Shader = shader;
        canvas.DrawPath(solid.Path, fill);
        if (solid.Detail) return;
        fill.Shader = null;
        using var light = solid.Path.Rim(3, 5);
        using var dark = solid.Path.Rim(-2, -6);
        fill.Color = SKColors.White.WithAlpha(140);
        if (light != null) canvas.DrawPath(light, fill);
        fill.Color = ColorFormula.Mix(solid.Color, ink, .6f).WithAlpha(77);
        if (dark != null) canvas.DrawPath(dark, fill);
    }

    private static Solid Read(string part)
    {
        int hash = part.LastIndexOf('#');
        if (hash < 0 || !uint.TryParse(part.AsSpan(hash + 1), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb))
            throw new FormatException($"\"{part}\" has no colour at its end");
        bool detail = part[0] == '!';
        string shape = part[(detail ? 1 : 0)..hash].Trim();
        var numbers = shape[0] is 'o' or 'r' or '*' ? Numbers(shape[1..]) : [];
        using var builder = new SKPathBuilder();
        switch (shape[0], numbers.Length)
        {
            case ('o', 4):
                var oval = new SKRect(numbers[0] - numbers[2], numbers[1] - numbers[3], numbers[0] + numbers[2], numbers[1] + numbers[3]);
                builder.AddOval(oval, SKPathDirection.Clockwise);
                break;
            case ('r', 5):
                var box = SKRect.Create(numbers[0], numbers[1], numbers[2], numbers[3]);
                builder.AddRoundRect(box, numbers[4], numbers[4], SKPathDirection.Clockwise);
                break;
            case ('*', 3):
                return new(Paths.Star(numbers[0], numbers[1], numbers[2], .5f), new(0xFF000000 | rgb), detail || numbers[2] < SmallStar);
            case ('M', _) when SKPath.ParseSvgPathData(shape) is { } path:
                return new(path, new(0xFF000000 | rgb), detail);
            default: throw new FormatException($"\"{shape}\" is no solid");
        }
        return new(builder.Detach(), new(0xFF000000 | rgb), detail);
    }

    private static float[] Numbers(string text) =>
        [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(number => float.Parse(number, CultureInfo.InvariantCulture))];
}
