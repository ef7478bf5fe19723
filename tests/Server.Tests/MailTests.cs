using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>The player's mails. They may have rewards, which the player claims.</summary>
public sealed class MailTests
{
    /// <summary>
    /// Ids of mails. Every new player gets the first one, with 100 diamonds and some gold. The test sends the others: one with books, one
    /// without a reward.
    /// </summary>
    private const int Welcome = 1, WithReward = 2, WithoutReward = 3;

    [Fact]
    public void A_reward_can_be_claimed_once_and_a_mail_with_an_unclaimed_reward_cannot_be_deleted()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        Assert.Equal([Welcome], IdsFrom("mail.AllMail"));
        server.Change(player.Uid, static account =>
        {
            account.SendMail("奖品", "", Player.ItemReward(E_ITEM_EASY.book, 7));
            account.SendMail("通知", "");
        });
        // This call returns each mail only once.
        Assert.Equal([WithReward, WithoutReward], IdsFrom("mail.UnreceivedMail"));
        Assert.Empty(IdsFrom("mail.UnreceivedMail"));

        // "mail.Delete" returns the mails that are left. Unread mails can't be deleted either.
        Assert.Equal([Welcome, WithReward, WithoutReward], IdsFrom("mail.Delete", Welcome, WithReward, WithoutReward));
        const int UnknownMail = -1;
        player.Call("mail.MarkAsRead", new { mailIds = new[] { Welcome, WithReward, WithoutReward, UnknownMail } });
        Assert.Equal("这封邮件没有附件", Claim(WithoutReward));
        Assert.Equal([Welcome, WithReward], IdsFrom("mail.Delete", Welcome, WithReward, WithoutReward));

        Assert.Equal([WithReward], IdsFrom("mail.ReceiveRewards", WithReward, WithReward));
        Assert.Equal("奖励已经领取", Claim(WithReward));
        Assert.Equal("没有这封邮件", Claim(int.MaxValue));
        Assert.Equal("请求格式不正确", player.Refusal("mail.ReceiveRewards", """{"mailIds":null}"""));
        long gems = player.Items(E_ITEM_EASY.gem);
        player.Call("mail.ReceiveAllRewards");
        player.Call("mail.ReceiveAllRewards");
        Assert.Equal(7, player.Items(E_ITEM_EASY.book));
        Assert.Equal(gems + 100, player.Items(E_ITEM_EASY.gem));
        Assert.Empty(IdsFrom("mail.Delete", Welcome, WithReward));

        List<int> IdsFrom(string call, params int[] mailIds) => player.Call<List<MailInfo>>(call, new { mailIds }).ConvertAll(mail => mail.id);
        string Claim(int mailId) => player.Refusal("mail.ReceiveRewards", new { mailIds = new[] { mailId } });
    }

    [Fact]
    public void A_full_mailbox_loses_its_oldest_mails_except_those_with_rewards()
    {
        const int Sent = MailBox.MaxMails + 20;
        using var server = new ServerFixture();
        using var player = server.Login();
        server.Change(player.Uid, static account =>
        {
            for (int i = 0; i < Sent; i++) account.SendMail("通知", "");
        });
        var mails = player.Call<List<MailInfo>>("mail.AllMail");
        Assert.Equal(MailBox.MaxMails, mails.Count);
        Assert.Equal((Welcome, Welcome + Sent), (mails[0].id, mails[^1].id));
    }
}
