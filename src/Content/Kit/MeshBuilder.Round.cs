using static System.MathF;

namespace Toybox.Content.Kit;

public sealed partial class MeshBuilder
{
    /// <summary>A ball, or a shape between a ball and a box.</summary>
    /// <param name="square">1 for a ball, .9 for a head, .7 for a cushion, .4 for a buckle.</param>
    /// <param name="shade">How much darker the bottom is.</param>
    public void Ball(Vector3 center, Vector3 radius, Rgba color, float square = 1, int around = 16, int up = 10,
        float shade = .18f, Rgba? bottom = null) =>
        Ball(center, radius, outward => bottom is { } low
            ? Rgba.Mix(low, color, outward.Y * .5f + .5f)
            : color.Shade(1 - shade * (.5f - outward.Y * .5f)), square, around, up);

    /// <param name="colorOf">The colour for a direction from the centre.</param>
    public void Ball(Vector3 center, Vector3 radius, Func<Vector3, Rgba> colorOf, float square, int around, int up)
    {
        (around, up) = (Round(around, 6), Round(up, 4));
        int first = vertices.Count;
        for (int j = 0; j <= up; j++)
        {
            float tilt = PI * (j / (float)up - .5f), ct = Cos(tilt), st = Sin(tilt);
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around, c = Cos(turn), s = Sin(turn);
                var outward = new Vector3(Power(ct, square) * Power(c, square), Power(st, square), Power(ct, square) * Power(s, square));
                var normal = new Vector3(Power(ct, 2 - square) * Power(c, 2 - square), Power(st, 2 - square),
                    Power(ct, 2 - square) * Power(s, 2 - square)) / radius;
                if (normal.LengthSquared() < 1e-9f) normal = outward;
                Corner(center + outward * radius, normal, colorOf(outward));
            }
        }
        Skin(first, around, up);
    }

    /// <summary>A small ball.</summary>
    public void Bead(float x, float y, float z, float radius, Rgba color, int around = 12, int up = 8, float shade = .18f) =>
        Ball(new(x, y, z), new(radius), color, 1, around, up, shade);

    /// <summary>A solid of revolution, defined by a profile of radius and height from bottom to top.</summary>
    /// <param name="depth">Its depth divided by its width.</param>
    public void Lathe(Vector3 at, Rgba top, Rgba bottom, float depth, int around, params (float Radius, float Height)[] profile)
    {
        around = Round(around, 6);
        int first = vertices.Count, last = profile.Length - 1;
        for (int j = 0; j <= last; j++)
        {
            var (below, above) = (profile[Math.Max(0, j - 1)], profile[Math.Min(last, j + 1)]);
            float wider = above.Radius - below.Radius, higher = above.Height - below.Height;
            var color = Rgba.Mix(bottom, top, last == 0 ? 0 : j / (float)last);
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around, c = Cos(turn), s = Sin(turn);
                Corner(at + new Vector3(c * profile[j].Radius, profile[j].Height, s * profile[j].Radius * depth),
                    new(c * higher, -wider, s * higher), color);
            }
        }
        Skin(first, around, last);
    }

    /// <summary>A drum, a cone or a disc with a small bevel.</summary>
    public void Drum(Vector3 at, float lower, float upper, float height, Rgba color, int around = 14, float bevel = .04f,
        float dark = .82f, Rgba? top = null)
    {
        var lid = top ?? color.Shade(1.04f);
        float rim = upper + (lower - upper) * bevel / height;
        Lathe(at, color, color.Shade(dark), 1, around, (lower, 0), (rim, height - bevel));
        Lathe(at, lid, color, 1, around, (rim, height - bevel), (upper - bevel, height));
        Lathe(at, lid, lid, 1, around, (upper - bevel, height), (.001f, height));
    }

    /// <summary>A bent spike from one point over a second to its tip: hair, horns, feathers, flames, leaves.</summary>
    /// <param name="flat">1 is round; 1.6 to 3.6 makes ears, leaves and feathers.</param>
    /// <param name="tip">How much thicker the root is than the rest.</param>
    /// <param name="end">The colour towards the tip.</param>
    public void Horn(Vector3 root, Vector3 over, Vector3 to, float radius, Rgba color, int around = 8, int along = 6, float flat = 1,
        float tip = .02f, Rgba? end = null)
    {
        (around, along) = (Round(around, 5), Round(along, 4));
        int first = vertices.Count;
        for (int j = 0; j <= along; j++)
        {
            float k = j == 0 ? 0 : (j - .72f) / (along - .72f);
            var at = Vector3.Lerp(Vector3.Lerp(root, over, k), Vector3.Lerp(over, to, k), k);
            var forward = Vector3.Normalize(Vector3.Lerp(over - root, to - over, k));
            var (right, up) = Across(forward);
            float r = radius * (Sqrt(Max(0, 1 - k * k)) * .85f + .15f * (1 - k)) + tip * (1 - k);
            // The first two rings close the end at the root.
            if (j == 0) r = .001f;
            else if (j == 1) r *= .74f;
            var painted = end is { } last ? Rgba.Mix(color, last, k * k) : color.Shade(.86f + .22f * k);
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around;
                var side = right * Cos(turn) + up * Sin(turn) * flat;
                Corner(at + side * r, j == 0 ? side * .3f - forward : side + forward * .3f, painted);
            }
        }
        Skin(first, around, along);
    }

    /// <summary>A tube through points, each with its own radius: ribbons, ropes, rails, tails.</summary>
    public void Tube(Rgba color, int around, float flat, params (Vector3 At, float Radius)[] points) =>
        Tube(_ => color, around, flat, points);

    /// <param name="colorOf">The colour for the index of a point. The lower side is slightly darker.</param>
    public void Tube(Func<int, Rgba> colorOf, int around, float flat, params (Vector3 At, float Radius)[] points)
    {
        around = Round(around, 4);
        int first = vertices.Count, last = points.Length - 1;
        for (int j = 0; j <= last; j++)
        {
            var (right, up) = Across(Vector3.Normalize(points[Math.Min(last, j + 1)].At - points[Math.Max(0, j - 1)].At));
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around;
                var side = right * Cos(turn) + up * Sin(turn) * flat;
                Corner(points[j].At + side * points[j].Radius, side, colorOf(j).Shade(.95f + .07f * side.Y));
            }
        }
        Skin(first, around, last);
    }

    /// <summary>A ring that lies flat, or a part of one.</summary>
    public void Ring(Vector3 center, float radius, float thickness, Rgba color, int around = 24, int across = 8, float arc = 1, float flat = 1)
    {
        (around, across) = (Round(around, 8), Round(across, 4));
        int first = vertices.Count;
        for (int j = 0; j <= across; j++)
        {
            float a = 2 * PI * j / across;
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * arc * i / around;
                var side = new Vector3(Cos(turn), 0, Sin(turn));
                Corner(center + side * (radius + thickness * Cos(a)) + new Vector3(0, thickness * flat * Sin(a), 0),
                    side * Cos(a) + new Vector3(0, Sin(a), 0), color.Shade(.9f + .12f * Sin(a)));
            }
        }
        Skin(first, around, across);
    }

    private static (Vector3 Right, Vector3 Up) Across(Vector3 forward)
    {
        var right = Vector3.Normalize(Vector3.Cross(forward, Abs(forward.Y) > .95f ? Vector3.UnitZ : Vector3.UnitY));
        return (right, Vector3.Cross(right, forward));
    }
}
