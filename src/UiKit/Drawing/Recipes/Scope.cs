namespace Toybox.UiKit.Drawing;

/// <summary>The names that formulas of a style can use in one state: its own values, then those of the styles it inherits from.</summary>
internal sealed class Scope(FrameState state, Func<string, string?> find)
{
    /// <summary>The names whose definitions are being read, from the outermost to the innermost.</summary>
    private readonly Stack<string> openNames = new();

    public FrameState State => state;

    /// <summary>
    /// Set when a formula that depends on the argument given when drawing is read. <see cref="FrameSource"/> resets it before each layer, to
    /// find out which layers depend on the argument.
    /// </summary>
    public bool UsesParam { get; set; }

    /// <summary>The same for the width of the text given when drawing. It counts for the whole frame, so it is never reset.</summary>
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
