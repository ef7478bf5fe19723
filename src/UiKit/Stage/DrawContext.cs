using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Everything that an element needs to draw itself. The canvas uses the element's own coordinates.</summary>
public readonly ref struct DrawContext(SKCanvas canvas, bool greyed)
{
    public SKCanvas Canvas { get; } = canvas;
    /// <summary>The element, or something around it, is switched off.</summary>
    public bool Greyed { get; } = greyed;
}
