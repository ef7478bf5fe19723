using Toybox.Client;

namespace Main;

/// <summary>A help text by its number.</summary>
public partial class HelperUI
{
    public void onOpened(int messageId)
    {
        m_msg.m_msgText.text = UsefulStuff.toMsg(messageId);
        m_dialog.Init();
        m_dialog.onClose = close;
        m_dialog.m_black.onClick.Set(close);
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
        m_dialog.m_black.onClick.Set(close);
    }
}
