using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Shows whatever its address names: an icon, a photograph, or a component of a package.</summary>
public sealed class UiLoader : UiComponent, IColored
{
    private string _url = "";
    private SKColor? _color;
    private PictureFill _fill;
    private SKImage? _texture;

    public UiLoader() => opaque = false;

    /// <summary>A name or an address; an empty one clears.</summary>
    public string url
    {
        get => _url;
        set
        {
            value ??= "";
            if (_url == value) return;
            _url = value;
            _texture = null;
            component?.Dispose();
            component = null;
            if (value.Length > 0 && UiFactory.Current.Has(value))
            {
                component = UiFactory.Current.Create(value);
                FitComponent();
                AddChild(component);
            }
            else Pictures.Check(value);
            gears?.Remember(Look.Url);
            Redraw();
        }
    }

    public override string icon { get => url; set => url = value; }

    /// <summary>The component that the address has brought, if it names one.</summary>
    public UiComponent? component { get; private set; }

    /// <summary>A picture that doesn't come from a package.</summary>
    public SKImage? texture
    {
        get => _texture;
        set
        {
            url = "";
            _texture = value;
            Redraw();
        }
    }

    public SKColor? color { get => _color; set { _color = value; gears?.Remember(Look.Color); Redraw(); } }
    public PictureFill fill { get => _fill; set { _fill = value; FitComponent(); Redraw(); } }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        FitComponent();
    }

    private void FitComponent()
    {
        if (component == null || _fill == PictureFill.None) return;
        var box = RawBox;
        if (_fill == PictureFill.Stretch)
        {
            component.SetXY(0, 0);
            component.SetSize(box.Width, box.Height);
            return;
        }
        float x = box.Width / component.width, y = box.Height / component.height;
        float share = _fill == PictureFill.Cover ? Math.Max(x, y) : Math.Min(x, y);
        component.pivot = default;
        component.SetScale(share, share);
        component.SetXY((box.Width - component.width * share) / 2, (box.Height - component.height * share) / 2);
    }

    // The backdrop of every dialog is such a picture.
    internal override bool TryDrawFaded(in DrawContext context, float alpha) =>
        _fill == PictureFill.Stretch && _color == null && !context.Greyed && component == null
        && Drawing.Theme.Current.Picture(Pictures.NameOf(_url)) is { Style: { } style, Param: null or "" }
        && Drawing.Theme.Current.Frame(style).TryDrawFaded(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), Drawing.FrameState.Normal, alpha);

    protected internal override void Draw(in DrawContext context)
    {
        var box = new SKRect(0, 0, RawBox.Width, RawBox.Height);
        if (_texture != null) Pictures.Draw(context.Canvas, _texture, box, _fill, _color, context.Greyed);
        else if (_url.Length > 0 && component == null) Pictures.Draw(context.Canvas, _url, box, _fill, _color, context.Greyed);
    }
}
