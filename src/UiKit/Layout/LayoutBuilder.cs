using SkiaSharp;
using Toybox.UiKit.Drawing;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>
/// Creates the elements that a layout describes. Inner elements are finished before the component around them, the owner, binds its members.
/// The build has already checked the layout (<see cref="LayoutCheck"/>), so its values are valid and the names in it exist.
/// </summary>
internal sealed partial class LayoutBuilder
{
    private readonly LayoutFile file;
    private readonly UiComponent owner;
    private readonly Dictionary<string, UiObject> elementsByName = [];

    private LayoutBuilder(UiComponent owner, LayoutFile file) => (this.owner, this.file) = (owner, file);

    public static UiComponent Build(UiComponent component, LayoutFile file)
    {
        new LayoutBuilder(component, file).Build();
        Guard.Run("onStart of " + file.Name, component.onStart);
        return component;
    }

    /// <summary>Creates an empty element; null if the tag is the name of a component from another file.</summary>
    public static UiObject? CreateElement(string tag) => tag switch
    {
        "component" => new UiComponent(),
        "button" => new UiButton(),
        "label" => new UiLabel(),
        "progress" => new UiProgressBar(),
        "slider" => new UiSlider(),
        "combo" => new UiComboBox(),
        "text" => new UiText(),
        "rich" => new UiRichText(),
        "input" => new UiInput(),
        "frame" => new UiFrame(),
        "icon" => new UiImage(),
        "loader" => new UiLoader(),
        "graph" => new UiGraph(),
        "group" => new UiGroup(),
        "row" => new UiGroup { Flow = GroupFlow.Row },
        "column" => new UiGroup { Flow = GroupFlow.Column },
        "list" => new UiList(),
        _ => null,
    };

    /// <summary>RRGGBB, RRGGBBAA, or a colour of the theme.</summary>
    public static SKColor Color(string text) => LayoutValues.Color(text, out uint argb) ? new(argb) : Theme.Current.NamedColor(text);

    private void Build()
    {
        var root = file.Root;
        (owner.LayoutName, owner.Address) = (file.Name, file.Address);
        foreach (var node in file.Controllers)
        {
            string[] pages = LayoutFile.PagesOf(node);
            // Without a start page, it is the first.
            int startPage = Math.Max(0, Array.IndexOf(pages, node["start"]));
            owner.Add(new Controller(owner, node.Name, pages, startPage));
        }
        owner.Size = ParsePair(root["size"] ?? "0");
        ReadOwnAttributes(root, owner);
        foreach (var node in file.Elements) BuildElement(node, owner, group: null);
        foreach (var node in file.Transitions) BuildTransition(node);
        ReadHole(root, owner);
        ReadCommonAttributes(root, owner);
        owner.FinishBuilding(elementsByName);
        // Comes last, because titles and values are shown by the finished parts.
        ReadContent(root, owner);
    }

    private void BuildElement(LayoutNode node, UiComponent parent, UiGroup? group)
    {
        var element = CreateElement(node.Tag);
        bool isFromOtherFile = element == null;
        element ??= UiFactory.Current.Create(UiFactory.AddressOf(node.Tag, file.Package));
        element.Name = node.Name;
        if (node.Name.Length > 0) elementsByName[node.Name] = element;
        var inlineComponent = isFromOtherFile ? null : element as UiComponent;
        if (inlineComponent != null) inlineComponent.PackageOfLayout = file.Package;
        // Positions are relative to the group, if it has a size. But its elements are children of the component, as the group itself is.
        var space = group is { RawBox: { Width: > 0, Height: > 0 } box } ? new(box.Width, box.Height) : parent.Size;
        var origin = group is { Flow: GroupFlow.None } ? new Vector2(group.RawBox.Left, group.RawBox.Top) : default;
        // Texts come first, because their alignment affects their position.
        if (element is UiText text) ReadText(node, text);
        PlaceElement(node, element, space, origin);
        if (!isFromOtherFile) ReadOwnAttributes(node, element);
        foreach (var child in node.Children.Where(static child => child.Tag != "when"))
            if (element is UiGroup innerGroup) BuildElement(child, parent, innerGroup);
            else if (inlineComponent != null) BuildElement(child, inlineComponent, group: null);
        element.Group = group;
        if (inlineComponent != null)
        {
            ReadHole(node, inlineComponent);
            inlineComponent.FinishInline();
        }
        parent.AddChild(element);
        ReadCommonAttributes(node, element);
        ReadContent(node, element);
        // Comes last, because the values that the element has now are those for all pages that don't set them.
        ReadPages(node, element, space, origin);
    }

