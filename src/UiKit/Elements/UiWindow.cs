namespace Toybox.UiKit;

/// <summary>Shows one component, its content, above the open views. While a modal window is open, nothing below it can be touched.</summary>
public class UiWindow : UiComponent
{
    private UiComponent? _content;

    public UiWindow() => opaque = false;

    public bool IsModal { get; set; }
    public bool IsOpen => Parent != null;

    public UiComponent? Content
    {
        get => _content;
        set
        {
            if (_content == value) return;
            if (_content != null) RemoveChild(_content);
            _content = value;
            if (value == null) return;
            SetSize(value.width, value.height);
            value.SetPosition(0, 0);
            AddChild(value);
        }
    }

    /// <summary>Shows the window in the middle of the canvas, above all views except those that are always on top.</summary>
    public void Show()
    {
        if (_content != null) Size = _content.Size;
        Center();
        UiRoot.Ins.ShowWindow(this);
        OnShown();
    }

    public void Hide()
    {
        if (!IsOpen) return;
        UiRoot.Ins.HideWindow(this);
        OnHidden();
    }

    protected override void SizeChanged(float dw, float dh)
    {
        base.SizeChanged(dw, dh);
        _content?.SetSize(width, height);
    }

    protected virtual void OnShown() { }
    protected virtual void OnHidden() { }
}
