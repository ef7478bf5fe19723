using SkiaSharp;

namespace Toybox.UiKit;

// Fades a list at its edges if it lies on a solid panel: a small picture of the panel is drawn over the list's edge. Drawing the whole list
// into a layer would cost several times as much as the list itself.
public sealed partial class UiStage
{
    private void PaintGround(SKCanvas canvas, in SKMatrix start, in SKRect part, ScrollPane pane, SKRect box, in FadingStrip strip, int index)
    {
        if (!box.IntersectsWith(part)) return;
        var pixels = SKRectI.Ceiling(start.MapRect(box), true);
        int first = GroundOf(box, index), key = KeyOf(box, pixels, first, index);
        if (!pane.GroundPictures.TryGetValue(strip.Box, out var kept) || kept.Key != key)
        {
            kept.Picture?.Dispose();
            if (pane.GroundPictures.Count > 8) pane.ForgetGround();
            pane.GroundPictures[strip.Box] = kept = (key, PictureOfGround(start, pane, box, pixels, strip, first, index));
        }
        canvas.SetMatrix(SKMatrix.Identity);
        canvas.DrawImage(kept.Picture, pixels.Left, pixels.Top, new SKSamplingOptions(SKFilterMode.Nearest));
    }

    private int KeyOf(in SKRect box, in SKRectI pixels, int first, int index)
    {
        var key = new HashCode();
        key.Add(pixels);
        for (int i = first; i < index; i++)
            if (!items[i].IsLayer && items[i].Box.IntersectsWith(box))
            {
                key.Add(items[i].Element);
                key.Add(items[i].Element.DrawVersion);
                key.Add(items[i].Effects);
                key.Add(items[i].Matrix);
            }
        return key.ToHashCode();
    }

    private SKImage PictureOfGround(in SKMatrix start, ScrollPane pane, in SKRect box, in SKRectI pixels, in FadingStrip strip, int first, int index)
    {
        using var surface = SKSurface.Create(new SKImageInfo(pixels.Width, pixels.Height));
        var moved = start.PostConcat(SKMatrix.CreateTranslation(-pixels.Left, -pixels.Top));
        Paint(surface.Canvas, moved, box, first, index);
        surface.Canvas.SetMatrix(moved.PreConcat(pane.Owner.CanvasMatrix));
        strip.Fade(surface.Canvas, isGround: true);
        return surface.Snapshot();
    }
}
