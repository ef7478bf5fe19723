using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Shows the content of an address: an icon, a photograph, or a component of a package.</summary>
public sealed class UiLoader : UiComponent, IColored
{
    private string _url = "";
    private SKColor? _color;
    private PictureFill _fill;
    private SKImage? _texture;

    public UiLoader() => opaque = false;

    /// <summary>A name or an address; an empty one clears.</summary>
    public string Url
    {
        get => _url;
        set
        {
            value ??= "";
            if (_url == value) return;
            _url = value;
            _texture = null;
            Component?.Dispose();
            Component = null;
            if (value.Length > 0 && UiFactory.Current.Has(value))
            {
                Component = UiFactory.Current.Create(value);
                FitComponent();
                AddChild(Component);
            }
            else Pictures.Check(value);
            PageStates?.Remember(ElementProperty.Url);
            Redraw();
        }
    }

    public override string icon { get => Url; set => Url = value; }

    /// <summary>The component that was loaded, if the address is that of a component.</summary>
    public UiComponent? Component { get; private set; }

    /// <summary>A picture that doesn't come from a package.</summary>
    public SKImage? Texture
    {
        get => _texture;
        set
        {
            Url = "";
            _texture = value;
            Redraw();
        }
    }

    public SKColor? Color { get => _color; set { _color = value; PageStates?.Remember(ElementProperty.Color); Redraw(); } }
    public PictureFill Fill { get => _fill; set { _fill = value; FitComponent(); Redraw(); } }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        FitComponent();
    }

    private void FitComponent()
    {
        if (Component == null || _fill == PictureFill.None) return;
        var box = RawBox;
        if (_fill == PictureFill.Stretch)
        {
            Component.SetPosition(0, 0);
            Component.SetSize(box.Width, box.Height);
            return;
        }
        float x = box.Width / Component.width, y = box.Height / Component.height;
        float share = _fill == PictureFill.Cover ? Math.Max(x, y) : Math.Min(x, y);
        Component.pivot = default;
        Component.SetScale(share, share);
        Component.SetPosition((box.Width - Component.width * share) / 2, (box.Height - Component.height * share) / 2);
    }

    // Needed for the backdrop of dialogs, which is such a picture.
    internal override bool TryDrawFaded(in DrawContext context, float alpha) =>
        _fill == PictureFill.Stretch && _color == null && !context.Greyed && Component == null
        && Drawing.Theme.Current.Picture(Pictures.NameOf(_url)) is { Style: { } style, Param: null or "" }
        && Drawing.Theme.Current.Frame(style).TryDrawFaded(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), Drawing.FrameState.Normal, alpha);

    protected internal override void Draw(in DrawContext context)
    {
        var box = new SKRect(0, 0, RawBox.Width, RawBox.Height);
        if (_texture != null) Pictures.Draw(context.Canvas, _texture, box, _fill, _color, context.Greyed);
        else if (_url.Length > 0 && Component == null) Pictures.Draw(context.Canvas, _url, box, _fill, _color, context.Greyed);
    }
}
