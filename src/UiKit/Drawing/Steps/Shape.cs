using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A point in a shape, counted from the upper left corner of its box.</summary>
internal readonly record struct Position(Measure X, Measure Y);

/// <summary>
/// What a drawing step draws on: an outline, its box, the values that measures can use, and the argument given when the frame is drawn.
/// </summary>
internal sealed record Shape(SKPath Path, SKRect Box, MeasureInput Input, string Param)
{
    /// <summary>The box and the outline together; a speech bubble's tail, for example, extends beyond the box.</summary>
    public SKRect Extent => SKRect.Union(Box, Path.Bounds);

    /// <summary>The corner radius.</summary>
    public float Radius { get; init; }

    public float Evaluate(Measure measure) => measure(Input);
    public SKPoint Evaluate(Position position) => new(Box.Left + position.X(Input), Box.Top + position.Y(Input));
}

/// <summary>
/// The kinds of outlines. The first three are rectangles: with round corners, with corners cut out, and with round corners only at the top.
/// </summary>
internal enum ShapeKind { Round, Notch, Top, Oval, Star }

/// <summary>The outline of a frame or of a shape in it, as the theme defines it: one of the usual kinds, or its own path.</summary>
internal sealed class Outline
{
    // The radius of the star's inner corners, relative to the outer ones.
    private const float StarInnerRadius = .52f;

    private readonly ShapeKind kind;
    private readonly Measure radius;
    /// <summary>The path's data in SVG syntax: fixed texts, and measures whose values are inserted between them.</summary>
    private readonly List<(string Text, Measure? Measure)>? path;

    public Outline(AttributeReader reader)
    {
        kind = reader.Choice("shape", ShapeKind.Round);
        radius = reader.Measure("radius", "0");
        if (reader.Text("path") is { } text) path = SplitPath(text, reader);
    }

    public Shape CreateShape(SKRect box, MeasureInput outerInput, string param)
    {
        var input = outerInput with { Width = box.Width, Height = box.Height };
        float maxRadius = Math.Max(0, Math.Min(box.Width, box.Height) / 2);
        float cornerRadius = kind == ShapeKind.Oval ? maxRadius : Math.Clamp(radius(input), 0, maxRadius);
        var outline = path == null ? CreatePath(box, cornerRadius) : CreateOwnPath(box, input);
        return new(outline, box, input, param) { Radius = cornerRadius };
    }

    private SKPath CreatePath(SKRect box, float cornerRadius)
    {
        if (kind == ShapeKind.Notch) return NotchedPath(box, cornerRadius);
        if (kind == ShapeKind.Star) return Paths.Star(box.MidX, box.MidY, box.Width / 2, StarInnerRadius);
        using var builder = new SKPathBuilder();
        if (kind == ShapeKind.Oval) builder.AddOval(box, SKPathDirection.Clockwise);
        else
        {
            using var round = new SKRoundRect();
            SKPoint top = new(cornerRadius, cornerRadius), bottom = kind == ShapeKind.Top ? default : top;
            round.SetRectRadii(box, [top, top, bottom, bottom]);
            builder.AddRoundRect(round, SKPathDirection.Clockwise);
        }
        return builder.Detach();
    }

    /// <summary>Clockwise from the upper left; each corner is a quarter circle that bends inwards.</summary>
    private static SKPath NotchedPath(SKRect box, float r)
    {
        float w = box.Width, h = box.Height;
        return FromPathData(box, string.Create(CultureInfo.InvariantCulture,
            $"M{r} 0 H{w - r} A{r} {r} 0 0 0 {w} {r} V{h - r} A{r} {r} 0 0 0 {w - r} {h} H{r} A{r} {r} 0 0 0 0 {h - r} V{r} A{r} {r} 0 0 0 {r} 0Z"));
    }

    private SKPath CreateOwnPath(SKRect box, MeasureInput input)
    {
        var text = new StringBuilder();
        foreach (var (fixedText, measure) in path!)
            text.Append(measure == null ? fixedText : measure(input).ToString(CultureInfo.InvariantCulture));
        return FromPathData(box, text.ToString());
    }

    private static SKPath FromPathData(SKRect box, string data)
    {
        using var path = SKPath.ParseSvgPathData(data) ?? new SKPath();
        return path.Moved(box.Left, box.Top);
    }

    /// <summary>Splits a path such as "M0 0 H{w} V{h / 2}Z" into its fixed texts and its measures.</summary>
    private static List<(string Text, Measure? Measure)> SplitPath(string text, AttributeReader reader)
    {
        var parts = new List<(string Text, Measure? Measure)>();
        string[] pieces = text.Split('{', '}');
        for (int i = 0; i < pieces.Length; i++)
            try
            {
                bool isInBrackets = i % 2 == 1;
                parts.Add((pieces[i], isInBrackets ? Formula.Parse(pieces[i], reader.Scope) : null));
            }
            catch (FormulaException e)
            {
                reader.Report(e.Message);
            }
        // Checks the syntax with any number in place of the measures.
        using var sample = SKPath.ParseSvgPathData(string.Concat(parts.Select(part => part.Measure == null ? part.Text : "1")));
        if (sample == null) reader.Report("\"path\" can't be read as a path");
        return parts;
    }
}
