using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public partial class UiObject
{
    internal Painted Painted;

    /// <summary>Counts the changes of what the element itself draws.</summary>
    internal int DrawVersion { get; private set; }

    /// <summary>Moves in every frame, like a live picture of a model.</summary>
    internal virtual bool IsLive => false;

    /// <summary>How far the drawing reaches beyond the element's box.</summary>
    protected internal virtual Padding Reach => default;

    /// <summary>Draws the element itself. Containers only have children.</summary>
    protected internal virtual void Draw(in DrawContext context) { }

    /// <summary>What is drawn in one stroke needs no layer to be seen through. False when nothing was drawn, because this needs one.</summary>
    internal virtual bool TryDrawFaded(in DrawContext context, float alpha) => false;

    /// <summary>What the element draws has changed.</summary>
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