    /// <summary>Sets the position and size, and how both change when the surrounding component is resized.</summary>
    /// <param name="space">The size of the component or group around the element.</param>
    /// <param name="origin">The point from which positions count: the upper left corner of the component or group.</param>
    private static void PlaceElement(LayoutNode node, UiObject element, Vector2 space, Vector2 origin)
    {
        element.SetPosition(origin.X, origin.Y);
        if (node["inset"] is { } inset)
        {
            var sides = LayoutValues.Sides(inset)!;
            element.SetPosition(origin.X + sides[0], origin.Y + sides[1]);
            element.SetSize(space.X - sides[0] - sides[2], space.Y - sides[1] - sides[3]);
            element.Anchor = Anchor.All;
        }
        // Texts and groups calculate the size that the layout doesn't set.
        bool calculatesSize = element is UiText or UiGroup;
        if (node["size"] is { } size)
        {
            var numbers = LayoutValues.Numbers(size, 1, 2)!;
            bool hasOnlyWidth = numbers.Length == 1 && calculatesSize;
            element.SetSize(numbers[0], hasOnlyWidth ? element.RawBox.Height : numbers[^1]);
        }
        // An icon without a size in the layout gets the usual size of its picture.
        if (element is UiImage { RawBox.Width: 0 } picture && node["icon"] is { } icon && Icons.Has(icon))
            picture.SetSize(Icons.SizeOf(icon).Width, Icons.SizeOf(icon).Height);
        if (node["at"] is { } place && LayoutValues.Places(place, out var x, out var y))
        {
            // An element that calculates its size later must grow in the right direction from this position.
            var box = element.RawBox;
            float textAlign = element is UiText text ? text.Align : 0;
            if (calculatesSize && box.Width == 0) element.FixedPoint.X = x.Alignment > 0 ? x.Alignment : textAlign;
            if (calculatesSize && box.Height == 0) element.FixedPoint.Y = y.Alignment;
            element.SetPosition(origin.X + x.StartIn(space.X, box.Width), origin.Y + y.StartIn(space.Y, box.Height));
            element.Anchor = x.Alignment switch { .5f => Anchor.Center, 1 => Anchor.Right, _ => Anchor.None }
                | y.Alignment switch { .5f => Anchor.Middle, 1 => Anchor.Bottom, _ => Anchor.None };
        }
        if (node["anchor"] is { } anchor)
        {
            element.Anchor = Anchor.None;
            foreach (string side in LayoutValues.Words(anchor)) element.Anchor |= Enum.Parse<Anchor>(side, ignoreCase: true);
        }
    }

    /// <summary>Sets the attributes that all elements support. A component from another file keeps its values of those that aren't set.</summary>
    private static void ReadCommonAttributes(LayoutNode node, UiObject element)
    {
        foreach (var (name, value) in node.Attributes.Select(static attribute => (attribute.Name, attribute.Value)))
            switch (name)
            {
                case "pivot":
                    var pivot = LayoutValues.Numbers(value, 2, 2)!;
                    element.pivot = new(pivot[0], pivot[1]);
                    break;
                case "placedByPivot": element.PlacedByPivot = LayoutValues.Flag(value); break;
                case "turn": element.Rotation = LayoutValues.Number(value); break;
                case "scale": element.scale = ParsePair(value); break;
                case "alpha": element.alpha = LayoutValues.Number(value); break;
                case "visible": element.visible = LayoutValues.Flag(value); break;
                case "touchable": element.touchable = LayoutValues.Flag(value); break;
                case "greyed": element.greyed = LayoutValues.Flag(value); break;
                case "data": element.baseUserData = value; break;
            }
    }

