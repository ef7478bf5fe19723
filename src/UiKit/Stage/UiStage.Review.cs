using SkiaSharp;

namespace Toybox.UiKit;

// Finds visual mistakes on a finished screen. The gallery (./dev gallery) prints them along with its pictures.
public sealed partial class UiStage
{
    private const float MinFontSize = 18;
    // How much of a text may lie under another one. Texts of neighbouring lines touch slightly.
    private const float MaxOverlap = .12f;

    /// <summary>Finds texts that are cut off, tiny or overlapping, and buttons that can't be reached by a finger.</summary>
    public IReadOnlyList<string> Review()
    {
        Collect();
        // Collect has replaced the data that the next frame is compared with, so everything must be redrawn.
        RepaintAll();
        var mistakes = new List<string>();
        // The visible texts so far, each with the area of its letters.
        var texts = new List<(UiText Text, SKRect Letters)>();
        foreach (var item in items)
        {
            if (item.IsLayer) continue;
            var area = item.Matrix.MapRect(new(0, 0, item.Element.width, item.Element.height));
            if (item.Element is not UiText text)
            {
                // A text that was painted over can no longer overlap others.
                bool isOpaque = item.Element is UiFrame or UiGraph { Shape: not GraphShape.None } or UiInput;
                if (isOpaque) texts.RemoveAll(other => Covers(area, other.Letters));
                continue;
            }
            if (text.text.Trim().Length == 0) continue;
            if (text.IsCut) mistakes.Add($"{text.Path} is cut: \"{text.text}\"");
            float size = text.FontSize * item.Matrix.ScaleY;
            // ScaleY isn't the scale of a rotated text, so its size isn't checked.
            bool isRotated = item.Matrix.SkewX != 0;
            if (size is > 0 and < MinFontSize && !isRotated && !IsFaded(text))
                mistakes.Add($"{text.Path} is only {size:0} px high: \"{text.text}\"");
            var letters = SKRect.Intersect(item.Matrix.MapRect(LettersOf(text)), item.Clip);
            foreach (var (other, otherLetters) in texts)
                if (Overlap(letters, otherLetters) > MaxOverlap)
                    mistakes.Add($"{text.Path} \"{text.text}\" lies over {other.Path} \"{other.text}\"");
            if (letters is { Width: > 0, Height: > 0 }) texts.Add((text, letters));
            if (letters.Left < -1 || letters.Right > Root.width + 1)
                mistakes.Add($"{text.Path} reaches out of the canvas: \"{text.text}\"");
        }
        // While something blocks the whole interface, nothing is meant to be tapped.
        if (!Root.IsBlocked) FindUnreachable(Root, mistakes);
        return mistakes;
    }

    /// <summary>The area of the letters in an element, without the empty space above and below.</summary>
    private static SKRect LettersOf(UiText text) => SKRect.Create(
        (text.width - text.TextWidth) * text.Align,
        (text.height - text.TextHeight) * text.VerticalAlign + text.TextHeight * .15f,
        text.TextWidth,
        text.TextHeight * .7f);

    // Elements that are still fading in, or that are faded because they are far away, aren't meant to be read.
    private static bool IsFaded(UiObject? element) => element != null && (element.alpha < .9f || IsFaded(element.Parent));

    /// <summary>Whether an area covers more than half of the letters.</summary>
    private static bool Covers(SKRect area, SKRect letters)
    {
        var covered = SKRect.Intersect(area, letters);
        return covered.Width * covered.Height > letters.Width * letters.Height * .5f;
    }

    /// <summary>How much of the smaller area lies within the other, from 0 to 1.</summary>
    private static float Overlap(SKRect a, SKRect b)
    {
        var both = SKRect.Intersect(a, b);
        return both.Width <= 0 || both.Height <= 0 ? 0 : both.Width * both.Height / Math.Min(a.Width * a.Height, b.Width * b.Height);
    }

    /// <summary>Adds a message for each button inside a component that a player can't tap.</summary>
    private void FindUnreachable(UiComponent component, List<string> mistakes)
    {
        IEnumerable<UiObject> children = component._children;
        // Elements below an open dialog are intentionally unreachable, so only the topmost view is checked.
        if (component == Root) children = children.Where(static child => child.IsShown && child.touchable).TakeLast(1);
        foreach (var child in children)
        {
            if (child is not UiComponent { IsShown: true, touchable: true } inner) continue;
            if (inner is UiButton { HasTouchHandler: true } button && ShouldBeReachable(button))
                try
                {
                    TouchSimulator.PlaceOn(button);
                }
                catch (InvalidOperationException e)
                {
                    mistakes.Add(e.Message);
                }
            FindUnreachable(inner, mistakes);
        }
    }

    private bool ShouldBeReachable(UiButton button)
    {
        var box = button.CanvasBox;
        bool isOnCanvas = box.Left >= 0 && box.Top >= 0 && box.Right <= Root.width && box.Bottom <= Root.height;
        return isOnCanvas && !IsScrolledAway(button, box) && !IsUnderSheet(box);
    }

    // A sheet inside a screen blocks everything below it with a touch area as large as the canvas.
    private bool IsUnderSheet(SKRect box) =>
        HitTest(new(box.MidX, box.MidY)) is UiGraph area && area.CanvasBox.Width >= Root.width && area.CanvasBox.Height >= Root.height;

    private static bool IsScrolledAway(UiObject element, SKRect box)
    {
        // If only the edge is still visible, there is no point to tap either.
        const float Edge = 8;
        for (var parent = element.Parent; parent != null; parent = parent.Parent)
            if (parent.ClipsContent && !parent.CanvasBox.IntersectsWith(SKRect.Inflate(box, -Edge, -Edge))) return true;
        return false;
    }
}
