namespace Toybox.UiKit;

/// <summary>What a player can currently read on the screen.</summary>
public static class UiReader
{
    /// <summary>All texts on the canvas, in drawing order. Texts under an opaque screen count as hidden.</summary>
    public static IReadOnlyList<string> Texts()
    {
        var texts = new List<string>();
        Read(UiRoot.Ins, texts);
        return texts;
    }

    /// <summary>The element is there, and neither hidden nor faded out, nor is anything around it.</summary>
    public static bool IsVisible(UiObject element)
    {
        if (!element.IsOnStage) return false;
        for (UiObject? up = element; up != null; up = up.Parent)
            if (!up.IsShown || up.alpha <= .01f) return false;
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
        if (!element.IsShown || element.alpha <= .01f) return;
        if (element is UiText or UiInput && TextOf(element) is { Length: > 0 } text
            && element.CanvasBox.IntersectsWith(new(0, 0, UiRoot.Ins.width, UiRoot.Ins.height)))
            texts.Add(text);
        if (element is not UiComponent component) return;
        for (int i = 0; i < component.ChildCount; i++) Read(component.ChildAt(i), texts);
    }
}
