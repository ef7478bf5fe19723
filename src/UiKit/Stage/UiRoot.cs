using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>The canvas itself. Its children are the open views, in drawing order.</summary>
public sealed class UiRoot : UiComponent
{
    private const int PopupDrawOrder = 1000;
    private const uint ShadeColor = 0xD4160C2A;

    private readonly List<(UiObject Popup, UiObject? Opener)> popups = [];
    /// <summary>The reasons why touches are blocked; there can be several at the same time.</summary>
    private readonly List<string> blocks = [];
    private UiGraph? shade;

    internal UiRoot()
    {
        Name = "root";
        opaque = false;
    }

    public static UiRoot Ins => UiStage.Current.Root;

    // ---- blocking the whole interface for a while ----

    /// <summary>Blocks all touches until the result is disposed. After several calls, all results must be disposed.</summary>
    public IDisposable BlockTouches(string reason) => new Block(this, reason);

    public bool IsBlocked => blocks.Count > 0;

    private sealed class Block : IDisposable
    {
        private readonly UiRoot root;
        private readonly string reason;
        private bool hasEnded;

        public Block(UiRoot root, string reason)
        {
            (this.root, this.reason) = (root, reason);
            root.blocks.Add(reason);
        }

        public void Dispose()
        {
            if (!hasEnded) root.blocks.Remove(reason);
            hasEnded = true;
        }
    }

    // ---- pop-ups, which a touch outside closes ----

    /// <summary>Shows a pop-up next to the element that opened it, or in the middle of the canvas.</summary>
    public void ShowPopup(UiObject popup, UiObject? opener = null)
    {
        HidePopup(popup);
        popup.DrawOrder = PopupDrawOrder;
        if (opener != null) PlaceBeside(popup, opener.CanvasBox);
        else popup.SetPosition((width - popup.width) / 2, (height - popup.height) / 2);
        popups.Add((popup, opener));
        AddChild(popup);
    }

    /// <summary>Places a pop-up below this box, or above if there is only enough space above.</summary>
    private void PlaceBeside(UiObject popup, SKRect box)
    {
        bool fitsBelow = box.Bottom + popup.height <= height, fitsAbove = box.Top >= popup.height;
        float y = fitsBelow || !fitsAbove ? box.Bottom : box.Top - popup.height;
        float maxX = Math.Max(0, width - popup.width), maxY = Math.Max(0, height - popup.height);
        popup.SetPosition(Math.Clamp(box.Left, 0, maxX), Math.Clamp(y, 0, maxY));
    }

    /// <summary>Closes this pop-up without disposing it; null = all.</summary>
    public void HidePopup(UiObject? popup = null)
    {
        foreach (var entry in popups.ToArray())
            if (popup == null || entry.Popup == popup)
            {
                popups.Remove(entry);
                // A window removes itself, and the next line then does nothing.
                if (entry.Popup is UiWindow window) window.Hide();
                RemoveChild(entry.Popup);
            }
    }

    public bool HasPopup => popups.Count > 0;

    /// <summary>
    /// Closes the pop-ups that don't contain the touched element. Returns true if the touch hit the opener of one of them. Such a touch must
    /// not become a tap, because it would open the pop-up again.
    /// </summary>
    internal bool ClosePopupsOutside(UiObject? touched)
    {
        bool hitOpener = false;
        // Closing a pop-up may close others too, so the index is compared with the count each time.
        for (int i = popups.Count - 1; i >= 0 && i < popups.Count; i--)
        {
            var (popup, opener) = popups[i];
            // The pop-ups before this one stay open, because it was opened from them.
            if (IsWithin(touched, popup)) break;
            HidePopup(popup);
            hitOpener |= IsWithin(touched, opener);
        }
        return hitOpener;
    }

    private static bool IsWithin(UiObject? element, UiObject? container)
    {
        if (container == null) return false;
        while (element != null && element != container) element = element.Parent;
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
        popups.RemoveAll(entry => entry.Popup == window);
        RemoveChild(window);
        ArrangeShade();
    }

    /// <summary>Puts the shade, which darkens everything and blocks its touches, directly below the topmost modal window.</summary>
    private void ArrangeShade()
    {
        var window = _children.LastOrDefault(static child => child is UiWindow { IsModal: true });
        if (window == null)
        {
            shade?.RemoveFromParent();
            return;
        }
        shade ??= new UiGraph { Name = "shade", Shape = GraphShape.Rect, Color = new SKColor(ShadeColor) };
        // With a handler, the shade receives touches. Without one, they would go through to the elements below. Adding the same method again
        // has no effect.
        shade.onClick.Add(DoNothing);
        shade.CoverCanvas();
        // Among children without a draw order, the index alone puts the shade below the window. All others are sorted by their order.
        shade.DrawOrder = window.DrawOrder == 0 ? 0 : window.DrawOrder - 1;
        // Removed first, so that the window's index doesn't count the shade.
        shade.RemoveFromParent();
        InsertChild(shade, IndexOfChild(window));
    }

    private static void DoNothing() { }
}
