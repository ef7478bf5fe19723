using SkiaSharp;

namespace Toybox.UiKit.Drawing;

internal static class TextStyles
{
    /// <summary>Reads a text style, or the changes to the existing style named in "style".</summary>
    public static TextStyle Read(AttributeReader reader, Theme theme)
    {
        string name = reader.Text("style") ?? "";
        if (name.Length > 0 && !theme.HasText(name)) reader.Report($"there is no text style \"{name}\"");
        var style = name.Length > 0 ? theme.Text(name) : new();
        float Number(string attribute, float otherwise) => reader.Text(attribute) == null ? otherwise : reader.Measure(attribute)(default);
        var color = reader.Text("color") == null ? null : reader.Colors("color");
        return style with
        {
            Name = reader.Text("name") ?? style.Name,
            Size = Number("size", style.Size),
            Color = color?[0] ?? style.Color,
            ColorBelow = color == null ? style.ColorBelow : color.Length > 1 ? color[^1] : null,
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
