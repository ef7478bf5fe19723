using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>Round solids. "faces" is always their number in full detail: around the solid, and along it.</summary>
public sealed partial class MeshBuilder
{
    /// <summary>A ball, or a shape between a ball and a box.</summary>
    /// <param name="roundness">1 for a ball, .9 for a head, .7 for a cushion, .4 for a buckle.</param>
    /// <param name="shade">How much darker the bottom is.</param>
    /// <param name="bottomColor">A colour of its own for the bottom, instead of a shade.</param>
    public void Ball(Vector3 center, Vector3 radius, Rgba color, float roundness = 1, (int Around, int Up)? faces = null,
        float shade = .18f, Rgba? bottomColor = null)
    {
        Ball(center, radius, ColorTowards, roundness, faces ?? (16, 10));

        Rgba ColorTowards(Vector3 outward) => bottomColor is { } bottom
            ? Rgba.Mix(bottom, color, outward.Y * .5f + .5f)
            : color.Shade(1 - shade * (.5f - outward.Y * .5f));
    }

    /// <param name="colorTowards">The colour for a direction from the centre.</param>
    public void Ball(Vector3 center, Vector3 radius, Func<Vector3, Rgba> colorTowards, float roundness, (int Around, int Up) faces)
    {
        int around = FaceCount(faces.Around, least: 6), rows = FaceCount(faces.Up, least: 4);
        int first = vertices.Count;
        for (int row = 0; row <= rows; row++)
        {
            float tilt = PI * (row / (float)rows - .5f), level = Cos(tilt), up = Sin(tilt);
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around, x = Cos(turn), z = Sin(turn);
                var outward = Bent(roundness);
                // The normals of such a shape, a superellipsoid, follow from this exponent.
                var normal = Bent(2 - roundness) / radius;
                if (normal.LengthSquared() < 1e-9f) normal = outward;
                AddVertex(center + outward * radius, normal, colorTowards(outward));

                // With the exponent 1 these are points of a ball; with less, they move towards the corners of a box.
                Vector3 Bent(float exponent) => new(SignedPower(level, exponent) * SignedPower(x, exponent), SignedPower(up, exponent),
                    SignedPower(level, exponent) * SignedPower(z, exponent));
            }
        }
        ConnectRows(first, around, rows);
    }

    /// <summary>A small ball.</summary>
    public void Bead(Vector3 center, float radius, Rgba color, (int Around, int Up)? faces = null, float shade = .18f) =>
        Ball(center, new(radius), color, roundness: 1, faces ?? (12, 8), shade);

    /// <summary>A solid of revolution, defined by a profile of radius and height from bottom to top.</summary>
    /// <param name="top">The colour at the top; it changes evenly to that of the bottom.</param>
    public void Lathe(Vector3 at, Rgba top, Rgba bottom, int sides, params (float Radius, float Height)[] profile) =>
        Lathe(at, top, bottom, depthRatio: 1, sides, profile);

    /// <param name="depthRatio">Its depth divided by its width.</param>
    public void Lathe(Vector3 at, Rgba top, Rgba bottom, float depthRatio, int sides, params (float Radius, float Height)[] profile)
    {
        sides = FaceCount(sides, least: 6);
        int first = vertices.Count, last = profile.Length - 1;
        for (int row = 0; row <= last; row++)
        {
            var (below, above) = (profile[Math.Max(0, row - 1)], profile[Math.Min(last, row + 1)]);
            float wider = above.Radius - below.Radius, higher = above.Height - below.Height;
            var color = Rgba.Mix(bottom, top, last == 0 ? 0 : row / (float)last);
            for (int i = 0; i <= sides; i++)
            {
                float turn = -2 * PI * i / sides, x = Cos(turn), z = Sin(turn);
                AddVertex(at + new Vector3(x * profile[row].Radius, profile[row].Height, z * profile[row].Radius * depthRatio),
                    normal: new(x * higher, -wider, z * higher), color);
            }
        }
        ConnectRows(first, sides, last);
    }

    /// <summary>A drum, a cone or a disc with a small bevel at its upper edge. It stands on the given point.</summary>
    /// <param name="bottomBrightness">The brightness of the bottom relative to the top.</param>
    /// <param name="lidColor">The colour of the upper face.</param>
    public void Drum(Vector3 at, float radius, float topRadius, float height, Rgba color, int sides = 14, float bevel = .04f,
        float bottomBrightness = .82f, Rgba? lidColor = null)
    {
        var upper = lidColor ?? color.Shade(1.04f);
        float rim = topRadius + (radius - topRadius) * bevel / height;
        Lathe(at, color, color.Shade(bottomBrightness), sides, (radius, 0), (rim, height - bevel));
        Lathe(at, upper, color, sides, (rim, height - bevel), (topRadius - bevel, height));
        Lathe(at, upper, upper, sides, (topRadius - bevel, height), (.001f, height));
    }

    /// <summary>A bent spike: hair, horns, feathers, flames, leaves.</summary>
    /// <param name="bend">The point that the spike is drawn towards on its way from the root to the tip.</param>
    /// <param name="flatness">1 is round; 1.6 to 3.6 makes ears, leaves and feathers.</param>
    /// <param name="rootExtra">Added to the radius at the root.</param>
    public void Horn(Vector3 root, Vector3 bend, Vector3 tip, float radius, Rgba color, (int Around, int Along)? faces = null,
        float flatness = 1, float rootExtra = .02f, Rgba? tipColor = null)
    {
        int around = FaceCount(faces?.Around ?? 8, least: 5), rings = FaceCount(faces?.Along ?? 6, least: 4);
        int first = vertices.Count;
        for (int ring = 0; ring <= rings; ring++)
        {
            // The share of the way to the tip. Ring 1 comes soon after the root, because it only rounds off the end.
            float share = ring == 0 ? 0 : (ring - .72f) / (rings - .72f);
            var at = Vector3.Lerp(Vector3.Lerp(root, bend, share), Vector3.Lerp(bend, tip, share), share);
            var forward = Vector3.Normalize(Vector3.Lerp(bend - root, tip - bend, share));
            var (right, up) = Across(forward);
            float thick = radius * (Sqrt(Max(0, 1 - share * share)) * .85f + .15f * (1 - share)) + rootExtra * (1 - share);
            // The first two rings close the end at the root.
            if (ring == 0) thick = .001f;
            else if (ring == 1) thick *= .74f;
            var ringColor = tipColor is { } end ? Rgba.Mix(color, end, share * share) : color.Shade(.86f + .22f * share);
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * i / around;
                var outward = right * Cos(turn) + up * Sin(turn) * flatness;
                AddVertex(at + outward * thick, normal: ring == 0 ? outward * .3f - forward : outward + forward * .3f, ringColor);
            }
        }
        ConnectRows(first, around, rings);
    }

    /// <summary>A tube through points, each with its own radius: ribbons, ropes, rails, tails.</summary>
    public void Tube(Rgba color, int sides, params (Vector3 At, float Radius)[] points) => Tube(_ => color, sides, flatness: 1, points);

    /// <param name="flatness">1 is round; less makes a ribbon.</param>
    public void Tube(Rgba color, int sides, float flatness, params (Vector3 At, float Radius)[] points) =>
        Tube(_ => color, sides, flatness, points);

    public void Tube(Func<int, Rgba> colorOfPoint, int sides, params (Vector3 At, float Radius)[] points) =>
        Tube(colorOfPoint, sides, flatness: 1, points);

    /// <param name="colorOfPoint">The colour for the index of a point. The lower side is slightly darker.</param>
    public void Tube(Func<int, Rgba> colorOfPoint, int sides, float flatness, params (Vector3 At, float Radius)[] points)
    {
        sides = FaceCount(sides, least: 4);
        int first = vertices.Count, last = points.Length - 1;
        for (int point = 0; point <= last; point++)
        {
            var (right, up) = Across(Vector3.Normalize(points[Math.Min(last, point + 1)].At - points[Math.Max(0, point - 1)].At));
            for (int i = 0; i <= sides; i++)
            {
                float turn = -2 * PI * i / sides;
                var outward = right * Cos(turn) + up * Sin(turn) * flatness;
                AddVertex(points[point].At + outward * points[point].Radius, normal: outward, colorOfPoint(point).Shade(.95f + .07f * outward.Y));
            }
        }
        ConnectRows(first, sides, last);
    }

    /// <summary>A ring that lies flat, or a part of one.</summary>
    /// <param name="radius">From its centre to the middle of the tube that it is bent from.</param>
    /// <param name="arc">The part of the full circle, from 0 to 1.</param>
    /// <param name="flatness">The tube's height divided by its width.</param>
    public void Ring(Vector3 center, float radius, float tubeRadius, Rgba color, (int Around, int Across)? faces = null, float arc = 1,
        float flatness = 1)
    {
        int around = FaceCount(faces?.Around ?? 24, least: 8), across = FaceCount(faces?.Across ?? 8, least: 4);
        int first = vertices.Count;
        for (int row = 0; row <= across; row++)
        {
            float tubeTurn = 2 * PI * row / across;
            for (int i = 0; i <= around; i++)
            {
                float turn = -2 * PI * arc * i / around;
                var outward = new Vector3(Cos(turn), 0, Sin(turn));
                AddVertex(center + outward * (radius + tubeRadius * Cos(tubeTurn)) + new Vector3(0, tubeRadius * flatness * Sin(tubeTurn), 0),
                    normal: outward * Cos(tubeTurn) + new Vector3(0, Sin(tubeTurn), 0), color.Shade(.9f + .12f * Sin(tubeTurn)));
            }
        }
        ConnectRows(first, around, across);
    }

    /// <summary>Two directions at right angles to a third one.</summary>
    private static (Vector3 Right, Vector3 Up) Across(Vector3 forward)
    {
        var right = Vector3.Normalize(Vector3.Cross(forward, Abs(forward.Y) > .95f ? Vector3.UnitZ : Vector3.UnitY));
        return (right, Vector3.Cross(right, forward));
    }
}
