namespace Toybox.Engine;

/// <summary>A colour as it appears on the screen, 8 bits a channel.</summary>
public readonly record struct Rgba(byte R, byte G, byte B, byte A = 255)
{
    public static readonly Rgba White = new(255, 255, 255);

    /// <summary>From 0xRRGGBB.</summary>
    public static implicit operator Rgba(int hex) => new((byte)(hex >> 16), (byte)(hex >> 8), (byte)hex);

    public Rgba Fade(float alpha) => this with { A = (byte)(Math.Clamp(alpha, 0, 1) * 255) };

    /// <summary>Makes the colour darker for factors below 1, and lighter above.</summary>
    public Rgba Shade(float factor) => new(Scale(R, factor), Scale(G, factor), Scale(B, factor), A);

    public static Rgba Mix(Rgba a, Rgba b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return new(Between(a.R, b.R, t), Between(a.G, b.G, t), Between(a.B, b.B, t), Between(a.A, b.A, t));
    }

    public Vector4 ToVector() => new(R / 255f, G / 255f, B / 255f, A / 255f);

    private static byte Scale(byte value, float factor) => (byte)Math.Clamp(value * factor, 0, 255);
    private static byte Between(byte a, byte b, float t) => (byte)(a + (b - a) * t);
}
