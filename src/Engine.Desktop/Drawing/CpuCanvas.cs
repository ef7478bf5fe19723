using System.Runtime.Intrinsics;
using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Draws the interface with the processor, for a computer without a graphics card. There the 2D library itself is several times as fast
/// as the software driver, and needs no second copy of each picture. Painting is recorded first; then the cores draw it in bands.
/// </summary>
internal sealed unsafe class CpuCanvas : IScreenCanvas
{
    private const int BandHeight = 48;

    // A smaller area is drawn on this thread: waking others would take longer than the drawing.
    private const int MinPixelsForThreads = 60_000;

    private static readonly bool IsBlueFirst = SKImageInfo.PlatformColorType == SKColorType.Bgra8888;
    private static readonly int Order = IsBlueFirst ? GL.Bgra : GL.Rgba;

    private readonly SKPictureRecorder recorder = new();
    private RenderTarget? picture;
    private SKBitmap? pixels, borrowed;
    private SKSurface[] bands = [];

    public RenderTarget? Target => picture;

    public bool Paint(int width, int height, Painter paint)
    {
        bool isNew = picture == null || picture.Width != width || picture.Height != height;
        if (isNew) Resize(width, height);
        var whole = SKRectI.Create(width, height);
        var painted = paint(recorder.BeginRecording(whole, useRTree: true), isNew);
        using var steps = recorder.EndRecording();
        if (painted.Count == 0 && !isNew) return false;
        var seen = painted.Select(part => SKRectI.Intersect(part, whole)).Where(static part => part is { Width: > 0, Height: > 0 });
        SKRectI[] parts = isNew ? [whole] : [.. seen];
        Play(steps, parts);
        GL.BindTexture(0, picture!.Texture);
        foreach (var part in parts)
            GL.TexPart(part.Left, part.Top, part.Width, part.Height, width, Order, (void*)pixels!.GetAddress(part.Left, part.Top));
        return true;
    }

    private void Play(SKPicture steps, SKRectI[] parts)
    {
        bool IsTouched(int band) => parts.Any(part => part.Top < (band + 1) * BandHeight && part.Bottom > band * BandHeight);
        int[] touched = [.. Enumerable.Range(0, bands.Length).Where(IsTouched)];
        if (parts.Sum(static part => part.Width * part.Height) < MinPixelsForThreads) Array.ForEach(touched, Draw);
        else Parallel.For(0, touched.Length, i => Draw(touched[i]));

        void Draw(int band) => bands[band].Canvas.DrawPicture(steps, 0, -band * BandHeight);
    }

    private void Resize(int width, int height)
    {
        FreePicture();
        picture = new(width, height, hasDepth: false, order: Order);
        pixels = new(new SKImageInfo(width, height), SKBitmapAllocFlags.ZeroPixels);
        bands = [.. Enumerable.Range(0, (height + BandHeight - 1) / BandHeight).Select(NewBand)];

        SKSurface NewBand(int band)
        {
            int top = band * BandHeight;
            var size = pixels.Info.WithSize(width, Math.Min(BandHeight, height - top));
            return SKSurface.Create(size, pixels.GetAddress(0, top), pixels.RowBytes);
        }
    }

    public RenderTarget DrawOnce(int width, int height, Action<SKCanvas> paint)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888), SKBitmapAllocFlags.ZeroPixels);
        using var canvas = new SKCanvas(bitmap);
        canvas.Scale(1, -1, 0, height / 2f);
        paint(canvas);
        var drawn = new RenderTarget(width, height, hasDepth: false);
        GL.TexPart(0, 0, width, height, width, GL.Rgba, (void*)bitmap.GetPixels());
        return drawn;
    }

    public SKImage ToImage(RenderTarget drawn)
    {
        using var given = drawn;
        using var copy = new SKBitmap(new SKImageInfo(drawn.Width, drawn.Height));
        Copy(drawn, copy.Info.Size, copy.GetPixels());
        copy.SetImmutable();
        return SKImage.FromBitmap(copy);
    }

    public SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part)
    {
        if (borrowed == null || borrowed.Width != drawn.Width || borrowed.Height != drawn.Height)
        {
            borrowed?.Dispose();
            borrowed = new(new SKImageInfo(drawn.Width, drawn.Height));
        }
        Copy(drawn, part, borrowed.GetPixels());
        return SKImage.FromPixels(new SKImageInfo(part.Width, part.Height), borrowed.GetPixels());
    }

    /// <summary>Reads pixels from the driver, which returns the lowest row first and swaps red and blue.</summary>
    private static void Copy(RenderTarget drawn, SKSizeI part, nint into)
    {
        drawn.ReadPixels(part.Width, part.Height, (void*)into);
        for (int y = 0; y < (part.Height + 1) / 2; y++)
        {
            uint* upper = (uint*)into + y * part.Width, lower = (uint*)into + (part.Height - 1 - y) * part.Width;
            int x = 0;
            for (; x + 4 <= part.Width; x += 4)
            {
                var (above, below) = (Vector128.Load((byte*)(upper + x)), Vector128.Load((byte*)(lower + x)));
                Ordered(below).Store((byte*)(upper + x));
                Ordered(above).Store((byte*)(lower + x));
            }
            for (; x < part.Width; x++) (upper[x], lower[x]) = (OrderedOne(lower[x]), OrderedOne(upper[x]));
        }

        static Vector128<byte> Ordered(Vector128<byte> four) =>
            IsBlueFirst ? Vector128.Shuffle(four, Vector128.Create((byte)2, 1, 0, 3, 6, 5, 4, 7, 10, 9, 8, 11, 14, 13, 12, 15)) : four;

        static uint OrderedOne(uint pixel) => Ordered(Vector128.CreateScalar(pixel).AsByte()).AsUInt32().ToScalar();
    }

    public void Dispose()
    {
        FreePicture();
        borrowed?.Dispose();
        recorder.Dispose();
    }

    private void FreePicture()
    {
        foreach (var band in bands) band.Dispose();
        pixels?.Dispose();
        picture?.Dispose();
    }
}
