using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>Smooth random numbers from 0 to 1 for every point of space, always the same ones.</summary>
public static class Noise
{
    public static float At(Vector3 p)
    {
        int x = (int)Floor(p.X), y = (int)Floor(p.Y), z = (int)Floor(p.Z);
        float u = Soft(p.X - x), v = Soft(p.Y - y), w = Soft(p.Z - z);
        float Row(int dy, int dz) => Between(Corner(x, y + dy, z + dz), Corner(x + 1, y + dy, z + dz), u);
        return Between(Between(Row(0, 0), Row(1, 0), v), Between(Row(0, 1), Row(1, 1), v), w);
    }

    /// <summary>0 below the first number, 1 above the second, soft in between.</summary>
    public static float SmoothStep(float from, float to, float value) => Soft(Math.Clamp((value - from) / (to - from), 0, 1));

    private static float Soft(float t) => t * t * (3 - 2 * t);
    private static float Between(float a, float b, float t) => a + (b - a) * t;

    private static float Corner(int x, int y, int z)
    {
        uint hash = (uint)(x * 374761393 + y * 668265263 + z * 1274126177);
        hash = (hash ^ (hash >> 13)) * 1274126177u;
        return ((hash ^ (hash >> 16)) & 0xffff) / 65535f;
    }
}
