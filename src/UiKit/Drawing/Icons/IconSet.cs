/*
 * Indexes the elements of an XML document by kind and name, and turns each into a drawable shape
 * when it is first requested. The constructor only stores the elements; Find and FindGlyph look in
 * their own cache, then build from the stored element and keep the result. A shape that can't be
 * read is logged and kept as null, so later requests neither parse nor log it again.
 */
using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The icons and glyphs of ui/icons.xml, by name. A glyph is a flat sign of one colour. They are parsed when they are first used.</summary>
internal sealed class IconSet
{
    /// <summary>By kind and name, because an icon and a glyph can have the same name.</summary>
    private readonly Dictionary<string, XElement> elements = [];
    // Null for those with a mistake.
    private readonly Dictionary<string, Icon?> icons = [];
    private readonly Dictionary<string, SKPath?> glyphs = [];

    public IconSet() : this(Theme.Resource("icons.xml"))
    {
    }

    public IconSet(string xml)
    {
        // Without SetLineInfo, Report would have no line numbers to show. When a name is repeated
        // within a kind, the first element stays.
        foreach (var element in XDocument.Parse(xml, LoadOptions.SetLineInfo).Root!.Elements())
            if (!elements.TryAdd(Key(element.Name.LocalName, element.Attribute("name")?.Value ?? ""), element))
                Report(element, "is defined twice");
    }

    public static IconSet Current => GameContext.Current.Get<IconSet>();

    public IEnumerable<string> IconNames =>
        elements.Values.Where(element => element.Name == "icon").Select(element => element.Attribute("name")!.Value);
    public IEnumerable<string> GlyphNames =>
        elements.Values.Where(element => element.Name == "glyph").Select(element => element.Attribute("name")!.Value);

    /// <summary>
    /// Looks only at the elements, so it is also true for an icon that Find returns as null because
    /// of a mistake.
    /// </summary>
    public bool HasIcon(string name) => elements.ContainsKey(Key("icon", name));
    public bool HasGlyph(string name) => elements.ContainsKey(Key("glyph", name));

    public Icon? Find(string name)
    {
        // Returns a cached result, which may be null, or null for an unknown name, which is
        // neither logged nor cached.
        if (icons.TryGetValue(name, out var icon) || !elements.TryGetValue(Key("icon", name), out var element)) return icon;
        try
        {
            icon = new(element.Value);
        }
        catch (FormatException e)
        {
            Report(element, e.Message);
        }
        // After an exception the icon is still null, and storing that marks the element as already
        // tried.
        return icons[name] = icon;
    }

    public SKPath? FindGlyph(string name)
    {
        if (glyphs.TryGetValue(name, out var path) || !elements.TryGetValue(Key("glyph", name), out var element)) return path;
        path = element.Attribute("path") is { } data ? SKPath.ParseSvgPathData(data.Value) : null;
        if (path == null) Report(element, "needs a path that can be read");
        return glyphs[name] = path;
    }

    /// <summary>
    /// An element name can't contain a space, so "icon coin" and "glyph coin" stay distinct.
    /// </summary>
    private static string Key(string kind, string name) => kind + " " + name;

    private static void Report(XElement element, string message) =>
        Log.Error($"ui/icons.xml({((IXmlLineInfo)element).LineNumber}): {element.Name} \"{element.Attribute("name")?.Value}\" {message}", "Icons");
}
