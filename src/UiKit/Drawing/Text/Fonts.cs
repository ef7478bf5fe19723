using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>One character in a font: the index of its face (-1 when no font has it), its glyph id, and its width at size 1.</summary>
internal readonly record struct Glyph(int Face, ushort Id, float Advance);

/// <summary>The fonts of a game: one face for Chinese and Latin, and others for the characters it lacks.</summary>
public sealed class Fonts
{
    private const int KeptSizes = 400;
    private const float ProbeSize = 1000;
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

    /// <summary>The message to the player when fonts are missing; null when everything is fine.</summary>
    public string? Problem { get; }

    internal Glyph Find(int codepoint)
    {
        if (glyphs.TryGetValue(codepoint, out var known)) return known;
        return glyphs[codepoint] = LineRules.Invisible(codepoint) ? new(-1, 0, 0) : Look(codepoint);
    }

    private Glyph Look(int codepoint)
    {
        int face = faces.FindIndex(face => face.Has(codepoint));
        if (face < 0 && source.Having(codepoint) is { } other)
        {
            face = faces.Count;
            faces.Add(other);
        }
        if (face < 0) return new(-1, 0, MissingWidth);
        var font = Font(face, ProbeSize);
        ushort id = font.GetGlyph(codepoint);
        return new(face, id, font.MeasureText([id]) / ProbeSize);
    }

    internal SKFont Font(int face, float size, float slant = 0)
    {
        if (fonts.TryGetValue((face, size, slant), out var font)) return font;
        if (fonts.Count >= KeptSizes) fonts.Clear();
        return fonts[(face, size, slant)] = new SKFont(faces[face].Typeface, size, 1, -slant)
        {
            Subpixel = true,
            LinearMetrics = true,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.None,
            Embolden = faces[face].Embolden,
        };
    }
}
