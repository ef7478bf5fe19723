using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>Reads the attributes of one drawing step, and reports what is missing, wrong or unknown.</summary>
internal sealed class AttributeReader(XElement element, Scope scope, Action<XElement, string> report)
{
    private readonly HashSet<string> known = ["in"];

    public XElement Element => element;
    public Scope Scope => scope;

    /// <summary>The text of an attribute. "$name" is replaced by a value that the style sets, or by null when it doesn't set it.</summary>
    public string? Text(string name)
    {
        known.Add(name);
        string? text = element.Attribute(name)?.Value;
        return text is ['$', ..] ? scope.Find(text[1..]) : text;
    }

    /// <summary>A measure, or 0 after reporting that it is missing or wrong.</summary>
    public Measure Measure(string name, string? otherwise = null) =>
        Read<Measure>(name, otherwise, text => Formula.Parse(text, scope)) ?? (_ => 0);

    /// <summary>Parses colours from top to bottom; returns magenta and reports the mistake when they are missing or wrong.</summary>
    public SKColor[] Colors(string name, string? otherwise = null) =>
        Read(name, otherwise, text => ColorFormula.Parse(text, scope)) ?? [SKColors.Magenta];

    public SKColor Color(string name, string? otherwise = null) => Colors(name, otherwise)[0];

    /// <summary>Several measures separated by spaces.</summary>
    public Measure[] Measures(string name, int count, string otherwise)
    {
        var parts = (Text(name) ?? otherwise).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length == 1) parts = [.. Enumerable.Repeat(parts[0], count)];
        if (parts.Length == count) return [.. parts.Select(part => Read(name, part, text => Formula.Parse(text, scope), own: false) ?? (_ => 0))];
        Report($"\"{name}\" needs 1 or {count} measures without blanks inside them");
        return [.. Enumerable.Repeat<Measure>(_ => 0, count)];
    }

    public T Choice<T>(string name, T otherwise) where T : struct, Enum
    {
        if (Text(name) is not { } text) return otherwise;
        if (Enum.TryParse(text, ignoreCase: true, out T value)) return value;
        Report($"\"{name}\" can be {string.Join(", ", Enum.GetNames<T>()).ToLowerInvariant()}, but not \"{text}\"");
        return otherwise;
    }

    /// <summary>A text from the theme. "{param}" in it is replaced by the argument that is given when drawing.</summary>
    public Func<string, string> Content(string name)
    {
        string text = Text(name) ?? "";
        if (text.Length == 0) Report($"\"{name}\" is missing");
        if (text != "{param}") return _ => text;
        scope.UsesParam = true;
        return param => param;
    }

    public void Report(string message) => report(element, $"{element.Name}: {message}");

    public void ReportUnknown()
    {
        foreach (var attribute in element.Attributes())
            if (!known.Contains(attribute.Name.LocalName))
                Report($"\"{attribute.Name}\" is unknown here; there are {string.Join(", ", known.Order())}");
    }

    private T? Read<T>(string name, string? otherwise, Func<string, T> parse, bool own = true) where T : class
    {
        string? text = (own ? Text(name) : null) ?? otherwise;
        if (text == null)
        {
            Report($"\"{name}\" is missing");
            return null;
        }
        try
        {
            return parse(text);
        }
        catch (FormulaException e)
        {
            Report(e.Message);
            return null;
        }
    }
}
