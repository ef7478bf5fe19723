using System.Reflection;

namespace Toybox.Desktop.Gl;

/// <summary>A shader program, built from a pair of files in the folder Shaders with some switches defined. It is compiled on first use.</summary>
internal sealed class ShaderProgram(string name, string[] attributes, params string[] switches) : IDisposable
{
    private readonly Dictionary<string, int> places = [];
    private int id;

    private int Id => id != 0 ? id : id = Compile();

    public void Use() => GL.UseProgram(Id);

    /// <summary>Where a parameter is; setting one that this program doesn't have does nothing.</summary>
    public int this[string parameter] =>
        places.TryGetValue(parameter, out int place) ? place : places[parameter] = GL.UniformLocation(Id, parameter);

    public void Dispose() => GL.DeleteProgram(id);

    private int Compile()
    {
        string head = "#version 330 core\n" + string.Concat(switches.Select(on => $"#define {on}\n"));
        return GL.Compile(head + Read(name + ".vert"), head + Read(name + ".frag"), attributes);
    }

    private static string Read(string file)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream("Shaders/" + file)!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }
}
