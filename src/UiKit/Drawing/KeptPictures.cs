using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>What a kept picture shows: its owner, its size on the canvas, the pixels for each of the canvas, and what was given while drawing.</summary>
internal readonly record struct PictureKey(object Owner, float Width, float Height, float Scale, string Param);

/// <summary>A frame or icon drawn once at the size of the surface's pixels.</summary>
/// <param name="Origin">Where the corner of the box lies in the image, in pixels.</param>
/// <param name="Width">The width of the box that was drawn.</param>
internal sealed record KeptPicture(SKImage Image, SKPointI Origin, float Width, float Scale)
{
    private static readonly SKSamplingOptions exact = new(SKFilterMode.Nearest), smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public long Bytes => (long)Image.Width * Image.Height * 4;

    /// <summary>Draws the picture for a box. In one that is wider than the picture, the column in the middle is stretched.</summary>
    public void Draw(SKCanvas canvas, SKRect box, SKPaint? paint = null)
    {
        var matrix = canvas.TotalMatrix;
        int saved = canvas.Save();
        float wider = (box.Width - Width) * Scale;
        bool sameScale = matrix.SkewX == 0 && matrix.SkewY == 0 && Math.Abs(matrix.ScaleX - Scale) < .001f && Math.Abs(matrix.ScaleY - Scale) < .001f;
        if (sameScale)
        {
            // On whole pixels, so that the picture stays as sharp as it was drawn.
            canvas.SetMatrix(SKMatrix.CreateTranslation(
                MathF.Round(matrix.TransX + box.Left * Scale) - Origin.X, MathF.Round(matrix.TransY + box.Top * Scale) - Origin.Y));
            wider = MathF.Round(wider);
        }
        else
        {
            canvas.Translate(box.Left - Origin.X / Scale, box.Top - Origin.Y / Scale);
            canvas.Scale(1 / Scale);
        }
        var sampling = sameScale ? exact : smooth;
        if (wider <= 0) canvas.DrawImage(Image, 0, 0, sampling, paint);
        else DrawWider(canvas, wider, sampling, paint);
        canvas.RestoreToCount(saved);
    }

    private void DrawWider(SKCanvas canvas, float wider, SKSamplingOptions sampling, SKPaint? paint)
    {
        int middle = Origin.X + (int)(Width * Scale / 2), width = Image.Width, height = Image.Height;
        canvas.DrawImage(Image, new SKRect(0, 0, middle, height), new SKRect(0, 0, middle, height), sampling, paint);
        canvas.DrawImage(Image, new SKRect(middle, 0, middle + 1, height), new SKRect(middle, 0, middle + 1 + wider, height), sampling, paint);
        canvas.DrawImage(Image, new SKRect(middle + 1, 0, width, height), new SKRect(middle + 1 + wider, 0, width + wider, height), sampling, paint);
    }
}

/// <summary>The pictures of frames and icons, up to a limit; those not used for longest go first.</summary>
public sealed class KeptPictures : IDisposable
{
    private const int ManyPixels = 150_000, BandHeight = 80;

    private readonly Dictionary<PictureKey, LinkedListNode<(PictureKey Key, KeptPicture Picture)>> known = [];
    private readonly LinkedList<(PictureKey Key, KeptPicture Picture)> byUse = [];

    public static KeptPictures Current => GameContext.Current.Get<KeptPictures>();

    public long Limit { get; set; } = 96 << 20;
    public long Bytes { get; private set; }
    public int Count => known.Count;

    public void Clear()
    {
        while (byUse.Last != null) Drop(byUse.Last);
    }

    public void Dispose() => Clear();

    internal KeptPicture Get(PictureKey key, Func<SKRect> cover, Action<SKCanvas> draw)
    {
        if (known.TryGetValue(key, out var node))
        {
            byUse.Remove(node);
            byUse.AddFirst(node);
            return node.Value.Picture;
        }
        var picture = Make(key, cover(), draw);
        known[key] = byUse.AddFirst((key, picture));
        Bytes += picture.Bytes;
        while (Bytes > Limit && byUse.Count > 1) Drop(byUse.Last!);
        return picture;
    }

    private void Drop(LinkedListNode<(PictureKey Key, KeptPicture Picture)> node)
    {
        byUse.Remove(node);
        known.Remove(node.Value.Key);
        Bytes -= node.Value.Picture.Bytes;
        node.Value.Picture.Image.Dispose();
    }

    private static KeptPicture Make(PictureKey key, SKRect cover, Action<SKCanvas> draw)
    {
        float scale = key.Scale;
        int left = (int)MathF.Ceiling(-cover.Left * scale) + 1, top = (int)MathF.Ceiling(-cover.Top * scale) + 1;
        int right = (int)MathF.Ceiling(cover.Right * scale) + 1, bottom = (int)MathF.Ceiling(cover.Bottom * scale) + 1;
        var size = new SKImageInfo(Math.Max(1, left + right), Math.Max(1, top + bottom));
        return new(size.Width * size.Height < ManyPixels ? Draw(size, All) : DrawInBands(size, All), new(left, top), key.Width, scale);

        void All(SKCanvas canvas)
        {
            canvas.Translate(left, top);
            canvas.Scale(scale);
            draw(canvas);
        }
    }

    private static SKImage Draw(SKImageInfo size, Action<SKCanvas> draw)
    {
        using var surface = SKSurface.Create(size);
        draw(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>A whole screen's background takes one core longer than a frame may last.</summary>
    private static SKImage DrawInBands(SKImageInfo size, Action<SKCanvas> draw)
    {
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(size.Width, size.Height)));
        using var steps = recorder.EndRecording();
        using var bitmap = new SKBitmap(size, SKBitmapAllocFlags.ZeroPixels);
        nint pixels = bitmap.GetPixels();
        int rowBytes = bitmap.RowBytes;
        Parallel.For(0, (size.Height + BandHeight - 1) / BandHeight, band =>
        {
            int top = band * BandHeight;
            using var surface = SKSurface.Create(size.WithSize(size.Width, Math.Min(BandHeight, size.Height - top)), pixels + top * rowBytes, rowBytes);
            surface.Canvas.DrawPicture(steps, 0, -top);
        });
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }
}
