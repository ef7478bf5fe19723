using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Lets the 2D library draw with the same graphics context, into a picture that stays from frame to frame.</summary>
internal sealed class ScreenCanvas : IDisposable
{
    // The 2D library keeps its layers and the textures of our pictures; by itself up to 256 MB.
    private const int KeptScreens = 8, LeastKeptBytes = 24 << 20;

    private readonly GRContext context;
    private Picture? picture;
    private SKSurface? surface;

    public ScreenCanvas(Func<string, nint> findGl)
    {
        // Under X11 the driver gives an address for every name, also for functions of EGL, which then crash.
        using var gl = GRGlInterface.Create(name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : findGl(name));
        context = GRContext.CreateGl(gl) ?? throw new NoWindowException("The 2D library can't use the graphics driver.");
        GL.Reset();
    }

    public int Texture => picture?.Texture ?? 0;

    /// <summary>Calls the painter with the canvas, which is new after a change of size. False when nothing was painted.</summary>
    public bool Paint(int width, int height, Func<SKCanvas, bool, bool> paint)
    {
        bool isNew = picture == null || picture.Width != width || picture.Height != height;
        if (isNew)
        {
            surface?.Dispose();
            picture?.Dispose();
            picture = new(width, height, hasDepth: true);
            context.SetResourceCacheLimit(Math.Max(LeastKeptBytes, (long)width * height * 4 * KeptScreens));
            context.ResetContext();
            using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo((uint)picture.Framebuffer, GL.Rgba8));
            surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
                ?? throw new NoWindowException("The 2D library can't draw into a texture.");
            surface.Canvas.Clear(SKColors.Transparent);
        }
        context.ResetContext();
        bool changed = paint(surface!.Canvas, isNew) || isNew;
        if (changed) surface.Flush(true);
        GL.Reset();
        return changed;
    }

    /// <summary>Frees the layers and textures that haven't been used for so long.</summary>
    public void Tidy(TimeSpan unused) => context.PurgeUnusedResources((long)unused.TotalMilliseconds);

    /// <summary>A picture that is drawn once.</summary>
    public Picture Draw(int width, int height, Action<SKCanvas> paint)
    {
        var drawn = new Picture(width, height, hasDepth: true);
        context.ResetContext();
        using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo((uint)drawn.Framebuffer, GL.Rgba8));
        using var to = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        paint(to.Canvas);
        to.Flush(true);
        GL.Reset();
        return drawn;
    }

    /// <summary>The picture as the 2D library sees it; both use the same memory.</summary>
    public SKImage Wrap(Picture drawn)
    {
        using var texture = new GRBackendTexture(drawn.Width, drawn.Height, drawn.HasMipmaps, new GRGlTextureInfo(GL.Texture2D, (uint)drawn.Texture, GL.Rgba8));
        return SKImage.FromTexture(context, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    public void Dispose()
    {
        surface?.Dispose();
        picture?.Dispose();
        context.Dispose();
        GL.Reset();
    }
}
