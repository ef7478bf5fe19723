namespace Toybox.Content.Kit;

/// <summary>The soft round shadow under moving objects.</summary>
public static class Blob
{
    /// <summary>From the transparent edge to the dark middle.</summary>
    private static readonly (float Radius, byte Alpha)[] Rings = [(1, 0), (.75f, 46), (.46f, 116), (.001f, 140)];

    private static readonly MeshData Disc = Build();

    /// <summary>A shadow object with this radius, a little above the ground and without a dark outline (ink).</summary>
    public static SceneObject Make(SceneObject? parent, float radius = .62f)
    {
        var blob = new SceneObject("Shadow", parent) { Scale = new(radius), Position = new(0, .02f, 0) };
        blob.Add(new MeshRenderer(Disc) { Material = new Material(MaterialKind.Soft), Ink = false });
        return blob;
    }

    private static MeshData Build()
    {
        const int Around = 18;
        var vertices = new List<MeshVertex>();
        var triangles = new List<int>();
        foreach (var (radius, alpha) in Rings)
            for (int i = 0; i <= Around; i++)
            {
                float turn = -2 * MathF.PI * i / Around;
                // With a gloss of -1, a shadow never shines.
                vertices.Add(new(new(MathF.Cos(turn) * radius, 0, MathF.Sin(turn) * radius), Vector3.UnitY, new(34, 20, 56, alpha), Joint: 0,
                    Gloss: -1));
            }
        for (int ring = 0; ring < Rings.Length - 1; ring++)
            for (int i = 0; i < Around; i++)
            {
                int outer = ring * (Around + 1) + i, inner = outer + Around + 1;
                triangles.AddRange([outer, outer + 1, inner, outer + 1, inner + 1, inner]);
            }
        return new([.. vertices], [.. triangles]);
    }
}
