using Toybox.Client;

namespace Main;

/// <summary>The chat: the world's room here, the private talks in a file of their own.</summary>
[Feature(E_SYSTEM_TYPE.Chat)]
public partial class ChatWindow
{
    /// <summary>A list that is scrolled further than this follows new lines.</summary>
    private const float NearEnd = .9f;

    public List<ChatMsgData> m_world_CMDH = [];

    /// <summary>Counts the pages that the player has turned to, and the talks that he has asked for. Only the answer to the last step turns a page.</summary>
    private int steps;

    private static NetworkMgr Net => NetworkMgr.inst;

    private string Page => m_chatState.SelectedPage;
    private mButton[] tagBtns => [m_worldTagBtn, m_talkTagBtn, m_clubTagBtn];

    /// <summary>Runs what the player asked of the chat's server, and tells him when it fails.</summary>
    internal static async Task Told(Func<Task> request)
    {
        try
        {
            await request();
        }
        catch (ServerError e)
        {
            UIMgr.Ins.showToast(e.Message);
        }
    }

    public override void onStart()
    {
        m_closeBtn.onClick.Add(close);
        m_block.onClick.Add(close);
        m_worldTagBtn.onClick.Add(ShowWorld);
        m_clubTagBtn.onClick.Add(() => Turn("club"));
        m_chatInput.m_sendBtn.onClick.Add(ScrollToEnds);
        m_chatInput.m_inputText.Submitted.Add(ScrollToEnds);
        BindTalks();
    }

    public override void onOpened()
    {
        needCache = false;
        CoverCanvas();
        EventMgr.Ins.On(E_HttpEvent.SOCKET_WORLD_MSG, this, FollowWorld);
        FollowWorld();
        ShowWorld();
        OpenTalks();
        m_rise.Play();
    }

    private static void ShowLines(UiList list, List<ChatMsgData> lines)
    {
        var pane = list.scrollPane!;
        // A list without anything to scroll counts as being at its end.
        bool follows = pane.ContentHeight <= pane.ViewHeight || pane.percY > NearEnd;
        list.Show<ChatLine, ChatMsgData>(lines, static (line, message) => line.init(message));
        if (follows) ScrollToEnd(list);
    }

    /// <summary>Lines show their true height only when they come into sight, which moves the end.</summary>
    private static void ScrollToEnd(UiList list)
    {
        var pane = list.scrollPane!;
        float height;
        do
        {
            height = pane.ContentHeight;
            pane.ScrollToBottom();
        }
        while (pane.ContentHeight != height);
    }

    private void ScrollToEnds()
    {
        ScrollToEnd(m_worldList);
        ScrollToEnd(m_chatList);
    }

    private void FollowWorld()
    {
        m_world_CMDH = Net.worldCMDataHistory;
        ShowLines(m_worldList, m_world_CMDH);
        ShowQuiet();
    }

    private void ShowQuiet() => m_quietWorld.visible = Page == "world" && m_world_CMDH.Count == 0;

    private void ShowWorld()
    {
        Turn("world");
        m_chatInput.m_channel = SocketChannelMsg.World;
    }

    private void Turn(string page)
    {
        steps++;
        UIMgr.Ins.CloseView<emojiUI>();
        m_chatState.TurnTo(page);
        var selected = page switch { "world" => m_worldTagBtn, "club" => m_clubTagBtn, _ => m_talkTagBtn };
        foreach (var tab in tagBtns) tab.m_selectState.selectedIndex = tab == selected ? 1 : 0;
        ShowQuiet();
    }
}
