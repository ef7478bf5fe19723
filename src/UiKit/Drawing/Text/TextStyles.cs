using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Reads text styles from the theme.</summary>
internal static class TextStyles
{
    /// <summary>Reads the style that a tag defines. If the tag names another one in "style", it only changes some of that style's values.</summary>
    public static TextStyle Read(AttributeReader reader, Theme theme)
    {
        string name = reader.Text("style") ?? "";
        if (name.Length > 0 && !theme.HasText(name)) reader.Report($"there is no text style \"{name}\"");
        var style = name.Length > 0 ? theme.Text(name) : new();
        // A text style belongs to no box, so its measures get no size.
        float Number(string attribute, float fallback) => reader.Text(attribute) == null ? fallback : reader.Measure(attribute)(default);
        var colors = reader.Text("color") == null ? null : reader.Colors("color");
        // A new single colour also replaces a gradient.
        SKColor? colorBelow = colors?.Length > 1 ? colors[^1] : null;
        return style with
        {
            Name = reader.Text("name") ?? style.Name,
            Size = Number("size", style.Size),
            Color = colors?[0] ?? style.Color,
            ColorBelow = colors == null ? style.ColorBelow : colorBelow,
            Edge = Number("edge", style.Edge),
            EdgeShare = Number("edgeShare", style.EdgeShare),
            EdgeColor = reader.Text("edgeColor") == null ? style.EdgeColor : reader.Color("edgeColor"),
            Drop = Number("drop", style.Drop),
            Weight = Number("weight", style.Weight),
            Slant = Number("slant", style.Slant),
            LineHeight = Number("lineHeight", style.LineHeight),
            Background = reader.Choice("background", style.Background),
        };
    }
}
