using SkiaSharp;
using Toybox.UiKit.Drawing;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

// What single kinds of elements take from their tags.
internal sealed partial class LayoutBuilder
{
    /// <summary>Before there are children.</summary>
    private void Before(LayoutNode node, UiObject element)
    {
        switch (element)
        {
            case UiInput input: Input(node, input); break;
            case UiFrame frame:
                frame.style = node["style"] ?? "";
                frame.param = node["param"] ?? "";
                // A state that the pages decide on must outlast a tap.
                frame.followsButton = node["state"] == null && !node.Children.Exists(static page => page["state"] != null);
                if (node["state"] is { } state) frame.state = Word<FrameState>(state);
                break;
            case UiImage image:
                image.icon = node["icon"] ?? "";
                image.fill = Word<PictureFill>(node["fill"]);
                image.flipX = node["flip"] is "x" or "both";
                image.flipY = node["flip"] is "y" or "both";
                if (node["amount"] is { } amount) image.fillAmount = LayoutValues.Number(amount);
                break;
            case UiLoader loader:
                loader.fill = Word<PictureFill>(node["fill"]);
                loader.url = node["url"] is { Length: > 0 } url ? UiFactory.AddressOf(url, file.Package) : "";
                break;
            case UiGraph graph: Graph(node, graph); break;
            case UiGroup { flow: not GroupFlow.None } group:
                group.gap = LayoutValues.Number(LayoutValues.Words(node["gap"] ?? "0")[0]);
                group.align = Share(node["align"], 0);
                group.valign = Share(node["valign"], group.flow == GroupFlow.Row ? .5f : 0);
                break;
            case UiList list: List(node, list); break;
        }
        if (element is UiComponent component) Box(node, component);
        if (element is IColored colored && node["color"] is { } color) colored.color = Color(color);
    }

    private static void Box(LayoutNode node, UiComponent component)
    {
        if (node["style"] is { } style) component.style = style;
        if (node["param"] is { } param && component.Background is { } ground) ground.param = param;
        if (node["clip"] is { } clip) component.clip = LayoutValues.Flag(clip);
        if (node["opaque"] is { } opaque) component.opaque = LayoutValues.Flag(opaque);
        if (node["solo"] is { } solo) component.solo = LayoutValues.Flag(solo);
        if (node["entrance"] is { } entrance && component is UiList list) list.entrance = Word<Flourish>(entrance);
        if (node["titleSize"] is { } titleSize) component.titleSize = LayoutValues.Number(titleSize);
        if (node["scroll"] is { } way) component.MakeScrollable(Word<ScrollWay>(way));
        if (component.scrollPane is not { } pane) return;
        if (node["pad"] is { } pad && LayoutValues.Sides(pad) is { } sides) pane.pad = new(sides[0], sides[1], sides[2], sides[3]);
        if (node["fade"] is { } fade) pane.fade = LayoutValues.Number(fade);
        pane.pageMode = node["page"] == "true" || component is UiList { flow: ListFlow.Pages };
        pane.snapToItem = node["snap"] == "true";
        pane.bounces = node["bounce"] != "false";
        pane.touchEffect = node["drag"] != "false";
    }

    /// <summary>When the children are there.</summary>
    private void After(LayoutNode node, UiComponent component)
    {
        if (node["mask"] is { } mask) component.mask = named[mask] as UiGraph;
        if (node["hole"] is { } hole) component.hole = named[hole] as UiGraph;
    }

