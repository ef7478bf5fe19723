using Toybox.Client;

namespace Main;

/// <summary>The chat window. This file contains the world channel; private conversations have their own file.</summary>
[Feature(E_SYSTEM_TYPE.Chat)]
public partial class ChatWindow
{
    /// <summary>A list that is scrolled further than this share of its length keeps scrolling to new messages.</summary>
    private const float NearEnd = .9f;

    /// <summary>The messages of the world channel.</summary>
    public List<ChatMsgData> m_world_CMDH = [];

    /// <summary>
    /// Counts the player's page changes and requested conversations. A reply opens its conversation only if nothing else was chosen since.
    /// </summary>
    private int latestChoice;

    private static NetworkMgr Net => NetworkMgr.inst;

    private string Page => m_chatState.SelectedPage;
    private mButton[] tagBtns => [m_worldTagBtn, m_talkTagBtn, m_clubTagBtn];

    /// <summary>Runs a request to the chat server, and shows the player an error message when it fails.</summary>
    internal static async Task ShowErrors(Func<Task> request)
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
        m_clubTagBtn.onClick.Add(() => SelectPage("club"));
        // New messages scroll a list only if it is at its end, but the player must always see what he has sent.
        m_chatInput.m_sendBtn.onClick.Add(ScrollBothListsToEnd);
        m_chatInput.m_inputText.Submitted.Add(ScrollBothListsToEnd);
        BindTalks();
    }

    public override void onOpened()
    {
        // The closed window isn't kept: it is built again at the next opening.
        needCache = false;
        CoverCanvas();
        EventMgr.Ins.On(E_HttpEvent.SOCKET_WORLD_MSG, this, RefreshWorld);
        RefreshWorld();
        ShowWorld();
        OpenTalks();
        m_rise.Play();
    }

    private static void ShowLines(UiList list, List<ChatMsgData> lines)
    {
        var pane = list.scrollPane!;
        // A list without anything to scroll counts as being at its end.
        bool isAtEnd = pane.ContentHeight <= pane.ViewHeight || pane.percY > NearEnd;
        list.Show<ChatLine, ChatMsgData>(lines, static (line, message) => line.init(message));
        if (isAtEnd) ScrollToEnd(list);
    }

    /// <summary>Scrolls until the end stays in place: lines get their real height only when they become visible, which moves the end.</summary>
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

    private void ScrollBothListsToEnd()
    {
        ScrollToEnd(m_worldList);
        ScrollToEnd(m_chatList);
    }

    private void RefreshWorld()
    {
        m_world_CMDH = Net.worldCMDataHistory;
        ShowLines(m_worldList, m_world_CMDH);
        ShowEmptyHint();
    }

    private void ShowEmptyHint() => m_quietWorld.visible = Page == "world" && m_world_CMDH.Count == 0;

    private void ShowWorld()
    {
        SelectPage("world");
        m_chatInput.m_channel = SocketChannelMsg.World;
    }

    private void SelectPage(string page)
    {
        latestChoice++;
        UIMgr.Ins.CloseView<emojiUI>();
        m_chatState.SelectPage(page);
        var selected = page switch { "world" => m_worldTagBtn, "club" => m_clubTagBtn, _ => m_talkTagBtn };
        foreach (var tab in tagBtns) tab.m_selectState.SelectedPage = tab == selected ? "selected" : "normal";
        ShowEmptyHint();
    }
}
