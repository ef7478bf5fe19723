using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The shape of a character in a font.</summary>
/// <param name="Face">The index of the typeface; -1 if no font has the character.</param>
/// <param name="Id">The glyph's number in the typeface.</param>
/// <param name="Advance">The width at font size 1.</param>
internal readonly record struct Glyph(int Face, ushort Id, float Advance)
{
    public const int NoFace = -1;
}

/// <summary>The fonts of a game: one typeface for Chinese and Latin, and others for the characters that it doesn't have.</summary>
public sealed class Fonts
{
    private const int MaxCachedFonts = 400;
    // Widths are measured at a large size, where rounding doesn't matter.
    private const float MeasuredSize = 1000;
    // The width of the box that is drawn for a character that no font has.
    private const float MissingWidth = .9f;

    private readonly IFontSource source;
    private readonly List<FontFace> faces = [];
    private readonly Dictionary<int, Glyph> glyphs = [];
    private readonly Dictionary<(int Face, float Size, float Slant), SKFont> fonts = [];

    public Fonts() : this(FontFinder.System)
    {
    }

    internal Fonts(IFontSource source)
    {
        this.source = source;
        if (source.Chinese is { } chinese) faces.Add(chinese);
        else Log.Error(Problem = "No font with Chinese characters was found, so most texts of the game can't be shown. "
            + "Install one, for example the package fonts-noto-cjk, and start the game again.");
    }

    public static Fonts Current => GameContext.Current.Get<Fonts>();

    /// <summary>The message to the player if no Chinese font was found; null otherwise.</summary>
    public string? Problem { get; }

    internal Glyph Find(int codepoint)
    {
        if (glyphs.TryGetValue(codepoint, out var known)) return known;
        return glyphs[codepoint] = LineRules.IsInvisible(codepoint) ? new(Glyph.NoFace, Id: 0, Advance: 0) : FindInFonts(codepoint);
    }

    private Glyph FindInFonts(int codepoint)
    {
        int face = faces.FindIndex(face => face.Has(codepoint));
        if (face < 0 && source.FindWith(codepoint) is { } newFace)
        {
            face = faces.Count;
            faces.Add(newFace);
        }
        if (face < 0) return new(Glyph.NoFace, Id: 0, MissingWidth);
        var font = Font(face, MeasuredSize);
        ushort id = font.GetGlyph(codepoint);
        return new(face, id, font.MeasureText([id]) / MeasuredSize);
    }

    internal SKFont Font(int face, float size, float slant = 0)
    {
        if (fonts.TryGetValue((face, size, slant), out var font)) return font;
        if (fonts.Count >= MaxCachedFonts) fonts.Clear();
        return fonts[(face, size, slant)] = new SKFont(faces[face].Typeface, size, scaleX: 1, skewX: -slant)
        {
            Subpixel = true,
            LinearMetrics = true,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.None,
            Embolden = faces[face].Embolden,
        };
    }
}
