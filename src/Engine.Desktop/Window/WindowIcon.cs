using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>The picture by which the desktop shows the game: an open toy box on a tile.</summary>
internal static class WindowIcon
{
    /// <summary>Draws it into a square of 100 by 100.</summary>
    public static void Draw(SKCanvas canvas)
    {
        using var sky = SKShader.CreateLinearGradient(new(0, 0), new(0, 100), [new(0xFF8A63E8), new(0xFF3B2580)], SKShaderTileMode.Clamp);
        using var tile = new SKPaint { IsAntialias = true, Shader = sky };
        canvas.DrawRoundRect(new(2, 2, 98, 98), 22, 22, tile);
        Icons.Draw(canvas, "chestopen", new(8, 7, 92, 91));
    }
}
