using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop;

// Compiling the first shaders takes the driver a tenth of a second. The first picture appears without waiting for them: it shows the
// interface in front of the plain sky, and the models follow with the second picture.
public sealed partial class GameWindow
{
    // The sky is then in the interface's picture, so the next frame must paint the interface completely again.
    private bool hasPaintedSky;

    private void ShowFirstPicture(GameHost host)
    {
        if (!isVisible || FramesShown > 0 || IsHidden || Layer is not { } layer) return;
        Attach(host);
        using var entered = host.Enter();
        window.Activate();
        FitCanvas();
        // Without a sky, or with bars at the sides, the player waits for the normal first frame.
        if (bars != null || Camera.Main?.Look.Sky is not { Length: > 0 } sky) return;
        canvas.Paint(frame.Width, frame.Height, (to, _) =>
        {
            var painted = Paint(layer, to, isNew: true);
            using var colors = SKShader.CreateLinearGradient(default, new(0, frame.Height),
                Array.ConvertAll(sky, static band => new SKColor(band.Color.R, band.Color.G, band.Color.B)),
                Array.ConvertAll(sky, static band => band.At), SKShaderTileMode.Clamp);
            // This blend mode paints behind what the canvas already shows.
            using var behind = new SKPaint { Shader = colors, BlendMode = SKBlendMode.DstOver };
            to.DrawPaint(behind);
            return painted;
        });
        hasPaintedSky = true;
        GL.BindFramebuffer(GL.ReadFramebuffer, canvas.Target!.Framebuffer);
        GL.BindFramebuffer(GL.DrawFramebuffer, WindowFramebuffer);
        // The canvas has its upper row first, but OpenGL the lowest one.
        GL.BlitUpsideDown(frame.Width, frame.Height);
        window.Swap();
        FramesShown++;
    }
}
