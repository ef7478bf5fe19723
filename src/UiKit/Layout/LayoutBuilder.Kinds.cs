/*
 * Copies the attributes of a layout tag to the element created for it, in steps that BuildElement
 * and Build run at different moments. An inner text is read before it is placed, attributes of a
 * single type after placement but before the children exist, a hole once the children are in
 * elementsByName, and content after the element has joined its parent. For the root, content waits
 * until FinishBuilding has run. The tag of a component from another file skips ReadOwnAttributes
 * and reaches only ReadContent here. Controllers are looked up in the owner, which received them
 * before its elements were built.
 */
using SkiaSharp;
using Toybox.UiKit.Drawing;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit;

// Reads the attributes of the individual element types. The build has already checked that the values are valid and the names in them exist.
internal sealed partial class LayoutBuilder
{
    /// <summary>Reads the attributes that only this type of element has, before its children are created.</summary>
    private void ReadOwnAttributes(LayoutNode node, UiObject element)
    {
        switch (element)
        {
            case UiInput input: ReadInput(node, input); break;
            case UiFrame frame:
                frame.Style = node["style"] ?? "";
                frame.Param = node["param"] ?? "";
                // If the layout or its pages set a state, a tap must not change it.
                frame.FollowsButton = node["state"] == null && !node.Children.Exists(static page => page["state"] != null);
                if (node["state"] is { } state) frame.State = ParseEnum<FrameState>(state);
                break;
            case UiImage image:
                image.icon = node["icon"] ?? "";
                image.Fill = ParseEnum<PictureFill>(node["fill"]);
                // "both" sets both flips; without the attribute, null matches neither word and
                // both are false.
                image.FlipX = node["flip"] is "x" or "both";
                image.FlipY = node["flip"] is "y" or "both";
                break;
            case UiLoader loader:
                loader.Fill = ParseEnum<PictureFill>(node["fill"]);
                // The url is resolved against the package of this layout file. A missing or empty
                // one becomes "" without going through AddressOf.
                loader.Url = node["url"] is { Length: > 0 } url ? UiFactory.AddressOf(url, file.Package) : "";
                break;
            case UiGraph graph: ReadGraph(node, graph); break;
            // CreateElement has already set Flow from the tag, so only "row" and "column" match. A
            // plain "group" falls through the switch unchanged.
            case UiGroup { Flow: not GroupFlow.None } group:
                // A row or column needs only one gap.
                group.Gap = LayoutValues.Number(LayoutValues.Words(node["gap"] ?? "0")[0]);
                group.Align = AlignmentOf(node["align"]);
                // Without the attribute, elements in a row are centred vertically, while those in
                // a column start at the top.
                group.VerticalAlign = AlignmentOf(node["verticalAlign"], fallback: group.Flow == GroupFlow.Row ? .5f : 0);
                break;
            case UiList list: ReadList(node, list); break;
        }
        // A list is a component too, so it passes through ReadList first and then through here,
        // where its "scroll" attribute can replace the direction that ReadList chose.
        if (element is UiComponent component) ReadComponent(node, component);
        // ReadGraph only tests whether "color" is present; its value, hexadecimal or a name from
        // the theme, is applied here.
        if (element is IColored colored && node["color"] is { } color) colored.Color = Color(color);
    }

