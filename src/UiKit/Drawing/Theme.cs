using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>A mistake in the theme file.</summary>
public sealed record ThemeMistake(string File, int Line, string Message)
{
    public override string ToString() => $"{File}({Line}): {Message}";
}

/// <summary>
/// All named styles of the interface, read from ui/theme.xml, which explains its tags. The tags are stored first; a style is read when it is
/// first used.
/// </summary>
public sealed class Theme
{
    private const int MaxVariants = 1000;

    private readonly string file;

    // Tags of the file, by name. A colour is stored as its formula.
    private readonly Dictionary<string, string> colors = [];
    /// <summary>Values that several frames share, such as the colours of a quality.</summary>
    private readonly Dictionary<string, XElement> sets = [];
    private readonly Dictionary<string, XElement> frameElements = [];
    private readonly Dictionary<string, XElement> textElements = [];
    private readonly Dictionary<string, NamedPicture> pictures = [];
    /// <summary>The readable variants of colours in text markup, by the colour in the markup and the background.</summary>
    private readonly Dictionary<(SKColor, TextBackground), SKColor> markupColors = [];

    // Styles that have been read.
    private readonly Dictionary<string, FrameStyle> frames = [];
    private readonly Dictionary<string, TextStyle> texts = [];
    private readonly Dictionary<(FrameStyle, string), FrameStyle?> variants = [];
    private readonly List<ThemeMistake> mistakes = [];

    public Theme() : this(Resource("theme.xml"), "ui/theme.xml")
    {
    }

    /// <summary>Reads a theme from a text; the file's name is for messages.</summary>
    public Theme(string xml, string file)
    {
        this.file = file;
        try
        {
            foreach (var element in XDocument.Parse(xml, LoadOptions.SetLineInfo).Root!.Elements()) Add(element);
        }
        catch (XmlException e)
        {
            Report(new ThemeMistake(file, e.LineNumber, e.Message));
        }
    }

    public static Theme Current => GameContext.Current.Get<Theme>();

    /// <summary>Reads theme.xml and icons.xml again from a folder, so that a saved change shows without a restart.</summary>
    public static Theme Reload(string folder)
    {
        var game = GameContext.Current;
        string path = Path.Combine(folder, "theme.xml");
        var theme = new Theme(File.ReadAllText(path), path) { PixelScale = Current.PixelScale };
        game.Set(new IconSet(File.ReadAllText(Path.Combine(folder, "icons.xml"))));
        PictureCache.Current.Clear();
        return game.Set(theme);
    }

    /// <summary>Screen pixels per canvas pixel. It changes with the window's size, so that cached pictures stay sharp.</summary>
    public float PixelScale { get; set; } = 1;

    public IReadOnlyCollection<string> FrameNames => frameElements.Keys;
    public IReadOnlyCollection<string> TextNames => textElements.Keys;
    public IReadOnlyCollection<string> PictureNames => pictures.Keys;
    public IReadOnlyCollection<string> ColorNames => colors.Keys;

    public bool HasFrame(string style) => frameElements.ContainsKey(style);
    public bool HasText(string style) => textElements.ContainsKey(style);

    public FrameStyle Frame(string style)
    {
        if (frames.TryGetValue(style, out var found)) return found;
        if (!frameElements.TryGetValue(style, out var element))
        {
            Report(new ThemeMistake(file, Line: 0, $"there is no frame \"{style}\""));
            // Bright magenta, so that the mistake can't be missed on the screen.
            element = new XElement("frame", new XElement("fill", new XAttribute("color", "FF00FF .5")));
        }
        return frames[style] = new(this, new FrameSource(this, style, WithInheritedFrames(element)));
    }

    public TextStyle Text(string style)
    {
        if (texts.TryGetValue(style, out var found)) return found;
        if (!textElements.TryGetValue(style, out var element))
        {
            Report(new ThemeMistake(file, Line: 0, $"there is no text style \"{style}\""));
            return texts[style] = new() { Name = style };
        }
        var reader = new AttributeReader(element, new Scope(FrameState.Normal, Color), Report);
        found = TextStyles.Read(reader, this);
        // A description for readers of the file. Reading it makes it known, so that it isn't reported.
        reader.Text("about");
        reader.ReportUnknown();
        return texts[style] = found;
    }

    public SKColor NamedColor(string name) => ColorFormula.Parse(name, new Scope(FrameState.Normal, Color))[0];

    /// <summary>Reads every style in every state, and returns all mistakes in the file.</summary>
    public IReadOnlyList<ThemeMistake> Check()
    {
        foreach (string name in textElements.Keys) Text(name);
        foreach (string name in frameElements.Keys) Frame(name).Check();
        return mistakes;
    }

