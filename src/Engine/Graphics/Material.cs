namespace Toybox.Engine;

public enum MaterialKind
{
    /// <summary>Lit solids.</summary>
    Toy,
    /// <summary>Unlit and see-through by the alpha of its vertices, like the blob under a figure.</summary>
    Soft,
    /// <summary>Covers the whole picture with its colour, whatever its mesh is.</summary>
    Veil,
}

/// <summary>
/// How one renderer's mesh is coloured. Parameters have names; setting one that this material doesn't have changes
/// nothing.
/// </summary>
public sealed class Material
{
    /// <summary>Parameters: how white the object flashes, how much of it is visible, its colour, and the colours of its glowing parts.</summary>
    public const string Flash = "_HL_lerp", Visible = "_DisAmount", Color = "_MainColor", Light1 = "_Light01", Light2 = "_Light02";
    /// <summary>Objects with this queue or a higher one are drawn after the veils, so they stay bright.</summary>
    public const int AboveVeils = 2981;

    private static readonly Vector4 One = Vector4.One;
    private readonly Dictionary<string, Vector4> values;

    public Material(MaterialKind kind = MaterialKind.Toy)
    {
        Kind = kind;
        values = new() { [Flash] = default, [Visible] = One, [Color] = One };
    }

    public MaterialKind Kind { get; }
    /// <summary>From <see cref="AboveVeils"/> on, the object is drawn after the veils. All lower values mean the same.</summary>
    public int Queue { get; set; } = 2000;

    /// <summary>Adds a parameter to the material, or changes its start value.</summary>
    public Material With(string name, Vector4 value)
    {
        values[name] = value;
        return this;
    }

    public Material With(string name, float value) => With(name, new Vector4(value));

    public bool Has(string name) => values.ContainsKey(name);

    public float GetFloat(string name) => values.GetValueOrDefault(name).X;

    public void SetFloat(string name, float value) => SetColor(name, new(value));

    /// <summary>Red, green, blue, alpha; 1 is full, more than 1 glows.</summary>
    public Vector4 GetColor(string name) => values.GetValueOrDefault(name);

    public void SetColor(string name, Vector4 value)
    {
        if (values.ContainsKey(name)) values[name] = value;
    }
}
