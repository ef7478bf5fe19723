namespace Toybox.UiKit.Drawing;

/// <summary>The names that formulas of a style can use in one state: its own values, then those of the styles it inherits from.</summary>
internal sealed class Scope(FrameState state, Func<string, string?> find)
{
    /// <summary>The names whose definitions are being read, from the outermost to the innermost.</summary>
    private readonly Stack<string> openNames = new();

    public FrameState State => state;

    /// <summary>Whether anything read since the last reset depends on the argument given when drawing.</summary>
    public bool UsesParam { get; set; }

    /// <summary>Whether anything depends on the width of the text given when drawing.</summary>
    public bool UsesText { get; set; }

    /// <summary>The definition of a name, which is a formula itself; null if there is none.</summary>
    public string? Find(string name) => find(name);

    /// <summary>Reads the definition of a name, and stops if it refers to itself.</summary>
    public T Resolve<T>(string name, Func<T> readDefinition)
    {
        if (openNames.Contains(name)) throw new FormulaException($"\"{name}\" refers to itself");
        openNames.Push(name);
        try
        {
            return readDefinition();
        }
        finally
        {
            openNames.Pop();
        }
    }
}
