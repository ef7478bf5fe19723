namespace Toybox.Desktop.Gl;

/// <summary>The meshes that have been uploaded to the graphics card. Those that haven't been drawn for a while are removed.</summary>
internal sealed class MeshCache : IDisposable
{
    /// <summary>The members of a <see cref="MeshVertex"/>, as the shaders name them.</summary>
    public static readonly string[] Attributes = ["position", "normal", "color", "joint", "gloss"];

    // A mesh that hasn't been drawn for longer is removed.
    private const int KeptFrames = 600, FramesBetweenChecks = 200;

    private readonly Dictionary<MeshData, GpuMesh> meshes = new(ReferenceEqualityComparer.Instance);
    private int frame;

    public int Count => meshes.Count;

    public void Draw(MeshData mesh)
    {
        if (!meshes.TryGetValue(mesh, out var found)) meshes[mesh] = found = new(mesh);
        found.LastFrame = frame;
        GL.BindVertexArray(found.Array);
        GL.DrawElements(found.Count);
    }

    public void NextFrame()
    {
        if (++frame % FramesBetweenChecks != 0) return;
        foreach (var (mesh, old) in meshes.Where(entry => frame - entry.Value.LastFrame > KeptFrames).ToArray())
        {
            old.Dispose();
            meshes.Remove(mesh);
        }
    }

    public void Remove(MeshData mesh)
    {
        if (meshes.Remove(mesh, out var found)) found.Dispose();
    }

    public void Dispose()
    {
        foreach (var mesh in meshes.Values) mesh.Dispose();
        meshes.Clear();
    }

    private sealed class GpuMesh : IDisposable
    {
        private readonly int vertices, triangles;

        public unsafe GpuMesh(MeshData mesh)
        {
            Count = mesh.Triangles.Length;
            Array = GL.NewVertexArray();
            GL.BindVertexArray(Array);
            vertices = GL.NewBuffer();
            GL.BindBuffer(GL.ArrayBuffer, vertices);
            GL.BufferData<MeshVertex>(GL.ArrayBuffer, mesh.Vertices, GL.StaticDraw);
            // The vertex array remembers this buffer, so Draw needn't bind it again.
            triangles = GL.NewBuffer();
            GL.BindBuffer(GL.ElementArrayBuffer, triangles);
            GL.BufferData<int>(GL.ElementArrayBuffer, mesh.Triangles, GL.StaticDraw);
            // In the order of Attributes.
            int stride = sizeof(MeshVertex);
            GL.Attribute(0, count: 3, GL.Float, normalized: false, stride, offset: 0);
            GL.Attribute(1, count: 3, GL.Float, normalized: false, stride, offset: 12);
            GL.Attribute(2, count: 4, GL.UnsignedByte, normalized: true, stride, offset: 24);
            GL.Attribute(3, count: 1, GL.Float, normalized: false, stride, offset: 28);
            GL.Attribute(4, count: 1, GL.Float, normalized: false, stride, offset: 32);
        }

        public int Array { get; }

        /// <summary>The number of vertex indexes: three for each triangle.</summary>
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
