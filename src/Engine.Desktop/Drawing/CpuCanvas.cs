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
    private static readonly int ColorOrder = IsBlueFirst ? GL.Bgra : GL.Rgba;

    private readonly SKPictureRecorder recorder = new();

    // The interface as a texture, and the same pixels in normal memory, where the 2D library draws them.
    private RenderTarget? picture;
    private SKBitmap? pixels;

    // Each band draws into its own rows of the pixels.
    private SKSurface[] bands = [];

    // The memory behind the last temporary image.
    private SKBitmap? temporaryPixels;

    public RenderTarget? Target => picture;

    public bool Paint(int width, int height, Painter paint)
    {
        bool isNew = picture == null || picture.Width != width || picture.Height != height;
        if (isNew) Resize(width, height);
        var whole = SKRectI.Create(width, height);
        // With the tree, each band skips what lies outside of it.
        var painted = paint(recorder.BeginRecording(whole, useRTree: true), isNew);
        using var recording = recorder.EndRecording();
        if (painted.Count == 0 && !isNew) return false;
        var visible = painted.Select(part => SKRectI.Intersect(part, whole)).Where(static part => part is { Width: > 0, Height: > 0 });
        SKRectI[] changed = isNew ? [whole] : [.. visible];
        DrawBands(recording, changed);
        GL.BindTexture(unit: 0, picture!.Texture);
        foreach (var part in changed)
            GL.TexPart(part.Left, part.Top, part.Width, part.Height, width, ColorOrder, (void*)pixels!.GetAddress(part.Left, part.Top));
        return true;
    }

    private void DrawBands(SKPicture recording, SKRectI[] changed)
    {
        bool HasChanged(int band) => changed.Any(part => part.Top < (band + 1) * BandHeight && part.Bottom > band * BandHeight);
        int[] changedBands = [.. Enumerable.Range(0, bands.Length).Where(HasChanged)];
        int pixelCount = changed.Sum(static part => part.Width * part.Height);
        if (pixelCount < MinPixelsForThreads) Array.ForEach(changedBands, Draw);
        else Parallel.For(0, changedBands.Length, i => Draw(changedBands[i]));

        void Draw(int band) => bands[band].Canvas.DrawPicture(recording, 0, -band * BandHeight);
    }

    private void Resize(int width, int height)
    {
        FreePicture();
        picture = new(width, height, hasDepth: false, order: ColorOrder);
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
        // Upside down, because OpenGL expects the lowest row first.
        canvas.Scale(1, -1, 0, height / 2f);
        paint(canvas);
        // The texture of a new target is still bound, so the pixels go into it.
        var drawn = new RenderTarget(width, height, hasDepth: false);
        GL.TexPart(0, 0, width, height, width, GL.Rgba, (void*)bitmap.GetPixels());
        return drawn;
    }

    public SKImage ToImage(RenderTarget drawn)
    {
        using var copy = new SKBitmap(new SKImageInfo(drawn.Width, drawn.Height));
        Copy(drawn, copy.Info.Size, copy.GetPixels());
        drawn.Dispose();
        // Without this, the image would copy the pixels again.
        copy.SetImmutable();
        return SKImage.FromBitmap(copy);
    }

    public SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part)
    {
        if (temporaryPixels == null || temporaryPixels.Width != drawn.Width || temporaryPixels.Height != drawn.Height)
        {
            temporaryPixels?.Dispose();
            temporaryPixels = new(new SKImageInfo(drawn.Width, drawn.Height));
        }
        Copy(drawn, part, temporaryPixels.GetPixels());
        return SKImage.FromPixels(new SKImageInfo(part.Width, part.Height), temporaryPixels.GetPixels());
    }

    /// <summary>
    /// Reads the upper left part of a target. The driver returns the lowest row first and red before blue, so the rows are swapped, and the
    /// colours too where the 2D library wants blue first.
    /// </summary>
    private static void Copy(RenderTarget drawn, SKSizeI part, nint into)
    {
        drawn.ReadPixels(part.Width, part.Height, (void*)into);
        // Includes the middle row of an odd height: it stays in place, but its colours must be swapped too.
        for (int y = 0; y < (part.Height + 1) / 2; y++)
        {
            uint* upper = (uint*)into + y * part.Width, lower = (uint*)into + (part.Height - 1 - y) * part.Width;
            int x = 0;
            // Four pixels at a time, then the rest of the row one by one.
            for (; x + 4 <= part.Width; x += 4)
            {
                var (above, below) = (Vector128.Load((byte*)(upper + x)), Vector128.Load((byte*)(lower + x)));
                Reorder(below).Store((byte*)(upper + x));
                Reorder(above).Store((byte*)(lower + x));
            }
            for (; x < part.Width; x++) (upper[x], lower[x]) = (ReorderOne(lower[x]), ReorderOne(upper[x]));
        }

        // Swaps the first and the third byte of each of four pixels.
        static Vector128<byte> Reorder(Vector128<byte> four) =>
            IsBlueFirst ? Vector128.Shuffle(four, Vector128.Create((byte)2, 1, 0, 3, 6, 5, 4, 7, 10, 9, 8, 11, 14, 13, 12, 15)) : four;

        static uint ReorderOne(uint pixel) => Reorder(Vector128.CreateScalar(pixel).AsByte()).AsUInt32().ToScalar();
    }

    public void Dispose()
    {
        FreePicture();
        temporaryPixels?.Dispose();
        recorder.Dispose();
    }

    private void FreePicture()
    {
        foreach (var band in bands) band.Dispose();
        pixels?.Dispose();
        picture?.Dispose();
    }
}
