using Toybox.UiKit.Drawing;

namespace Main;

/// <summary>A mail in the mailbox.</summary>
public partial class MailNode
{
    public MailInfo mailInfo = new();

    public void Init(MailInfo mail)
    {
        mailInfo = mail;
        var sent = PubUtils.GetTime($"{mail.createTime}");
        title = mail.content.title;
        m_isRead.SelectedPage = mail.read != 0 ? "yes" : "no";
        m_isReceived.SelectedPage = mail.rewarded != 0 ? "yes" : "no";
        m_date.text = $"{sent.Year}.{sent.Month}.{sent.Day}";
        // The row shows the mail's rewards, or else the beginning of its text.
        bool hasRewards = mail.content.rewards.Count > 0;
        m_preview.text = hasRewards ? "" : RichText.WithoutMarks(mail.content.content).ReplaceLineEndings(" ");
        MailItemCell.Fill(m_list, mail);
    }
}

/// <summary>A reward of a mail, with a mark if it was claimed.</summary>
public partial class MailItemCell
{
    /// <summary>One cell for each reward of a mail.</summary>
    public static void Fill(UiList list, MailInfo mail) => list.Show<MailItemCell, HttpResultItem>(mail.content.rewards, (cell, reward) =>
    {
        cell.m_item.init(reward);
        cell.m_status.SelectedPage = mail.rewarded != 0 ? "claimed" : "open";
    });
}
