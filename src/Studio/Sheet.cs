using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Arranges many pictures in rows on one large picture, each with its number and name above.</summary>
internal static class Sheet
{
    /// <summary>In pixels.</summary>
    private const int Gap = 12, NameHeight = 26, MaxSheetWidth = 2200;

    public static SKImage Of(IReadOnlyList<(string Name, SKImage Picture)> pictures)
    {
        // All cells are as large as the largest picture.
        int width = pictures.Max(picture => picture.Picture.Width), height = pictures.Max(picture => picture.Picture.Height) + NameHeight;
        int columns = Math.Clamp(MaxSheetWidth / (width + Gap), 1, pictures.Count);
        int rows = (pictures.Count + columns - 1) / columns;
        using var surface = SKSurface.Create(new SKImageInfo(columns * (width + Gap) + Gap, rows * (height + Gap) + Gap));
        var canvas = surface.Canvas;
        canvas.Clear(new SKColor(0xFF4A4458));
        // Drawing text needs the fonts of a game.
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            var style = new TextStyle { Size = 17, Color = SKColors.White };
            for (int i = 0; i < pictures.Count; i++)
            {
                int x = Gap + i % columns * (width + Gap), y = Gap + i / columns * (height + Gap);
                TextBlock.Make($"{i + 1}  {pictures[i].Name}", style, new() { MaxWidth = width, SingleLine = true, Shrink = true })
                    .Draw(canvas, x, y);
                canvas.DrawImage(pictures[i].Picture, x, y + NameHeight, new SKSamplingOptions());
            }
        });
        return surface.Snapshot();
    }
}
