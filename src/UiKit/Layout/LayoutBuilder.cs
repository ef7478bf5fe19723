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
        "row" => new UiGroup { flow = GroupFlow.Row },
        "column" => new UiGroup { flow = GroupFlow.Column },
        "list" => new UiList(),
        _ => null,
    };

    /// <summary>RRGGBB, RRGGBBAA, or a colour of the theme.</summary>
    public static SKColor Color(string text) => LayoutValues.Color(text, out uint argb) ? new(argb) : Theme.Current.NamedColor(text);

    private void Build()
    {
        var root = file.Root;
        (owner.LayoutName, owner.resourceURL) = (file.Name, file.Url);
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
        element.name = node.Name;
        if (node.Name.Length > 0) named[node.Name] = element;
        var inner = isPlaced ? null : element as UiComponent;
        if (inner != null) inner.OwnPackage = file.Package;
        var room = group is { RawBox: { Width: > 0, Height: > 0 } box } ? new(box.Width, box.Height) : parent.size;
        var start = group is { flow: GroupFlow.None } ? new Vector2(group.RawBox.Left, group.RawBox.Top) : default;
        if (element is UiText text) Text(node, text);
        Place(node, element, room, start);
        if (!isPlaced) Before(node, element);
        foreach (var child in node.Children.Where(static child => child.Tag != "when"))
            if (element is UiGroup inside) Element(child, parent, inside);
            else if (inner != null) Element(child, inner, null);
        element.group = group;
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
        element.SetXY(start.X, start.Y);
        if (node["inset"] is { } inset)
        {
            var sides = LayoutValues.Sides(inset)!;
            element.SetXY(start.X + sides[0], start.Y + sides[1]);
            element.SetSize(room.X - sides[0] - sides[2], room.Y - sides[1] - sides[3]);
            element.anchor = Anchor.All;
        }
        var size = node["size"] is { } given ? LayoutValues.Numbers(given, 1, 2)! : null;
        if (size != null) element.SetSize(size[0], size.Length > 1 ? size[1] : element is UiText or UiGroup ? element.RawBox.Height : size[0]);
        if (element is UiImage { RawBox.Width: 0 } picture && node["icon"] is { } icon && Icons.Has(icon))
            picture.SetSize(Icons.SizeOf(icon).Width, Icons.SizeOf(icon).Height);
        if (node["at"] is { } place && LayoutValues.Places(place, out var x, out var y))
        {
            // What measures itself later grows away from its place.
            var box = element.RawBox;
            bool grows = element is UiText or UiGroup;
            if (grows && box.Width == 0) element.hold.X = x.Share > 0 ? x.Share : element is UiText text ? text.align : 0;
            if (grows && box.Height == 0) element.hold.Y = y.Share;
            element.SetXY(start.X + x.In(room.X, box.Width), start.Y + y.In(room.Y, box.Height));
            element.anchor = (x.Share == .5f ? Anchor.Center : x.Share == 1 ? Anchor.Right : 0)
                | (y.Share == .5f ? Anchor.Middle : y.Share == 1 ? Anchor.Bottom : 0);
        }
        if (node["anchor"] is { } anchor)
            element.anchor = LayoutValues.Words(anchor).Aggregate(Anchor.None, static (all, word) => all | Enum.Parse<Anchor>(word, true));
    }

    /// <summary>What every element can have. A placed component keeps its own values where nothing is given.</summary>
    private static void Common(LayoutNode node, UiObject element)
    {
        foreach (var (name, value) in node.Attributes.Select(static attribute => (attribute.Name, attribute.Value)))
            switch (name)
            {
                case "pivot":
                    var pivot = LayoutValues.Numbers(value, 2, 2)!;
                    element.pivot = new(pivot[0], pivot[1]);
                    break;
                case "origin": element.pivotAsOrigin = LayoutValues.Flag(value); break;
                case "turn": element.rotation = LayoutValues.Number(value); break;
                case "scale": element.scale = Pair(value); break;
                case "alpha": element.alpha = LayoutValues.Number(value); break;
                case "visible": element.visible = LayoutValues.Flag(value); break;
                case "touchable": element.touchable = LayoutValues.Flag(value); break;
                case "greyed": element.greyed = LayoutValues.Flag(value); break;
                case "data": element.baseUserData = value; break;
                case "order": element.sortingOrder = int.Parse(value); break;
            }
    }

    private void Pages(LayoutNode node, UiObject element, Vector2 room, Vector2 start)
    {
        var cases = node.Children.Where(static child => child.Tag == "when").ToList();
        if (node["show"] == null && cases.Count == 0) return;
        var gears = element.gears = new(element);
        if (node["tween"] is { } seconds) gears.TweenSeconds = LayoutValues.Number(seconds);
        if (node["show"] is { } show) gears.ShowOn(Condition.Of(owner, show));
        foreach (var child in cases) gears.Add(Condition.Of(owner, child["is"]!), LooksOf(child, element, room, start));
        owner.geared.Add(element);
    }

    private static Dictionary<Look, object> LooksOf(LayoutNode node, UiObject element, Vector2 room, Vector2 start)
    {
        var looks = new Dictionary<Look, object>();
        // A place counted from the middle or the end depends on the size that the page gives.
        var size = node["size"] is { } own ? Pair(own) : element.size;
        foreach (var attribute in node.Attributes)
        {
            string value = attribute.Value;
            (Look Look, object Value)? found = attribute.Name switch
            {
                "at" when LayoutValues.Places(value, out var x, out var y) => (Look.Place, start + new Vector2(x.In(room.X, size.X), y.In(room.Y, size.Y))),
                "size" => (Look.Size, Pair(value)),
                "scale" => (Look.Scale, Pair(value)),
                "turn" => (Look.Turn, LayoutValues.Number(value)),
                "alpha" => (Look.Alpha, LayoutValues.Number(value)),
                "greyed" => (Look.Greyed, LayoutValues.Flag(value)),
                "touchable" => (Look.Touchable, LayoutValues.Flag(value)),
                "color" => (Look.Color, Color(value)),
                "text" => (Look.Text, value),
                "title" => (Look.Title, value),
                "icon" => (Look.Icon, value),
                "url" => (Look.Url, value),
                "style" => (Look.Style, value),
                "fontSize" => (Look.FontSize, LayoutValues.Number(value)),
                "state" => (Look.State, Enum.Parse<FrameState>(value, true)),
                "selected" => (Look.Selected, LayoutValues.Flag(value)),
                "value" => (Look.Value, LayoutValues.Number(value)),
                "param" => (Look.Param, value),
                "pages" => (Look.Pages, value),
                _ => null,
            };
            if (found is { } look) looks[look.Look] = look.Value;
        }
        return looks;
    }

    private void Transition(LayoutNode node)
    {
        var tracks = node.Children.Select(track => new TransitionTrack(track, track["of"] is { } name ? named[name] : owner)).ToList();
        owner.Add(new Transition(owner, node.Name, tracks)
        {
            autoPlay = node["auto"] == "true",
            usesGameTime = node["clock"] == "game",
            AutoTimes = int.Parse(node["loops"] ?? "1"),
            AutoDelay = LayoutValues.Number(node["delay"] ?? "0"),
        });
    }

    private static Vector2 Pair(string text)
    {
        var numbers = LayoutValues.Numbers(text, 1, 2) ?? throw new FormatException($"\"{text}\" is not one or two numbers.");
        return new(numbers[0], numbers[^1]);
    }
}