    /// <summary>Reads the attributes that all components have.</summary>
    private static void ReadComponent(LayoutNode node, UiComponent component)
    {
        if (node["style"] is { } style) component.Style = style;
        // Must follow the style, because the parameter goes to the background and is dropped if
        // the component has none at this point.
        if (node["param"] is { } param && component.Background is { } background) background.Param = param;
        if (node["clip"] is { } clip) component.ClipsContent = LayoutValues.Flag(clip);
        if (node["opaque"] is { } opaque) component.opaque = LayoutValues.Flag(opaque);
        if (node["hidesBelow"] is { } hides) component.HidesViewsBelow = LayoutValues.Flag(hides);
        if (node["entrance"] is { } entrance && component is UiList list) list.Entrance = ParseEnum<UiAnimation>(entrance);
        if (node["titleSize"] is { } titleSize) component.TitleSize = LayoutValues.Number(titleSize);
        if (node["scroll"] is { } direction) component.MakeScrollable(ParseEnum<ScrollDirection>(direction));
        // The remaining attributes belong to the scroll pane and are ignored without one, so this
        // check must stay below MakeScrollable.
        if (component.scrollPane is not { } pane) return;
        // "8 4" gives left 8, top 4, right 8, bottom 4. Three numbers make Sides return null, and
        // the padding stays as it was.
        if (node["padding"] is { } padding && LayoutValues.Sides(padding) is { } sides) pane.Padding = new(sides[0], sides[1], sides[2], sides[3]);
        if (node["fade"] is { } fade) pane.FadeLength = LayoutValues.Number(fade);
        // A list with the layout "pages" stops at pages even with page="false".
        pane.StopsAtPages = node["page"] == "true" || component is UiList { Flow: ListFlow.Pages };
        // Dragging is on unless the layout says "false", so a missing attribute means true.
        pane.IsDraggable = node["drag"] != "false";
    }

    /// <summary>The hole is one of the children, so this is called after they were created.</summary>
    private void ReadHole(LayoutNode node, UiComponent component)
    {
        // The name must be in elementsByName, or the lookup throws. An element that isn't a
        // UiGraph gives null.
        if (node["hole"] is { } hole) component.Hole = elementsByName[hole] as UiGraph;
    }

    /// <summary>Sets the content of a finished component. Components from other files support these attributes too.</summary>
    private void ReadContent(LayoutNode node, UiObject element)
    {
        if (element is not UiComponent component) return;
        if (element is UiButton button)
        {
            if (node["mode"] is { } mode) button.ButtonMode = ParseEnum<ButtonMode>(mode);
            if (node["press"] is { } press) button.ShrinksWhenPressed = press == "shrink";
            if (node["selected"] is { } selected) button.selected = LayoutValues.Flag(selected);
        }
        if (element is UiProgressBar bar)
        {
            // The range is set before the value, so that the value meets the limits of this layout
            // and not the previous ones.
            if (node["min"] is { } min) bar.min = LayoutValues.Number(min);
            if (node["max"] is { } max) bar.max = LayoutValues.Number(max);
            if (node["caption"] is { } caption) bar.Caption = ParseEnum<ValueCaption>(caption);
            if (node["value"] is { } value) bar.value = LayoutValues.Number(value);
            if (bar is UiSlider slider && node["wholeNumbers"] is { } whole) slider.WholeNumbers = LayoutValues.Flag(whole);
        }
        if (element is UiComboBox combo)
        {
            // "a|b" gives two items; an empty attribute gives one empty item, not none.
            if (node["items"] is { } items) combo.Items = items.Split('|');
            if (node["picks"] is { } controller) combo.BindSelection(owner.FindController(controller)!);
        }
        // "title" wins if both are set, even if it is empty, because ?? only skips null.
        if ((node["title"] ?? node["text"]) is { } title) component.title = title;
        if (node["icon"] is { } icon) component.icon = icon;
        if (node["pages"] is { } pages) component.SetPages(pages);
        // Only the first page of the first condition counts: "tab=bag,gear vip=yes" binds the
        // button to the page "bag" of the controller "tab".
        if (node["selects"] is { } selects && element is UiButton tab && LayoutValues.Conditions(selects) is [var page, ..])
            tab.BindToPage(owner.FindController(page.Controller)!, page.Pages[0]);
        if (element is UiList list)
        {
            if (node["picks"] is { } picks) list.BindSelection(owner.FindController(picks)!);
            if (node["turns"] is { } turns) list.BindPage(owner.FindController(turns)!);
            if (node["virtual"] == "true") list.MakeVirtual();
            // The count is set last, when the bindings and the virtual mode are in place.
            if (node["count"] is { } count) list.numItems = int.Parse(count);
        }
    }

