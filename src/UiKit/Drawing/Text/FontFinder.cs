using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A typeface of the system. One without a bold cut is made heavier while it is drawn.</summary>
internal sealed record FontFace(SKTypeface Typeface)
{
    public bool Embolden { get; } = Typeface.FontWeight < 600;
    private readonly SKFont probe = new(Typeface, 16);

    public bool Has(int codepoint) => probe.GetGlyph(codepoint) != 0;
}

/// <summary>Where typefaces come from: the system's own list, or font files where the drawing library sees none.</summary>
internal interface IFontSource
{
    FontFace? Chinese { get; }
    FontFace? Having(int codepoint);
}

internal static class FontFinder
{
    public const int Probe = '英';

    // A library built without the system's font list still counts one family, which has no name.
    private static readonly Lazy<IFontSource> system = new(() => Choose(
        SKFontManager.Default.FontFamilies.Any(name => name.Length > 0) ? new SystemFonts(SKFontManager.Default) : null, new FontFiles(Folders())));

    public static IFontSource System => system.Value;

    /// <summary>Uses the system's list, unless it has no Chinese font and the font folders have one.</summary>
    public static IFontSource Choose(IFontSource? listed, IFontSource files) =>
        listed != null && (listed.Chinese != null || files.Chinese == null) ? listed : files;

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

internal sealed class SystemFonts(SKFontManager manager) : IFontSource
{
    private static readonly string[] families =
        ["Noto Sans CJK SC", "Noto Sans SC", "Source Han Sans SC", "PingFang SC", "Microsoft YaHei", "Hiragino Sans GB", "WenQuanYi Micro Hei"];

    private readonly Lazy<FontFace?> chinese = new(() =>
    {
        foreach (string family in families)
            if (manager.MatchFamily(family, SKFontStyle.Bold) is { } face && face.FamilyName.Equals(family, StringComparison.OrdinalIgnoreCase))
                return new FontFace(face);
        return Match(manager, FontFinder.Probe);
    });

    public FontFace? Chinese => chinese.Value;

    public FontFace? Having(int codepoint) => Match(manager, codepoint);

    // Without the language another region's font may be chosen, with other shapes of the same characters.
    private static FontFace? Match(SKFontManager manager, int codepoint) =>
        manager.MatchCharacter(null, SKFontStyle.Bold, ["zh-CN"], codepoint) is { } face ? new(face) : null;
}

internal sealed class FontFiles(params string[] folders) : IFontSource
{
    private static readonly string[] preferred =
    [
        "NotoSansCJK-Bold", "NotoSansCJKsc-Bold", "NotoSansSC-Bold", "SourceHanSansSC-Bold", "SourceHanSansCN-Bold", "SourceHanSans-Bold",
        "NotoSansCJK-Medium", "NotoSansCJK-Regular", "NotoSansSC", "SourceHanSans", "msyhbd", "msyh", "PingFang", "Hiragino Sans GB",
        "wqy-microhei", "wqy-zenhei", "simhei", "STHeiti", "DroidSansFallback",
    ];

    // Where collections usually keep that face; each look costs some milliseconds.
    private static readonly int[] usualOrder = [2, 0, 1, 3, 4];

    private readonly Lazy<string[]> files = new(() => List(folders));
    private readonly Dictionary<string, FontFace?> opened = [];

    // The program searches for fonts on a background thread, while the game already draws.
    private readonly Lock gate = new();
    private FontFace? chinese;
    private bool searched;

    public FontFace? Chinese
    {
        get
        {
            lock (gate)
            {
                if (!searched) chinese = Having(FontFinder.Probe);
                searched = true;
                return chinese;
            }
        }
    }

    public FontFace? Having(int codepoint)
    {
        lock (gate) return files.Value.Select(Open).FirstOrDefault(face => face?.Has(codepoint) == true);
    }

    private FontFace? Open(string file)
    {
        if (opened.TryGetValue(file, out var face)) return face;
        return opened[file] = SimplifiedFace(file) is { } typeface ? new(typeface) : null;
    }

    // A collection holds one face for each region; only one has the shapes that are usual in mainland China.
    private static SKTypeface? SimplifiedFace(string file)
    {
        if (file.EndsWith(".ttc", StringComparison.OrdinalIgnoreCase))
            for (int i = 0; i < usualOrder.Length && SKTypeface.FromFile(file, usualOrder[i]) is { } face; i++)
                if (face.FamilyName.EndsWith(" SC", StringComparison.Ordinal)) return face;
        return SKTypeface.FromFile(file, 0);
    }

    private static string[] List(string[] folders)
    {
        var all = new List<string>();
        foreach (string folder in folders.Where(Directory.Exists))
            Guard.Run("Looking for fonts in " + folder, () => all.AddRange(
                Directory.EnumerateFiles(folder, "*.*", new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true })
                    .Where(file => Path.GetExtension(file).ToLowerInvariant() is ".ttc" or ".ttf" or ".otf")));
        return [.. all.OrderBy(Rank).ThenByDescending(file => file.Contains("Bold")).ThenBy(file => file, StringComparer.Ordinal)];
    }

    private static int Rank(string file)
    {
        int found = Array.FindIndex(preferred, name => Path.GetFileName(file).StartsWith(name, StringComparison.OrdinalIgnoreCase));
        return found < 0 ? preferred.Length : found;
    }
}
