using SkiaSharp;

namespace Toybox.UiKit;

// Fades a list at its edges if it lies on an opaque panel: a small picture of the panel, the "ground", is drawn over the list's edge. Drawing
// the whole list into a layer would cost several times as much as the list itself.
public sealed partial class UiStage
{
    // A list has at most four strips, one at each edge. All other pictures are from earlier sizes of the list.
    private const int MaxGroundPictures = 8;

    /// <summary>Draws the ground over one edge of the list. Only called if an opaque panel lies under the whole strip.</summary>
    /// <param name="toPixels">Converts positions on the canvas to pixels of the target.</param>
    /// <param name="dirtyRect">The part of the canvas that is being painted.</param>
    /// <param name="box">Where the strip is on the canvas.</param>
    /// <param name="listIndex">The index of the list's layer in the items. All items before it can be part of the ground.</param>
    private void PaintGround(
        SKCanvas canvas, in SKMatrix toPixels, in SKRect dirtyRect, ScrollPane pane, SKRect box, in FadingStrip strip, int listIndex)
    {
        if (!box.IntersectsWith(dirtyRect)) return;
        var pixels = SKRectI.Ceiling(toPixels.MapRect(box), outwards: true);
        int first = OpaqueItemUnder(box, listIndex), key = HashOfGround(box, pixels, first, listIndex);
        if (!pane.GroundPictures.TryGetValue(strip.Box, out var cached) || cached.Key != key)
        {
            cached.Picture?.Dispose();
            if (pane.GroundPictures.Count > MaxGroundPictures) pane.ForgetGroundPictures();
            pane.GroundPictures[strip.Box] = cached = (key, PictureOfGround(toPixels, pane, box, pixels, strip, first, listIndex));
        }
        canvas.SetMatrix(SKMatrix.Identity);
        canvas.DrawImage(cached.Picture, pixels.Left, pixels.Top, new SKSamplingOptions(SKFilterMode.Nearest));
    }

    /// <summary>Changes whenever the ground looks different.</summary>
    private int HashOfGround(in SKRect box, in SKRectI pixels, int first, int end)
    {
        var key = new HashCode();
        key.Add(pixels);
        for (int i = first; i < end; i++)
            if (!items[i].IsLayer && items[i].Box.IntersectsWith(box))
            {
                key.Add(items[i].Element);
                key.Add(items[i].Element.DrawVersion);
                key.Add(items[i].Effects);
                key.Add(items[i].Matrix);
            }
        return key.ToHashCode();
    }

    private SKImage PictureOfGround(in SKMatrix toPixels, ScrollPane pane, in SKRect box, in SKRectI pixels, in FadingStrip strip, int first, int end)
    {
        using var surface = SKSurface.Create(new SKImageInfo(pixels.Width, pixels.Height));
        var canvasToPicture = toPixels.PostConcat(SKMatrix.CreateTranslation(-pixels.Left, -pixels.Top));
        PaintItems(surface.Canvas, canvasToPicture, box, first, end);
        surface.Canvas.SetMatrix(canvasToPicture.PreConcat(pane.Owner.CanvasMatrix));
        strip.Fade(surface.Canvas, isGround: true);
        return surface.Snapshot();
    }
}
