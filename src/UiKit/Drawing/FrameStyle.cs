using SkiaSharp;

namespace Toybox.UiKit.Drawing;

public enum FrameState { Normal, Pressed, Off, Selected }

/// <summary>The room a frame keeps free between its edges and its content.</summary>
public readonly record struct Padding(float Left, float Top, float Right, float Bottom);

/// <summary>A named look of a box: panel, button, cell, bar, ...</summary>
public sealed class FrameStyle(string name)
{
    public string Name => name;
    public Padding Padding => new(16, 12, 16, 12);
    /// <summary>How far ink, shadow and glow reach beyond the box: this much more must be drawn again when the frame changes.</summary>
    public Padding Reach => new(24, 24, 24, 40);

    /// <summary>How the text on this frame looks, where the frame decides that (buttons, tabs, ...).</summary>
    public TextStyle? Caption(FrameState state) => null;

    /// <summary>How far the content moves with the frame in this state, for example down with a pressed button.</summary>
    public SKPoint Shift(FrameState state) => default;

    /// <summary>Draws the frame so that its solid shape fills the box; ink and shadow reach beyond it.</summary>
    /// <param name="param">What some styles need besides: a value from 0 to 1, a tag, ...</param>
    public void Draw(SKCanvas canvas, SKRect box, FrameState state = FrameState.Normal, string? param = null)
    {
        using var fill = new SKPaint { IsAntialias = true, Color = state == FrameState.Off ? new(0xFFBDB6C3) : new(0xFFFDEBCB) };
        using var ink = new SKPaint { IsAntialias = true, Color = new(0xFF2B1733), Style = SKPaintStyle.Stroke, StrokeWidth = 4 };
        canvas.DrawRoundRect(box, 16, 16, fill);
        canvas.DrawRoundRect(box, 16, 16, ink);
    }
}
