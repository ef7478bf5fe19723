using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Arranges many named pictures on one large picture.</summary>
internal static class Sheet
{
    private const int Gap = 12, Head = 26, WidestSheet = 2200;

    public static SKImage Of(IReadOnlyList<(string Name, SKImage Picture)> pictures)
    {
        int width = pictures.Max(picture => picture.Picture.Width), height = pictures.Max(picture => picture.Picture.Height) + Head;
        int columns = Math.Clamp(WidestSheet / (width + Gap), 1, pictures.Count);
        int rows = (pictures.Count + columns - 1) / columns;
        using var surface = SKSurface.Create(new SKImageInfo(columns * (width + Gap) + Gap, rows * (height + Gap) + Gap));
        var canvas = surface.Canvas;
        canvas.Clear(new SKColor(0xFF4A4458));
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var style = new TextStyle { Size = 17, Color = SKColors.White };
            for (int i = 0; i < pictures.Count; i++)
            {
                int x = Gap + i % columns * (width + Gap), y = Gap + i / columns * (height + Gap);
                TextBlock.Make($"{i + 1}  {pictures[i].Name}", style, new() { MaxWidth = width, SingleLine = true, Shrink = true })
                    .Draw(canvas, x, y);
                canvas.DrawImage(pictures[i].Picture, x, y + Head, new SKSamplingOptions());
            }
        });
        return surface.Snapshot();
    }
}
