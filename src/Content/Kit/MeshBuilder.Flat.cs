using static System.MathF;

namespace Toybox.Content.Kit;

public sealed partial class MeshBuilder
{
    /// <summary>A box with bevelled edges. Each of its 8 corners has three vertices, one for each face.</summary>
    /// <param name="taper">The width at the top divided by the width at the bottom.</param>
    public void Box(Vector3 center, Vector3 half, Rgba color, float bevel = -1, float shade = .18f, float taper = 1)
    {
        if (bevel < 0) bevel = Min(half.X, Min(half.Y, half.Z)) * .28f;
        Span<int> corners = stackalloc int[24];
        var middle = Vector3.Transform(center, place);
        for (int k = 0; k < 8; k++)
        {
            var side = new Vector3((k & 1) * 2 - 1, (k >> 1 & 1) * 2 - 1, (k >> 2) * 2 - 1);
            for (int face = 0; face < 3; face++)
            {
                var at = side * (half - new Vector3(face == 0 ? 0 : bevel, face == 1 ? 0 : bevel, face == 2 ? 0 : bevel));
                if (side.Y > 0) (at.X, at.Z) = (at.X * taper, at.Z * taper);
                var normal = new Vector3(face == 0 ? side.X : 0, face == 1 ? side.Y : 0, face == 2 ? side.Z : 0);
                corners[k * 3 + face] = Corner(center + at, normal, color.Shade(side.Y < 0 ? 1 - shade : face == 1 ? 1.03f : 1));
            }
        }
        for (int face = 0; face < 3; face++)
        {
            int next = (face + 1) % 3, last = (face + 2) % 3, b1 = 1 << next, b2 = 1 << last;
            for (int side = 0; side < 2; side++)
            {
                int k = side << face;
                Outward(corners[k * 3 + face], corners[(k | b1) * 3 + face], corners[(k | b2) * 3 + face], middle);
                Outward(corners[(k | b1) * 3 + face], corners[(k | b1 | b2) * 3 + face], corners[(k | b2) * 3 + face], middle);
            }
            for (int edge = 0; edge < 4; edge++)
            {
                int k = (edge & 1) << face | (edge >> 1) << next, end = k | b2;
                Outward(corners[k * 3 + face], corners[k * 3 + next], corners[end * 3 + face], middle);
                Outward(corners[k * 3 + next], corners[end * 3 + next], corners[end * 3 + face], middle);
            }
        }
        for (int k = 0; k < 8; k++) Outward(corners[k * 3], corners[k * 3 + 1], corners[k * 3 + 2], middle);
    }

    public void Box(float x, float y, float z, float halfX, float halfY, float halfZ, Rgba color, float bevel = -1, float taper = 1) =>
        Box(new(x, y, z), new(halfX, halfY, halfZ), color, bevel, .18f, taper);

    private void Outward(int a, int b, int c, Vector3 middle)
    {
        Vector3 pa = vertices[a].Position, pb = vertices[b].Position, pc = vertices[c].Position;
        if (Vector3.Dot(Vector3.Cross(pb - pa, pc - pa), pa + pb + pc - 3 * middle) < 0) (b, c) = (c, b);
        Triangle(a, b, c);
    }

