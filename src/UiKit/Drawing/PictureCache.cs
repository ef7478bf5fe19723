using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The key of a cached picture.</summary>
/// <param name="Owner">What the picture shows: a layer of a frame, an icon or an image.</param>
/// <param name="Width">The width and height are in canvas pixels.</param>
/// <param name="Scale">The number of picture pixels per canvas pixel.</param>
/// <param name="Param">The argument that the frame was drawn with, if the picture depends on it.</param>
internal readonly record struct PictureKey(object Owner, float Width, float Height, float Scale, string Param);

/// <summary>A frame or icon that was drawn once, with one pixel for each screen pixel.</summary>
/// <param name="Rendering">Runs on another thread. A caller that needs the image earlier waits for it, or renders it itself.</param>
/// <param name="Size">The size of the image in pixels. It contains the box and what extends beyond it, such as a shadow.</param>
/// <param name="Origin">The position of the box's upper left corner in the image, in pixels.</param>
/// <param name="Width">The width of the box in canvas pixels.</param>
/// <param name="Scale">The number of image pixels per canvas pixel.</param>
internal sealed record CachedPicture(Lazy<SKImage> Rendering, SKSizeI Size, SKPointI Origin, float Width, float Scale)
{
    private const int BytesPerPixel = 4, LargeBytes = 600_000;

    private static readonly SKSamplingOptions exact = new(SKFilterMode.Nearest), smooth = new(SKFilterMode.Linear);
    private static readonly SKSamplingOptions mipmapped = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public SKImage Image => Rendering.Value;
    public long Bytes => (long)Size.Width * Size.Height * BytesPerPixel;

    /// <summary>Draws the picture for a box. If the box is wider than the picture, the column of pixels in the middle is stretched.</summary>
    public void Draw(SKCanvas canvas, SKRect box, SKPaint? paint = null)
    {
        // On this canvas, frames and icons are only drawn to fill the cache.
        if (canvas is SKNoDrawCanvas) return;
        var matrix = canvas.TotalMatrix;
        int saved = canvas.Save();
        float missingWidth = (box.Width - Width) * Scale;
        bool isRotated = matrix.SkewX != 0 || matrix.SkewY != 0;
        bool isUnscaled = !isRotated && Math.Abs(matrix.ScaleX - Scale) < .001f && Math.Abs(matrix.ScaleY - Scale) < .001f;
        if (isUnscaled)
        {
            // On whole pixels, so that the picture stays as sharp as it was drawn.
            canvas.SetMatrix(SKMatrix.CreateTranslation(
                MathF.Round(matrix.TransX + box.Left * Scale) - Origin.X, MathF.Round(matrix.TransY + box.Top * Scale) - Origin.Y));
            missingWidth = MathF.Round(missingWidth);
        }
        else
        {
            canvas.Translate(box.Left - Origin.X / Scale, box.Top - Origin.Y / Scale);
            canvas.Scale(1 / Scale);
        }
        // Mipmaps are slow to create. They are only needed below half the size, where plain smoothing would skip pixels.
        bool isLessThanHalf = matrix.MapRadius(1) < Scale / 2;
        // The large pictures that rotate are soft rays of light, which look the same without any smoothing.
        bool isLargeAndRotated = matrix.SkewX != 0 && Bytes > LargeBytes;
        var sampling = isUnscaled || isLargeAndRotated ? exact : isLessThanHalf ? mipmapped : smooth;
        if (missingWidth <= 0) canvas.DrawImage(Image, 0, 0, sampling, paint);
        else DrawStretched(canvas, missingWidth, sampling, paint);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Draws the left half, the stretched column and the right half.</summary>
    private void DrawStretched(SKCanvas canvas, float extraWidth, SKSamplingOptions sampling, SKPaint? paint)
    {
        int width = Image.Width, height = Image.Height;
        int column = Origin.X + (int)(Width * Scale / 2), rightHalf = column + 1;
        canvas.DrawImage(Image, new SKRect(0, 0, column, height), new SKRect(0, 0, column, height), sampling, paint);
        canvas.DrawImage(Image, new SKRect(column, 0, rightHalf, height), new SKRect(column, 0, rightHalf + extraWidth, height), sampling, paint);
        canvas.DrawImage(Image, new SKRect(rightHalf, 0, width, height),
            new SKRect(rightHalf + extraWidth, 0, width + extraWidth, height), sampling, paint);
    }
}

/// <summary>Caches the pictures of frames and icons, up to a limit of memory. The least recently used ones are removed first.</summary>
public sealed class PictureCache : IDisposable
{
    // Larger pictures are drawn in bands of this height, in parallel.
    private const int MinPixelsForBands = 150_000, BandHeight = 80;
    // Smaller pictures get their memory from the system, which is fast enough for them.
    private const int MinPooledBytes = 32 << 10;

