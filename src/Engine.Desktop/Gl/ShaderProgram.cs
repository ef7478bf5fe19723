using System.Reflection;

namespace Toybox.Desktop.Gl;

/// <summary>A shader program, built from a pair of files in the folder Shaders with some switches defined. It is compiled on first use.</summary>
/// <param name="name">The name of the two files, without .vert and .frag.</param>
/// <param name="attributes">The inputs of the vertex shader, in the order of their indexes; none if it only draws the full screen.</param>
/// <param name="switches">Names that are defined for the shaders' #ifdef lines.</param>
internal sealed class ShaderProgram(string name, string[] attributes, params string[] switches) : IDisposable
{
    private readonly Dictionary<string, int> locations = [];
    private int id;

    private int Id => id != 0 ? id : id = Compile();

    public void Use() => GL.UseProgram(Id);

    /// <summary>The location of a parameter; -1 if this program doesn't have it, and setting it then does nothing.</summary>
    public int this[string parameter] =>
        locations.TryGetValue(parameter, out int location) ? location : locations[parameter] = GL.UniformLocation(Id, parameter);

    public void Dispose() => GL.DeleteProgram(id);

    private int Compile()
    {
        string head = "#version 330 core\n" + string.Concat(switches.Select(define => $"#define {define}\n"));
        return GL.Compile(head + Read(name + ".vert"), head + Read(name + ".frag"), attributes);
    }

    private static string Read(string file)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream("Shaders/" + file)!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }
}
