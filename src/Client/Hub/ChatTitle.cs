using Toybox.Client;
using Toybox.UiKit.Drawing;

namespace Main;

/// <summary>The button that opens the chat. New messages from the world channel appear beside it for a few seconds.</summary>
public partial class ChatTitle
{
    private const double ShownSeconds = 4;

    /// <summary>Whether a message is shown beside the button.</summary>
    public bool isBubbleOpen;

    /// <summary>When the last message was shown, in seconds of the game clock's real time.</summary>
    public double lastTime;

    [RedDot(Dot.Chat)]
    public static bool HasUnread() => NetworkMgr.inst.unreadList.Count > 0;

    /// <summary>Called when the hub has opened.</summary>
    public void Opened()
    {
        if (UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Chat)) init();
        else m_bubbleRoot.visible = false;
        m_chatBtn.onClick.Set(chatBtnOnClick);
    }

    public void init()
    {
        ListenToWorldChat();
        m_bubbleRoot.visible = false;
        isBubbleOpen = false;
        lastTime = GameClock.Current.RealTime;
    }

    public void chatBtnOnClick()
    {
        // Only a check: if the chat is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.Chat)) return;
        // Messages that the player reads in the window aren't also shown behind it.
        EventMgr.Ins.RemoveAll(E_HttpEvent.SOCKET_WORLD_MSG, this);
        UIMgr.Ins.OpenView<ChatWindow>(closeEvent: _ => ListenToWorldChat());
        m_chatBtn.m_rednewState.SelectedPage = "normal";
    }

    public override void OnUpdate()
    {
        if (!isBubbleOpen || GameClock.Current.RealTime - lastTime <= ShownSeconds) return;
        m_closeBubbleAni.Play();
        isBubbleOpen = false;
    }

    private void ListenToWorldChat()
    {
        if (!IsDisposed) EventMgr.Ins.On(E_HttpEvent.SOCKET_WORLD_MSG, this, ShowMessage);
    }

    private void ShowMessage(object? message)
    {
        if (message is not ChatMsgData data) return;
        lastTime = GameClock.Current.RealTime;
        string words = ChatText.replaceEmojis(data.content.message, ChatText.SmallEmoji);
        m_curLabel.text = $"[color=#FFFF99]{RichText.Plain(data.content.senderName)}：[/color]{words}";
        if (isBubbleOpen)
        {
            m_nextMsgAni.Play();
            return;
        }
        m_closeBubbleAni.Stop();
        m_openBubbleAni.Play();
        isBubbleOpen = true;
    }
}
