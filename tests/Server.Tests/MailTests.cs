using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class MailTests
{
    private const int Welcome = 1, Prize = 2, Letter = 3;

    [Fact]
    public void A_reward_is_paid_once_and_never_deleted_unclaimed()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        Assert.Equal([Welcome], Ids("mail.AllMail"));
        server.Change(player.Uid, static account =>
        {
            account.SendMail("奖品", "", new rewardItem(1, 213, 7, 0));
            account.SendMail("通知", "");
        });
        Assert.Equal([Prize, Letter], Ids("mail.UnreceivedMail"));
        Assert.Empty(Ids("mail.UnreceivedMail"));
        Assert.Equal([Welcome, Prize, Letter], Ids("mail.Delete", Welcome, Prize, Letter));

        player.Call("mail.MarkAsRead", new { mailIds = new[] { Welcome, Prize, Letter, -1 } });
        Assert.Equal("这封邮件没有附件", Refusal(Letter));
        Assert.Equal([Welcome, Prize], Ids("mail.Delete", Welcome, Prize, Letter));

        Assert.Equal([Prize], Ids("mail.ReceiveRewards", Prize, Prize));
        Assert.Equal(("奖励已经领取", "没有这封邮件"), (Refusal(Prize), Refusal(int.MaxValue)));
        Assert.Equal("请求格式不正确", player.Refusal("mail.ReceiveRewards", """{"mailIds":null}"""));
        long gems = player.Items(E_ITEM_EASY.gem);
        player.Call("mail.ReceiveAllRewards");
        player.Call("mail.ReceiveAllRewards");
        Assert.Equal((7, gems + 100), (player.Items(213), player.Items(E_ITEM_EASY.gem)));
        Assert.Empty(Ids("mail.Delete", Welcome, Prize));

        List<int> Ids(string call, params int[] mailIds) => player.Call<List<MailInfo>>(call, new { mailIds }).ConvertAll(mail => mail.id);
        string Refusal(params int[] mailIds) => player.Refusal("mail.ReceiveRewards", new { mailIds });
    }

    [Fact]
    public void A_full_mailbox_drops_old_letters_and_keeps_rewards()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        server.Change(player.Uid, static account =>
        {
            for (int i = 0; i < MailBox.MaxMails + 20; i++) account.SendMail("通知", "");
        });
        var mails = player.Call<List<MailInfo>>("mail.AllMail");
        Assert.Equal((MailBox.MaxMails, Welcome, MailBox.MaxMails + 21), (mails.Count, mails[0].id, mails[^1].id));
    }
}
