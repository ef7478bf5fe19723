namespace Toybox.UiKit.Drawing;

/// <summary>The names that a style can use in one state: its own values, then those of the styles it inherits from.</summary>
internal sealed class Scope(FrameState state, Func<string, string?> find)
{
    private readonly Stack<string> inside = new();

    public FrameState State => state;

    /// <summary>True if anything read so far depends on the argument given when drawing.</summary>
    public bool UsesParam { get; set; }

    /// <summary>Something depends on the width of the text that is given while drawing.</summary>
    public bool UsesText { get; set; }

    public string? Find(string name) => find(name);

    public T Inside<T>(string name, Func<T> read)
    {
        if (inside.Contains(name)) throw new FormulaException($"\"{name}\" refers to itself");
        inside.Push(name);
        try
        {
            return read();
        }
        finally
        {
            inside.Pop();
        }
    }
}