    /// <summary>
    /// A thick plate with the shape of an outline: stars, shields, blades, gears, coins. Every point of the outline must be visible from
    /// its centre.
    /// </summary>
    /// <param name="half">Half the thickness.</param>
    /// <param name="dome">How far the faces bulge.</param>
    public void Plate(Vector3 center, Vector2[] outline, float half, float bevel, Rgba face, Rgba? side = null, float dome = 0)
    {
        int n = outline.Length;
        var edge = side ?? face.Shade(.8f);
        var outward = new Vector2[n];
        for (int i = 0; i < n; i++)
        {
            var along = outline[(i + 1) % n] - outline[(i + n - 1) % n];
            outward[i] = Vector2.Normalize(new(along.Y, -along.X));
        }
        for (int front = 1; front >= -1; front -= 2)
        {
            int middle = Corner(center + new Vector3(0, 0, front * (half + dome)), new(0, 0, front), face.Shade(1.05f)), inner = vertices.Count;
            for (int i = 0; i < n; i++)
                Corner(center + new Vector3(outline[i] - outward[i] * bevel, front * half), new(outward[i] * (dome > 0 ? .5f : .15f), front), face);
            int outer = vertices.Count;
            for (int i = 0; i < n; i++) Corner(center + new Vector3(outline[i], front * (half - bevel)), new(outward[i], front * .3f), edge);
            for (int i = 0; i < n; i++)
            {
                int j = (i + 1) % n;
                Side(front, middle, inner + i, inner + j);
                Side(front, inner + i, outer + i, outer + j);
                Side(front, inner + i, outer + j, inner + j);
            }
        }
        int rim = vertices.Count;
        for (int i = 0; i < n; i++)
        {
            Corner(center + new Vector3(outline[i], half - bevel), new(outward[i], 0), edge);
            Corner(center + new Vector3(outline[i], bevel - half), new(outward[i], 0), edge.Shade(.85f));
        }
        for (int i = 0; i < n; i++)
        {
            int a = rim + 2 * i, b = rim + 2 * ((i + 1) % n);
            Triangle(a, a + 1, b);
            Triangle(b, a + 1, b + 1);
        }
    }

    private void Side(int front, int a, int b, int c)
    {
        if (front > 0) Triangle(a, b, c);
        else Triangle(a, c, b);
    }

    /// <summary>
    /// Any surface, defined by a function from u and v (0 to 1) to a position. Its front is where the turn from the u to the v direction is
    /// counter-clockwise.
    /// </summary>
    public void Surface(int across, int up, Func<float, float, Vector3> at, Func<float, float, Rgba> color, bool scaled = true)
    {
        if (scaled) (across, up) = (Round(across, 2), Round(up, 2));
        int first = vertices.Count;
        for (int j = 0; j <= up; j++)
            for (int i = 0; i <= across; i++)
            {
                float u = i / (float)across, v = j / (float)up;
                var normal = NormalAt(at, u, v);
                // Where a surface ends in a point it has no normal, so that of a nearby point is used.
                if (normal.LengthSquared() < 1e-14f) normal = NormalAt(at, u, v < .5f ? v + .02f : v - .02f);
                if (normal.LengthSquared() < 1e-14f) normal = NormalAt(at, u < .5f ? u + .02f : u - .02f, v < .5f ? v + .02f : v - .02f);
                Corner(at(u, v), normal, color(u, v));
            }
        Skin(first, across, up);
    }

    private static Vector3 NormalAt(Func<float, float, Vector3> at, float u, float v)
    {
        const float Step = .002f;
        return Vector3.Cross(at(Min(1, u + Step), v) - at(Max(0, u - Step), v), at(u, Min(1, v + Step)) - at(u, Max(0, v - Step)));
    }

    /// <summary>A swept toy roof over a rounded rectangle.</summary>
    /// <param name="ridge">Half the length of the ridge.</param>
    /// <param name="lift">How far the corners turn up.</param>
    public void Roof(Vector3 at, float halfX, float halfZ, float height, Rgba color, float ridge = 0, float lift = .25f, int around = 24, int up = 5,
        Rgba? rim = null, float top = .06f, float square = .35f)
    {
        Vector3 Edge(float turn, float size)
        {
            float corner = Pow(Abs(Sin(2 * turn)), 6), inside = 1 - size;
            return new(Power(Cos(turn), square) * (halfX * size + (ridge + top) * inside),
                height * Pow(inside, 1.55f) + lift * corner * size * size * size,
                Power(Sin(turn), square) * (halfZ * size + top * inside));
        }
        Surface(around, up, (u, v) => at + Edge(-2 * PI * u, 1 - v), (u, v) => color.Shade(.86f + .2f * v));
        var below = rim ?? color.Shade(.7f);
        float thick = .10f * (halfX + halfZ) * .25f;
        Surface(around, 2, (u, v) =>
        {
            var edge = Edge(-2 * PI * u, 1);
            var lower = edge - new Vector3(0, thick, 0);
            return at + (v < .5f
                ? Vector3.Lerp(new(edge.X * .75f, edge.Y - height * .02f, edge.Z * .75f), lower, v * 2)
                : Vector3.Lerp(lower, edge, v * 2 - 1));
        }, (_, _) => below);
    }
}
