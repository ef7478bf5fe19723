using System.Runtime.InteropServices;

namespace Toybox.Engine;

/// <summary>
/// A vertex of a mesh. Joint is the index of the joint that it follows. Gloss: negative for ground and clouds (no highlight), 0 for cloth,
/// up to 1 for metal. From 2 on, a part glows in the colour <see cref="Material.Light2"/> of its material, and from 4 on in
/// <see cref="Material.Light1"/>. A colour with alpha 250 has no outline.
/// </summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
public readonly record struct MeshVertex(Vector3 Position, Vector3 Normal, Rgba Color, float Joint, float Gloss);

/// <summary>A solid as plain arrays: triangles, counter-clockwise seen from outside. It never changes.</summary>
public sealed class MeshData
{
    public MeshData(MeshVertex[] vertices, int[] triangles)
    {
        Vertices = vertices;
        Triangles = triangles;
        if (vertices.Length == 0) return;
        Vector3 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (var vertex in vertices)
        {
            low = Vector3.Min(low, vertex.Position);
            high = Vector3.Max(high, vertex.Position);
        }
        Center = (low + high) / 2;
        foreach (var vertex in vertices) Radius = Math.Max(Radius, Vector3.Distance(vertex.Position, Center));
        Size = high - low;
    }

    /// <summary>A simpler version for objects that are small in the picture: neighbouring vertices of the same colour and joint are merged.</summary>
    /// <param name="cell">The minimum distance between the remaining vertices.</param>
    public MeshData Coarser(float cell)
    {
        // All vertices in the same cell of a grid become one vertex, in the middle of them.
        var indexByCell = new Dictionary<(int, int, int, Rgba, float, float), int>();
        var sums = new List<(Vector3 Position, Vector3 Normal, int Count, MeshVertex First)>();
        int[] newIndex = new int[Vertices.Length];
        for (int i = 0; i < Vertices.Length; i++)
        {
            var (position, normal, color, joint, gloss) = Vertices[i];
            var at = position / cell;
            // Vertices with slightly different shades can be merged, and also those with similar normals.
            var shade = new Rgba((byte)(color.R >> 6), (byte)(color.G >> 6), (byte)(color.B >> 6), color.A);
            var key = ((int)MathF.Floor(at.X), (int)MathF.Floor(at.Y), (int)MathF.Floor(at.Z), shade, joint, gloss);
            if (!indexByCell.TryGetValue(key, out int index))
            {
                indexByCell[key] = index = sums.Count;
                sums.Add(default);
            }
            var sum = sums[index];
            sums[index] = (sum.Position + position, sum.Normal + normal, sum.Count + 1, sum.Count == 0 ? Vertices[i] : sum.First);
            newIndex[i] = index;
        }
        var triangles = new List<int>();
        for (int i = 0; i < Triangles.Length; i += 3)
        {
            int a = newIndex[Triangles[i]], b = newIndex[Triangles[i + 1]], c = newIndex[Triangles[i + 2]];
            // A triangle whose corners have merged is gone.
            if (a != b && b != c && c != a) triangles.AddRange([a, b, c]);
        }
        return new([.. sums.Select(static sum => sum.First with
        {
            Position = sum.Position / sum.Count, Normal = sum.Normal.LengthSquared() > 1e-6f ? Vector3.Normalize(sum.Normal) : sum.First.Normal,
        })], [.. triangles]);
    }

    public MeshVertex[] Vertices { get; }
    public int[] Triangles { get; }
    public Vector3 Center { get; }
    public Vector3 Size { get; }
    public float Radius { get; }
}

/// <summary>A mesh that is built when it is first drawn, in the detail that the computer can draw.</summary>
/// <param name="build">Detail 1 is for portraits, .34 for fights on a computer without a graphics card. Called on any thread.</param>
public sealed class MeshModel(string name, Func<float, MeshData> build)
{
    private readonly Dictionary<float, MeshData> built = [];

    public string Name => name;

    public static implicit operator MeshModel(MeshData mesh) => new("", _ => mesh);

    public MeshData At(float detail) => built.TryGetValue(detail, out var mesh) ? mesh : built[detail] = build(detail);

    public bool IsBuilt(float detail) => built.ContainsKey(detail);

    /// <summary>Builds meshes in parallel, for example when ten fighters enter the field at once.</summary>
    public static void BuildAll(IEnumerable<(MeshModel Model, float Detail)> wanted)
    {
        var missing = wanted.Distinct().ToArray();
        var meshes = new MeshData[missing.Length];
        Parallel.For(0, missing.Length, i => meshes[i] = missing[i].Model.BuildUncached(missing[i].Detail));
        for (int i = 0; i < missing.Length; i++) missing[i].Model.built[missing[i].Detail] = meshes[i];
    }

    /// <summary>A mesh that is not kept, so it can be built on any thread.</summary>
    public MeshData BuildUncached(float detail) => build(detail);
}
