using System.Runtime.InteropServices;

namespace Toybox.Engine;

/// <summary>
/// One corner of a mesh. Joint is the number of the joint that it follows. Gloss: below 0 ground and clouds (no
/// highlight), 0 cloth, up to 1 metal; 2 to 4 glows by itself, and from 4 on in the material's second light.
/// A colour with alpha 250 has no ink line round it.
/// </summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
public readonly record struct MeshVertex(Vector3 Position, Vector3 Normal, Rgba Color, float Joint, float Gloss);

/// <summary>A solid as plain arrays: triangles, counter-clockwise seen from outside. It never changes.</summary>
public sealed class MeshData
{
    public static readonly MeshData Empty = new([], []);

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

    public MeshVertex[] Vertices { get; }
    public int[] Triangles { get; }
    public Vector3 Center { get; }
    public Vector3 Size { get; }
    public float Radius { get; }
}

/// <summary>A mesh that is built when it is first drawn, in the detail that the computer can draw.</summary>
/// <param name="build">Detail 1 is for portraits, .34 for fights on a computer without a graphics card.</param>
public sealed class MeshModel(string name, Func<float, MeshData> build)
{
    private readonly Dictionary<float, MeshData> built = [];

    public string Name => name;

    public static implicit operator MeshModel(MeshData mesh) => new("", _ => mesh);

    public MeshData At(float detail) => built.TryGetValue(detail, out var mesh) ? mesh : built[detail] = build(detail);
}
