using System.Globalization;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>An icon made of a few simple shapes in a box of 100 units. Each shape has an outline and is lit from the upper left.</summary>
internal sealed class Icon
{
    private const float BoxSize = 100, Margin = 4;
    private const float OuterLineWidth = 13, InnerLineWidth = 5.5f;
    // A star with a smaller radius is drawn as a detail on another shape.
    private const float MinStarRadius = 30;

    // The first one is the colour "ink" of the theme.
    private static readonly SKColor ink = new(0xFF2B1733), warmShadow = new(0xFF5A1E50);

    private readonly List<IconShape> shapes = [];

    /// <summary>A detail lies on another shape. It has no outline and no light at its edges.</summary>
    private sealed record IconShape(SKPath Path, SKColor Color, bool IsDetail);

    /// <param name="text">
    /// Shapes separated by "|", each with its colour at the end; a detail begins with "!". For example "o 50 50 30 20 #FFE676" (an oval: centre
    /// and radii), "r 10 20 80 60 8 #FFE676" (a rectangle: x, y, width, height, corner radius), "* 50 50 40 #FFE676" (a star: centre and
    /// radius), or the data of an SVG path.
    /// </param>
    /// <exception cref="FormatException">The message says what is wrong.</exception>
    public Icon(string text)
    {
        foreach (string part in text.Split('|', StringSplitOptions.TrimEntries)) shapes.Add(ReadShape(part));
    }

    public void Draw(SKCanvas canvas, SKRect box, bool grey = false)
    {
        int saved = canvas.Save();
        canvas.Translate(box.Left, box.Top);
        canvas.Scale(box.Width / BoxSize, box.Height / BoxSize);
        using var greyPaint = grey ? new SKPaint { ColorFilter = Greyscale.Filter } : null;
        if (greyPaint != null) canvas.SaveLayer(greyPaint);
        canvas.Translate(Margin, Margin);
        canvas.Scale(1 - Margin * 2 / BoxSize);
        using var line = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeJoin = SKStrokeJoin.Round,
            StrokeCap = SKStrokeCap.Round,
            Color = ink,
        };
        // First a thick outline around all shapes together, then thinner lines where they meet.
        line.StrokeWidth = OuterLineWidth;
        foreach (var shape in shapes)
            if (!shape.IsDetail) canvas.DrawPath(shape.Path, line);
        line.StrokeWidth = InnerLineWidth;
        foreach (var shape in shapes)
        {
            if (!shape.IsDetail) canvas.DrawPath(shape.Path, line);
            Draw(canvas, shape);
        }
        canvas.RestoreToCount(saved);
    }

    private static void Draw(SKCanvas canvas, IconShape shape)
    {
        var bounds = shape.Path.Bounds;
        using var fill = new SKPaint { IsAntialias = true };
        var top = ColorFormula.Mix(shape.Color, SKColors.White, shape.IsDetail ? .10f : .26f);
        var bottom = ColorFormula.Mix(shape.Color, warmShadow, shape.IsDetail ? .06f : .20f);
        using var shader = SKShader.CreateLinearGradient(new(0, bounds.Top), new(0, bounds.Bottom), [top, bottom], SKShaderTileMode.Clamp);
        fill.Shader = shader;
        canvas.DrawPath(shape.Path, fill);
        if (shape.IsDetail) return;
        fill.Shader = null;
        // A rim is what is left when a moved copy is cut out: moved to the lower right, the upper left edge.
        using var lightRim = shape.Path.Rim(3, 5);
        using var darkRim = shape.Path.Rim(-2, -6);
        fill.Color = SKColors.White.WithAlpha(140);
        if (lightRim != null) canvas.DrawPath(lightRim, fill);
        fill.Color = ColorFormula.Mix(shape.Color, ink, .6f).WithAlpha(77);
        if (darkRim != null) canvas.DrawPath(darkRim, fill);
    }

    private static IconShape ReadShape(string text)
    {
        int hash = text.LastIndexOf('#');
        if (hash < 0 || !uint.TryParse(text.AsSpan(hash + 1), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgb))
            throw new FormatException($"\"{text}\" has no colour at its end");
        var color = new SKColor(0xFF000000 | rgb);
        bool isDetail = text[0] == '!';
        string shape = text[(isDetail ? 1 : 0)..hash].Trim();
        char kind = shape[0];
        var numbers = kind is 'o' or 'r' or '*' ? Numbers(shape[1..]) : [];
        using var builder = new SKPathBuilder();
        switch (kind, numbers)
        {
            case ('o', [var x, var y, var radiusX, var radiusY]):
                builder.AddOval(new SKRect(x - radiusX, y - radiusY, x + radiusX, y + radiusY), SKPathDirection.Clockwise);
                break;
            case ('r', [var x, var y, var width, var height, var cornerRadius]):
                builder.AddRoundRect(SKRect.Create(x, y, width, height), cornerRadius, cornerRadius, SKPathDirection.Clockwise);
                break;
            case ('*', [var x, var y, var radius]):
                return new(Paths.Star(x, y, radius, innerRadius: .5f), color, isDetail || radius < MinStarRadius);
            // The data of an SVG path always begins with "M".
            case ('M', _) when SKPath.ParseSvgPathData(shape) is { } path:
                return new(path, color, isDetail);
            default: throw new FormatException($"\"{shape}\" isn't a valid shape");
        }
        return new(builder.Detach(), color, isDetail);
    }

    private static float[] Numbers(string text) =>
        [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(number => float.Parse(number, CultureInfo.InvariantCulture))];
}
