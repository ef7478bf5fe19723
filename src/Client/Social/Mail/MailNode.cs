using Toybox.UiKit.Drawing;

namespace Main;

public partial class MailNode
{
    public MailInfo mailInfo = new();

    public void Init(MailInfo mail)
    {
        mailInfo = mail;
        var sent = PubUtils.GetTime($"{mail.createTime}");
        title = mail.content.title;
        m_isRead.selectedIndex = mail.read;
        m_isReceived.selectedIndex = mail.rewarded;
        m_date.text = $"{sent.Year}.{sent.Month}.{sent.Day}";
        m_preview.text = mail.content.rewards.Count > 0 ? "" : RichText.WithoutMarks(mail.content.content).ReplaceLineEndings(" ");
        MailItemCell.Fill(m_list, mail);
    }
}

public partial class MailItemCell
{
    /// <summary>One cell for each reward of a mail.</summary>
    public static void Fill(UiList list, MailInfo mail) => list.Show<MailItemCell, HttpResultItem>(mail.content.rewards, (cell, reward) =>
    {
        cell.m_item.init(reward);
        cell.m_status.selectedIndex = mail.rewarded;
    });
}
