using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The brightness of the background under a text. Colours from markup are adapted to it.</summary>
public enum TextBackground { Light, Dark }

/// <summary>A named look of a text. A layout changes single values with <c>style with { Size = 28 }</c>.</summary>
public sealed record TextStyle
{
    public string Name { get; init; } = "";
    public float Size { get; init; } = 27;
    public SKColor Color { get; init; } = new(0xFF5B3020);
    /// <summary>The lower colour of a gradient from top to bottom.</summary>
    public SKColor? ColorBelow { get; init; }
    /// <summary>How far the outline reaches beyond the glyphs.</summary>
    public float Edge { get; init; }
    /// <summary>The outline as a share of the size, where that is more than <see cref="Edge"/>.</summary>
    public float EdgeShare { get; init; }
    public SKColor EdgeColor { get; init; } = new(0xFF2B1733);
    /// <summary>How far the text's shadow, a copy of the outline, is moved down.</summary>
    public float Drop { get; init; }
    /// <summary>Makes the letters rounder and heavier by a stroke in their own colour.</summary>
    public float Weight { get; init; }
    /// <summary>Leans the letters to the right.</summary>
    public float Slant { get; init; }
    public float LineHeight { get; init; } = 1.42f;
    public TextBackground Background { get; init; }

    public float Outline => MathF.Max(Edge, EdgeShare * Size);
}
