using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>Boxes, plates, roofs and free surfaces.</summary>
public sealed partial class MeshBuilder
{
    /// <summary>A box with bevelled edges.</summary>
    /// <param name="half">Half its width, height and depth.</param>
    /// <param name="bevel">The width of its slanted edges; if it is left out, it depends on the smallest side.</param>
    /// <param name="shade">How much darker the bottom is.</param>
    /// <param name="taper">The width at the top divided by the width at the bottom.</param>
    public void Box(Vector3 center, Vector3 half, Rgba color, float? bevel = null, float shade = .18f, float taper = 1)
    {
        float edge = bevel ?? Min(half.X, Min(half.Y, half.Z)) * .28f;
        // Each of the 8 corners has three vertices, one for each face that meets there. The three lowest bits of a corner's number say on
        // which side it is: bit 0 in the direction of x, bit 1 of y, bit 2 of z. Face 0 is that towards x, and so on.
        Span<int> vertexOf = stackalloc int[24];
        for (int corner = 0; corner < 8; corner++)
        {
            var side = new Vector3((corner & 1) * 2 - 1, (corner >> 1 & 1) * 2 - 1, (corner >> 2) * 2 - 1);
            for (int face = 0; face < 3; face++)
            {
                var at = side * (half - new Vector3(face == 0 ? 0 : edge, face == 1 ? 0 : edge, face == 2 ? 0 : edge));
                if (side.Y > 0) (at.X, at.Z) = (at.X * taper, at.Z * taper);
                var normal = new Vector3(face == 0 ? side.X : 0, face == 1 ? side.Y : 0, face == 2 ? side.Z : 0);
                // Dark at the bottom, and a little lighter on the upper face than at the top of the sides.
                float brightness = side.Y < 0 ? 1 - shade : face == 1 ? 1.03f : 1;
                vertexOf[corner * 3 + face] = AddVertex(center + at, normal, color.Shade(brightness));
            }
        }
        var middle = Vector3.Transform(center, place);
        for (int face = 0; face < 3; face++)
        {
            int next = (face + 1) % 3, last = (face + 2) % 3, nextBit = 1 << next, lastBit = 1 << last;
            // The two opposite faces, each of two triangles.
            for (int side = 0; side < 2; side++)
            {
                int corner = side << face;
                AddOutward(vertexOf[corner * 3 + face], vertexOf[(corner | nextBit) * 3 + face], vertexOf[(corner | lastBit) * 3 + face], middle);
                AddOutward(vertexOf[(corner | nextBit) * 3 + face], vertexOf[(corner | nextBit | lastBit) * 3 + face],
                    vertexOf[(corner | lastBit) * 3 + face], middle);
            }
            // The four slanted edges between these faces and the next ones. Each runs along the last axis.
            for (int i = 0; i < 4; i++)
            {
                int corner = (i & 1) << face | (i >> 1) << next, end = corner | lastBit;
                AddOutward(vertexOf[corner * 3 + face], vertexOf[corner * 3 + next], vertexOf[end * 3 + face], middle);
                AddOutward(vertexOf[corner * 3 + next], vertexOf[end * 3 + next], vertexOf[end * 3 + face], middle);
            }
        }
        for (int corner = 0; corner < 8; corner++)
            AddOutward(vertexOf[corner * 3], vertexOf[corner * 3 + 1], vertexOf[corner * 3 + 2], middle);
    }

    /// <summary>Adds a triangle whose front looks away from the middle of its solid.</summary>
    private void AddOutward(int a, int b, int c, Vector3 middle)
    {
        Vector3 atA = vertices[a].Position, atB = vertices[b].Position, atC = vertices[c].Position;
        var normal = Vector3.Cross(atB - atA, atC - atA);
        // The sum of the corners is three times the triangle's centre.
        bool looksInward = Vector3.Dot(normal, atA + atB + atC - 3 * middle) < 0;
        if (looksInward) (b, c) = (c, b);
        AddTriangle(a, b, c);
    }

    /// <summary>
    /// An upright plate with the shape of an outline: stars, shields, blades, gears, coins. Every point of the outline must be visible from
    /// its centre.
    /// </summary>
    /// <param name="halfDepth">Half the thickness.</param>
    /// <param name="edgeColor">The colour of the rim; if it is left out, a darker shade of the face.</param>
    /// <param name="dome">How far the faces bulge.</param>
    public void Plate(Vector3 center, Vector2[] outline, float halfDepth, float bevel, Rgba face, Rgba? edgeColor = null, float dome = 0)
    {
        int count = outline.Length;
        var sideColor = edgeColor ?? face.Shade(.8f);
        var outward = new Vector2[count];
        for (int i = 0; i < count; i++)
        {
            var along = outline[(i + 1) % count] - outline[(i + count - 1) % count];
            outward[i] = Vector2.Normalize(new(along.Y, -along.X));
        }
        // The face (1) and the back (-1): a fan around the middle, and a slanted edge between an inner and an outer ring. The normals lean
        // outwards, so that flat plates shine like cushions.
        for (int front = 1; front >= -1; front -= 2)
        {
            int middle = AddVertex(center + new Vector3(0, 0, front * (halfDepth + dome)), normal: new(0, 0, front), face.Shade(1.05f));
            int inner = vertices.Count;
            for (int i = 0; i < count; i++)
                AddVertex(center + new Vector3(outline[i] - outward[i] * bevel, front * halfDepth),
                    normal: new(outward[i] * (dome > 0 ? .5f : .15f), front), face);
            int outer = vertices.Count;
            for (int i = 0; i < count; i++)
                AddVertex(center + new Vector3(outline[i], front * (halfDepth - bevel)), normal: new(outward[i], front * .3f), sideColor);
            for (int i = 0; i < count; i++)
            {
                int next = (i + 1) % count;
                AddFacing(front, middle, inner + i, inner + next);
                AddFacing(front, inner + i, outer + i, outer + next);
                AddFacing(front, inner + i, outer + next, inner + next);
            }
        }
        int rim = vertices.Count;
        for (int i = 0; i < count; i++)
        {
            AddVertex(center + new Vector3(outline[i], halfDepth - bevel), normal: new(outward[i], 0), sideColor);
            AddVertex(center + new Vector3(outline[i], bevel - halfDepth), normal: new(outward[i], 0), sideColor.Shade(.85f));
        }
        for (int i = 0; i < count; i++)
        {
            int here = rim + 2 * i, next = rim + 2 * ((i + 1) % count);
            AddTriangle(here, here + 1, next);
            AddTriangle(next, here + 1, next + 1);
        }
    }

