using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// How the element draws itself, and how the stage finds out that it must be drawn again.
public partial class UiObject
{
    internal LastPainted LastPainted;

    /// <summary>Increases whenever the element's own drawing changes, not counting its children.</summary>
    internal int DrawVersion { get; private set; }

    /// <summary>Whether it must be drawn again in every frame, like the moving picture of a 3D model.</summary>
    internal virtual bool IsLive => false;

    /// <summary>How far the drawing reaches beyond the element's box.</summary>
    protected internal virtual Padding Reach => default;

    /// <summary>Draws the element itself. Containers only have children.</summary>
    protected internal virtual void Draw(in DrawContext context) { }

    /// <summary>
    /// Draws the element partly transparent without drawing it into a separate layer first. That works only for elements that are drawn in
    /// one step; for others it draws nothing and returns false.
    /// </summary>
    internal virtual bool TryDrawFaded(in DrawContext context, float alpha) => false;

    /// <summary>Call this when the element must be drawn again.</summary>
    protected internal void Redraw()
    {
        DrawVersion++;
        Invalidate();
    }
}

/// <summary>How an element was last painted. If anything has changed since, it must be painted again.</summary>
internal struct LastPainted
{
    public SKMatrix Matrix;
    public SKRect Clip, Box;
    /// <summary>The <see cref="UiObject.DrawVersion"/>.</summary>
    public int Version;
    /// <summary>A hash of the effects of its parents, such as transparency.</summary>
    public int Effects;
    /// <summary>Its place in the drawing order.</summary>
    public int Order;
    /// <summary>The number of the painted frame.</summary>
    public long Round;
    public bool WasLive;
}
