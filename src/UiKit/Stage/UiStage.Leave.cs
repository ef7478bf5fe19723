using SkiaSharp;

namespace Toybox.UiKit;

// The closing animation of views. A closed view is removed immediately, so the animation shows a recording of its last frame.
public sealed partial class UiStage
{
    // A backdrop also fades in within FadeSeconds.
    private const double ShrinkSeconds = .2, FadeSeconds = .15;

    private readonly List<ClosingPicture> closingPictures = [];

    /// <summary>Starts the closing animation of a view that is about to be removed. Dialogs shrink, and all other views fade out.</summary>
    /// <param name="backdrop">The dark layer behind a dialog, which only fades out; null for other views.</param>
    public void AnimateLeaving(UiComponent view, UiObject? backdrop)
    {
        // Single pictures, as tests take them, show no animation. A view that is transparent by now has faded out by its own animation.
        if (!IsWatched || view.Parent != Root || view.alpha < 1) return;
        int index = Root.IndexOfChild(view);
        if (backdrop != null) AnimateLeaving(Record(element => element == backdrop), index, FadeSeconds, toScale: 1);
        var content = Record(element => element != backdrop && SelfAndParents(element).Contains(view));
        if (backdrop == null) AnimateLeaving(content, index, FadeSeconds, toScale: 1);
        else AnimateLeaving(content, index, ShrinkSeconds, toScale: .5f);
    }

    /// <summary>Records the part of the last frame that consists of these elements.</summary>
    private SKPicture Record(Func<UiObject, bool> isIncluded)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(new(0, 0, Root.width * scale, Root.height * scale));
        for (int i = 0; i < items.Count; i++)
        {
            var item = items[i];
            int end = item.IsLayer ? item.End : i + 1;
            if (!isIncluded(item.Element)) continue;
            // A live model is disposed together with its view, so it can't be recorded.
            if (!items[i..end].Exists(static inner => inner.Element.IsLive || inner.Element.IsDisposed))
                PaintItems(canvas, SKMatrix.CreateScale(scale, scale), new(0, 0, Root.width, Root.height), i, end);
            i = end - 1;
        }
        return recorder.EndRecording();
    }

    private void AnimateLeaving(SKPicture recording, int viewIndex, double seconds, float toScale)
    {
        var image = new ClosingPicture(recording, scale, viewIndex) { Size = Root.Size, pivot = new(.5f, .5f) };
        closingPictures.Add(image);
        Tween.Run(0, 1, seconds, progress =>
        {
            float size = float.Lerp(1, toScale, progress);
            image.SetScale(size, size);
            image.alpha = 1 - progress;
            Repaint();
        }).With(Ease.QuadIn).Unscaled().Done(() =>
        {
            closingPictures.Remove(image);
            recording.Dispose();
        });
    }

    /// <summary>
    /// Draws the pictures of closed views that were among the root's children from one index to the other. So they stay below views that are
    /// opened in the meantime.
    /// </summary>
    private void CollectClosingPictures(int from, int to, in SKRect clip)
    {
        foreach (var image in closingPictures)
            if (image.ViewIndex >= from && image.ViewIndex <= to) Collect(image, SKMatrix.Identity, clip, default);
    }

    private sealed class ClosingPicture(SKPicture recording, float pixelScale, int viewIndex) : UiObject
    {
        public int ViewIndex => viewIndex;

        protected internal override void Draw(in DrawContext context)
        {
            // The recording is in screen pixels.
            context.Canvas.Scale(1 / pixelScale);
            context.Canvas.DrawPicture(recording);
        }
    }
}
