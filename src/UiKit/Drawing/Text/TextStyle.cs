using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The brightness of the background under a text. Colours from markup are adapted to it.</summary>
public enum TextBackground { Light, Dark }

/// <summary>How a text looks. The theme defines the named styles. Lengths are in canvas pixels.</summary>
public sealed record TextStyle
{
    public string Name { get; init; } = "";
    public float Size { get; init; } = 27;
    // The default colours are "brown" and "ink" of the theme.
    public SKColor Color { get; init; } = new(0xFF5B3020);
    /// <summary>The lower colour of a gradient from top to bottom.</summary>
    public SKColor? ColorBelow { get; init; }
    /// <summary>The minimum width of the outline around the letters.</summary>
    public float Edge { get; init; }
    /// <summary>The width of the outline relative to <see cref="Size"/>. The larger of both is used.</summary>
    public float EdgeShare { get; init; }
    public SKColor EdgeColor { get; init; } = new(0xFF2B1733);
    /// <summary>How far the text's shadow, a copy of the outline, is moved down.</summary>
    public float Drop { get; init; }
    /// <summary>Makes the letters rounder and heavier by a stroke in their own colour.</summary>
    public float Weight { get; init; }
    /// <summary>Leans the letters to the right, by this much for each pixel of their height.</summary>
    public float Slant { get; init; }
    /// <summary>Relative to <see cref="Size"/>.</summary>
    public float LineHeight { get; init; } = 1.42f;
    public TextBackground Background { get; init; }

    /// <summary>The width of the outline.</summary>
    public float Outline => MathF.Max(Edge, EdgeShare * Size);
}
