using Toybox.Client;

namespace Main;

/// <summary>Shows a help text by its id.</summary>
public partial class HelperUI
{
    private const float ShortestText = 160, TallestText = 640, AboveText = 70, BelowText = 50;

    public void onOpened(int messageId)
    {
        m_msg.m_msgText.text = UsefulStuff.toMsg(messageId);
        m_msg.height = Math.Clamp(m_msg.m_msgText.height, ShortestText, TallestText);
        m_dialog.height = AboveText + m_msg.height + BelowText;
        m_dialog.y = (height - m_dialog.height) / 2;
        m_msg.y = m_dialog.y + AboveText;
        m_dialog.Init();
        m_dialog.onClose = close;
        m_dialog.m_black.onClick.Set(close);
    }
}

/// <summary>An announcement with a fixed text.</summary>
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
