/*
 * Expands each sprite into two triangles on the CPU and streams them to the graphics driver. The
 * constructor creates the OpenGL objects and needs a current context, while a background task
 * paints the shape texture. The first Draw that has sprites waits for that task and uploads its
 * result. Draw sets the state that both kinds of sprites share and runs DrawKind twice, which
 * fills the same array and buffer again for the second kind.
 */
using System.Runtime.InteropServices;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Draws all sprites of a picture in two draw calls: first those that cover the background, then those that add light.</summary>
internal sealed unsafe class SpriteRenderer : IDisposable
{
    private const int CornersPerSprite = 6;

    /// <summary>A vertex. The second value is its position in the texture of all shapes.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Corner(Vector3 Position, Vector2 InTexture, Rgba Color);

    private readonly ShaderProgram program = new("sprite", ["position", "corner", "color"]);
    private readonly int texture, array, buffer;

    // The texture is painted on another thread while the window opens.
    private Task<byte[]>? painting = Task.Run(SpriteShapes.Paint);
    /// <summary>
    /// Only grows. Corners behind the current count are left over from earlier calls and aren't
    /// uploaded.
    /// </summary>
    private Corner[] corners = new Corner[256 * CornersPerSprite];

    public SpriteRenderer()
    {
        texture = GL.NewTexture();
        array = GL.NewVertexArray();
        buffer = GL.NewBuffer();
        GL.BindVertexArray(array);
        GL.BindBuffer(GL.ArrayBuffer, buffer);
        // The three members of a corner, in the order of the names above.
        GL.Attribute(0, count: 3, GL.Float, normalized: false, sizeof(Corner), offset: 0);
        GL.Attribute(1, count: 2, GL.Float, normalized: false, sizeof(Corner), offset: 12);
        // The color follows three floats of position and two of texture position: 12 + 8 = 20
        // bytes.
        GL.Attribute(2, count: 4, GL.UnsignedByte, normalized: true, sizeof(Corner), offset: 20);
    }

    private void Upload(byte[] shapes)
    {
        painting = null;
        GL.BindTexture(unit: 0, texture);
        fixed (byte* pixels = shapes) GL.TexImage(GL.Rgba8, SpriteShapes.Width, SpriteShapes.Height, GL.Rgba, GL.UnsignedByte, pixels);
        // The default filter reads mipmaps. This texture has none, so without this line it would
        // count as incomplete.
        GL.TexParameter(GL.MinFilter, GL.Linear);
        GL.TexParameter(GL.MagFilter, GL.Linear);
        GL.TexParameter(GL.WrapS, GL.ClampToEdge);
        GL.TexParameter(GL.WrapT, GL.ClampToEdge);
    }

    public void Draw(List<Sprite> sprites, in Matrix4x4 lens)
    {
        if (sprites.Count == 0) return;
        // Blocks until the shapes are painted. If painting failed, the exception comes out here,
        // in each Draw.
        if (painting != null) Upload(painting.GetAwaiter().GetResult());
        program.Use();
        GL.Uniform(program["lens"], [lens]);
        GL.BindTexture(unit: 0, texture);
        GL.Enable(GL.Blend);
        GL.Enable(GL.DepthTest);
        // Solid objects still hide sprites, but sprites don't hide each other through the depth
        // buffer.
        GL.DepthMask(false);
        GL.Disable(GL.CullFace);
        GL.BindVertexArray(array);
        GL.BindBuffer(GL.ArrayBuffer, buffer);
        GL.BlendFunc(GL.SourceAlpha, GL.OneMinusSourceAlpha, GL.One, GL.OneMinusSourceAlpha);
        DrawKind(sprites, addsLight: false);
        // Adds color by its alpha and keeps the target's alpha as it is.
        GL.BlendFunc(GL.SourceAlpha, GL.One, GL.Zero, GL.One);
        DrawKind(sprites, addsLight: true);
        // Clearing the depth buffer obeys this mask too, so it has to be on again for the next
        // picture.
        GL.DepthMask(true);
        GL.Enable(GL.CullFace);
    }

    private void DrawKind(List<Sprite> sprites, bool addsLight)
    {
        int count = 0, needed = sprites.Count * CornersPerSprite;
        // A third more than needed, because effects add sprites from frame to frame.
        if (corners.Length < needed) corners = new Corner[needed * 4 / 3];
        foreach (var sprite in sprites)
        {
            if (sprite.Light != addsLight) continue;
            var place = SpriteShapes.Places[(int)sprite.Shape];
            var (left, top, right, bottom) = (place.X, place.Y, place.Z, place.W);
            // Right and Up reach from the center to the edges, so a sprite is twice as wide as
            // Right is long.
            Corner lowLeft = new(sprite.Center - sprite.Right - sprite.Up, new(left, bottom), sprite.Color);
            Corner lowRight = new(sprite.Center + sprite.Right - sprite.Up, new(right, bottom), sprite.Color);
            Corner highRight = new(sprite.Center + sprite.Right + sprite.Up, new(right, top), sprite.Color);
            Corner highLeft = new(sprite.Center - sprite.Right + sprite.Up, new(left, top), sprite.Color);
            // Two triangles.
            (corners[count], corners[count + 1], corners[count + 2]) = (lowLeft, lowRight, highRight);
            (corners[count + 3], corners[count + 4], corners[count + 5]) = (lowLeft, highRight, highLeft);
            count += CornersPerSprite;
        }
        if (count == 0) return;
        GL.BufferData<Corner>(GL.ArrayBuffer, corners.AsSpan(0, count), GL.StreamDraw);
        GL.DrawArrays(count);
    }

    public void Dispose()
    {
        program.Dispose();
        GL.DeleteTexture(texture);
        GL.DeleteVertexArray(array);
        GL.DeleteBuffer(buffer);
    }
}
