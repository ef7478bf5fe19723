using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Lets the 2D library draw on the graphics card, with the same context as the world.</summary>
internal sealed class GpuCanvas : IScreenCanvas
{
    // Limits of the 2D library's texture cache, which by itself grows up to 256 MB.
    private const int CachedScreens = 8, MinCacheBytes = 24 << 20;

    private readonly GRContext context;
    private readonly Queue<Action<SKCanvas>> warmUp = new(ShaderWarmUp.DrawCalls());
    private RenderTarget? picture;
    private SKSurface? surface;

    public GpuCanvas(Func<string, nint> findGl)
    {
        // Under X11 the driver returns an address for any name, even for EGL functions that don't exist, and calling those crashes.
        using var gl = GRGlInterface.Create(name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : findGl(name));
        context = GRContext.CreateGl(gl) ?? throw new NoWindowException("The 2D library can't use the graphics driver.");
        GL.Reset();
    }

    public RenderTarget? Target => picture;

    public bool Paint(int width, int height, Painter paint)
    {
        bool isNew = picture == null || picture.Width != width || picture.Height != height;
        if (isNew)
        {
            surface?.Dispose();
            picture?.Dispose();
            picture = new(width, height, hasDepth: true);
            context.SetResourceCacheLimit(Math.Max(MinCacheBytes, (long)width * height * 4 * CachedScreens));
            context.ResetContext();
            using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo((uint)picture.Framebuffer, GL.Rgba8));
            surface = SKSurface.Create(context, target, GRSurfaceOrigin.TopLeft, SKColorType.Rgba8888)
                ?? throw new NoWindowException("The 2D library can't draw into a texture.");
            surface.Canvas.Clear(SKColors.Transparent);
        }
        context.ResetContext();
        bool changed = paint(surface!.Canvas, isNew).Count > 0 || isNew;
        if (changed) surface.Flush(true);
        GL.Reset();
        return changed;
    }

    public void WarmUp()
    {
        if (warmUp.TryDequeue(out var drawCall)) DrawOnce(ShaderWarmUp.Size, ShaderWarmUp.Size, drawCall).Dispose();
    }

    public void FreeUnused(TimeSpan unused) => context.PurgeUnusedResources((long)unused.TotalMilliseconds);

    public RenderTarget DrawOnce(int width, int height, Action<SKCanvas> paint)
    {
        var drawn = new RenderTarget(width, height, hasDepth: true);
        context.ResetContext();
        using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo((uint)drawn.Framebuffer, GL.Rgba8));
        using var to = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        paint(to.Canvas);
        to.Flush(true);
        GL.Reset();
        return drawn;
    }

    public SKImage ToImage(RenderTarget drawn)
    {
        drawn.MakeMipmaps();
        using var texture = TextureOf(drawn, hasMipmaps: true);
        drawn.ReleaseTexture();
        return SKImage.FromAdoptedTexture(context, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    public SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part)
    {
        using var texture = TextureOf(drawn, hasMipmaps: false);
        return SKImage.FromTexture(context, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    private static GRBackendTexture TextureOf(RenderTarget drawn, bool hasMipmaps) =>
        new(drawn.Width, drawn.Height, hasMipmaps, new GRGlTextureInfo(GL.Texture2D, (uint)drawn.Texture, GL.Rgba8));

    public void Dispose()
    {
        surface?.Dispose();
        picture?.Dispose();
        context.Dispose();
        GL.Reset();
    }
}
