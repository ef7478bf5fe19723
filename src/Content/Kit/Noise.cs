using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>Value noise: smooth random numbers from 0 to 1 for every point of space, always the same ones.</summary>
public static class Noise
{
    public static float At(Vector3 p)
    {
        // The cube of whole numbers around the point, and how far the point lies between its corners in each direction.
        int x = (int)Floor(p.X), y = (int)Floor(p.Y), z = (int)Floor(p.Z);
        float alongX = Soft(p.X - x), alongY = Soft(p.Y - y), alongZ = Soft(p.Z - z);
        return Between(Between(Edge(0, 0), Edge(1, 0), alongY), Between(Edge(0, 1), Edge(1, 1), alongY), alongZ);

        // The value on one of the cube's four edges in the direction of x.
        float Edge(int up, int forward) => Between(Corner(x, y + up, z + forward), Corner(x + 1, y + up, z + forward), alongX);
    }

    /// <summary>0 below the first number, 1 above the second, soft in between.</summary>
    public static float SmoothStep(float from, float to, float value) => Soft(Math.Clamp((value - from) / (to - from), 0, 1));

    private static float Soft(float t) => t * t * (3 - 2 * t);
    private static float Between(float a, float b, float t) => a + (b - a) * t;

    /// <summary>The random number of a point with whole coordinates: a hash of them.</summary>
    private static float Corner(int x, int y, int z)
    {
        uint hash = (uint)(x * 374761393 + y * 668265263 + z * 1274126177);
        hash = (hash ^ (hash >> 13)) * 1274126177u;
        return ((hash ^ (hash >> 16)) & 0xffff) / 65535f;
    }
}