    internal NamedPicture? Picture(string name) => pictures.GetValueOrDefault(name);

    /// <summary>Returns a variant of a colour from text markup that is readable on this background.</summary>
    internal SKColor ReadableColor(SKColor markupColor, TextBackground background) =>
        markupColors.GetValueOrDefault((markupColor, background), markupColor);

    /// <summary>The formula of a named colour.</summary>
    internal string? Color(string name) => colors.GetValueOrDefault(name);

    /// <summary>A value of a set that this element refers to.</summary>
    internal string? FromSet(XElement element, string setName, string valueName)
    {
        if (sets.TryGetValue(setName, out var set)) return set.Attribute(valueName)?.Value;
        Report(element, $"there is no set \"{setName}\"");
        return null;
    }

    /// <summary>
    /// The variant of a frame for the argument that an element gives to its style: for style="tag" and param="red" the frame "tag.red". Null if
    /// there is none.
    /// </summary>
    internal FrameStyle? Variant(FrameStyle style, string param)
    {
        if (variants.TryGetValue((style, param), out var known)) return known;
        string name = style.Name + "." + param;
        // Most arguments are numbers without a variant, and there can be any amount of them.
        if (variants.Count > MaxVariants) variants.Clear();
        return variants[(style, param)] = HasFrame(name) ? Frame(name) : null;
    }

    internal IReadOnlyList<DrawStep> ReadSteps(XElement parent, Scope scope) =>
        [.. parent.Elements().SelectMany(element => ReadStep(element, scope))];

    /// <summary>Returns the step of a tag, or nothing if the step isn't drawn in this state or is wrong.</summary>
    internal IEnumerable<DrawStep> ReadStep(XElement element, Scope scope)
    {
        string? states = element.Attribute("in")?.Value;
        bool isInState = states == null || states.Split(' ').Contains(scope.State.ToString().ToLowerInvariant());
        if (!isInState) yield break;
        if (DrawStep.Read(new AttributeReader(element, scope, Report), this) is { } step) yield return step;
    }

    internal void Report(XElement element, string message) => Report(new ThemeMistake(file, ((IXmlLineInfo)element).LineNumber, message));

    internal static string Resource(string name)
    {
        using var stream = typeof(Theme).Assembly.GetManifestResourceStream(name)!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }

    private void Report(ThemeMistake mistake)
    {
        if (mistakes.Contains(mistake)) return;
        mistakes.Add(mistake);
        Log.Error(mistake.ToString(), "Theme");
    }

    private void Add(XElement element)
    {
        string name = element.Attribute("name")?.Value ?? "";
        bool isNew = element.Name.LocalName switch
        {
            "color" => colors.TryAdd(name, element.Attribute("value")?.Value ?? ""),
            "set" => sets.TryAdd(name, element),
            "text" => textElements.TryAdd(name, element),
            "frame" => frameElements.TryAdd(name, element),
            "picture" => AddPicture(name, element),
            "mark" => AddMarkupColor(element),
            _ => false,
        };
        if (!isNew) Report(element, $"{element.Name} \"{name}\" is unknown or defined twice");
    }

    private bool AddPicture(string name, XElement element)
    {
        var picture = NamedPicture.Read(element);
        if (picture.Icon == null && !HasFrame(picture.Style ?? ""))
            Report(element, $"the picture \"{name}\" needs an icon, or a frame that is defined before it");
        return pictures.TryAdd(name, picture);
    }

    private bool AddMarkupColor(XElement element)
    {
        SKColor Read(string attribute) => NamedColor(element.Attribute(attribute)?.Value ?? "ink");
        try
        {
            var color = Read("color");
            return markupColors.TryAdd((color, TextBackground.Light), Read("light"))
                && markupColors.TryAdd((color, TextBackground.Dark), Read("dark"));
        }
        catch (FormulaException e)
        {
            Report(element, e.Message);
            // It isn't defined twice.
            return true;
        }
    }

    /// <summary>The tag of a frame, then those that it inherits from.</summary>
    private List<XElement> WithInheritedFrames(XElement element)
    {
        var chain = new List<XElement> { element };
        while (chain[^1].Attribute("like")?.Value is { } other)
        {
            if (!frameElements.TryGetValue(other, out var next) || chain.Contains(next))
            {
                Report(chain[^1], $"like=\"{other}\": there is no such frame, or it inherits from this one");
                break;
            }
            chain.Add(next);
        }
        return chain;
    }
}
