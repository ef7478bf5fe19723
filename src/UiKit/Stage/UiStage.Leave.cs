using SkiaSharp;

namespace Toybox.UiKit;

// A closed view is removed immediately. The closing animation shows a recording of its last frame.
public sealed partial class UiStage
{
    private const double ShrinkSeconds = .2, FadeSeconds = .15;

    private readonly List<ClosingPicture> closingPictures = [];

    /// <summary>Lets a view that is about to be removed fade out. With a backdrop it is a dialog, and shrinks.</summary>
    public void AnimateLeaving(UiComponent view, UiObject? backdrop)
    {
        if (!IsWatched || view.Parent != Root || view.alpha < 1) return;
        int place = Root.IndexOfChild(view);
        if (backdrop != null) Leave(Record(element => element == backdrop), place, FadeSeconds, 1);
        var content = Record(element => element != backdrop && Chain(element).Contains(view));
        Leave(content, place, backdrop == null ? FadeSeconds : ShrinkSeconds, backdrop == null ? 1 : .5f);
    }

    private SKPicture Record(Func<UiObject, bool> belongs)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(new(0, 0, Root.width * scale, Root.height * scale));
        for (int i = 0; i < items.Count; i++)
        {
            var item = items[i];
            int end = item.IsLayer ? item.End : i + 1;
            if (!belongs(item.Element)) continue;
            // A live model is disposed together with its view, so it can't be recorded.
            if (!items[i..end].Exists(static inner => inner.Element.IsLive || inner.Element.IsDisposed))
                Paint(canvas, SKMatrix.CreateScale(scale, scale), new(0, 0, Root.width, Root.height), i, end);
            i = end - 1;
        }
        return recorder.EndRecording();
    }

    private void Leave(SKPicture picture, int place, double seconds, float toScale)
    {
        var image = new ClosingPicture(picture, scale, place) { Size = Root.Size, pivot = new(.5f, .5f) };
        closingPictures.Add(image);
        Tween.Run(0, 1, seconds, share =>
        {
            float size = float.Lerp(1, toScale, share);
            image.SetScale(size, size);
            image.alpha = 1 - share;
            Repaint();
        }).With(Ease.QuadIn).Unscaled().Done(() =>
        {
            closingPictures.Remove(image);
            picture.Dispose();
        });
    }

    /// <summary>Views that are opened in the meantime are drawn above the closing ones.</summary>
    private void CollectClosingPictures(int from, int to, in SKRect clip)
    {
        foreach (var image in closingPictures)
            if (image.Place >= from && image.Place <= to) Collect(image, SKMatrix.Identity, clip, default);
    }

    private sealed class ClosingPicture(SKPicture picture, float pixelScale, int place) : UiObject
    {
        public int Place => place;

        protected internal override void Draw(in DrawContext context)
        {
            context.Canvas.Scale(1 / pixelScale);
            context.Canvas.DrawPicture(picture);
        }
    }
}
