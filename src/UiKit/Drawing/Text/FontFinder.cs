using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A typeface of the system.</summary>
internal sealed record FontFace(SKTypeface Typeface)
{
    private const int MinBoldWeight = 600;

    /// <summary>Whether the letters must be made heavier, because the typeface isn't bold.</summary>
    public bool Embolden { get; } = Typeface.FontWeight < MinBoldWeight;
    // Only used to look for characters, so the size doesn't matter.
    private readonly SKFont font = new(Typeface, 16);

    public bool Has(int codepoint) => font.GetGlyph(codepoint) != 0;
}

/// <summary>Where typefaces come from: the system's list of fonts, or font files if the drawing library can't use that list.</summary>
internal interface IFontSource
{
    /// <summary>The best typeface for Chinese; null if there is none.</summary>
    FontFace? Chinese { get; }
    /// <summary>A typeface that has this character.</summary>
    FontFace? FindWith(int codepoint);
}

/// <summary>Finds the fonts that are installed on the player's computer.</summary>
internal static class FontFinder
{
    // A font with this character has Chinese characters.
    public const int ChineseSample = '英';

    private static readonly Lazy<IFontSource> system = new(() =>
    {
        // Without access to the system's list, the drawing library still lists one family, which has no name.
        bool hasSystemList = SKFontManager.Default.FontFamilies.Any(name => name.Length > 0);
        return Choose(hasSystemList ? new SystemFonts(SKFontManager.Default) : null, new FontFiles(Folders()));
    });

    public static IFontSource System => system.Value;

    /// <summary>Uses the system's list, unless it has no Chinese font and the font folders have one.</summary>
    public static IFontSource Choose(IFontSource? systemList, IFontSource files) =>
        systemList != null && (systemList.Chinese != null || files.Chinese == null) ? systemList : files;

    private static string[] Folders()
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        if (OperatingSystem.IsWindows())
            return [Environment.GetFolderPath(Environment.SpecialFolder.Fonts),
                Path.Combine(home, "AppData", "Local", "Microsoft", "Windows", "Fonts")];
        if (OperatingSystem.IsMacOS())
            return ["/System/Library/Fonts", "/Library/Fonts", Path.Combine(home, "Library/Fonts")];
        return ["/usr/share/fonts", "/usr/local/share/fonts", Path.Combine(home, ".local/share/fonts"), Path.Combine(home, ".fonts")];
    }
}

/// <summary>The fonts in the system's list.</summary>
internal sealed class SystemFonts(SKFontManager manager) : IFontSource
{
    // Suitable Chinese families, the best first.
    private static readonly string[] families =
        ["Noto Sans CJK SC", "Noto Sans SC", "Source Han Sans SC", "PingFang SC", "Microsoft YaHei", "Hiragino Sans GB", "WenQuanYi Micro Hei"];

    private readonly Lazy<FontFace?> chinese = new(() =>
    {
        foreach (string family in families)
        {
            // For an unknown family, the system may return another one.
            var face = manager.MatchFamily(family, SKFontStyle.Bold);
            if (face?.FamilyName.Equals(family, StringComparison.OrdinalIgnoreCase) == true) return new FontFace(face);
        }
        return Match(manager, FontFinder.ChineseSample);
    });

    public FontFace? Chinese => chinese.Value;

    public FontFace? FindWith(int codepoint) => Match(manager, codepoint);

    // Without the language, the system may choose a font for another region, in which the same characters have other shapes.
    private static FontFace? Match(SKFontManager manager, int codepoint) =>
        manager.MatchCharacter(familyName: null, SKFontStyle.Bold, ["zh-CN"], codepoint) is { } face ? new(face) : null;
}

