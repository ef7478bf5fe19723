using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public partial class UiObject
{
    internal Painted Painted;

    /// <summary>Counts the changes in what the element draws itself.</summary>
    internal int DrawVersion { get; private set; }

    /// <summary>Moves in every frame, like a live picture of a model.</summary>
    internal virtual bool IsLive => false;

    /// <summary>How far the drawing reaches beyond the element's box.</summary>
    protected internal virtual Padding Reach => default;

    /// <summary>Draws the element itself. Containers only have children.</summary>
    protected internal virtual void Draw(in DrawContext context) { }

    /// <summary>
    /// Draws the element half transparent without a layer. That works only for elements that are drawn in one step; for others it draws
    /// nothing and returns false.
    /// </summary>
    internal virtual bool TryDrawFaded(in DrawContext context, float alpha) => false;

    /// <summary>Call this when the element must be drawn again.</summary>
    protected internal void Redraw()
    {
        DrawVersion++;
        Invalidate();
    }
}

/// <summary>How an element was last drawn, to find out what must be drawn again.</summary>
internal struct Painted
{
    public SKMatrix Matrix;
    public SKRect Clip, Box;
    public int Version, Effects, Order;
    public long Round;
    public bool WasLive;
}
