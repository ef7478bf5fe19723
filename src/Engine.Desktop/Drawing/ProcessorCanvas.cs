using System.Runtime.Intrinsics;
using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// For a computer without a graphics card. The 2D library sets pixels several times as fast as a driver that only plays at being a
/// card, and needs no second copy of each picture. What is painted is recorded, and the cores draw it band by band.
/// </summary>
internal sealed unsafe class ProcessorCanvas : IScreenCanvas
{
    private const int BandHeight = 48;

    // Fewer are drawn before another thread has woken.
    private const int ManyPixels = 60_000;

    private static readonly bool IsBlueFirst = SKImageInfo.PlatformColorType == SKColorType.Bgra8888;
    private static readonly int Order = IsBlueFirst ? GL.Bgra : GL.Rgba;

    private readonly SKPictureRecorder recorder = new();
    private Picture? picture;
    private SKBitmap? pixels, borrowed;
    private SKSurface[] bands = [];

    public Picture? Painted => picture;

    public bool Paint(int width, int height, Painter paint)
    {
        bool isNew = picture == null || picture.Width != width || picture.Height != height;
        if (isNew) Resize(width, height);
        var whole = SKRectI.Create(width, height);
        var painted = paint(recorder.BeginRecording(whole, useRTree: true), isNew);
        using var steps = recorder.EndRecording();
        if (painted.Count == 0 && !isNew) return false;
        SKRectI[] parts = isNew ? [whole] : [.. painted.Select(part => SKRectI.Intersect(part, whole)).Where(static part => part is { Width: > 0, Height: > 0 })];
        Play(steps, parts);
        GL.BindTexture(0, picture!.Texture);
        foreach (var part in parts) GL.TexPart(part.Left, part.Top, part.Width, part.Height, width, Order, (void*)pixels!.GetAddress(part.Left, part.Top));
        return true;
    }

    private void Play(SKPicture steps, SKRectI[] parts)
    {
        int[] touched = [.. Enumerable.Range(0, bands.Length).Where(band => parts.Any(part => part.Top < (band + 1) * BandHeight && part.Bottom > band * BandHeight))];
        if (parts.Sum(static part => part.Width * part.Height) < ManyPixels) Array.ForEach(touched, Draw);
        else Parallel.For(0, touched.Length, i => Draw(touched[i]));

        void Draw(int band) => bands[band].Canvas.DrawPicture(steps, 0, -band * BandHeight);
    }

    private void Resize(int width, int height)
    {
        FreePicture();
        picture = new(width, height, hasDepth: false, order: Order);
        pixels = new(new SKImageInfo(width, height), SKBitmapAllocFlags.ZeroPixels);
        bands = [.. Enumerable.Range(0, (height + BandHeight - 1) / BandHeight).Select(band => band * BandHeight)
            .Select(top => SKSurface.Create(pixels.Info.WithSize(width, Math.Min(BandHeight, height - top)), pixels.GetAddress(0, top), pixels.RowBytes))];
    }

    public Picture Draw(int width, int height, Action<SKCanvas> paint)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888), SKBitmapAllocFlags.ZeroPixels);
        using var canvas = new SKCanvas(bitmap);
        canvas.Scale(1, -1, 0, height / 2f);
        paint(canvas);
        var drawn = new Picture(width, height, hasDepth: false);
        GL.TexPart(0, 0, width, height, width, GL.Rgba, (void*)bitmap.GetPixels());
        return drawn;
    }

    public SKImage Adopt(Picture drawn)
    {
        using var given = drawn;
        using var copy = new SKBitmap(new SKImageInfo(drawn.Width, drawn.Height));
        Copy(drawn, copy.Info.Size, copy.GetPixels());
        copy.SetImmutable();
        return SKImage.FromBitmap(copy);
    }

    public SKImage Borrow(Picture drawn, SKSizeI part)
    {
        if (borrowed == null || borrowed.Width != drawn.Width || borrowed.Height != drawn.Height)
        {
            borrowed?.Dispose();
            borrowed = new(new SKImageInfo(drawn.Width, drawn.Height));
        }
        Copy(drawn, part, borrowed.GetPixels());
        return SKImage.FromPixels(new SKImageInfo(part.Width, part.Height), borrowed.GetPixels());
    }

    /// <summary>The driver has the lowest row first, and red before blue.</summary>
    private static void Copy(Picture drawn, SKSizeI part, nint into)
    {
        drawn.Read(part.Width, part.Height, (void*)into);
        for (int y = 0; y < (part.Height + 1) / 2; y++)
        {
            uint* upper = (uint*)into + y * part.Width, lower = (uint*)into + (part.Height - 1 - y) * part.Width;
            int x = 0;
            for (; x + 4 <= part.Width; x += 4)
                (*(Vector128<byte>*)(upper + x), *(Vector128<byte>*)(lower + x)) = (Ordered(Vector128.Load((byte*)(lower + x))), Ordered(Vector128.Load((byte*)(upper + x))));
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
