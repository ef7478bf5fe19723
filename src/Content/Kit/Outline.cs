using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>Outlines for the plates of <see cref="MeshBuilder"/>, counter-clockwise. X points to the right, y up.</summary>
public static class Outline
{
    /// <param name="outer">The distance of the points from the centre.</param>
    /// <param name="inner">The distance of the corners between them.</param>
    public static Vector2[] Star(int points, float outer, float inner, float turn = 0) =>
        AroundCentre(corners: points * 2, i => i % 2 == 0 ? outer : inner, from: PI / 2 + turn);

    public static Vector2[] Oval(int corners, float radiusX, float radiusY) =>
        [.. AroundCentre(corners, _ => 1, from: 0).Select(p => p * new Vector2(radiusX, radiusY))];

    /// <summary>A square with round corners.</summary>
    /// <param name="half">Half the length of a side.</param>
    /// <param name="square">2 would be a circle; the higher, the sharper the corners.</param>
    public static Vector2[] Cushion(int corners, float half, float square = 5) =>
        [.. AroundCentre(corners, _ => 1, from: 0).Select(p => p * half / Pow(Pow(Abs(p.X), square) + Pow(Abs(p.Y), square), 1 / square))];

    /// <summary>The well-known heart curve, scaled to the size.</summary>
    public static Vector2[] Heart(float size, int corners = 20) =>
        [.. Enumerable.Range(0, corners).Select(i =>
        {
            float t = 2 * PI * i / corners + PI / 2;
            return new Vector2(-16 * Pow(Sin(t), 3), 13 * Cos(t) - 5 * Cos(2 * t) - 2 * Cos(3 * t) - Cos(4 * t) + 2) * size / 16;
        })];

    /// <summary>Each tooth has two corners outside and two inside.</summary>
    public static Vector2[] Gear(int teeth, float outer, float inner) =>
        AroundCentre(corners: teeth * 4, i => i % 4 < 2 ? outer : inner, from: 0);

    /// <summary>Any shape: x and y of the first corner, x and y of the second one, and so on.</summary>
    public static Vector2[] FromXY(params float[] numbers) =>
        [.. Enumerable.Range(0, numbers.Length / 2).Select(i => new Vector2(numbers[2 * i], numbers[2 * i + 1]))];

    /// <summary>The mirrored shape, still counter-clockwise.</summary>
    public static Vector2[] Mirrored(Vector2[] outline) => [.. outline.Reverse().Select(p => new Vector2(-p.X, p.Y))];

    /// <param name="angle">In radians, counter-clockwise.</param>
    public static Vector2[] Turned(Vector2[] outline, float angle) =>
        [.. outline.Select(p => new Vector2(p.X * Cos(angle) - p.Y * Sin(angle), p.X * Sin(angle) + p.Y * Cos(angle)))];

    /// <param name="radius">The distance from the centre for the index of a corner.</param>
    /// <param name="from">The direction of the first corner, in radians from the x axis.</param>
    private static Vector2[] AroundCentre(int corners, Func<int, float> radius, float from) =>
        [.. Enumerable.Range(0, corners).Select(i => new Vector2(Cos(from + 2 * PI * i / corners), Sin(from + 2 * PI * i / corners)) * radius(i))];
}
