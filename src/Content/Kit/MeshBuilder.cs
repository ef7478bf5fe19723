using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>
/// Combines solids into one mesh. <see cref="Gloss"/>, <see cref="Joint"/> and <see cref="HasInk"/> apply to the solids that are added
/// afterwards. The solids themselves are in the other files of this class. X points to the right of the picture, y up, z to the viewer.
/// </summary>
/// <param name="detail">The number of faces relative to a portrait.</param>
public sealed partial class MeshBuilder(float detail = 1)
{
    /// <summary>The marker for "no ink line here" in the alpha of a colour.</summary>
    private const byte NoInk = 250;

    private readonly List<MeshVertex> vertices = [];
    private readonly List<int> triangles = [];
    private readonly Stack<Matrix4x4> outerPlaces = new();

    /// <summary>Where the next solids are put; see <see cref="At"/>.</summary>
    private Matrix4x4 place = Matrix4x4.Identity;

    /// <summary>Whether small parts are worth their faces.</summary>
    public bool HasSmallParts => detail >= .5f;

    /// <summary>0 cloth, .25 hair, .5 enamel, .8 to 1 metal and crystal, 2 and more glows, -1 ground and clouds.</summary>
    public float Gloss { get; set; }

    /// <summary>The index of the joint that the solids follow, for meshes that move.</summary>
    public int Joint { get; set; }

    /// <summary>Whether the solids get a dark outline.</summary>
    public bool HasInk { get; set; } = true;

    public MeshData Build() => new([.. vertices], [.. triangles]);

    /// <summary>Moves the solids that are added inside the call.</summary>
    public void At(Matrix4x4 where, Action add)
    {
        outerPlaces.Push(place);
        place = where * place;
        add();
        place = outerPlaces.Pop();
    }

    /// <summary>Adds solids without an ink line, the dark outline: small parts and faces would disappear under it.</summary>
    public void WithoutInk(Action add)
    {
        bool before = HasInk;
        HasInk = false;
        add();
        HasInk = before;
    }

    /// <summary>The number of faces for this mesh's detail, but not less than the shape needs.</summary>
    private int FaceCount(int inFullDetail, int least) => Math.Max(least, (int)Round(inFullDetail * detail));

    /// <summary>Adds a vertex and returns its index.</summary>
    private int AddVertex(Vector3 at, Vector3 normal, Rgba color)
    {
        vertices.Add(new(Vector3.Transform(at, place), Vector3.Normalize(Vector3.TransformNormal(normal, place)),
            HasInk ? color : color with { A = NoInk }, Joint, Gloss));
        return vertices.Count - 1;
    }

    /// <summary>Connects rows of vertices with triangles. Each row has one more vertex than it has faces.</summary>
    /// <param name="first">The index of the first vertex of the first row.</param>
    private void ConnectRows(int first, int facesInRow, int rows)
    {
        for (int row = 0; row < rows; row++)
            for (int i = 0; i < facesInRow; i++)
            {
                int corner = first + row * (facesInRow + 1) + i, above = corner + facesInRow + 1;
                AddTriangle(corner, corner + 1, above);
                AddTriangle(corner + 1, above + 1, above);
            }
    }

    /// <summary>Adds a triangle of three vertices, given by their indices. Seen from its front, they go round counter-clockwise.</summary>
    private void AddTriangle(int a, int b, int c)
    {
        triangles.Add(a);
        triangles.Add(b);
        triangles.Add(c);
    }

    /// <summary>A power that keeps the sign of its base.</summary>
    private static float SignedPower(float value, float exponent) => Sign(value) * Pow(Abs(value), exponent);
}
