using SkiaSharp;

namespace Toybox.UiKit;

// Finds visual mistakes on a finished screen. The gallery prints them along with its pictures.
public sealed partial class UiStage
{
    private const float SmallestText = 18;

    /// <summary>Finds texts that are cut off, tiny or overlapping, and buttons that can't be reached by a finger.</summary>
    public IReadOnlyList<string> Review()
    {
        Collect();
        // Collect has replaced the data that the next frame is compared with, so everything must be redrawn.
        RepaintAll();
        var found = new List<string>();
        var texts = new List<(UiText Text, SKRect Box)>();
        foreach (var item in items)
        {
            if (item.IsLayer) continue;
            var area = item.Matrix.MapRect(new(0, 0, item.Element.width, item.Element.height));
            if (item.Element is not UiText text)
            {
                // A text that was painted over can no longer overlap others.
                if (item.Element is UiFrame or UiGraph { Shape: not GraphShape.None } or UiInput) texts.RemoveAll(other => Covers(area, other.Box));
                continue;
            }
            if (text.text.Trim().Length == 0) continue;
            if (text.IsCut) found.Add($"{text.Path} is cut: \"{text.text}\"");
            float size = text.FontSize * item.Matrix.ScaleY;
            if (size is > 0 and < SmallestText && item.Matrix.SkewX == 0 && !IsFaded(text))
                found.Add($"{text.Path} is only {size:0} px high: \"{text.text}\"");
            var ink = SKRect.Intersect(item.Matrix.MapRect(InkOf(text)), item.Clip);
            foreach (var (other, box) in texts)
                if (Overlap(ink, box) > .12f) found.Add($"{text.Path} \"{text.text}\" lies over {other.Path} \"{other.text}\"");
            if (ink is { Width: > 0, Height: > 0 }) texts.Add((text, ink));
            if (ink.Left < -1 || ink.Right > Root.width + 1) found.Add($"{text.Path} reaches out of the canvas: \"{text.text}\"");
        }
        // While something blocks the whole interface, nothing is meant to be tapped.
        if (!Root.IsBlocked) FindUnreachable(Root, found);
        return found;
    }

    /// <summary>The area of the letters in an element, without the empty space above and below.</summary>
    private static SKRect InkOf(UiText text) => SKRect.Create(
        (text.width - text.TextWidth) * text.Align,
        (text.height - text.TextHeight) * text.VerticalAlign + text.TextHeight * .15f,
        text.TextWidth,
        text.TextHeight * .7f);

    // Elements that are still fading in, or that are faded because they are far away, aren't meant to be read.
    private static bool IsFaded(UiObject? element) => element != null && (element.alpha < .9f || IsFaded(element.Parent));

    private static bool Covers(SKRect ground, SKRect ink) =>
        SKRect.Intersect(ground, ink) is var both && both.Width * both.Height > ink.Width * ink.Height * .5f;

    private static float Overlap(SKRect a, SKRect b)
    {
        var both = SKRect.Intersect(a, b);
        return both.Width <= 0 || both.Height <= 0 ? 0 : both.Width * both.Height / Math.Min(a.Width * a.Height, b.Width * b.Height);
    }

    private void FindUnreachable(UiComponent component, List<string> found)
    {
        // Elements below an open dialog are intentionally unreachable.
        var top = Root._children.LastOrDefault(static child => child.IsShown && child.touchable);
        foreach (var child in component != Root ? component._children : top is null ? [] : [top])
        {
            if (child is not UiComponent { IsShown: true, touchable: true } inner) continue;
            var box = inner.CanvasBox;
            if (inner is UiButton button && inner.HasTouchHandler && box.Left >= 0 && box.Top >= 0 && box.Right <= Root.width
                && box.Bottom <= Root.height && !IsScrolledAway(inner, box) && !IsUnderSheet(box))
                try
                {
                    TouchSimulator.PlaceOn(button);
                }
                catch (InvalidOperationException e)
                {
                    found.Add(e.Message);
                }
            FindUnreachable(inner, found);
        }
    }

    // A sheet inside a screen blocks everything below it with a touch area as large as the canvas.
    private bool IsUnderSheet(SKRect box) =>
        HitTest(new(box.MidX, box.MidY)) is UiGraph shield && shield.CanvasBox.Width >= Root.width && shield.CanvasBox.Height >= Root.height;

    private static bool IsScrolledAway(UiObject element, SKRect box)
    {
        for (var up = element.Parent; up != null; up = up.Parent)
            if (up.ClipsContent && !up.CanvasBox.IntersectsWith(SKRect.Inflate(box, -8, -8))) return true;
        return false;
    }
}