    /// <summary>Adds a triangle that looks to the viewer if front is 1, and away from him if it is -1.</summary>
    private void AddFacing(int front, int a, int b, int c)
    {
        if (front > 0) AddTriangle(a, b, c);
        else AddTriangle(a, c, b);
    }

    /// <summary>
    /// Any surface, defined by functions of u (from 0 to 1 across it) and v (from 0 to 1 up). Its front is where the turn from the u to the
    /// v direction is counter-clockwise.
    /// </summary>
    /// <param name="faces">Their number across and up.</param>
    /// <param name="at">The position for u and v.</param>
    /// <param name="color">The colour for u and v.</param>
    /// <param name="scaled">Whether the number of faces depends on the mesh's detail.</param>
    public void Surface((int Across, int Up) faces, Func<float, float, Vector3> at, Func<float, float, Rgba> color, bool scaled = true)
    {
        var (across, rows) = scaled ? (FaceCount(faces.Across, least: 2), FaceCount(faces.Up, least: 2)) : faces;
        int first = vertices.Count;
        for (int row = 0; row <= rows; row++)
            for (int i = 0; i <= across; i++)
            {
                float u = i / (float)across, v = row / (float)rows;
                var normal = NormalAt(at, u, v);
                // Where a surface ends in a point it has no normal, so that of a nearby point is used.
                float nearU = u < .5f ? u + .02f : u - .02f, nearV = v < .5f ? v + .02f : v - .02f;
                if (normal.LengthSquared() < 1e-14f) normal = NormalAt(at, u, nearV);
                if (normal.LengthSquared() < 1e-14f) normal = NormalAt(at, nearU, nearV);
                AddVertex(at(u, v), normal, color(u, v));
            }
        ConnectRows(first, across, rows);
    }

    private static Vector3 NormalAt(Func<float, float, Vector3> at, float u, float v)
    {
        const float Step = .002f;
        return Vector3.Cross(at(Min(1, u + Step), v) - at(Max(0, u - Step), v), at(u, Min(1, v + Step)) - at(u, Max(0, v - Step)));
    }

    /// <summary>A swept toy roof over a rounded rectangle.</summary>
    /// <param name="at">The middle of its lower edge.</param>
    /// <param name="halfRidge">Half the length of the ridge; 0 for a roof that ends in a point.</param>
    /// <param name="cornerLift">How far the corners turn up.</param>
    /// <param name="undersideColor">The colour of the underside.</param>
    /// <param name="halfTop">Half the width of the flat part at the top.</param>
    /// <param name="roundness">1 for a round floor plan, less for a rectangle.</param>
    public void Roof(Vector3 at, float halfX, float halfZ, float height, Rgba color, float halfRidge = 0, float cornerLift = .25f,
        (int Around, int Up)? faces = null, Rgba? undersideColor = null, float halfTop = .06f, float roundness = .35f)
    {
        var (around, up) = faces ?? (24, 5);
        Surface((around, up), (u, v) => at + Point(-2 * PI * u, 1 - v), (_, v) => color.Shade(.86f + .2f * v));
        var below = undersideColor ?? color.Shade(.7f);
        // A twentieth of the mean half width.
        float thick = .10f * (halfX + halfZ) * .25f;
        // The underside goes from the wall (v = 0) out to the lower edge (.5), and up to the edge of the roof (1).
        Surface((around, 2), (u, v) =>
        {
            var edge = Point(-2 * PI * u, 1);
            var lower = edge - new Vector3(0, thick, 0);
            var wall = new Vector3(edge.X * .75f, edge.Y - height * .02f, edge.Z * .75f);
            return at + (v < .5f ? Vector3.Lerp(wall, lower, v * 2) : Vector3.Lerp(lower, edge, v * 2 - 1));
        }, (_, _) => below);

        // A point of the roof: "outside" is 0 at the top and 1 at the edge.
        Vector3 Point(float turn, float outside)
        {
            // 1 at the four corners, and nearly 0 between them.
            float corner = Pow(Abs(Sin(2 * turn)), 6), inside = 1 - outside;
            return new(SignedPower(Cos(turn), roundness) * (halfX * outside + (halfRidge + halfTop) * inside),
                height * Pow(inside, 1.55f) + cornerLift * corner * outside * outside * outside,
                SignedPower(Sin(turn), roundness) * (halfZ * outside + halfTop * inside));
        }
    }
}
