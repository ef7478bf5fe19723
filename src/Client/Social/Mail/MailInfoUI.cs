/*
 * Fills the window for one mail and claims its rewards; NetworkMail's change event runs the same
 * fill again, so Claim itself updates no controls.
 */
using Toybox.Client;
using Toybox.UiKit.Drawing;

namespace Main;

/// <summary>One mail, with its rewards.</summary>
public partial class MailInfoUI
{
    public MailInfo mail = new();

    public override void onStart() => m_button.onClick.Add(Claim);

    public void onOpened(MailInfo opened)
    {
        PubUtils.openDialog(this, onClose: DoClose);
        // Must be set before Init, which looks up the cached record by this id.
        mail = opened;
        NetworkMail.inst.onRefreshRed.On(this, Init);
        Init();
    }

    /// <summary>
    /// Keeps the record at hand when the mailbox no longer holds its id.
    /// </summary>
    public void Init()
    {
        // The mailbox may have been reloaded meanwhile.
        mail = NetworkMail.inst.mails.Find(cached => cached.id == mail.id) ?? mail;
        var sent = PubUtils.GetTime($"{mail.createTime}");
        m_title.text = mail.content.title;
        m_playerName.text = $"来自【[color=#AE2701]{RichText.Plain(mail.senderName)}[/color]】的信件";
        m_describe.text = mail.content.content;
        // Only the minute is padded, as in 9:05.
        m_daily.text = $"{sent.Hour}:{sent.Minute:00} {sent.Year}-{sent.Month}-{sent.Day}";
        m_attached.SelectedPage = mail.content.rewards.Count > 0 ? "yes" : "no";
        m_status.SelectedPage = mail.rewarded != 0 ? "claimed" : "open";
        MailItemCell.Fill(m_list, mail);
    }

    private async Task Claim()
    {
        if (mail.HasUnclaimed()) await NetworkMail.inst.ReceiveRewards([mail.id]);
        else UIMgr.Ins.showToast("奖励已经领取");
    }

    /// <summary>
    /// MailUI closed itself before opening this window, so it is reopened here.
    /// </summary>
    private void DoClose()
    {
        UIMgr.Ins.OpenView<MailUI>();
        PubUtils.closeDialog(this, close);
    }
}
