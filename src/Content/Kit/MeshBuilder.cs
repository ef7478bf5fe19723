using static System.MathF;

namespace Toybox.Content.Kit;

/// <summary>
/// Combines solids into one mesh. <see cref="Gloss"/>, <see cref="Joint"/> and <see cref="HasInk"/> apply to the solids that are added
/// afterwards. The solids themselves are in the other files of this class.
/// </summary>
public sealed partial class MeshBuilder(float detail = 1)
{
    /// <summary>The marker for "no ink line here" in the alpha of a colour.</summary>
    private const byte NoInk = 250;

    private readonly List<MeshVertex> vertices = [];
    private readonly List<int> triangles = [];
    private readonly Stack<Matrix4x4> places = new();
    private Matrix4x4 place = Matrix4x4.Identity;

    /// <summary>The number of vertices relative to a portrait. If <see cref="Fine"/> is false, small parts are left out.</summary>
    public float Detail => detail;
    public bool Fine => detail >= .5f;

    /// <summary>0 cloth, .25 hair, .5 enamel, .8 to 1 metal and crystal, 2 and more glows, -1 ground and clouds.</summary>
    public float Gloss { get; set; }
    public int Joint { get; set; }
    public bool HasInk { get; set; } = true;
    public int Count => vertices.Count;

    public MeshData Build() => new([.. vertices], [.. triangles]);

    /// <summary>Moves the solids that are added inside the call.</summary>
    public void At(Matrix4x4 where, Action add)
    {
        places.Push(place);
        place = where * place;
        add();
        place = places.Pop();
    }

    /// <summary>Adds solids without an ink line, such as faces.</summary>
    public void WithoutInk(Action add)
    {
        bool before = HasInk;
        HasInk = false;
        add();
        HasInk = before;
    }

    private int Round(int count, int least) => Math.Max(least, (int)MathF.Round(count * detail));

    private int Corner(Vector3 at, Vector3 normal, Rgba color)
    {
        vertices.Add(new(Vector3.Transform(at, place), Vector3.Normalize(Vector3.TransformNormal(normal, place)),
            HasInk ? color : color with { A = NoInk }, Joint, Gloss));
        return vertices.Count - 1;
    }

    /// <summary>Connects rows of vertices with triangles. Each row has one more vertex than it has faces.</summary>
    private void Skin(int first, int across, int rows)
    {
        for (int row = 0; row < rows; row++)
            for (int i = 0; i < across; i++)
            {
                int a = first + row * (across + 1) + i, above = a + across + 1;
                Triangle(a, a + 1, above);
                Triangle(a + 1, above + 1, above);
            }
    }

    private void Triangle(int a, int b, int c)
    {
        triangles.Add(a);
        triangles.Add(b);
        triangles.Add(c);
    }

    private static float Power(float value, float exponent) => Sign(value) * Pow(Abs(value), exponent);
}
