using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Everything that an element needs to draw itself. The canvas uses the element's own coordinates.</summary>
public readonly ref struct DrawContext(SKCanvas canvas, bool greyed)
{
    public SKCanvas Canvas { get; } = canvas;
    /// <summary>Whether the element or one of its parents is greyed, so that it must be drawn as disabled.</summary>
    public bool Greyed { get; } = greyed;
}
