using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public enum GraphShape { None, Rect, Ellipse }

/// <summary>
/// A plain shape, an invisible area that takes touches, or the place where a screen shows something live from the 3D world.
/// </summary>
public sealed class UiGraph : UiObject, IColored
{
    private GraphShape _shape;
    private SKColor? _color, _below;
    private float _radius, _line;
    private RenderView? _view;

    public GraphShape Shape { get => _shape; set { _shape = value; Redraw(); } }
    public SKColor? Color { get => _color; set { _color = value; PageStates?.Remember(ElementProperty.Color); Redraw(); } }
    /// <summary>The lower colour of a gradient.</summary>
    public SKColor? ColorBelow { get => _below; set { _below = value; Redraw(); } }
    public float CornerRadius { get => _radius; set { _radius = value; Redraw(); } }
    public float LineWidth { get => _line; set { _line = value; Redraw(); } }
    public SKColor LineColor { get; set; } = new(0xFF2B1733);

    /// <summary>The live view shown here, drawn in order with the other elements. It is disposed together with the graph.</summary>
    public RenderView? View
    {
        get => _view;
        set
        {
            _view = value;
            Redraw();
        }
    }

    /// <summary>How far the live picture may reach beyond the graph's box.</summary>
    public float ViewMargin { get; set; }

    internal override bool IsLive => _view != null && !_view.Object.IsNullOrDestroyed() && _view.Object.IsActive;

    protected internal override Padding Reach => new(ViewMargin, ViewMargin, ViewMargin, ViewMargin);

    // A graph without a shape exists to receive touches. A coloured one is decoration and only receives them when it has handlers.
    protected internal override UiObject? HitTest(SKPoint at) =>
        Contains(at) && (HasTouchHandler || _shape == GraphShape.None && _view == null) ? this : null;

    /// <summary>Whether the shape covers a point of the component that it belongs to.</summary>
    internal bool Covers(SKPoint at)
    {
        if (!IsShown || !LocalMatrix.TryInvert(out var back)) return false;
        var p = back.MapPoint(at);
        if (!Contains(p)) return false;
        if (_shape != GraphShape.Ellipse) return true;
        float x = p.X / width * 2 - 1, y = p.Y / height * 2 - 1;
        return x * x + y * y <= 1;
    }

    /// <summary>The box around the shape in the space of its component.</summary>
    internal SKRect CanvasShape => LocalMatrix.MapRect(new(0, 0, width, height));

    /// <summary>The shape in the space of its component, to cut a hole.</summary>
    internal SKPath Outline()
    {
        var box = new SKRect(0, 0, width, height);
        using var path = new SKPathBuilder();
        if (_shape == GraphShape.Ellipse) path.AddOval(box);
        else path.AddRoundRect(new SKRoundRect(box, _radius, _radius));
        var shape = path.Detach();
        shape.Transform(LocalMatrix);
        return shape;
    }

    protected internal override void Draw(in DrawContext context)
    {
        var (canvas, box) = (context.Canvas, new SKRect(0, 0, RawBox.Width, RawBox.Height));
        if (_shape != GraphShape.None)
        {
            using var paint = new SKPaint { IsAntialias = true, Color = _color ?? SKColors.White };
            if (_below is { } end)
                paint.Shader = SKShader.CreateLinearGradient(default, new(0, box.Height), [paint.Color, end], SKShaderTileMode.Clamp);
            Draw(canvas, box, paint);
            paint.Shader = null;
            if (_line > 0)
            {
                (paint.Style, paint.StrokeWidth, paint.Color) = (SKPaintStyle.Stroke, _line, LineColor);
                Draw(canvas, box, paint);
            }
        }
        if (IsLive && IImageSource.Current?.Find(_view!) is { } picture) DrawLive(canvas, picture);
    }

    private void DrawLive(SKCanvas canvas, LivePicture picture)
    {
        var matrix = canvas.TotalMatrix;
        var pixels = matrix.MapRect(CoveredPlace());
        bool isOwnSize = matrix is { SkewX: 0, ScaleX: > 0, ScaleY: > 0 } && Math.Abs(pixels.Width - picture.Part.Width) < 1
            && Math.Abs(pixels.Height - picture.Part.Height) < 1;
        if (!isOwnSize)
        {
            canvas.DrawImage(picture.Image, picture.Part, CoveredPlace(), new SKSamplingOptions(SKFilterMode.Linear));
            return;
        }
        // On whole pixels it is sharper, and much quicker.
        canvas.SetMatrix(SKMatrix.CreateTranslation(MathF.Round(pixels.Left), MathF.Round(pixels.Top)));
        canvas.ClipRect(SKRect.Create(picture.Part.Size));
        canvas.DrawImage(picture.Image, -picture.Part.Left, -picture.Part.Top, new SKSamplingOptions(SKFilterMode.Nearest));
    }

    /// <summary>The area that the live view currently covers.</summary>
    internal SKRect CoveredPlace()
    {
        var (room, share) = (SKRect.Inflate(new(0, 0, RawBox.Width, RawBox.Height), ViewMargin, ViewMargin), _view!.Covered);
        return SKRect.Create(room.Left + share.Left * room.Width, room.Top + share.Top * room.Height,
            share.Width * room.Width, share.Height * room.Height);
    }

    internal override bool TryDrawFaded(in DrawContext context, float alpha)
    {
        if (_shape == GraphShape.None || _below != null || _line > 0 || IsLive) return false;
        using var paint = new SKPaint { IsAntialias = true, Color = (_color ?? SKColors.White).Faded(alpha) };
        Draw(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), paint);
        return true;
    }

    private void Draw(SKCanvas canvas, SKRect box, SKPaint paint)
    {
        if (_shape == GraphShape.Ellipse) canvas.DrawOval(box, paint);
        else canvas.DrawRoundRect(box, _radius, _radius, paint);
    }

    public override void Dispose()
    {
        if (IsDisposed) return;
        base.Dispose();
        if (_view != null && !_view.Object.IsNullOrDestroyed()) _view.Object.Destroy();
    }
}