/// <summary>The font files in these folders.</summary>
internal sealed class FontFiles(params string[] folders) : IFontSource
{
    // Beginnings of the names of suitable files, the best first.
    private static readonly string[] preferredFiles =
    [
        "NotoSansCJK-Bold", "NotoSansCJKsc-Bold", "NotoSansSC-Bold", "SourceHanSansSC-Bold", "SourceHanSansCN-Bold", "SourceHanSans-Bold",
        "NotoSansCJK-VF", "NotoSansCJK-Medium", "NotoSansCJK-Regular", "NotoSansSC", "SourceHanSans", "msyhbd", "msyh", "PingFang",
        "Hiragino Sans GB", "wqy-microhei", "wqy-zenhei", "simhei", "STHeiti", "DroidSansFallback",
        // The last one above has neither digits nor Latin letters. These match its Chinese characters. The widest come last, because with their
        // digits, large numbers touch each other.
        "NotoSans-Bold", "LiberationSans-Bold", "NimbusSans-Bold", "DejaVuSansCondensed-Bold", "DejaVuSans-Bold",
    ];

    // A collection contains one face for each region. The one for mainland China usually has the index 2, so it is tried first: opening a face
    // takes some milliseconds.
    private static readonly int[] faceIndexes = [2, 0, 1, 3, 4];

    private readonly Lazy<string[]> files = new(() => FindFiles(folders));
    /// <summary>By file; null if the file can't be read.</summary>
    private readonly Dictionary<string, FontFace?> openedFaces = [];

    // The program searches for fonts on a background thread, while the game already draws. Chinese calls FindWith inside the lock, which is
    // allowed on the same thread.
    private readonly Lock gate = new();
    private FontFace? chinese;
    private bool hasSearchedChinese;

    public FontFace? Chinese
    {
        get
        {
            lock (gate)
            {
                if (!hasSearchedChinese) chinese = FindWith(FontFinder.ChineseSample);
                hasSearchedChinese = true;
                return chinese;
            }
        }
    }

    public FontFace? FindWith(int codepoint)
    {
        lock (gate) return files.Value.Select(Open).FirstOrDefault(face => face?.Has(codepoint) == true);
    }

    private FontFace? Open(string file)
    {
        if (openedFaces.TryGetValue(file, out var face)) return face;
        return openedFaces[file] = OpenChineseFace(file) is { } typeface ? new(MakeBold(typeface)) : null;
    }

    /// <summary>Some files contain all weights, and begin with the thinnest. Fedora's Chinese font is one of them.</summary>
    private static SKTypeface MakeBold(SKTypeface face)
    {
        if (face.VariationDesignParameterCount == 0) return face;
        return face.Clone([new() { Axis = SKFourByteTag.Parse("wght"), Value = (float)SKFontStyleWeight.Bold }]) ?? face;
    }

    /// <summary>Opens the face for mainland China ("SC", Simplified Chinese), or the first one if there is no choice.</summary>
    private static SKTypeface? OpenChineseFace(string file)
    {
        bool isCollection = file.EndsWith(".ttc", StringComparison.OrdinalIgnoreCase);
        foreach (int index in isCollection ? faceIndexes : [])
        {
            var face = SKTypeface.FromFile(file, index);
            if (face == null) break;
            // In a file with all weights, the name goes on with one of them.
            if ($"{face.FamilyName} ".Contains(" SC ", StringComparison.Ordinal)) return face;
        }
        return SKTypeface.FromFile(file, 0);
    }

    /// <summary>All font files, the most suitable first.</summary>
    private static string[] FindFiles(string[] folders)
    {
        var files = new List<string>();
        var options = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        foreach (string folder in folders.Where(Directory.Exists))
            Guard.Run("Looking for fonts in " + folder,
                () => files.AddRange(Directory.EnumerateFiles(folder, "*.*", options).Where(IsFont)));
        return [.. files.OrderBy(Rank).ThenByDescending(file => file.Contains("Bold")).ThenBy(file => file, StringComparer.Ordinal)];
    }

    private static bool IsFont(string file) => Path.GetExtension(file).ToLowerInvariant() is ".ttc" or ".ttf" or ".otf";

    /// <summary>The file's place among the preferred ones; all others come after them.</summary>
    private static int Rank(string file)
    {
        int index = Array.FindIndex(preferredFiles, name => Path.GetFileName(file).StartsWith(name, StringComparison.OrdinalIgnoreCase));
        return index < 0 ? preferredFiles.Length : index;
    }
}
