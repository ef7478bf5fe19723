using SkiaSharp;
using Toybox.UiKit.Drawing;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

/// <summary>Makes the elements that a layout describes: children first, then the component around them.</summary>
internal sealed partial class LayoutBuilder
{
    private readonly LayoutFile file;
    private readonly UiComponent owner;
    private readonly Dictionary<string, UiObject> named = [];

    private LayoutBuilder(UiComponent owner, LayoutFile file) => (this.owner, this.file) = (owner, file);

    public static UiComponent Build(UiComponent component, LayoutFile file)
    {
        new LayoutBuilder(component, file).Build();
        Guard.Run("onStart of " + file.Name, component.onStart);
        return component;
    }

    public static UiObject? MakeKind(string tag) => tag switch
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
            owner.Add(new Controller(owner, node.Name, pages, Math.Max(0, Array.IndexOf(pages, node["start"]))));
        }
        var size = LayoutValues.Numbers(root["size"] ?? "0 0", 1, 2)!;
        owner.SetSize(size[0], size[^1]);
        Before(root, owner);
        foreach (var node in file.Elements) Element(node, owner, null);
        foreach (var node in file.Transitions) Transition(node);
        After(root, owner);
        Common(root, owner);
        owner.FinishBuilding(named);
        Contents(root, owner);
    }

    private void Element(LayoutNode node, UiComponent parent, UiGroup? group)
    {
        var element = MakeKind(node.Tag);
        bool isPlaced = element == null;
        element ??= UiFactory.Current.Create(UiFactory.AddressOf(node.Tag, file.Package));
        element.Name = node.Name;
        if (node.Name.Length > 0) named[node.Name] = element;
        var inner = isPlaced ? null : element as UiComponent;
        if (inner != null) inner.OwnPackage = file.Package;
        var room = group is { RawBox: { Width: > 0, Height: > 0 } box } ? new(box.Width, box.Height) : parent.Size;
        var start = group is { Flow: GroupFlow.None } ? new Vector2(group.RawBox.Left, group.RawBox.Top) : default;
        if (element is UiText text) Text(node, text);
        Place(node, element, room, start);
        if (!isPlaced) Before(node, element);
        foreach (var child in node.Children.Where(static child => child.Tag != "when"))
            if (element is UiGroup inside) Element(child, parent, inside);
            else if (inner != null) Element(child, inner, null);
        element.Group = group;
        if (inner != null)
        {
            After(node, inner);
            inner.FinishInline();
        }
        parent.AddChild(element);
        Common(node, element);
        Contents(node, element);
        Pages(node, element, room, start);
    }

    /// <summary>Size, place, and how both follow the component around.</summary>
    private static void Place(LayoutNode node, UiObject element, Vector2 room, Vector2 start)
    {
        element.SetPosition(start.X, start.Y);
        if (node["inset"] is { } inset)
        {
            var sides = LayoutValues.Sides(inset)!;
            element.SetPosition(start.X + sides[0], start.Y + sides[1]);
            element.SetSize(room.X - sides[0] - sides[2], room.Y - sides[1] - sides[3]);
            element.Anchor = Anchor.All;
        }
        var size = node["size"] is { } given ? LayoutValues.Numbers(given, 1, 2)! : null;
        if (size != null) element.SetSize(size[0], size.Length > 1 ? size[1] : element is UiText or UiGroup ? element.RawBox.Height : size[0]);
        if (element is UiImage { RawBox.Width: 0 } picture && node["icon"] is { } icon && Icons.Has(icon))
            picture.SetSize(Icons.SizeOf(icon).Width, Icons.SizeOf(icon).Height);
        if (node["at"] is { } place && LayoutValues.Places(place, out var x, out var y))
        {
            // Elements that calculate their size later must grow in the right direction from this position.
            var box = element.RawBox;
            bool grows = element is UiText or UiGroup;
            if (grows && box.Width == 0) element.FixedPoint.X = x.Share > 0 ? x.Share : element is UiText text ? text.Align : 0;
            if (grows && box.Height == 0) element.FixedPoint.Y = y.Share;
            element.SetPosition(start.X + x.In(room.X, box.Width), start.Y + y.In(room.Y, box.Height));
            element.Anchor = (x.Share == .5f ? Anchor.Center : x.Share == 1 ? Anchor.Right : 0)
                | (y.Share == .5f ? Anchor.Middle : y.Share == 1 ? Anchor.Bottom : 0);
        }
        if (node["anchor"] is { } anchor)
            element.Anchor = LayoutValues.Words(anchor).Aggregate(Anchor.None, static (all, word) => all | Enum.Parse<Anchor>(word, true));
    }

    /// <summary>Sets the attributes that all elements support. A placed component keeps its own values for attributes that aren't set.</summary>
    private static void Common(LayoutNode node, UiObject element)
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
                case "scale": element.scale = Pair(value); break;
                case "alpha": element.alpha = LayoutValues.Number(value); break;
                case "visible": element.visible = LayoutValues.Flag(value); break;
                case "touchable": element.touchable = LayoutValues.Flag(value); break;
                case "greyed": element.greyed = LayoutValues.Flag(value); break;
                case "data": element.baseUserData = value; break;
            }
    }

    private void Pages(LayoutNode node, UiObject element, Vector2 room, Vector2 start)
    {
        var changes = node.Children.Where(static child => child.Tag == "when").ToList();
        if (node["show"] == null && changes.Count == 0) return;
        var states = element.PageStates = new(element);
        if (node["tween"] is { } seconds) states.TweenSeconds = LayoutValues.Number(seconds);
        if (node["show"] is { } show) states.ShowOn(Condition.Of(owner, show));
        foreach (var child in changes) states.Add(Condition.Of(owner, child["is"]!), ValuesOf(child, element, room, start));
        owner.PagedElements.Add(element);
    }

    private static Dictionary<ElementProperty, object> ValuesOf(LayoutNode node, UiObject element, Vector2 room, Vector2 start)
    {
        var values = new Dictionary<ElementProperty, object>();
        // A position relative to the middle or the end depends on the size that the page sets.
        var size = node["size"] is { } own ? Pair(own) : element.Size;
        foreach (var attribute in node.Attributes)
        {
            string value = attribute.Value;
            (ElementProperty Property, object Value)? found = attribute.Name switch
            {
                "at" when LayoutValues.Places(value, out var x, out var y) =>
                    (ElementProperty.Place, start + new Vector2(x.In(room.X, size.X), y.In(room.Y, size.Y))),
                "size" => (ElementProperty.Size, Pair(value)),
                "scale" => (ElementProperty.Scale, Pair(value)),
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
                "state" => (ElementProperty.State, Enum.Parse<FrameState>(value, true)),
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

    private void Transition(LayoutNode node)
    {
        var tracks = node.Children.Select(track => new TransitionTrack(track, track["of"] is { } name ? named[name] : owner)).ToList();
        owner.Add(new Transition(owner, node.Name, tracks)
        {
            PlaysByItself = node["auto"] == "true",
            UsesGameTime = node["clock"] == "game",
            AutoTimes = int.Parse(node["loops"] ?? "1"),
        });
    }

    private static Vector2 Pair(string text)
    {
        var numbers = LayoutValues.Numbers(text, 1, 2) ?? throw new FormatException($"\"{text}\" is not one or two numbers.");
        return new(numbers[0], numbers[^1]);
    }
}
