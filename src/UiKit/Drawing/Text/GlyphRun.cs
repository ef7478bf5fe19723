using System.Runtime.InteropServices;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Gathers neighbouring glyphs of one face and hands them to the builders of drawn texts.</summary>
internal sealed class GlyphRun(Fonts fonts, float size, float slant, SKTextBlobBuilder whole, SKTextBlobBuilder? part)
{
    private readonly List<ushort> glyphs = [];
    private readonly List<SKPoint> places = [];
    private int face = -1;

    public void Add(Glyph glyph, float x, float baseline)
    {
        if (glyph.Face < 0) return;
        if (glyph.Face != face) Flush();
        face = glyph.Face;
        glyphs.Add(glyph.Id);
        places.Add(new(x, baseline));
    }

    public void Flush()
    {
        if (glyphs.Count == 0) return;
        var font = fonts.Font(face, size, slant);
        whole.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font, CollectionsMarshal.AsSpan(places));
        part?.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font, CollectionsMarshal.AsSpan(places));
        glyphs.Clear();
        places.Clear();
    }
}
