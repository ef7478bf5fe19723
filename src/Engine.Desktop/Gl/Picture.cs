namespace Toybox.Desktop.Gl;

/// <summary>A texture that can be drawn into.</summary>
internal sealed unsafe class Picture : IDisposable
{
    private readonly int framebuffer, depth, smoothFramebuffer, smoothColor;

    /// <param name="samples">More than 1 for smooth edges; then <see cref="Finish"/> brings the picture into the texture.</param>
    /// <param name="order">Of the colours in the pixels that will be put into it.</param>
    public Picture(int width, int height, bool hasDepth, int samples = 1, int order = GL.Rgba)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        Samples = samples;
        Texture = GL.NewTexture();
        GL.BindTexture(0, Texture);
        GL.TexParameter(GL.MinFilter, GL.Linear);
        // Left to choose, the driver keeps pixels as they come.
        GL.TexImage(order == GL.Rgba ? GL.Rgba8 : GL.Rgba, Width, Height, order, GL.UnsignedByte, null);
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

    /// <summary>Lets everything that is drawn from now on go into this picture.</summary>
    /// <param name="place">Where the drawing lies, from the upper left corner; it may reach beyond the edges. Without one it fills the picture.</param>
    public void Begin(SkiaSharp.SKRectI? place = null)
    {
        GL.BindFramebuffer(GL.Framebuffer, smoothFramebuffer != 0 ? smoothFramebuffer : framebuffer);
        var whole = place ?? new(0, 0, Width, Height);
        GL.Viewport(whole.Left, Height - whole.Bottom, whole.Width, whole.Height);
    }

    public void Finish()
    {
        if (smoothFramebuffer == 0) return;
        GL.BindFramebuffer(GL.ReadFramebuffer, smoothFramebuffer);
        GL.BindFramebuffer(GL.DrawFramebuffer, framebuffer);
        GL.BlitColor(Width, Height);
    }

    public void MakeMipmaps()
    {
        GL.BindTexture(0, Texture);
        GL.TexParameter(GL.MinFilter, GL.LinearMipmapLinear);
        GL.GenerateMipmap();
    }

    /// <summary>Ends the picture, but leaves its texture to somebody else.</summary>
    public void GiveUpTexture()
    {
        Texture = 0;
        Dispose();
    }

    /// <summary>The pixels from the lowest row up, 4 bytes each.</summary>
    public byte[] Read()
    {
        var pixels = new byte[Width * Height * 4];
        fixed (byte* first = pixels) Read(Width, Height, first);
        return pixels;
    }

    /// <summary>The same of an upper left part.</summary>
    public void Read(int width, int height, void* into)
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
