using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>The shadow map of static objects. It is rendered again when the objects or the light have changed.</summary>
internal sealed unsafe class ShadowMap : IDisposable
{
    private readonly ShaderProgram program = new("toy", MeshCache.Attributes, "DEPTH");
    private readonly int framebuffer;
    private int drawn;

    public ShadowMap(int size)
    {
        Size = size;
        Texture = GL.NewTexture();
        GL.BindTexture(0, Texture);
        GL.TexImage(GL.Depth24, size, size, GL.DepthComponent, GL.UnsignedInt, null);
        foreach (var (name, value) in ((int, int)[])[(GL.MinFilter, GL.Nearest), (GL.MagFilter, GL.Nearest),
            (GL.WrapS, GL.ClampToEdge), (GL.WrapT, GL.ClampToEdge)])
            GL.TexParameter(name, value);
        framebuffer = GL.NewFramebuffer();
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.AttachTexture(GL.DepthAttachment, Texture);
    }

    public int Size { get; }
    public int Texture { get; }
    public Matrix4x4 Lens { get; private set; }

    public void Refresh(ShadowArea area, Vector3 sun, List<DrawItem> casters, MeshCache meshes)
    {
        var what = new HashCode();
        what.Add(area);
        what.Add(sun);
        foreach (var item in casters)
        {
            what.Add(item.Mesh.GetHashCode());
            what.Add(item.Renderer.Object.World);
        }
        int now = what.ToHashCode() | 1;
        if (now == drawn) return;
        drawn = now;
        Lens = Engine.Lens.Flat(area.Center + sun * area.Depth, -sun, Vector3.UnitY, area.HalfSize * 2, area.HalfSize * 2, 1,
            area.Depth * 2).ViewProjection;
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.Viewport(0, 0, Size, Size);
        GL.ColorMask(false);
        GL.Enable(GL.DepthTest);
        GL.DepthFunc(GL.Less);
        GL.DepthMask(true);
        GL.Disable(GL.Blend);
        GL.Clear(GL.DepthBufferBit);
        GL.Enable(GL.CullFace);
        // Only back faces are drawn into the shadow map, so that lit faces don't cast shadows on themselves.
        GL.CullSide(GL.Front);
        program.Use();
        GL.Uniform(program["lens"], [Lens]);
        foreach (var item in casters)
        {
            GL.Uniform(program["place"], [item.Place]);
            meshes.Draw(item.Mesh);
        }
        GL.CullSide(GL.Back);
        GL.ColorMask(true);
    }

    public void Dispose()
    {
        program.Dispose();
        GL.DeleteTexture(Texture);
        GL.DeleteFramebuffer(framebuffer);
    }
}
