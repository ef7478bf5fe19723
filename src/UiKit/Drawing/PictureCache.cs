using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The key of a cached picture.</summary>
/// <param name="Width">Its size on the canvas.</param>
/// <param name="Scale">The number of picture pixels per canvas pixel.</param>
/// <param name="Param">The argument that the frame was drawn with.</param>
internal readonly record struct PictureKey(object Owner, float Width, float Height, float Scale, string Param);

/// <summary>A frame or icon drawn once at the size of the surface's pixels.</summary>
/// <param name="Rendering">Runs on another thread. A caller that needs the image earlier waits for it, or renders it itself.</param>
/// <param name="Origin">The position of the box's corner in the image, in pixels.</param>
/// <param name="Width">The width of the box that was drawn.</param>
internal sealed record CachedPicture(Lazy<SKImage> Rendering, SKSizeI Size, SKPointI Origin, float Width, float Scale)
{
    private const int LargeBytes = 600_000;

    private static readonly SKSamplingOptions exact = new(SKFilterMode.Nearest), smooth = new(SKFilterMode.Linear);
    private static readonly SKSamplingOptions mipmapped = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public SKImage Image => Rendering.Value;
    public long Bytes => (long)Size.Width * Size.Height * 4;

    /// <summary>Draws the picture for a box. In one that is wider than the picture, the column in the middle is stretched.</summary>
    public void Draw(SKCanvas canvas, SKRect box, SKPaint? paint = null)
    {
        // Nothing is drawn in the pass that only fills the cache.
        if (canvas is SKNoDrawCanvas) return;
        var matrix = canvas.TotalMatrix;
        int saved = canvas.Save();
        float wider = (box.Width - Width) * Scale;
        bool isTurned = matrix.SkewX != 0 || matrix.SkewY != 0;
        bool sameScale = !isTurned && Math.Abs(matrix.ScaleX - Scale) < .001f && Math.Abs(matrix.ScaleY - Scale) < .001f;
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
        // Mipmaps are slow to make, and needed only below half the size, where plain smoothing would skip pixels.
        // The large pictures that turn are soft rays of light, which look the same without any smoothing.
        bool isLargeAndTurned = matrix.SkewX != 0 && Bytes > LargeBytes;
        var sampling = sameScale || isLargeAndTurned ? exact : matrix.MapRadius(1) < Scale / 2 ? mipmapped : smooth;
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

/// <summary>Caches the pictures of frames and icons, up to a limit of memory. Those that haven't been used for longest go first.</summary>
public sealed class PictureCache : IDisposable
{
    private const int MinPixelsForBands = 150_000, BandHeight = 80, MinPooledBytes = 32 << 10;

    private readonly Dictionary<PictureKey, LinkedListNode<(PictureKey Key, CachedPicture Picture)>> byKey = [];
    private readonly LinkedList<(PictureKey Key, CachedPicture Picture)> byUse = [];
    private volatile PixelPool? pool;

    public static PictureCache Current => GameContext.Current.Get<PictureCache>();

    /// <summary>In bytes, for a window at the canvas's original size; larger windows get more.</summary>
    public long Limit { get; set; } = 24 << 20;
    public long Bytes { get; private set; }
    public int Count => byKey.Count;

    /// <summary>Allocates the pixel pool before it is needed. Any thread may call it.</summary>
    public void ReservePixels(float scale) => pool ??= new(PoolSize(scale));

    private int PoolSize(float scale) => (int)(Limit * scale * scale);

    public void Clear()
    {
        while (byUse.Last != null) Evict(byUse.Last);
    }

    public void Dispose() => Clear();

    internal CachedPicture Get(PictureKey key, Func<SKRect> bounds, Action<SKCanvas> draw)
    {
        if (byKey.TryGetValue(key, out var node))
        {
            byUse.Remove(node);
            byUse.AddFirst(node);
            return node.Value.Picture;
        }
        var picture = Make(key, bounds(), draw);
        byKey[key] = byUse.AddFirst((key, picture));
        Bytes += picture.Bytes;
        while (Bytes > Limit * Math.Max(1, key.Scale * key.Scale) && byUse.Count > 1) Evict(byUse.Last!);
        return picture;
    }

    private void Evict(LinkedListNode<(PictureKey Key, CachedPicture Picture)> node)
    {
        byUse.Remove(node);
        byKey.Remove(node.Value.Key);
        Bytes -= node.Value.Picture.Bytes;
        node.Value.Picture.Image.Dispose();
    }

    private CachedPicture Make(PictureKey key, SKRect bounds, Action<SKCanvas> draw)
    {
        float scale = key.Scale;
        int left = (int)MathF.Ceiling(-bounds.Left * scale) + 1, top = (int)MathF.Ceiling(-bounds.Top * scale) + 1;
        int right = (int)MathF.Ceiling(bounds.Right * scale) + 1, bottom = (int)MathF.Ceiling(bounds.Bottom * scale) + 1;
        var size = new SKImageInfo(Math.Max(1, left + right), Math.Max(1, top + bottom));
        // The steps of a frame are recorded on the game's thread; another one turns them into pixels.
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(SKRect.Create(size.Width, size.Height));
        canvas.Translate(left, top);
        canvas.Scale(scale);
        draw(canvas);
        var steps = recorder.EndRecording();
        var bitmap = NewBitmap(size, scale);
        var drawn = new Lazy<SKImage>(() => Draw(bitmap, steps));
        ThreadPool.UnsafeQueueUserWorkItem(static image => _ = image.Value, drawn, preferLocal: false);
        return new(drawn, size.Size, new(left, top), key.Width, scale);
    }

    private SKBitmap NewBitmap(SKImageInfo size, float scale)
    {
        if (pool is not { } from || size.BytesSize < MinPooledBytes) return new(size);
        nint pixels = from.Rent(size.BytesSize);
        // When the pool is full, older pictures are removed. The newer half is kept, because it may be on the screen. If the window has
        // grown, all pictures are kept, because allocating new memory then costs less than drawing them again.
        long keptBytes = from.Size < PoolSize(scale) ? Bytes : Bytes / 2;
        while (pixels == 0 && Bytes > keptBytes)
        {
            Evict(byUse.Last!);
            pixels = from.Rent(size.BytesSize);
        }
        if (pixels == 0) return new(size);
        var bitmap = new SKBitmap();
        bitmap.InstallPixels(size, pixels, size.RowBytes, (address, _) => from.Return(address));
        return bitmap;
    }

    /// <summary>A large picture is drawn in bands: a whole screen's background takes one core longer than a frame may last.</summary>
    private static SKImage Draw(SKBitmap given, SKPicture steps)
    {
        using var bitmap = given;
        var size = bitmap.Info;
        nint pixels = bitmap.GetPixels();
        int rowBytes = bitmap.RowBytes, bandHeight = size.Width * size.Height < MinPixelsForBands ? size.Height : BandHeight;
        using (steps)
            Parallel.For(0, (size.Height + bandHeight - 1) / bandHeight, band =>
            {
                int top = band * bandHeight;
                var bandSize = size.WithSize(size.Width, Math.Min(bandHeight, size.Height - top));
                using var surface = SKSurface.Create(bandSize, pixels + top * rowBytes, rowBytes);
                surface.Canvas.Clear();
                surface.Canvas.DrawPicture(steps, 0, -top);
            });
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }
}
