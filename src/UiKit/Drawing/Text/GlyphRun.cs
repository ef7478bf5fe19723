using System.Runtime.InteropServices;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Collects successive glyphs of the same typeface, and adds them to the drawn text as one run, which is faster to draw.</summary>
/// <param name="wholeText">Gets all glyphs.</param>
/// <param name="coloredPart">Also gets them, if the text has several colours. The caller begins a new part at each change of colour.</param>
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
