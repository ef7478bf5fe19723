using System.Runtime.InteropServices;
using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Draws all sprites of a picture in two draw calls: first those that cover the background, then those that add light.</summary>
internal sealed unsafe class SpriteRenderer : IDisposable
{
    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Corner(Vector3 Position, Vector2 At, Rgba Color);

    private readonly ShaderProgram program = new("sprite", ["position", "corner", "color"]);
    private readonly int texture, array, buffer;

    // The texture is painted on another thread while the window opens.
    private Task<byte[]>? painting = Task.Run(SpriteShapes.Paint);
    private Corner[] corners = new Corner[1536];

    public SpriteRenderer()
    {
        texture = GL.NewTexture();
        array = GL.NewVertexArray();
        buffer = GL.NewBuffer();
        GL.BindVertexArray(array);
        GL.BindBuffer(GL.ArrayBuffer, buffer);
        GL.Attribute(0, 3, GL.Float, false, sizeof(Corner), 0);
        GL.Attribute(1, 2, GL.Float, false, sizeof(Corner), 12);
        GL.Attribute(2, 4, GL.UnsignedByte, true, sizeof(Corner), 20);
    }

    private void Upload(byte[] shapes)
    {
        painting = null;
        GL.BindTexture(0, texture);
        fixed (byte* pixels = shapes) GL.TexImage(GL.Rgba8, SpriteShapes.Width, SpriteShapes.Height, GL.Rgba, GL.UnsignedByte, pixels);
        foreach (var (name, value) in ((int, int)[])[(GL.MinFilter, GL.Linear), (GL.MagFilter, GL.Linear),
            (GL.WrapS, GL.ClampToEdge), (GL.WrapT, GL.ClampToEdge)])
            GL.TexParameter(name, value);
    }

    public void Draw(List<Sprite> sprites, in Matrix4x4 lens)
    {
        if (sprites.Count == 0) return;
        if (painting != null) Upload(painting.GetAwaiter().GetResult());
        program.Use();
        GL.Uniform(program["lens"], [lens]);
        GL.BindTexture(0, texture);
        GL.Enable(GL.Blend);
        GL.Enable(GL.DepthTest);
        GL.DepthMask(false);
        GL.Disable(GL.CullFace);
        GL.BindVertexArray(array);
        GL.BindBuffer(GL.ArrayBuffer, buffer);
        GL.BlendFunc(GL.SourceAlpha, GL.OneMinusSourceAlpha, GL.One, GL.OneMinusSourceAlpha);
        Draw(sprites, light: false);
        GL.BlendFunc(GL.SourceAlpha, GL.One, GL.Zero, GL.One);
        Draw(sprites, light: true);
        GL.DepthMask(true);
        GL.Enable(GL.CullFace);
    }

    private void Draw(List<Sprite> sprites, bool light)
    {
        int count = 0;
        if (corners.Length < sprites.Count * 6) corners = new Corner[sprites.Count * 8];
        foreach (var sprite in sprites)
        {
            if (sprite.Light != light) continue;
            var place = SpriteShapes.Places[(int)sprite.Shape];
            Corner lowLeft = new(sprite.Center - sprite.Right - sprite.Up, new(place.X, place.W), sprite.Color);
            Corner lowRight = new(sprite.Center + sprite.Right - sprite.Up, new(place.Z, place.W), sprite.Color);
            Corner highRight = new(sprite.Center + sprite.Right + sprite.Up, new(place.Z, place.Y), sprite.Color);
            Corner highLeft = new(sprite.Center - sprite.Right + sprite.Up, new(place.X, place.Y), sprite.Color);
            (corners[count], corners[count + 1], corners[count + 2]) = (lowLeft, lowRight, highRight);
            (corners[count + 3], corners[count + 4], corners[count + 5]) = (lowLeft, highRight, highLeft);
            count += 6;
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
