using Toybox.Content.Kit;
using static System.MathF;

namespace Toybox.Content.Scenes.Town;

/// <summary>The ground of a town: floating islands, terraces, paths and clouds.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; a person is 1 unit high. A surface is given by functions of u (across) and v (up), both
/// from 0 to 1. A gloss holds for all following solids, until the next one is set. Solids with a gloss of -1 never shine.
/// </remarks>
internal static class Land
{
    /// <summary>A round island with an edge of grass, and rock that gets narrower below.</summary>
    /// <param name="seed">Changes the shape of the shore.</param>
    /// <param name="lip">How far the grass hangs over the edge.</param>
    public static void Island(MeshBuilder b, float x, float y, float z, float halfX, float halfZ, float depth, int seed, Rgba grass,
        Rgba rock, int sides = 40, float lip = .30f)
    {
        // The shore in a direction from the middle; with a size below 1, a point further inside.
        Vector3 Shore(float turn, float size, float height)
        {
            float toX = Cos(turn), toZ = Sin(turn), wave = 1 + .07f * Sin(turn * 3 + seed) + .05f * Sin(turn * 5 + seed * 2.1f);
            // The exponent makes the ellipse a little more rectangular.
            return new(x + Sign(toX) * Pow(Abs(toX), .8f) * halfX * wave * size, y + height,
                z + Sign(toZ) * Pow(Abs(toZ), .8f) * halfZ * wave * size);
        }
        // The meadow, from the edge to the middle.
        b.Gloss = -1;
        b.Surface(faces: (sides, 5), (u, v) => Shore(-u * 2 * PI, 1 - v, v < .12f ? -.06f * (1 - v / .12f) : 0), (_, v) =>
            Rgba.Mix(grass.Shade(1.06f), grass, v * 1.4f));
        // The fringe of grass that hangs over the edge.
        b.Gloss = 0;
        b.Surface(faces: (sides, 3), (u, v) =>
        {
            float turn = -u * 2 * PI;
            return Shore(turn, 1 + .012f * Sin(v * PI), -.06f - (1 - v) * (lip + .16f * (.5f + .5f * Sin(turn * 17 + seed))));
        }, (_, v) => Rgba.Mix(grass.Shade(.66f), grass.Shade(.95f), v));
        // The rock below. For a flat terrace two rows are enough, because its lower part is hidden in the ground.
        int down = depth < 2 ? 2 : 6;
        b.Surface(faces: (sides, down), (u, v) =>
        {
            float turn = -u * 2 * PI, deep = 1 - v, bump = Noise.At(new(Cos(turn) * 2.2f + seed, deep * 3, Sin(turn) * 2.2f)) - .5f;
            float size = .975f * (1 - Pow(deep, 1.8f) * .92f) + bump * .16f * Noise.SmoothStep(0, .2f, deep);
            return Shore(turn, Max(.01f, size), -.12f - deep * depth * (1 + .25f * bump));
        }, (_, v) => Rgba.Mix(Rgba.Mix(rock, 0x6A5AA0, .6f).Shade(.8f), Rgba.Mix(rock, 0xFFE0B0, .12f * Sin(v * 22)), v));
    }

    /// <summary>A path through points, a little above the ground.</summary>
    public static void Path(MeshBuilder b, float y, float halfWidth, params (float X, float Z)[] points)
    {
        Rgba sand = 0xF2DCA8;
        b.Gloss = -1;
        b.Surface(faces: (4, points.Length * 4), (u, v) =>
        {
            var forward = Vector3.Normalize(Middle(Min(1, v + .01f)) - Middle(Max(0, v - .01f)));
            var side = new Vector3(-forward.Z, 0, forward.X);
            return Middle(v) + side * ((u - .5f) * 2 * halfWidth * (1 + .08f * Sin(v * 31))) + new Vector3(0, .02f, 0);
        }, (u, _) => Abs(u - .5f) > .3f ? sand.Shade(.9f) : sand);
        b.Gloss = 0;

        // The middle of the path for a share of its length: a Catmull-Rom curve, which runs smoothly through all points.
        Vector3 Middle(float share)
        {
            float along = share * (points.Length - 1);
            int i = Math.Min((int)along, points.Length - 2);
            float f = along - i;
            Vector2 p0 = Point(i - 1), p1 = Point(i), p2 = Point(i + 1), p3 = Point(i + 2);
            var at = .5f * (2 * p1 + (p2 - p0) * f + (2 * p0 - 5 * p1 + 4 * p2 - p3) * f * f + (3 * p1 - p0 - 3 * p2 + p3) * f * f * f);
            return new(at.X, y, at.Y);
        }

        // Before the first and after the last point, these are repeated.
        Vector2 Point(int index)
        {
            var (x, z) = points[Math.Clamp(index, 0, points.Length - 1)];
            return new(x, z);
        }
    }

    /// <summary>A row of white balls, the largest in the middle.</summary>
    /// <param name="seed">Changes their sizes.</param>
    public static void Cloud(MeshBuilder b, Vector3 at, float size, int balls = 5, int seed = 0)
    {
        b.Gloss = -1;
        for (int i = 0; i < balls; i++)
        {
            float side = balls == 1 ? 0 : i / (balls - 1f) * 2 - 1,
                radius = (1 - .55f * side * side) * size * (.85f + .3f * Noise.At(new(i * 3.1f, seed, 0)));
            b.Ball(at + new Vector3(side * size * 1.55f, radius * .25f, (i % 2 - .5f) * size * .5f),
                radius: new(radius, radius * .72f, radius * .85f), Paint.White, faces: (11, 7), shade: 0, bottomColor: 0xB9CBF4);
        }
    }
}
