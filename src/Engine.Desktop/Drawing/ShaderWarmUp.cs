using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Warms up the shaders of the 2D library. The driver compiles one for each kind of draw call when it first meets it, which is too slow
/// while a screen opens. So each kind is drawn once before, into a small target that is thrown away.
/// </summary>
internal static class ShaderWarmUp
{
    public const int Size = 64;

    private static readonly SKRect Box = new(4, 4, 44, 44), Inner = new(8, 8, 30, 30);
    private static readonly SKMatrix[] Places = [SKMatrix.Identity, SKMatrix.CreateScale(.83f, .83f)];

    public static IEnumerable<Action<SKCanvas>> DrawCalls() =>
        from place in Places
        from draw in Kinds()
        from isInLayer in (bool[])[false, true]
        select new Action<SKCanvas>(canvas =>
        {
            using var faded = new SKPaint { Color = SKColors.White.WithAlpha(128) };
            if (isInLayer) canvas.SaveLayer(faded);
            canvas.SetMatrix(place);
            draw(canvas);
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
        static canvas => Image(canvas, Inner, new(SKFilterMode.Linear), 255),
        static canvas => Image(canvas, Inner, new(SKFilterMode.Nearest), 255),
        static canvas => Image(canvas, null, new(SKFilterMode.Linear), 128),
        static canvas => Image(canvas, null, new(SKFilterMode.Linear, SKMipmapMode.Linear), 255),
        static canvas => TextBlock.Make("玩", new() { Size = 20 }).Draw(canvas, 0, 0),
        static canvas => TextBlock.Make("玩", new() { Size = 20, ColorBelow = SKColors.Red }).Draw(canvas, 0, 0),
        static canvas => Shape(canvas, 0, 128),
        static canvas => Shape(canvas, 0, 255),
        static canvas => Shape(canvas, 8, 128),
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

    private static void Image(SKCanvas canvas, SKRect? part, SKSamplingOptions sampling, byte alpha)
    {
        using var pixels = new SKBitmap(new SKImageInfo(Size, Size), SKBitmapAllocFlags.ZeroPixels);
        using var image = SKImage.FromBitmap(pixels);
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha(alpha) };
        canvas.DrawImage(image, part ?? SKRect.Create(Size, Size), Box, sampling, paint);
    }

    private static void Shape(SKCanvas canvas, float radius, byte alpha)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.Black.WithAlpha(alpha) };
        canvas.DrawRoundRect(Box, radius, radius, paint);
    }
}
