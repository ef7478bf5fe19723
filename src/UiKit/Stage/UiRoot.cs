using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>The canvas itself. Its children are the open views, in drawing order.</summary>
public sealed class UiRoot : UiComponent
{
    private readonly List<(UiObject Popup, UiObject? Opener)> popups = [];
    private readonly List<string> blocks = [];
    private UiGraph? shade;

    internal UiRoot()
    {
        Name = "root";
        opaque = false;
    }

    public static UiRoot Ins => UiStage.Current.Root;

    // ---- the whole interface switched off for a while ----

    /// <summary>
    /// Blocks all touches until the result is disposed. Several owners can do so at the same time; touches are blocked until all of them
    /// are done.
    /// </summary>
    public IDisposable BlockTouches(string why) => new Block(this, why);

    public bool IsBlocked => blocks.Count > 0;

    private sealed class Block : IDisposable
    {
        private readonly UiRoot root;
        private readonly string why;
        private bool ended;

        public Block(UiRoot root, string why)
        {
            (this.root, this.why) = (root, why);
            root.blocks.Add(why);
        }

        public void Dispose()
        {
            if (!ended) root.blocks.Remove(why);
            ended = true;
        }
    }

    // ---- pop-ups: closed by a touch elsewhere ----

    /// <summary>Shows an element below another one, above it where there is more room, or in the middle.</summary>
    public void ShowPopup(UiObject popup, UiObject? next = null)
    {
        HidePopup(popup);
        popup.DrawOrder = 1000;
        if (next != null)
        {
            var box = next.CanvasBox;
            float y = box.Bottom + popup.height <= height || box.Top < popup.height ? box.Bottom : box.Top - popup.height;
            popup.SetPosition(Math.Clamp(box.Left, 0, Math.Max(0, width - popup.width)), Math.Clamp(y, 0, Math.Max(0, height - popup.height)));
        }
        else popup.SetPosition((width - popup.width) / 2, (height - popup.height) / 2);
        popups.Add((popup, next));
        AddChild(popup);
    }

    public void HidePopup(UiObject? popup = null)
    {
        foreach (var shown in popups.ToArray())
            if (popup == null || shown.Popup == popup)
            {
                popups.Remove(shown);
                if (shown.Popup is UiWindow window) window.Hide();
                RemoveChild(shown.Popup);
            }
    }

    public bool HasPopup => popups.Count > 0;

    /// <summary>
    /// Closes all pop-ups that the touch lies outside of. Returns true if it hit the element that opened one: the touch then only closes
    /// the pop-up.
    /// </summary>
    internal bool ClosePopupsOutside(UiObject? target)
    {
        bool closed = false;
        for (int i = popups.Count - 1; i >= 0 && i < popups.Count; i--)
        {
            var (popup, opener) = popups[i];
            if (IsIn(target, popup)) break;
            HidePopup(popup);
            closed |= IsIn(target, opener);
        }
        return closed;
    }

    private static bool IsIn(UiObject? element, UiObject? around)
    {
        if (around == null) return false;
        while (element != null && element != around) element = element.Parent;
        return element != null;
    }

    // ---- windows ----

    internal void ShowWindow(UiWindow window)
    {
        AddChild(window);
        ArrangeShade();
    }

    internal void HideWindow(UiWindow window)
    {
        popups.RemoveAll(shown => shown.Popup == window);
        RemoveChild(window);
        ArrangeShade();
    }

    /// <summary>A dimming layer lies directly below the topmost modal window.</summary>
    private void ArrangeShade()
    {
        var top = _children.LastOrDefault(static child => child is UiWindow { IsModal: true });
        if (top == null)
        {
            shade?.RemoveFromParent();
            return;
        }
        shade ??= new UiGraph { Name = "shade", Shape = GraphShape.Rect, Color = new SKColor(0xD4160C2A) };
        shade.onClick.Add(Nothing);
        shade.CoverCanvas();
        shade.DrawOrder = top.DrawOrder == 0 ? 0 : top.DrawOrder - 1;
        shade.RemoveFromParent();
        InsertChild(shade, IndexOfChild(top));
    }

    private static void Nothing() { }
}
