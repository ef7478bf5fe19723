using System.Xml.Linq;

namespace Toybox.UiKit.Drawing;

/// <summary>The definition of a frame in the theme, with the frames that it inherits from.</summary>
internal sealed class FrameSource(Theme theme, string name, IReadOnlyList<XElement> chain)
{
    private static readonly HashSet<string> structure =
        ["name", "like", "with", "shape", "radius", "path", "design", "padding", "stretch", "keep", "shift", "pressed", "off", "selected", "about"];

    private readonly HashSet<string> used = [];
    private bool reading;

    public string Name => name;
    public XElement Element => chain[0];

    /// <summary>The other frame whose normal look is used for this frame in a given state; null when there is none.</summary>
    public string? Redirect(FrameState state)
    {
        if (state == FrameState.Normal || Attribute(NameOf(state)) is not { } other || other == name) return null;
        if (theme.HasFrame(other)) return other;
        theme.Report(Element, $"there is no frame \"{other}\"");
        return null;
    }

    public Recipe ReadRecipe(FrameState state)
    {
        if (reading) throw new FormulaException($"the frame \"{name}\" uses itself");
        reading = true;
        try
        {
            var scope = Scope(state);
            var outline = new Outline(Reader(scope));
            float? design = Attribute("design") == null ? null : Reader(scope).Measure("design")(default);
            var layers = ReadLayers(scope);
            return new(outline, layers, design, scope.UsesText ? ReadCaption(state) : null);
        }
        finally
        {
            reading = false;
        }
    }

    public Measure ReadShift(FrameState state) => Reader(state).Measure("shift", "0");

    public TextStyle? ReadCaption(FrameState state)
    {
        var caption = chain.Select(element => element.Element("caption")).FirstOrDefault(element => element != null);
        if (caption == null) return null;
        var reader = new AttributeReader(caption, Scope(state), theme.Report);
        var style = TextStyles.Read(reader, theme);
        reader.ReportUnknown();
        return style;
    }

    public AttributeReader Reader(FrameState state) => Reader(Scope(state));

    /// <summary>Values that the frame sets and nothing reads: most likely misspelt.</summary>
    public IEnumerable<string> Unused() => Element.Attributes().Select(attribute => attribute.Name.LocalName)
        .Concat(Element.Elements("let").Select(let => let.Attribute("name")?.Value ?? "let"))
        .Where(value => !structure.Contains(value) && !used.Contains(value));

    private List<Layer> ReadLayers(Scope scope)
    {
        var layers = new List<Layer>();
        var steps = new List<DrawStep>();
        foreach (var element in chain.Reverse().SelectMany(frame => frame.Elements()))
        {
            if (element.Name.LocalName is "let" or "caption") continue;
            if (element.Name.LocalName != "meter")
            {
                steps.AddRange(theme.ReadStep(element, scope));
                continue;
            }
            Finish(null, null);
            var reader = new AttributeReader(element, scope, theme.Report);
            var (from, to) = (reader.Measure("from", "0"), reader.Measure("to"));
            reader.ReportUnknown();
            scope.UsesParam = false;
            steps.AddRange(theme.ReadSteps(element, scope));
            Finish(from, to);
        }
        Finish(null, null);
        return layers;

        void Finish(Measure? from, Measure? to)
        {
            if (steps.Count > 0) layers.Add(new([.. steps], from, to, scope.UsesParam));
            steps.Clear();
            scope.UsesParam = false;
        }
    }

    // The structural attributes come from the whole chain, so they are read from one merged element.
    private AttributeReader Reader(Scope scope)
    {
        var merged = new XElement(Element.Name,
            structure.Select(attribute => Attribute(attribute) is { } value ? new XAttribute(attribute, value) : null));
        return new(merged, scope, (_, message) => theme.Report(Element, message));
    }

    private string? Attribute(string attribute) =>
        chain.Select(element => element.Attribute(attribute)?.Value).FirstOrDefault(value => value != null);

    private Scope Scope(FrameState state) => new(state, value => Find(value, state));

    private string? Find(string value, FrameState state)
    {
        used.Add(value);
        foreach (var element in chain)
        {
            if (element.Elements("let").LastOrDefault(let => let.Attribute("name")?.Value == value) is { } own)
                return own.Attribute(NameOf(state))?.Value ?? own.Attribute("value")?.Value;
            if (!structure.Contains(value) && element.Attribute(value) is { } attribute) return attribute.Value;
            if (element.Attribute("with") is { } set && theme.FromSet(element, set.Value, value) is { } shared) return shared;
        }
        return theme.Color(value);
    }

    private static string NameOf(FrameState state) => state.ToString().ToLowerInvariant();
}
