using Toybox.Client;

namespace Main;

/// <summary>The mailbox. It closes when the player opens a mail, and opens again when he closes the mail.</summary>
[Feature(E_SYSTEM_TYPE.Mail)]
public partial class MailUI
{
    public List<MailInfo> mails = [];

    private static NetworkMail Service => NetworkMail.inst;

    public override void onStart()
    {
        m_list.RowTapped.Add(click => Read(((MailNode)click.Data!).mailInfo));
        m_deleteRead.onClick.Add(DeleteRead);
        m_allReceive.onClick.Add(ReceiveAll);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        Service.onRefreshRed.On(this, Show);
        Show();
        // "Claim all" also claims mails that have just arrived, so they must be in the list.
        Service.UnreceivedMail().Forget();
    }

    private void Show()
    {
        mails = Service.mails;
        m_status.SelectedPage = mails.Count > 0 ? "Mails" : "NoMail";
        m_allReceive.m_red.visible = mails.Exists(SocialRules.HasUnclaimed);
        m_list.Show<MailNode, MailInfo>(mails, static (node, mail) => node.Init(mail));
    }

    private Task Read(MailInfo mail)
    {
        DoClose();
        UIMgr.Ins.OpenView<MailInfoUI>(view => view.onOpened(mail));
        return Service.MarkAsRead([mail.id]);
    }

    private async Task DeleteRead()
    {
        var deletable = mails.FindAll(SocialRules.IsDone);
        if (deletable.Count == 0) UIMgr.Ins.showToast("没有可以删除的邮件");
        else await Service.Delete(deletable.ConvertAll(static mail => mail.id));
    }

    private async Task ReceiveAll()
    {
        bool hadRewards = mails.Exists(SocialRules.HasUnclaimed);
        bool isDone = await Service.ReceiveAllRewards();
        if (isDone && !hadRewards) UIMgr.Ins.showToast("没有可以领取的附件");
    }

    private void DoClose() => PubUtils.closeDialog(this, close);
}
