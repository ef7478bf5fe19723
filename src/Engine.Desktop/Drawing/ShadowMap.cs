using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>The shadow map of static objects. It is rendered again when the objects or the light have changed.</summary>
internal sealed unsafe class ShadowMap : IDisposable
{
    private readonly ShaderProgram program = new("toy", MeshCache.Attributes, "DEPTH");
    private readonly int framebuffer;

    // A hash of everything that the current shadow map shows; 0 before the first one.
    private int drawnState;

    public ShadowMap(int size)
    {
        Size = size;
        Texture = GL.NewTexture();
        GL.BindTexture(unit: 0, Texture);
        GL.TexImage(GL.Depth24, size, size, GL.DepthComponent, GL.UnsignedInt, pixels: null);
        GL.TexParameter(GL.MinFilter, GL.Nearest);
        GL.TexParameter(GL.MagFilter, GL.Nearest);
        GL.TexParameter(GL.WrapS, GL.ClampToEdge);
        GL.TexParameter(GL.WrapT, GL.ClampToEdge);
        framebuffer = GL.NewFramebuffer();
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.AttachTexture(GL.DepthAttachment, Texture);
        GL.UseNoColors();
    }

    /// <summary>The width and height in pixels.</summary>
    public int Size { get; }
    public int Texture { get; }

    /// <summary>Converts positions in the world to positions in the shadow map.</summary>
    public Matrix4x4 Lens { get; private set; }

    /// <summary>Renders the map again if anything in it has changed.</summary>
    /// <param name="sun">The direction towards the sun.</param>
    /// <param name="casters">The objects that cast shadows.</param>
    public void Refresh(ShadowArea area, Vector3 sun, List<DrawItem> casters, MeshCache meshes)
    {
        var hash = new HashCode();
        hash.Add(area);
        hash.Add(sun);
        foreach (var item in casters)
        {
            hash.Add(item.Mesh.GetHashCode());
            // The same as item.Place, because objects that cast shadows have no motion of their own.
            hash.Add(item.Renderer.Object.World);
        }
        // Never 0, so that the first shadow map is always drawn.
        int state = hash.ToHashCode() | 1;
        if (state == drawnState) return;
        drawnState = state;
        Lens = Engine.Lens.Flat(eye: area.Center + sun * area.Depth, forward: -sun, up: Vector3.UnitY,
            width: area.HalfSize * 2, height: area.HalfSize * 2, near: 1, far: area.Depth * 2).ViewProjection;
        GL.BindFramebuffer(GL.Framebuffer, framebuffer);
        GL.Viewport(0, 0, Size, Size);
        // The map only has depths.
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
