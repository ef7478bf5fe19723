namespace Toybox.Desktop.Gl;

/// <summary>A texture with a framebuffer, so that it can be drawn into.</summary>
internal sealed unsafe class RenderTarget : IDisposable
{
    private readonly int framebuffer, depth;

    // With antialiasing, drawing goes into this second framebuffer, which has several samples per pixel. Otherwise both are 0.
    private readonly int smoothFramebuffer, smoothColor;

    /// <param name="samples">Above 1 for antialiasing; <see cref="Resolve"/> must then copy the picture into the texture.</param>
    /// <param name="order">The order of the colours in the pixels that will be uploaded: <see cref="GL.Rgba"/> or <see cref="GL.Bgra"/>.</param>
    public RenderTarget(int width, int height, bool hasDepth, int samples = 1, int order = GL.Rgba)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        Samples = samples;
        Texture = GL.NewTexture();
        GL.BindTexture(unit: 0, Texture);
        GL.TexParameter(GL.MinFilter, GL.Linear);
        // If the driver chooses the format itself, it needn't convert the uploaded pixels.
        GL.TexImage(order == GL.Rgba ? GL.Rgba8 : GL.Rgba, Width, Height, order, GL.UnsignedByte, pixels: null);
        GL.TexParameter(GL.MagFilter, GL.Linear);
        GL.TexParameter(GL.WrapS, GL.ClampToEdge);
        GL.TexParameter(GL.WrapT, GL.ClampToEdge);
        framebuffer = GL.NewFramebuffer();
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.AttachTexture(GL.ColorAttachment0, Texture);
        if (samples > 1)
        {
            smoothFramebuffer = GL.NewFramebuffer();
            GL.BindFramebuffer(GL.Framebuffer, smoothFramebuffer);
            smoothColor = GL.NewRenderbuffer();
            GL.RenderbufferStorage(smoothColor, samples, GL.Rgba8, Width, Height);
            GL.AttachRenderbuffer(GL.ColorAttachment0, smoothColor);
        }
        if (!hasDepth) return;
        depth = GL.NewRenderbuffer();
        GL.RenderbufferStorage(depth, samples, GL.Depth24Stencil8, Width, Height);
        GL.AttachRenderbuffer(GL.DepthStencilAttachment, depth);
    }

    public int Width { get; }
    public int Height { get; }
    public int Texture { get; private set; }
    public int Framebuffer => framebuffer;
    public int Samples { get; }

    /// <summary>Makes this picture the target of all following drawing.</summary>
    /// <param name="place">The area to draw into, from the upper left corner; it may extend beyond the edges. Null for the whole picture.</param>
    public void Begin(SkiaSharp.SKRectI? place = null)
    {
        GL.BindFramebuffer(GL.Framebuffer, smoothFramebuffer != 0 ? smoothFramebuffer : framebuffer);
        var area = place ?? new(0, 0, Width, Height);
        // OpenGL counts the rows from the bottom.
        GL.Viewport(area.Left, Height - area.Bottom, area.Width, area.Height);
    }

    /// <summary>Copies the antialiased picture into the texture; call it after drawing.</summary>
    public void Resolve()
    {
        if (smoothFramebuffer == 0) return;
        GL.BindFramebuffer(GL.ReadFramebuffer, smoothFramebuffer);
        GL.BindFramebuffer(GL.DrawFramebuffer, framebuffer);
        GL.BlitColor(Width, Height);
    }

    public void MakeMipmaps()
    {
        GL.BindTexture(unit: 0, Texture);
        GL.TexParameter(GL.MinFilter, GL.LinearMipmapLinear);
        GL.GenerateMipmap();
    }

    /// <summary>Disposes everything except the texture, which now belongs to the caller.</summary>
    public void ReleaseTexture()
    {
        // Dispose then leaves the texture alone, because OpenGL does nothing when texture 0 is deleted.
        Texture = 0;
        Dispose();
    }

    /// <summary>The pixels from the lowest row up, 4 bytes each.</summary>
    public byte[] ReadPixels()
    {
        var pixels = new byte[Width * Height * 4];
        fixed (byte* first = pixels) ReadPixels(Width, Height, first);
        return pixels;
    }

    /// <summary>The same for the upper left part of the picture, into memory of the caller.</summary>
    public void ReadPixels(int width, int height, void* into)
    {
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.ReadPixels(Height - height, width, height, into);
    }

    public void Dispose()
    {
        GL.DeleteTexture(Texture);
        GL.DeleteFramebuffer(framebuffer);
        if (smoothFramebuffer != 0) GL.DeleteFramebuffer(smoothFramebuffer);
        if (smoothColor != 0) GL.DeleteRenderbuffer(smoothColor);
        if (depth != 0) GL.DeleteRenderbuffer(depth);
    }
}
