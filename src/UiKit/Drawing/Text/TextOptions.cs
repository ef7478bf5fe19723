using SkiaSharp;

namespace Toybox.UiKit.Drawing;

public enum TextAlign { Left, Center, Right }

/// <summary>How a text is laid out in its room.</summary>
public sealed record TextOptions
{
    public static readonly TextOptions Default = new();

    public float MaxWidth { get; init; } = float.PositiveInfinity;
    /// <summary>Only used together with <see cref="Shrink"/>: lines that don't fit are left out.</summary>
    public float MaxHeight { get; init; } = float.PositiveInfinity;
    /// <summary>Breaks lines that are wider than <see cref="MaxWidth"/>.</summary>
    public bool Wrap { get; init; }
    /// <summary>Line breaks in the text become spaces.</summary>
    public bool SingleLine { get; init; }
    /// <summary>Within <see cref="MaxWidth"/>, or within the longest line where that is not set.</summary>
    public TextAlign Align { get; init; }
    /// <summary>A text that is too large shrinks down to 80 %, then ends in "…".</summary>
    public bool Shrink { get; init; }
    /// <summary>Reads colour marks and inline images. Never for texts that players typed.</summary>
    public bool Rich { get; init; }
    /// <summary>The size of an inline image that doesn't name its own, by its address.</summary>
    public Func<string, SKSize>? ImageSize { get; init; }
    /// <summary>Draws an inline image by its address. Without it the icon of that name is drawn.</summary>
    public Action<SKCanvas, string, SKRect>? DrawImage { get; init; }
}
