using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>What the drawing steps draw on: an outline, its box, and the values that measures can use.</summary>
internal sealed record Shape(SKPath Path, SKRect Box, MeasureInput Input, string Param)
{
    /// <summary>The box and the outline together; a speech bubble's tail, for example, extends beyond the box.</summary>
    public SKRect Extent => SKRect.Union(Box, Path.Bounds);

    /// <summary>The corner radius.</summary>
    public float Radius { get; init; }

    public float At(Measure measure) => measure(Input);
}

internal enum ShapeKind { Round, Notch, Top, Oval, Star }

/// <summary>
/// Makes outlines: a rectangle with round corners, with corners cut out (notch), round only above (top), an oval, a star, or a path
/// of its own.
/// </summary>
internal sealed class Outline
{
    private const float StarDepth = .52f;

    private readonly ShapeKind kind;
    private readonly Measure radius;
    private readonly List<(string Text, Measure? Measure)>? path;

    public Outline(AttributeReader reader)
    {
        kind = reader.Choice("shape", ShapeKind.Round);
        radius = reader.Measure("radius", "0");
        if (reader.Text("path") is { } text) path = Split(text, reader);
    }

    public Shape Make(SKRect box, MeasureInput outer, string param)
    {
        var room = outer with { Width = box.Width, Height = box.Height };
        float corners = Math.Clamp(radius(room), 0, Math.Max(0, Math.Min(box.Width, box.Height) / 2));
        if (kind == ShapeKind.Oval) corners = Math.Min(box.Width, box.Height) / 2;
        return new(path == null ? Make(box, corners) : Own(box, room), box, room, param) { Radius = corners };
    }

    private SKPath Make(SKRect box, float r)
    {
        if (kind == ShapeKind.Notch) return Notched(box, r);
        if (kind == ShapeKind.Star) return Paths.Star(box.MidX, box.MidY, box.Width / 2, StarDepth);
        using var builder = new SKPathBuilder();
        if (kind == ShapeKind.Oval) builder.AddOval(box, SKPathDirection.Clockwise);
        else
        {
            using var round = new SKRoundRect();
            SKPoint above = new(r, r), below = kind == ShapeKind.Top ? default : above;
            round.SetRectRadii(box, [above, above, below, below]);
            builder.AddRoundRect(round, SKPathDirection.Clockwise);
        }
        return builder.Detach();
    }

    /// <summary>Clockwise from the upper left; each corner is a quarter circle that bends inwards.</summary>
    private static SKPath Notched(SKRect box, float r)
    {
        float w = box.Width, h = box.Height;
        return Drawn(box, string.Create(CultureInfo.InvariantCulture,
            $"M{r} 0 H{w - r} A{r} {r} 0 0 0 {w} {r} V{h - r} A{r} {r} 0 0 0 {w - r} {h} H{r} A{r} {r} 0 0 0 0 {h - r} V{r} A{r} {r} 0 0 0 {r} 0Z"));
    }

    private SKPath Own(SKRect box, MeasureInput room)
    {
        var text = new StringBuilder();
        foreach (var (fixedText, measure) in path!)
            text.Append(measure == null ? fixedText : measure(room).ToString(CultureInfo.InvariantCulture));
        return Drawn(box, text.ToString());
    }

    private static SKPath Drawn(SKRect box, string text)
    {
        using var path = SKPath.ParseSvgPathData(text) ?? new SKPath();
        return path.Moved(box.Left, box.Top);
    }

    private static List<(string, Measure?)> Split(string text, AttributeReader reader)
    {
        var parts = new List<(string, Measure?)>();
        string[] pieces = text.Split('{', '}');
        for (int i = 0; i < pieces.Length; i++)
            try
            {
                parts.Add((pieces[i], i % 2 == 0 ? null : Formula.Parse(pieces[i], reader.Scope)));
            }
            catch (FormulaException e)
            {
                reader.Report(e.Message);
            }
        using var probe = SKPath.ParseSvgPathData(string.Concat(parts.Select(part => part.Item2 == null ? part.Item1 : "1")));
        if (probe == null) reader.Report("\"path\" can't be read as a path");
        return parts;
    }
}
