namespace Toybox.UiKit;

/// <summary>Tells tests and scripts what a player can currently read on the screen.</summary>
public static class UiReader
{
    // Elements that are more transparent count as invisible.
    private const float MinAlpha = .01f;

    /// <summary>All texts on the canvas, in drawing order, including those that another element covers.</summary>
    public static IReadOnlyList<string> Texts()
    {
        var texts = new List<string>();
        Read(UiRoot.Ins, texts);
        return texts;
    }

    /// <summary>Whether the element is on the canvas, and neither the element nor one of its parents is hidden or transparent.</summary>
    public static bool IsVisible(UiObject element)
    {
        if (!element.IsOnStage) return false;
        for (UiObject? part = element; part != null; part = part.Parent)
            if (!part.IsShown || part.alpha <= MinAlpha) return false;
        return true;
    }

    /// <summary>An element's text, or the title of a component.</summary>
    public static string TextOf(UiObject element) => element switch
    {
        UiRichText rich => Drawing.RichText.WithoutMarks(rich.text),
        UiComponent component => component.title,
        _ => element.text,
    };

    private static void Read(UiObject element, List<string> texts)
    {
        if (!element.IsShown || element.alpha <= MinAlpha) return;
        if (element is UiText or UiInput)
        {
            string text = TextOf(element);
            bool isOnCanvas = element.CanvasBox.IntersectsWith(new(0, 0, UiRoot.Ins.width, UiRoot.Ins.height));
            if (text.Length > 0 && isOnCanvas) texts.Add(text);
        }
        if (element is not UiComponent component) return;
        for (int i = 0; i < component.ChildCount; i++) Read(component.ChildAt(i), texts);
    }
}
