using SkiaSharp;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Lets the 2D library draw on the graphics card, with the same OpenGL context as the 3D world. Each of the two changes settings of OpenGL
/// that the other relies on: so the library's context is reset before it draws, and <see cref="GL.Reset"/> follows after it.
/// </summary>
internal sealed class GpuCanvas : IScreenCanvas
{
    // The 2D library's texture cache would grow up to 256 MB. Here it has space for 8 pictures of the window's size, but at least 24 MB.
    private const int CachedScreens = 8, MinCacheBytes = 24 << 20;
    private const int BytesPerPixel = 4;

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
            context.SetResourceCacheLimit(Math.Max(MinCacheBytes, (long)width * height * BytesPerPixel * CachedScreens));
            context.ResetContext();
            surface = SurfaceOf(picture, GRSurfaceOrigin.TopLeft) ?? throw new NoWindowException("The 2D library can't draw into a texture.");
            surface.Canvas.Clear(SKColors.Transparent);
        }
        context.ResetContext();
        bool changed = paint(surface!.Canvas, isNew).Count > 0 || isNew;
        if (changed) surface.Flush(submit: true);
        GL.Reset();
        return changed;
    }

    public void WarmUp()
    {
        if (warmUp.TryDequeue(out var drawCall)) DrawOnce(ShaderWarmUp.Size, ShaderWarmUp.Size, drawCall).Dispose();
    }

    public void FreeUnused(TimeSpan unused) => context.PurgeUnusedResources((long)unused.TotalMilliseconds);

    public void Forget()
    {
        surface?.Dispose();
        picture?.Dispose();
        (surface, picture) = (null, null);
        context.PurgeResources();
    }

    public RenderTarget DrawOnce(int width, int height, Action<SKCanvas> paint)
    {
        var drawn = new RenderTarget(width, height, hasDepth: true);
        context.ResetContext();
        using var target = SurfaceOf(drawn, GRSurfaceOrigin.BottomLeft)!;
        paint(target.Canvas);
        target.Flush(submit: true);
        GL.Reset();
        return drawn;
    }

    private SKSurface? SurfaceOf(RenderTarget picture, GRSurfaceOrigin firstRow)
    {
        var framebuffer = new GRGlFramebufferInfo((uint)picture.Framebuffer, GL.Rgba8);
        using var target = new GRBackendRenderTarget(picture.Width, picture.Height, sampleCount: 0, stencilBits: 8, framebuffer);
        return SKSurface.Create(context, target, firstRow, SKColorType.Rgba8888);
    }

    public SKImage ToImage(RenderTarget drawn)
    {
        drawn.MakeMipmaps();
        // Must come before ReleaseTexture, after which the target no longer knows its texture.
        using var texture = TextureOf(drawn, hasMipmaps: true);
        drawn.ReleaseTexture();
        return SKImage.FromAdoptedTexture(context, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    public SKImage ToTemporaryImage(RenderTarget drawn, SKSizeI part)
    {
        // The image shares the target's texture instead of copying it, so it needn't be limited to the part.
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
