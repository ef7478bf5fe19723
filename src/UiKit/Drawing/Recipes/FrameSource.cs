using System.Xml.Linq;

namespace Toybox.UiKit.Drawing;

/// <summary>The definition of a frame in the theme.</summary>
/// <param name="chain">The frame's tag, then those that it inherits from ("like"), the nearest first.</param>
internal sealed class FrameSource(Theme theme, string name, IReadOnlyList<XElement> chain)
{
    // Attributes with a fixed meaning. All others define values for the formulas of the frame.
    private static readonly HashSet<string> fixedAttributes =
        ["name", "like", "with", "shape", "radius", "path", "design", "padding", "stretch", "keep", "shift", "pressed", "off", "selected", "about"];

    private readonly HashSet<string> usedValues = [];
    private bool isReading;

    public string Name => name;
    public XElement Element => chain[0];

    /// <summary>The frame whose normal look replaces this frame in a state; null if there is none.</summary>
    public string? ReplacementFor(FrameState state)
    {
        // The replacement often inherits from the frame that it replaces, and with that the reference to itself.
        if (state == FrameState.Normal || Attribute(NameOf(state)) is not { } other || other == name) return null;
        if (theme.HasFrame(other)) return other;
        theme.Report(Element, $"there is no frame \"{other}\"");
        return null;
    }

    public Recipe ReadRecipe(FrameState state)
    {
        if (isReading) throw new FormulaException($"the frame \"{name}\" uses itself");
        isReading = true;
        try
        {
            var scope = ScopeFor(state);
            var outline = new Outline(Reader(scope));
            // The scale of the frame depends on the design width, so this width can't depend on the size of a box.
            float? designWidth = Attribute("design") == null ? null : Reader(scope).Measure("design")(default);
            var layers = ReadLayers(scope);
            // The width of a text can only be measured in its style. Whether a formula uses it is known now that all of them have been read.
            return new(outline, layers, designWidth, scope.UsesText ? ReadCaption(state) : null);
        }
        finally
        {
            isReading = false;
        }
    }

    /// <summary>How far down the content moves in a state.</summary>
    public Measure ReadShift(FrameState state) => Reader(state).Measure("shift", "0");

    /// <summary>The style of the text on the frame; null if the frame doesn't define it.</summary>
    public TextStyle? ReadCaption(FrameState state)
    {
        var caption = chain.Select(element => element.Element("caption")).FirstOrDefault(element => element != null);
        if (caption == null) return null;
        var reader = new AttributeReader(caption, ScopeFor(state), theme.Report);
        var style = TextStyles.Read(reader, theme);
        reader.ReportUnknown();
        return style;
    }

    public AttributeReader Reader(FrameState state) => Reader(ScopeFor(state));

    /// <summary>The values that the frame defines but no formula uses. Most likely they are misspelt. Call this last: only what was
    /// read until now counts as used.</summary>
    public IEnumerable<string> UnusedValues()
    {
        var attributes = Element.Attributes().Select(attribute => attribute.Name.LocalName);
        var lets = Element.Elements("let").Select(let => let.Attribute("name")?.Value ?? "let");
        return attributes.Concat(lets).Where(value => !fixedAttributes.Contains(value) && !usedValues.Contains(value));
    }

    /// <summary>
    /// Reads the drawing steps. Each "meter" is a layer of its own, because only a part of it is visible. Reading a formula sets
    /// <c>scope.UsesParam</c> if it uses the number that the element gives to its frame; the picture of that layer then depends on it.
    /// </summary>
    private List<Layer> ReadLayers(Scope scope)
    {
        var layers = new List<Layer>();
        var steps = new List<DrawStep>();
        // The steps of inherited frames are drawn first.
        foreach (var element in chain.Reverse().SelectMany(frame => frame.Elements()))
        {
            if (element.Name.LocalName is "let" or "caption") continue;
            if (element.Name.LocalName != "meter")
            {
                steps.AddRange(theme.ReadStep(element, scope));
                continue;
            }
            FinishLayer(from: null, to: null);
            var reader = new AttributeReader(element, scope, theme.Report);
            var (from, to) = (reader.Measure("from", "0"), reader.Measure("to"));
            reader.ReportUnknown();
            // Only the steps count, not from and to: they change what is visible, but not the cached picture.
            scope.UsesParam = false;
            steps.AddRange(theme.ReadSteps(element, scope));
            FinishLayer(from, to);
        }
        FinishLayer(from: null, to: null);
        return layers;

        void FinishLayer(Measure? from, Measure? to)
        {
            if (steps.Count > 0) layers.Add(new([.. steps], from, to, scope.UsesParam));
            steps.Clear();
            scope.UsesParam = false;
        }
    }

    // The fixed attributes can come from any frame of the chain, so they are collected in one element first.
    private AttributeReader Reader(Scope scope)
    {
        var merged = new XElement(Element.Name,
            fixedAttributes.Select(attribute => Attribute(attribute) is { } value ? new XAttribute(attribute, value) : null));
        return new(merged, scope, (_, message) => theme.Report(Element, message));
    }

    private string? Attribute(string attribute) =>
        chain.Select(element => element.Attribute(attribute)?.Value).FirstOrDefault(value => value != null);

    private Scope ScopeFor(FrameState state) => new(state, valueName => FindValue(valueName, state));

    /// <summary>
    /// Finds a value in a frame of the chain: in its "let" tags, its attributes, and the set of shared values that it names in "with". Colours of
    /// the theme come last.
    /// </summary>
    private string? FindValue(string valueName, FrameState state)
    {
        usedValues.Add(valueName);
        foreach (var element in chain)
        {
            if (element.Elements("let").LastOrDefault(let => let.Attribute("name")?.Value == valueName) is { } let)
                return let.Attribute(NameOf(state))?.Value ?? let.Attribute("value")?.Value;
            if (!fixedAttributes.Contains(valueName) && element.Attribute(valueName) is { } attribute) return attribute.Value;
            if (element.Attribute("with") is { } set && theme.FromSet(element, set.Value, valueName) is { } setValue) return setValue;
        }
        return theme.Color(valueName);
    }

    private static string NameOf(FrameState state) => state.ToString().ToLowerInvariant();
}