    /// <summary>Reads on which pages of the owner's controllers the element is shown, and which attributes change there.</summary>
    private void ReadPages(LayoutNode node, UiObject element, Vector2 space, Vector2 origin)
    {
        var whenNodes = node.Children.Where(static child => child.Tag == "when").ToList();
        if (node["show"] == null && whenNodes.Count == 0) return;
        var states = element.PageStates = new(element);
        if (node["tween"] is { } seconds) states.TweenSeconds = LayoutValues.Number(seconds);
        if (node["show"] is { } show) states.ShowOn(Condition.Of(owner, show));
        foreach (var when in whenNodes) states.Add(Condition.Of(owner, when["is"]!), ValuesOf(when, element, space, origin));
        owner.PagedElements.Add(element);
    }

    /// <summary>The values that a tag "when" gives to the element.</summary>
    private static Dictionary<ElementProperty, object> ValuesOf(LayoutNode node, UiObject element, Vector2 space, Vector2 origin)
    {
        var values = new Dictionary<ElementProperty, object>();
        // A position relative to the middle or the end depends on the size that the page sets.
        var size = node["size"] is { } sizeOnPage ? ParsePair(sizeOnPage) : element.Size;
        foreach (var attribute in node.Attributes)
        {
            string value = attribute.Value;
            (ElementProperty Property, object Value)? found = attribute.Name switch
            {
                "at" when LayoutValues.Places(value, out var x, out var y) =>
                    (ElementProperty.Place, origin + new Vector2(x.StartIn(space.X, size.X), y.StartIn(space.Y, size.Y))),
                "size" => (ElementProperty.Size, ParsePair(value)),
                "scale" => (ElementProperty.Scale, ParsePair(value)),
                "turn" => (ElementProperty.Turn, LayoutValues.Number(value)),
                "alpha" => (ElementProperty.Alpha, LayoutValues.Number(value)),
                "greyed" => (ElementProperty.Greyed, LayoutValues.Flag(value)),
                "touchable" => (ElementProperty.Touchable, LayoutValues.Flag(value)),
                "color" => (ElementProperty.Color, Color(value)),
                "text" => (ElementProperty.Text, value),
                "title" => (ElementProperty.Title, value),
                "icon" => (ElementProperty.Icon, value),
                "url" => (ElementProperty.Url, value),
                "style" => (ElementProperty.Style, value),
                "fontSize" => (ElementProperty.FontSize, LayoutValues.Number(value)),
                "state" => (ElementProperty.State, Enum.Parse<FrameState>(value, ignoreCase: true)),
                "selected" => (ElementProperty.Selected, LayoutValues.Flag(value)),
                "value" => (ElementProperty.Value, LayoutValues.Number(value)),
                "param" => (ElementProperty.Param, value),
                "pages" => (ElementProperty.Pages, value),
                _ => null,
            };
            if (found is { } change) values[change.Property] = change.Value;
        }
        return values;
    }

    private void BuildTransition(LayoutNode node)
    {
        var tracks = node.Children.Select(track => new TransitionTrack(track, track["of"] is { } name ? elementsByName[name] : owner)).ToList();
        owner.Add(new Transition(owner, node.Name, tracks)
        {
            PlaysAutomatically = node["auto"] == "true",
            UsesGameTime = node["clock"] == "game",
            AutoPlayCount = int.Parse(node["loops"] ?? "1"),
        });
    }

    /// <summary>Parses two numbers, or one for both.</summary>
    private static Vector2 ParsePair(string text)
    {
        var numbers = LayoutValues.Numbers(text, 1, 2) ?? throw new FormatException($"\"{text}\" is not one or two numbers.");
        return new(numbers[0], numbers[^1]);
    }
}
