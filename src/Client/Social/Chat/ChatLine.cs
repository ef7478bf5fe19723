using Toybox.Client;

namespace Main;

/// <summary>A row of the chat, which contains one message.</summary>
public partial class ChatLine
{
    /// <summary>The height of a row whose text needs one line.</summary>
    private const float PlainHeight = 94;

    public void init(ChatMsgData cmd)
    {
        m_msgState.SelectedPage = "message";
        m_msgLine.init(cmd);
        height = PlainHeight + m_msgLine.deltaH;
    }
}

/// <summary>One message in its bubble: another player's on the left, the player's own on the right.</summary>
public partial class msgLine
{
    private const float MaxTextWidth = 550, PlainTextHeight = 26;

    /// <summary>Each bubble size is cached as a separate picture, so the widths change in steps.</summary>
    private const float BubbleStep = 10;

    private static readonly Vector2 Padding = new(20, 11);

    /// <summary>How much higher this message is than one with a single line of text.</summary>
    public float deltaH;

    public ChatMsgData m_cmd = new();

    public override void onStart()
    {
        m_msgText.MaxWidth = m_selfText.MaxWidth = MaxTextWidth;
        m_talkUser.onClick.Add(openUserCard);
    }

    public void init(ChatMsgData cmd)
    {
        m_cmd = cmd;
        m_state.SelectedPage = cmd.isSelf ? "own" : "other";
        if (!cmd.isSelf)
        {
            Fill(m_talkUser, m_sendName, m_msgText, m_msgBubble);
            return;
        }
        // The player's own bubble keeps its right edge when its width changes.
        float right = m_selfBubble.x + m_selfBubble.width;
        Fill(m_talkSelf, m_selfName, m_selfText, m_selfBubble);
        m_selfBubble.x = right - m_selfBubble.width;
        m_selfText.x = m_selfBubble.x + Padding.X;
    }

    public async Task openUserCard(UiEventArgs args)
    {
        var touch = args.Position;
        await ChatWindow.ShowErrors(async () =>
        {
            var user = await NetworkMgr.inst.getServerUserinfo(m_cmd.sender_id);
            if (UiReader.IsVisible(this)) playerCard.Open(user, touch);
        });
    }

    private void Fill(headIcon head, UiText name, UiText words, UiObject bubble)
    {
        var content = m_cmd.content;
        head.init(content.senderAvater, content.senderLv);
        name.text = content.senderName;
        words.text = ChatText.replaceEmojis(content.message);
        float roundedWidth = MathF.Ceiling(words.width / BubbleStep) * BubbleStep;
        bubble.Size = new Vector2(roundedWidth, words.height) + 2 * Padding;
        deltaH = words.height - PlainTextHeight;
    }
}
