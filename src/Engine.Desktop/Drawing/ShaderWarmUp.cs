using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Warms up the shaders of the 2D library. The driver compiles one for each kind of draw call when it first meets it, which is too slow
/// while a screen opens. So each kind is drawn once before, into a small target that is thrown away.
/// </summary>
internal static class ShaderWarmUp
{
    /// <summary>The width and height of the target, in pixels.</summary>
    public const int Size = 64;

    private static readonly SKRect Box = new(4, 4, 44, 44), Inner = new(8, 8, 30, 30);

    // The library uses other shaders when it has to scale.
    private static readonly SKMatrix[] Scales = [SKMatrix.Identity, SKMatrix.CreateScale(.83f, .83f)];

    /// <summary>Each kind of draw call, with and without scaling, and with and without a half transparent layer.</summary>
    public static IEnumerable<Action<SKCanvas>> DrawCalls() =>
        from scale in Scales
        from draw in Kinds()
        from isInLayer in (bool[])[false, true]
        select new Action<SKCanvas>(canvas =>
        {
            using var faded = new SKPaint { Color = SKColors.White.WithAlpha(128) };
            if (isInLayer) canvas.SaveLayer(faded);
            canvas.SetMatrix(scale);
            draw(canvas);
            // Undoes everything, also the clipping and the layer.
            canvas.RestoreToCount(1);
        });

    private static Action<SKCanvas>[] Kinds() =>
    [
        static canvas => Icons.Draw(canvas, "gold", Box),
        static canvas =>
        {
            canvas.RotateDegrees(10);
            Icons.Draw(canvas, "gold", Box);
        },
        static canvas => Icons.Draw(canvas, "gold", Box, grey: true),
        static canvas => Icons.Draw(canvas, "gold", Box, SKColors.Red),
        static canvas => DrawImage(canvas, part: Inner, new(SKFilterMode.Linear), alpha: 255),
        static canvas => DrawImage(canvas, part: Inner, new(SKFilterMode.Nearest), alpha: 255),
        static canvas => DrawImage(canvas, part: null, new(SKFilterMode.Linear), alpha: 128),
        static canvas => DrawImage(canvas, part: null, new(SKFilterMode.Linear, SKMipmapMode.Linear), alpha: 255),
        static canvas => TextBlock.Make("玩", new() { Size = 20 }).Draw(canvas, 0, 0),
        static canvas => TextBlock.Make("玩", new() { Size = 20, ColorBelow = SKColors.Red }).Draw(canvas, 0, 0),
        static canvas => DrawBox(canvas, cornerRadius: 0, alpha: 128),
        static canvas => DrawBox(canvas, cornerRadius: 0, alpha: 255),
        static canvas => DrawBox(canvas, cornerRadius: 8, alpha: 128),
        static canvas =>
        {
            canvas.ClipRect(SKRect.Inflate(Inner, .5f, .5f), antialias: true);
            Icons.Draw(canvas, "gold", Box);
        },
        static canvas =>
        {
            using var rounded = new SKRoundRect(Inner, 8);
            canvas.ClipRoundRect(rounded, antialias: true);
            Icons.Draw(canvas, "gold", Box);
        },
    ];

    /// <param name="part">The part of the image that is drawn; null for all of it.</param>
    private static void DrawImage(SKCanvas canvas, SKRect? part, SKSamplingOptions sampling, byte alpha)
    {
        using var pixels = new SKBitmap(new SKImageInfo(Size, Size), SKBitmapAllocFlags.ZeroPixels);
        using var image = SKImage.FromBitmap(pixels);
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha(alpha) };
        canvas.DrawImage(image, part ?? SKRect.Create(Size, Size), Box, sampling, paint);
    }

    private static void DrawBox(SKCanvas canvas, float cornerRadius, byte alpha)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.Black.WithAlpha(alpha) };
        canvas.DrawRoundRect(Box, cornerRadius, cornerRadius, paint);
    }
}