    /// <summary>What a component shows, once it is complete. Placed components take these too.</summary>
    private void Contents(LayoutNode node, UiObject element)
    {
        if (element is not UiComponent component) return;
        if (element is UiButton button)
        {
            if (node["mode"] is { } mode) button.mode = Word<ButtonMode>(mode);
            if (node["sound"] is { } sound) button.sound = sound;
            if (node["press"] is { } press) button.shrinks = press == "shrink";
            if (node["selected"] is { } selected) button.selected = LayoutValues.Flag(selected);
        }
        if (element is UiProgressBar bar)
        {
            if (node["min"] is { } min) bar.min = LayoutValues.Number(min);
            if (node["max"] is { } max) bar.max = LayoutValues.Number(max);
            if (node["caption"] is { } caption) bar.caption = Word<ValueCaption>(caption);
            if (node["value"] is { } value) bar.value = LayoutValues.Number(value);
            if (bar is UiSlider slider && node["whole"] is { } whole) slider.wholeNumbers = LayoutValues.Flag(whole);
        }
        if (element is UiComboBox combo)
        {
            if (node["values"] is { } values) combo.values = values.Split('|');
            if (node["items"] is { } items) combo.items = items.Split('|');
            if (node["picks"] is { } picked) combo.Picks(owner.GetController(picked)!);
        }
        if (element is not UiList && (node["title"] ?? node["text"]) is { } title) component.title = title;
        if (element is not UiList && node["icon"] is { } icon) component.icon = icon;
        if (node["pages"] is { } pages) component.SetPages(pages);
        if (node["selects"] is { } selects && element is UiButton tab && LayoutValues.Conditions(selects) is { } condition)
            tab.Selects(owner.GetController(condition[0].Controller)!, condition[0].Pages[0]);
        if (element is UiList list)
        {
            if (node["picks"] is { } picks) list.Picks(owner.GetController(picks)!);
            if (node["turns"] is { } turns) list.Turns(owner.GetController(turns)!);
            if (node["virtual"] == "true") list.SetVirtual();
            if (node["count"] is { } count) list.numItems = int.Parse(count);
        }
    }

    private void Text(LayoutNode node, UiText text)
    {
        bool isCaption = node.Name == "title" && file.Root.Tag is "button" or "label" && file.Root["style"] != null;
        text.style = node["style"] ?? (isCaption ? "caption" : "text.body");
        text.align = Share(node["align"], 0);
        if (node["valign"] is { } valign) text.valign = Share(valign, 0);
        if (node["wrap"] is { } wrap) text.wrap = LayoutValues.Flag(wrap);
        if (node["fit"] is { } fit) text.fit = Word<TextFit>(fit);
        if (node["fontSize"] is { } fontSize) text.fontSize = LayoutValues.Number(fontSize);
        text.text = (node["text"] ?? "").Replace("\\n", "\n");
    }

    private static void Input(LayoutNode node, UiInput input)
    {
        if (node["style"] is { } style) input.style = style;
        if (node["textStyle"] is { } textStyle) input.textStyle = textStyle;
        input.promptText = node["prompt"] ?? "";
        input.maxLength = int.Parse(node["maxLength"] ?? "0");
        input.displayAsPassword = node["password"] == "true";
        input.singleLine = node["lines"] != "many";
        input.onlyDigits = node["only"] == "digits";
        input.align = Share(node["align"], 0);
        input.text = node["text"] ?? "";
    }

    private static void Graph(LayoutNode node, UiGraph graph)
    {
        graph.shape = Word<GraphShape>(node["shape"] ?? (node["color"] != null ? "rect" : "none"));
        if (node["below"] is { } below) graph.below = Color(below);
        if (node["radius"] is { } radius) graph.radius = LayoutValues.Number(radius);
        if (node["line"] is { } line) graph.line = LayoutValues.Number(line);
        if (node["lineColor"] is { } lineColor) graph.lineColor = Color(lineColor);
    }

    private static void List(LayoutNode node, UiList list)
    {
        list.defaultItem = node["item"] ?? "";
        list.flow = Word<ListFlow>(node["layout"]);
        list.MakeScrollable(list.flow is ListFlow.Row or ListFlow.Pages ? ScrollWay.Horizontal : ScrollWay.Vertical);
        var gap = Pair(node["gap"] ?? "0");
        (list.columnGap, list.lineGap) = (gap.X, gap.Y);
        list.columnCount = int.Parse(node["columns"] ?? "0");
        list.lineCount = int.Parse(node["rows"] ?? "0");
        list.align = Share(node["align"], 0);
        list.valign = Share(node["valign"], 0);
        list.selectionMode = node["select"] switch { "none" => SelectionMode.None, "many" => SelectionMode.Many, _ => SelectionMode.One };
    }

    private static float Share(string? word, float usual) =>
        word switch { "left" or "top" => 0, "center" or "middle" => .5f, "right" or "bottom" => 1, _ => usual };

    private static T Word<T>(string? word) where T : struct, Enum => word == null ? default : Enum.Parse<T>(word, true);
}
