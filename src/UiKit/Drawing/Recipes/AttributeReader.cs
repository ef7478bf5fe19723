using System.Xml;
using System.Xml.Linq;
using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// Reads the attributes of a tag in the theme, and reports what is missing, wrong or unknown. A "fallback" is the text that is used if the
/// attribute isn't set; null = the attribute must be set.
/// </summary>
internal sealed class AttributeReader(XElement element, Scope scope, Action<XElement, string> report)
{
    /// <summary>The attributes that have been read. "in" (the states in which a step is drawn) was read before.</summary>
    private readonly HashSet<string> known = ["in"];

    public XElement Element => element;
    public Scope Scope => scope;

    /// <summary>The text of an attribute. "$name" stands for a value that the style sets; the text is null if the style doesn't set it.</summary>
    public string? Text(string name)
    {
        known.Add(name);
        string? text = element.Attribute(name)?.Value;
        return text is ['$', ..] ? scope.Find(text[1..]) : text;
    }

    /// <summary>Returns a measure that is always 0 if the attribute is missing or wrong.</summary>
    public Measure Measure(string name, string? fallback = null) =>
        Read<Measure>(name, fallback, text => Formula.Parse(text, scope)) ?? (_ => 0);

    /// <summary>Colours from top to bottom. Returns magenta if the attribute is missing or wrong.</summary>
    public SKColor[] Colors(string name, string? fallback = null) =>
        Read(name, fallback, text => ColorFormula.Parse(text, scope)) ?? [SKColors.Magenta];

    public SKColor Color(string name, string? fallback = null) => Colors(name, fallback)[0];

    /// <summary>Several measures separated by spaces. A single one is used for all.</summary>
    public Measure[] Measures(string name, int count, string fallback)
    {
        var parts = (Text(name) ?? fallback).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length == 1) parts = [.. Enumerable.Repeat(parts[0], count)];
        if (parts.Length == count) return [.. parts.Select(part => Parse<Measure>(part, text => Formula.Parse(text, scope)) ?? (_ => 0))];
        Report($"\"{name}\" needs 1 or {count} measures without blanks inside them");
        return [.. Enumerable.Repeat<Measure>(_ => 0, count)];
    }

    /// <summary>The position in the attribute "at"; by default the middle of the shape.</summary>
    public Position Position()
    {
        var measures = Measures("at", count: 2, "w/2 h/2");
        return new(measures[0], measures[1]);
    }

    public T Choice<T>(string name, T fallback) where T : struct, Enum
    {
        if (Text(name) is not { } text) return fallback;
        if (Enum.TryParse(text, ignoreCase: true, out T value)) return value;
        Report($"\"{name}\" can be {string.Join(", ", Enum.GetNames<T>()).ToLowerInvariant()}, but not \"{text}\"");
        return fallback;
    }

    /// <summary>A function that returns the text to draw: the one in the theme or, for "{param}", the argument given when drawing.</summary>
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

    private T? Read<T>(string name, string? fallback, Func<string, T> parse) where T : class
    {
        string? text = Text(name) ?? fallback;
        if (text != null) return Parse(text, parse);
        Report($"\"{name}\" is missing");
        return null;
    }

    private T? Parse<T>(string text, Func<string, T> parse) where T : class
    {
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
