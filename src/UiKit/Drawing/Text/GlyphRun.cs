using System.Runtime.InteropServices;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// Collects successive glyphs of the same typeface, and adds them to the texts below as one run, which is faster to draw than single glyphs.
/// </summary>
/// <param name="wholeText">Gets all glyphs. The outline is drawn from it and, if there is only one colour, the letters too.</param>
/// <param name="coloredPart">
/// Gets the same glyphs, but the caller takes them out at each change of colour, after <see cref="Flush"/>. Null if there is only one colour.
/// </param>
internal sealed class GlyphRun(Fonts fonts, float size, float slant, SKTextBlobBuilder wholeText, SKTextBlobBuilder? coloredPart)
{
    private readonly List<ushort> glyphs = [];
    private readonly List<SKPoint> positions = [];
    private int face = Glyph.NoFace;

    public void Add(Glyph glyph, float x, float baseline)
    {
        if (glyph.Face == Glyph.NoFace) return;
        if (glyph.Face != face) Flush();
        face = glyph.Face;
        glyphs.Add(glyph.Id);
        positions.Add(new(x, baseline));
    }

    /// <summary>Adds the collected glyphs to the text.</summary>
    public void Flush()
    {
        if (glyphs.Count == 0) return;
        var font = fonts.Font(face, size, slant);
        wholeText.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font, CollectionsMarshal.AsSpan(positions));
        coloredPart?.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font, CollectionsMarshal.AsSpan(positions));
        glyphs.Clear();
        positions.Clear();
    }
}
