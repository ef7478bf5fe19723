using Toybox.Client;

namespace Main;

/// <summary>The input bar of the chat.</summary>
public partial class ChatInput
{
    /// <summary>The id of the channel for the next message.</summary>
    public string m_channel = "";

    /// <summary>In seconds of real time.</summary>
    public double lastSendTime = double.NegativeInfinity;

    public override void onStart()
    {
        m_faceBtn.onClick.Add(ToggleEmojis);
        m_sendBtn.onClick.Add(sendBtnOnClick);
        m_inputText.Submitted.Add(sendBtnOnClick);
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, index => inputEmoji((int)index!));
    }

    /// <param name="emojiID">The emoji's index in the selection. Ids in the table begin at 1.</param>
    public void inputEmoji(int emojiID)
    {
        string newText = m_inputText.text + CfgMgr.inst.emojiCfg.getItem(emojiID + 1).code;
        if (newText.Length <= m_inputText.MaxLength) m_inputText.text = newText;
    }

    public async Task sendBtnOnClick()
    {
        UIMgr.Ins.CloseView<emojiUI>();
        double now = GameClock.Current.RealTime, previousSendTime = lastSendTime;
        if (now - previousSendTime < SocialRules.SecondsBetweenMessages)
        {
            UIMgr.Ins.showToast(SocialRules.TooFast);
            return;
        }
        string typed = m_inputText.text, channel = m_channel;
        // A blank text isn't sent, and neither is a single "0".
        if (!UsefulStuff.isNotNullCfgValue(typed)) return;
        lastSendTime = now;
        m_inputText.text = "";
        bool isSent = await NetworkMgr.inst.sendChatMsg(channel, typed);
        if (isSent || IsDisposed) return;
        // If the server refused the message, put the text back, unless the player has changed the channel.
        lastSendTime = previousSendTime;
        if (m_inputText.text == "" && m_channel == channel) m_inputText.text = typed;
    }

    private void ToggleEmojis()
    {
        if (UIMgr.Ins.isOpen<emojiUI>()) UIMgr.Ins.CloseView<emojiUI>();
        else UIMgr.Ins.OpenView<emojiUI>();
        m_faceBtn.MarkAsNew();
    }
}

/// <summary>The emoji selection. It stays open after a choice.</summary>
public partial class emojiUI
{
    public override void onStart()
    {
        m_block.onClick.Add(close);
        m_emojiList.RowTapped.Add(click => EventMgr.Ins.Send(E_UIEvent.InputEmoji, m_emojiList.IndexOf((UiObject)click.Data!)));
    }

    public override void onOpened() =>
        m_emojiList.Show<emojiItem, EmojiCfg>(CfgMgr.inst.emojiCfg.cfgData,
            static (cell, emoji) => cell.m_icon.Url = UsefulStuff.toKitUrl(emoji.icon));
}
