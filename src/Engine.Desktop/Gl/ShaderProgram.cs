using System.Reflection;

namespace Toybox.Desktop.Gl;

/// <summary>A program for the graphics card, made of a pair of files in Shaders with some switches on.</summary>
internal sealed class ShaderProgram : IDisposable
{
    private readonly int id;
    private readonly Dictionary<string, int> places = [];

    public ShaderProgram(string name, string[] attributes, params string[] switches)
    {
        string head = "#version 330 core\n" + string.Concat(switches.Select(on => $"#define {on}\n"));
        id = GL.Compile(head + Read(name + ".vert"), head + Read(name + ".frag"), attributes);
    }

    public void Use() => GL.UseProgram(id);

    /// <summary>Where a parameter is; setting one that this program doesn't have does nothing.</summary>
    public int this[string parameter] =>
        places.TryGetValue(parameter, out int place) ? place : places[parameter] = GL.UniformLocation(id, parameter);

    public void Dispose() => GL.DeleteProgram(id);

    private static string Read(string file)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream("Shaders/" + file)!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }
}
