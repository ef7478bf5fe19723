using SkiaSharp;

namespace Toybox.UiKit.Drawing;

public enum TextAlign { Left, Center, Right }

/// <summary>How a text is arranged in the space that it has.</summary>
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
    /// <summary>Aligns each line within <see cref="MaxWidth"/> or, without a maximum, within the longest line.</summary>
    public TextAlign Align { get; init; }
    /// <summary>A text that is too large shrinks down to 80 %, then ends in "…".</summary>
    public bool Shrink { get; init; }
    /// <summary>Whether the text has markup for colours and images. Never use it for texts that players typed.</summary>
    public bool Rich { get; init; }
    /// <summary>Returns the size of an image, by its address, if the markup doesn't set it.</summary>
    public Func<string, SKSize>? ImageSize { get; init; }
    /// <summary>Draws an image by its address. Without this function, the icon with the image's name is drawn.</summary>
    public Action<SKCanvas, string, SKRect>? DrawImage { get; init; }
}
