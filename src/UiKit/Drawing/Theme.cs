using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Something in the theme file that can't be used.</summary>
public sealed record ThemeMistake(string File, int Line, string Message)
{
    public override string ToString() => $"{File}({Line}): {Message}";
}

/// <summary>All named styles of the interface, read from the theme file.</summary>
public sealed class Theme
{
    private readonly string file;
    private readonly Dictionary<string, string> colors = [];
    private readonly Dictionary<string, XElement> sets = [];
    private readonly Dictionary<string, XElement> frameElements = [];
    private readonly Dictionary<string, XElement> textElements = [];
    private readonly Dictionary<string, NamedPicture> pictures = [];
    private readonly Dictionary<(SKColor, TextBackground), SKColor> marks = [];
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

    /// <summary>Pixels of the surface for one of the canvas. Hosts set it when their window changes, so that kept pictures stay sharp.</summary>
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
            Report(new ThemeMistake(file, 0, $"there is no frame \"{style}\""));
            element = new XElement("frame", new XElement("fill", new XAttribute("color", "FF00FF .5")));
        }
        return frames[style] = new(this, new FrameSource(this, style, Chain(element)));
    }

    public TextStyle Text(string style)
    {
        if (texts.TryGetValue(style, out var found)) return found;
        if (!textElements.TryGetValue(style, out var element))
        {
            Report(new ThemeMistake(file, 0, $"there is no text style \"{style}\""));
            return texts[style] = new() { Name = style };
        }
        var reader = new AttributeReader(element, new Scope(FrameState.Normal, Color), Report);
        found = TextStyles.Read(reader, this);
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

    /// <summary>Returns a variant of a markup colour that is readable on this background.</summary>
    internal SKColor Translate(SKColor marked, TextBackground background) => marks.GetValueOrDefault((marked, background), marked);

    internal string? Color(string name) => colors.GetValueOrDefault(name);

    internal string? FromSet(XElement user, string set, string value)
    {
        if (sets.TryGetValue(set, out var element)) return element.Attribute(value)?.Value;
        Report(user, $"there is no set \"{set}\"");
        return null;
    }

    internal FrameStyle? Variant(FrameStyle style, string param)
    {
        if (variants.TryGetValue((style, param), out var known)) return known;
        string name = style.Name + "." + param;
        if (variants.Count > 1000) variants.Clear();
        return variants[(style, param)] = HasFrame(name) ? Frame(name) : null;
    }

    internal IReadOnlyList<DrawStep> ReadSteps(XElement parent, Scope scope) =>
        [.. parent.Elements().SelectMany(element => ReadStep(element, scope))];

    internal IEnumerable<DrawStep> ReadStep(XElement element, Scope scope)
    {
        string? states = element.Attribute("in")?.Value;
        if (states != null && !states.Split(' ').Contains(scope.State.ToString().ToLowerInvariant())) yield break;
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
            "mark" => AddMark(element),
            _ => false,
        };
        if (!isNew) Report(element, $"{element.Name} \"{name}\" is unknown or stands here twice");
    }

    private bool AddPicture(string name, XElement element)
    {
        var picture = NamedPicture.Read(element);
        if (picture.Icon == null && !HasFrame(picture.Style ?? ""))
            Report(element, $"the picture \"{name}\" needs an icon, or a frame that stands before it");
        return pictures.TryAdd(name, picture);
    }

    private bool AddMark(XElement element)
    {
        SKColor Read(string attribute) => NamedColor(element.Attribute(attribute)?.Value ?? "ink");
        try
        {
            var color = Read("color");
            return marks.TryAdd((color, TextBackground.Light), Read("light")) && marks.TryAdd((color, TextBackground.Dark), Read("dark"));
        }
        catch (FormulaException e)
        {
            Report(element, e.Message);
            return true;
        }
    }

    private List<XElement> Chain(XElement element)
    {
        var chain = new List<XElement> { element };
        while (chain[^1].Attribute("like")?.Value is { } other)
        {
            if (!frameElements.TryGetValue(other, out var next) || chain.Contains(next))
            {
                Report(chain[^1], $"there is no frame \"{other}\" to be like");
                break;
            }
            chain.Add(next);
        }
        return chain;
    }
}
