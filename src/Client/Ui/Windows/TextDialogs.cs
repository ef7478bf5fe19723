using Toybox.Client;

namespace Main;

/// <summary>A help text by its number.</summary>
public partial class HelperUI
{
    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        m_msg.m_msgText.text = UsefulStuff.toMsg((int)customData!);
        m_dialog.Init();
        m_dialog.onClose = close;
        m_dialog.m_black.onClick.Set(this.closeBeside);
    }
}

/// <summary>A notice that never changes.</summary>
public partial class NoticeUI
{
    public override void onOpened()
    {
        base.onOpened();
        m_dialog.Init();
        m_dialog.onClose = close;
        m_dialog.m_black.onClick.Set(this.closeBeside);
    }
}
