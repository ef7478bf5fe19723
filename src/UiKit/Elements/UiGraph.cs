using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public enum GraphShape { None, Rect, Ellipse }

/// <summary>
/// A plain shape, an invisible area that receives touches, or the place where a screen shows a moving 3D model.
/// </summary>
public sealed class UiGraph : UiObject, IColored
{
    private GraphShape _shape;
    private SKColor? _color, _colorBelow;
    private float _cornerRadius, _lineWidth;
    private RenderView? _view;

    public GraphShape Shape { get => _shape; set { _shape = value; Redraw(); } }
    public SKColor? Color { get => _color; set { _color = value; PageStates?.Remember(ElementProperty.Color); Redraw(); } }
    /// <summary>The lower colour of a gradient.</summary>
    public SKColor? ColorBelow { get => _colorBelow; set { _colorBelow = value; Redraw(); } }
    public float CornerRadius { get => _cornerRadius; set { _cornerRadius = value; Redraw(); } }
    public float LineWidth { get => _lineWidth; set { _lineWidth = value; Redraw(); } }
    /// <summary>By default the colour "ink" of the theme. The layout sets it before the first drawing, so it doesn't redraw the graph.</summary>
    public SKColor LineColor { get; set; } = new(0xFF2B1733);

    /// <summary>
    /// The live view shown here, drawn in order with the other elements. It is disposed together with the graph, but not when another view
    /// replaces it.
    /// </summary>
    public RenderView? View
    {
        get => _view;
        set
        {
            _view = value;
            Redraw();
        }
    }

    /// <summary>How far the view's picture may reach beyond the graph's box, on each side.</summary>
    public float ViewMargin { get; set; }

    internal override bool IsLive => _view != null && !_view.Object.IsNullOrDestroyed() && _view.Object.IsActive;

    protected internal override Padding Reach
    {
        get
        {
            // Half of the line lies outside the shape.
            float reach = Math.Max(ViewMargin, _lineWidth / 2);
            return new(reach, reach, reach, reach);
        }
    }

    // A graph without a shape exists to receive touches. A visible one is decoration and only receives them if it has handlers.
    protected internal override UiObject? HitTest(SKPoint at) =>
        Contains(at) && (HasTouchHandler || _shape == GraphShape.None && _view == null) ? this : null;

    /// <summary>Whether the shape covers this point, given in the parent's coordinates.</summary>
    internal bool Covers(SKPoint pointInParent)
    {
        if (!IsShown || !LocalMatrix.TryInvert(out var fromParent)) return false;
        var point = fromParent.MapPoint(pointInParent);
        if (!Contains(point)) return false;
        if (_shape != GraphShape.Ellipse) return true;
        // Scales the ellipse to a circle with the radius 1 around (0, 0).
        float x = point.X / width * 2 - 1, y = point.Y / height * 2 - 1;
        return x * x + y * y <= 1;
    }

    /// <summary>The box around the shape in the parent's coordinates.</summary>
    internal SKRect BoundsInParent => LocalMatrix.MapRect(new(0, 0, width, height));

    /// <summary>The shape in the parent's coordinates, to cut a hole.</summary>
    internal SKPath Outline()
    {
        var box = new SKRect(0, 0, width, height);
        using var path = new SKPathBuilder();
        if (_shape == GraphShape.Ellipse) path.AddOval(box);
        else path.AddRoundRect(new SKRoundRect(box, _cornerRadius, _cornerRadius));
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
            if (_colorBelow is { } colorBelow)
                paint.Shader = SKShader.CreateLinearGradient(default, new(0, box.Height), [paint.Color, colorBelow], SKShaderTileMode.Clamp);
            DrawShape(canvas, box, paint);
            paint.Shader = null;
            if (_lineWidth > 0)
            {
                (paint.Style, paint.StrokeWidth, paint.Color) = (SKPaintStyle.Stroke, _lineWidth, LineColor);
                DrawShape(canvas, box, paint);
            }
        }
        if (IsLive && IImageSource.Current?.Find(_view!) is { } picture) DrawLive(canvas, picture);
    }

    private void DrawLive(SKCanvas canvas, LivePicture picture)
    {
        var matrix = canvas.TotalMatrix;
        var pixels = matrix.MapRect(LiveBox());
        bool isUnscaled = matrix is { SkewX: 0, ScaleX: > 0, ScaleY: > 0 }
            && Math.Abs(pixels.Width - picture.Part.Width) < 1 && Math.Abs(pixels.Height - picture.Part.Height) < 1;
        if (!isUnscaled)
        {
            canvas.DrawImage(picture.Image, picture.Part, LiveBox(), new SKSamplingOptions(SKFilterMode.Linear));
            return;
        }
        // Copying whole pixels looks sharper, and is much faster.
        canvas.SetMatrix(SKMatrix.CreateTranslation(MathF.Round(pixels.Left), MathF.Round(pixels.Top)));
        canvas.ClipRect(SKRect.Create(picture.Part.Size));
        canvas.DrawImage(picture.Image, -picture.Part.Left, -picture.Part.Top, new SKSamplingOptions(SKFilterMode.Nearest));
    }

    /// <summary>The part of the graph in which the live view currently shows something.</summary>
    internal SKRect LiveBox()
    {
        var viewBox = SKRect.Inflate(new(0, 0, RawBox.Width, RawBox.Height), ViewMargin, ViewMargin);
        // Relative to the view: from 0 to 1.
        var covered = _view!.Covered;
        return SKRect.Create(viewBox.Left + covered.Left * viewBox.Width, viewBox.Top + covered.Top * viewBox.Height,
            covered.Width * viewBox.Width, covered.Height * viewBox.Height);
    }

    internal override bool TryDrawFaded(in DrawContext context, float alpha)
    {
        if (_shape == GraphShape.None || _colorBelow != null || _lineWidth > 0 || IsLive) return false;
        using var paint = new SKPaint { IsAntialias = true, Color = (_color ?? SKColors.White).Faded(alpha) };
        DrawShape(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), paint);
        return true;
    }

    private void DrawShape(SKCanvas canvas, SKRect box, SKPaint paint)
    {
        if (_shape == GraphShape.Ellipse) canvas.DrawOval(box, paint);
        else canvas.DrawRoundRect(box, _cornerRadius, _cornerRadius, paint);
    }

    public override void Dispose()
    {
        if (IsDisposed) return;
        base.Dispose();
        if (_view != null && !_view.Object.IsNullOrDestroyed()) _view.Object.Destroy();
    }
}
