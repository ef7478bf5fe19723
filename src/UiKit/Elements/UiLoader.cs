using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>Shows the content of an address: an icon, a photograph (a picture of a 3D model), or a component of a package.</summary>
public sealed class UiLoader : UiComponent, IColored
{
    private string _url = "";
    private SKColor? _color;
    private PictureFill _fill;
    private SKImage? _texture;

    public UiLoader() => opaque = false;

    /// <summary>The name of a picture, or the address of a picture or component. An empty text shows nothing.</summary>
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

    /// <summary>Shows an image that has no name, instead of <see cref="Url"/>.</summary>
    public SKImage? Texture
    {
        get => _texture;
        set
        {
            // Comes first, because a changed address also removes the texture.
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
        float scaleX = box.Width / Component.width, scaleY = box.Height / Component.height;
        float scale = _fill == PictureFill.Cover ? Math.Max(scaleX, scaleY) : Math.Min(scaleX, scaleY);
        Component.pivot = default;
        Component.SetScale(scale, scale);
        Component.SetPosition((box.Width - Component.width * scale) / 2, (box.Height - Component.height * scale) / 2);
    }

    // Only for pictures that consist of a frame of the theme, such as the backdrop of dialogs.
    internal override bool TryDrawFaded(in DrawContext context, float alpha)
    {
        if (_fill != PictureFill.Stretch || _color != null || context.Greyed || Component != null) return false;
        return Theme.Current.Picture(Pictures.NameOf(_url)) is { Style: { } style, Param: null or "" }
            && Theme.Current.Frame(style).TryDrawFaded(context.Canvas, new(0, 0, RawBox.Width, RawBox.Height), FrameState.Normal, alpha);
    }

    protected internal override Padding Reach => Pictures.Reach;

    protected internal override void Draw(in DrawContext context)
    {
        var box = new SKRect(0, 0, RawBox.Width, RawBox.Height);
        if (_texture != null) Pictures.Draw(context.Canvas, _texture, box, _fill, _color, context.Greyed);
        else if (_url.Length > 0 && Component == null) Pictures.Draw(context.Canvas, _url, box, _fill, _color, context.Greyed);
    }
}
