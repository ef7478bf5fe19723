using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>What a kept picture shows: its owner, its size on the canvas, the pixels for each of the canvas, and what was given while drawing.</summary>
internal readonly record struct PictureKey(object Owner, float Width, float Height, float Scale, string Param);

/// <summary>A frame or icon drawn once at the size of the surface's pixels.</summary>
/// <param name="Drawn">Begun on another thread; who needs it first finishes it or waits.</param>
/// <param name="Origin">Where the corner of the box lies in the image, in pixels.</param>
/// <param name="Width">The width of the box that was drawn.</param>
internal sealed record KeptPicture(Lazy<SKImage> Drawn, SKSizeI Size, SKPointI Origin, float Width, float Scale)
{
    private const int LargeBytes = 600_000;

    private static readonly SKSamplingOptions exact = new(SKFilterMode.Nearest), smooth = new(SKFilterMode.Linear), small = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public SKImage Image => Drawn.Value;
    public long Bytes => (long)Size.Width * Size.Height * 4;

    /// <summary>Draws the picture for a box. In one that is wider than the picture, the column in the middle is stretched.</summary>
    public void Draw(SKCanvas canvas, SKRect box, SKPaint? paint = null)
    {
        // It was only ordered.
        if (canvas is SKNoDrawCanvas) return;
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
        // Down to half its size no pixel is skipped. Smaller copies are dear, and every dialog grows from there.
        // Of large things only soft ones turn, on which smoothing is not seen.
        var sampling = sameScale || matrix.SkewX != 0 && Bytes > LargeBytes ? exact : matrix.MapRadius(1) < Scale / 2 ? small : smooth;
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
    private const int ManyPixels = 150_000, BandHeight = 80, LeastStoredBytes = 32 << 10;

    private readonly Dictionary<PictureKey, LinkedListNode<(PictureKey Key, KeptPicture Picture)>> known = [];
    private readonly LinkedList<(PictureKey Key, KeptPicture Picture)> byUse = [];
    private volatile PixelStore? store;

    public static KeptPictures Current => GameContext.Current.Get<KeptPictures>();

    /// <summary>For pictures with one pixel for each of the canvas; it grows with finer ones.</summary>
    public long Limit { get; set; } = 24 << 20;
    public long Bytes { get; private set; }
    public int Count => known.Count;

    /// <summary>Gets the memory for the pictures to come; on any thread.</summary>
    public void Reserve(float scale) => store ??= new(StoreSize(scale));

    private int StoreSize(float scale) => (int)(Limit * scale * scale);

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
        while (Bytes > Limit * Math.Max(1, key.Scale * key.Scale) && byUse.Count > 1) Drop(byUse.Last!);
        return picture;
    }

    private void Drop(LinkedListNode<(PictureKey Key, KeptPicture Picture)> node)
    {
        byUse.Remove(node);
        known.Remove(node.Value.Key);
        Bytes -= node.Value.Picture.Bytes;
        node.Value.Picture.Image.Dispose();
    }

    private KeptPicture Make(PictureKey key, SKRect cover, Action<SKCanvas> draw)
    {
        float scale = key.Scale;
        int left = (int)MathF.Ceiling(-cover.Left * scale) + 1, top = (int)MathF.Ceiling(-cover.Top * scale) + 1;
        int right = (int)MathF.Ceiling(cover.Right * scale) + 1, bottom = (int)MathF.Ceiling(cover.Bottom * scale) + 1;
        var size = new SKImageInfo(Math.Max(1, left + right), Math.Max(1, top + bottom));
        // The words of a frame need the game's thread; their pixels don't.
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(SKRect.Create(size.Width, size.Height));
        canvas.Translate(left, top);
        canvas.Scale(scale);
        draw(canvas);
        var steps = recorder.EndRecording();
        var paper = Paper(size, scale);
        var drawn = new Lazy<SKImage>(() => Draw(paper, steps));
        ThreadPool.UnsafeQueueUserWorkItem(static image => _ = image.Value, drawn, preferLocal: false);
        return new(drawn, size.Size, new(left, top), key.Width, scale);
    }

    private SKBitmap Paper(SKImageInfo size, float scale)
    {
        if (store is not { } from || size.BytesSize < LeastStoredBytes) return new(size);
        nint pixels = from.Take(size.BytesSize);
        // The newer half may be on the screen. Since the window has grown, all may be: then fresh memory costs less than drawing again.
        long least = from.Size < StoreSize(scale) ? Bytes : Bytes / 2;
        for (; pixels == 0 && Bytes > least; pixels = from.Take(size.BytesSize)) Drop(byUse.Last!);
        if (pixels == 0) return new(size);
        var paper = new SKBitmap();
        paper.InstallPixels(size, pixels, size.RowBytes, (address, _) => from.GiveBack(address));
        return paper;
    }

    /// <summary>A large picture is drawn in bands: a whole screen's background takes one core longer than a frame may last.</summary>
    private static SKImage Draw(SKBitmap paper, SKPicture steps)
    {
        using var bitmap = paper;
        var size = bitmap.Info;
        nint pixels = bitmap.GetPixels();
        int rowBytes = bitmap.RowBytes, bandHeight = size.Width * size.Height < ManyPixels ? size.Height : BandHeight;
        using (steps)
            Parallel.For(0, (size.Height + bandHeight - 1) / bandHeight, band =>
            {
                int top = band * bandHeight;
                using var surface = SKSurface.Create(size.WithSize(size.Width, Math.Min(bandHeight, size.Height - top)), pixels + top * rowBytes, rowBytes);
                surface.Canvas.Clear();
                surface.Canvas.DrawPicture(steps, 0, -top);
            });
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }
}
