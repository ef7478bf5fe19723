using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>A picture such as an icon or an ornament. To show a component by its address, use <see cref="UiLoader"/>.</summary>
public sealed class UiImage : UiObject, IColored
{
    private string _icon = "";
    private SKColor? _color;
    private PictureFill _fill;

    public override string icon
    {
        get => _icon;
        set
        {
            value ??= "";
            if (_icon == value) return;
            _icon = value;
            Pictures.Check(value);
            PageStates?.Remember(ElementProperty.Icon);
            Redraw();
        }
    }

    public SKColor? Color { get => _color; set { _color = value; PageStates?.Remember(ElementProperty.Color); Redraw(); } }
    public PictureFill Fill { get => _fill; set { _fill = value; Redraw(); } }
    // The layout sets these two before the first drawing, so they don't redraw the image.
    public bool FlipX { get; set; }
    public bool FlipY { get; set; }

    protected internal override Padding Reach => Pictures.Reach;

    protected internal override void Draw(in DrawContext context)
    {
        var (canvas, box) = (context.Canvas, new SKRect(0, 0, RawBox.Width, RawBox.Height));
        if (FlipX || FlipY) canvas.Scale(FlipX ? -1 : 1, FlipY ? -1 : 1, box.MidX, box.MidY);
        // The lock explains why something is grey, so it keeps its colours.
        bool isGrey = context.Greyed && _icon != "lock";
        if (_icon.Length > 0) Pictures.Draw(canvas, _icon, box, _fill, _color, isGrey);
    }
}
