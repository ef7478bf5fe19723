/*
 * Uploads a mesh on its first draw and reuses the buffers afterwards. Draw stamps each mesh with
 * the current frame number, which NextFrame advances and compares with those stamps to free meshes
 * left unused. Call NextFrame once per frame, or nothing ages.
 */
namespace Toybox.Desktop.Gl;

/// <summary>The meshes that lie on the graphics card. Those that haven't been drawn for a while are let go.</summary>
internal sealed class MeshStore : IDisposable
{
    public static readonly string[] Attributes = ["position", "normal", "color", "joint", "gloss"];
    private const int KeptFrames = 600, FramesBetweenSweeps = 200;

    /// <summary>
    /// Keyed by object identity, so equal meshes are uploaded separately, and a mesh changed after
    /// its upload is drawn as before until Forget drops it.
    /// </summary>
    private readonly Dictionary<MeshData, Stored> stored = new(ReferenceEqualityComparer.Instance);
    private int frame;

    public int Count => stored.Count;

    public void Draw(MeshData mesh)
    {
        if (!stored.TryGetValue(mesh, out var found)) stored[mesh] = found = new(mesh);
        found.LastFrame = frame;
        GL.BindVertexArray(found.Array);
        GL.DrawElements(found.Count);
    }

    public void NextFrame()
    {
        // Sweeps run at multiples of 200: a mesh last drawn in frame 100 survives frame 600 and
        // goes at 800.
        if (++frame % FramesBetweenSweeps != 0) return;
        foreach (var (mesh, old) in stored.Where(entry => frame - entry.Value.LastFrame > KeptFrames).ToArray())
        {
            old.Dispose();
            stored.Remove(mesh);
        }
    }

    public void Forget(MeshData mesh)
    {
        if (stored.Remove(mesh, out var found)) found.Dispose();
    }

    public void Dispose()
    {
        foreach (var mesh in stored.Values) mesh.Dispose();
        stored.Clear();
    }

    private sealed class Stored : IDisposable
    {
        private readonly int vertices, triangles;

        public unsafe Stored(MeshData mesh)
        {
            Count = mesh.Triangles.Length;
            Array = GL.NewVertexArray();
            GL.BindVertexArray(Array);
            vertices = GL.NewBuffer();
            GL.BindBuffer(GL.ArrayBuffer, vertices);
            GL.BufferData<MeshVertex>(GL.ArrayBuffer, mesh.Vertices, GL.StaticDraw);
            // The vertex array records this binding, so Draw binds only the array.
            triangles = GL.NewBuffer();
            GL.BindBuffer(GL.ElementArrayBuffer, triangles);
            GL.BufferData<int>(GL.ElementArrayBuffer, mesh.Triangles, GL.StaticDraw);
            int stride = sizeof(MeshVertex);
            // Indexes follow Attributes, and offsets the layout of MeshVertex: the color's four
            // bytes at 24 put the joint at 28.
            GL.Attribute(0, 3, GL.Float, false, stride, 0);
            GL.Attribute(1, 3, GL.Float, false, stride, 12);
            GL.Attribute(2, 4, GL.UnsignedByte, true, stride, 24);
            GL.Attribute(3, 1, GL.Float, false, stride, 28);
            GL.Attribute(4, 1, GL.Float, false, stride, 32);
        }

        public int Array { get; }
        /// <summary>
        /// Counts indexes, not triangles: two triangles give 6.
        /// </summary>
        public int Count { get; }
        public int LastFrame { get; set; }

        public void Dispose()
        {
            GL.DeleteVertexArray(Array);
            GL.DeleteBuffer(vertices);
            GL.DeleteBuffer(triangles);
        }
    }
}