    private readonly Dictionary<PictureKey, LinkedListNode<(PictureKey Key, CachedPicture Picture)>> byKey = [];
    /// <summary>The most recently used picture comes first.</summary>
    private readonly LinkedList<(PictureKey Key, CachedPicture Picture)> byLastUse = [];
    /// <summary>Null until <see cref="ReservePixels"/> is called. Until then, all memory comes from the system.</summary>
    private volatile PixelPool? pool;

    public static PictureCache Current => GameContext.Current.Get<PictureCache>();

    /// <summary>The limit in bytes for a window in which a canvas pixel is one screen pixel. Larger windows get more.</summary>
    public long Limit { get; set; } = 24 << 20;
    /// <summary>The memory that is used now.</summary>
    public long Bytes { get; private set; }
    public int Count => byKey.Count;

    /// <summary>Allocates the memory for large pictures before it is needed. Can be called on any thread.</summary>
    public void ReservePixels(float scale) => pool ??= new(PoolSize(scale));

    private int PoolSize(float scale) => (int)(Limit * scale * scale);

    public void Clear()
    {
        while (byLastUse.Last != null) Remove(byLastUse.Last);
    }

    public void Dispose() => Clear();

    /// <summary>Returns the cached picture, or creates it by calling both functions.</summary>
    /// <param name="bounds">The area that is drawn, in canvas pixels relative to the box.</param>
    internal CachedPicture Get(PictureKey key, Func<SKRect> bounds, Action<SKCanvas> draw)
    {
        if (byKey.TryGetValue(key, out var node))
        {
            byLastUse.Remove(node);
            byLastUse.AddFirst(node);
            return node.Value.Picture;
        }
        var picture = Create(key, bounds(), draw);
        byKey[key] = byLastUse.AddFirst((key, picture));
        Bytes += picture.Bytes;
        while (Bytes > Limit * Math.Max(1, key.Scale * key.Scale) && byLastUse.Count > 1) Remove(byLastUse.Last!);
        return picture;
    }

    private void Remove(LinkedListNode<(PictureKey Key, CachedPicture Picture)> node)
    {
        byLastUse.Remove(node);
        byKey.Remove(node.Value.Key);
        Bytes -= node.Value.Picture.Bytes;
        // If the picture is still being rendered, this waits for the end: the rendering uses the memory that is released here.
        node.Value.Picture.Image.Dispose();
    }

    private CachedPicture Create(PictureKey key, SKRect bounds, Action<SKCanvas> draw)
    {
        float scale = key.Scale;
        // The distances from the box's upper left corner to the image's edges. One more pixel on each side leaves space for smooth edges.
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
        var bitmap = CreateBitmap(size, scale);
        var rendering = new Lazy<SKImage>(() => Draw(bitmap, steps));
        // Reading the value starts the rendering.
        ThreadPool.UnsafeQueueUserWorkItem(static rendering => _ = rendering.Value, rendering, preferLocal: false);
        return new(rendering, size.Size, new(left, top), key.Width, scale);
    }

    private SKBitmap CreateBitmap(SKImageInfo size, float scale)
    {
        if (pool is not { } currentPool || size.BytesSize < MinPooledBytes) return new(size);
        nint pixels = currentPool.Rent(size.BytesSize);
        // When the pool is full, older pictures are removed. The newer half is kept, because it may be on the screen. If the window has
        // grown, all pictures are kept, because allocating new memory then costs less than drawing them again.
        bool hasWindowGrown = currentPool.Size < PoolSize(scale);
        long bytesToKeep = hasWindowGrown ? Bytes : Bytes / 2;
        while (pixels == 0 && Bytes > bytesToKeep)
        {
            Remove(byLastUse.Last!);
            pixels = currentPool.Rent(size.BytesSize);
        }
        if (pixels == 0) return new(size);
        var bitmap = new SKBitmap();
        bitmap.InstallPixels(size, pixels, size.RowBytes, (address, _) => currentPool.Return(address));
        return bitmap;
    }

    /// <summary>
    /// Turns the recorded steps into an image. A large one is drawn in bands by several cores: for the background of a whole screen, one core
    /// would need longer than a frame may last.
    /// </summary>
    private static SKImage Draw(SKBitmap target, SKPicture steps)
    {
        using var bitmap = target;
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