    private void ReadText(LayoutNode node, UiText text)
    {
        // The title of a button or label uses the text style of the frame behind it.
        bool isCaption = node.Name == "title" && file.Root.Tag is "button" or "label" && file.Root["style"] != null;
        // An explicit style comes first, then "caption", then "text.body". The caption test looks
        // at the root of the file, so the title of a button nested in a "component" file gets
        // "text.body".
        text.Style = node["style"] ?? (isCaption ? "caption" : "text.body");
        text.Align = AlignmentOf(node["align"]);
        if (node["verticalAlign"] is { } verticalAlign) text.VerticalAlign = AlignmentOf(verticalAlign);
        if (node["wrap"] is { } wrap) text.WrapsLines = LayoutValues.Flag(wrap);
        if (node["fit"] is { } fit) text.Fit = ParseEnum<TextFit>(fit);
        if (node["fontSize"] is { } fontSize) text.FontSize = LayoutValues.Number(fontSize);
        // XML turns a real line break inside an attribute into a space, so layouts write a
        // backslash and an n instead.
        text.text = (node["text"] ?? "").Replace("\\n", "\n");
    }

    private static void ReadInput(LayoutNode node, UiInput input)
    {
        if (node["style"] is { } style) input.Style = style;
        input.Prompt = node["prompt"] ?? "";
        input.MaxLength = int.Parse(node["maxLength"] ?? "0");
        input.IsPassword = node["password"] == "true";
        // Anything but "many" means a single line, including a missing attribute.
        input.SingleLine = node["lines"] != "many";
        input.OnlyDigits = node["only"] == "digits";
        input.Align = AlignmentOf(node["align"]);
        input.text = node["text"] ?? "";
    }

    private static void ReadGraph(LayoutNode node, UiGraph graph)
    {
        // Without "shape", a graph that has a "color" becomes a rectangle and any other stays
        // "none", so "lineColor" alone doesn't choose a shape.
        graph.Shape = ParseEnum<GraphShape>(node["shape"] ?? (node["color"] != null ? "rect" : "none"));
        if (node["colorBelow"] is { } colorBelow) graph.ColorBelow = Color(colorBelow);
        if (node["radius"] is { } radius) graph.CornerRadius = LayoutValues.Number(radius);
        if (node["lineWidth"] is { } lineWidth) graph.LineWidth = LayoutValues.Number(lineWidth);
        if (node["lineColor"] is { } lineColor) graph.LineColor = Color(lineColor);
    }

    private static void ReadList(LayoutNode node, UiList list)
    {
        list.RowLayout = node["item"] ?? "";
        list.Flow = ParseEnum<ListFlow>(node["layout"]);
        // Needs Flow from the line before: rows and pages scroll horizontally, the other layouts
        // vertically.
        list.MakeScrollable(list.Flow is ListFlow.Row or ListFlow.Pages ? ScrollDirection.Horizontal : ScrollDirection.Vertical);
        // "8" sets both gaps to 8; "8 4" sets 8 between columns and 4 between rows.
        var gap = ParsePair(node["gap"] ?? "0");
        (list.ColumnGap, list.RowGap) = (gap.X, gap.Y);
        list.ColumnCount = int.Parse(node["columns"] ?? "0");
        list.RowCount = int.Parse(node["rows"] ?? "0");
        list.Align = AlignmentOf(node["align"]);
        list.VerticalAlign = AlignmentOf(node["verticalAlign"]);
        list.SelectionMode = node["select"] switch { "none" => SelectionMode.None, "many" => SelectionMode.Many, _ => SelectionMode.One };
    }

    /// <summary>0 = left or top, .5 = in the middle, 1 = right or bottom.</summary>
    private static float AlignmentOf(string? word, float fallback = 0) =>
        word switch { "left" or "top" => 0, "center" or "middle" => .5f, "right" or "bottom" => 1, _ => fallback };

    /// <summary>
    /// A missing word gives the enum's member with the value 0, so reordering such an enum changes
    /// the defaults of layouts. Case is ignored, so "stretch" finds Stretch, but the names must
    /// otherwise equal the words in LayoutRules; an unknown word throws.
    /// </summary>
    private static T ParseEnum<T>(string? word) where T : struct, Enum =>
        word == null ? default : Enum.Parse<T>(word, ignoreCase: true);
}
