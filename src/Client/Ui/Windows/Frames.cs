using Toybox.Client;

namespace Main;

/// <summary>The frame of a dialog: panel, title and close button. The button only calls <see cref="onClose"/>, which must close the dialog.</summary>
public partial class Dialog : IViewFrame
{
    public Action? onClose { get; set; }
    public ViewFrameKind FrameKind => ViewFrameKind.Dialog;

    public override string title
    {
        get => base.title;
        set
        {
            base.title = value;
            FitSign();
        }
    }

    public override void onStart() => FitSign();

    public void Init() => m_closeButton.onClick.Add(DoClose);
    public void DoClose() => onClose?.Invoke();
    public void HideDarkBackground() => m_isBlock.SelectedPage = "no";

    /// <summary>Fits the width of the red title sign to its text.</summary>
    private void FitSign()
    {
        // The title is also set before the elements exist.
        if (m_sign == null) return;
        float signWidth = Math.Clamp(m_title.NaturalSize.X + 110, 240, width - 40);
        m_sign.SetPosition((width - signWidth) / 2, m_sign.y);
        m_sign.width = signWidth;
    }
}

/// <summary>A dialog frame without a title sign.</summary>
public partial class Dialog2 : IViewFrame
{
    public Action? onClose { get; set; }
    public ViewFrameKind FrameKind => ViewFrameKind.Dialog2;

    public void Init() => m_closeButton.onClick.Add(DoClose);
    public void DoClose() => onClose?.Invoke();
    public void HideDarkBackground() => m_black.visible = false;
}

/// <summary>The frame of a full screen: background, title and back button.</summary>
public partial class View : IViewFrame
{
    public Action? onClose { get; set; }
    public ViewFrameKind FrameKind => ViewFrameKind.View;

    public void Init() => m_closeButton.onClick.Add(DoClose);
    public void DoClose() => onClose?.Invoke();
}
