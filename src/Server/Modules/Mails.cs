namespace Toybox.Server;

/// <summary>The player's mailbox. Only the server writes mails: with prizes, or with rewards that the player forgot to claim.</summary>
public sealed class Mails : Module
{
    private const int MaxIdsInRequest = 500, WelcomeGems = 100, WelcomeGold = 5000;

    public override void NewAccount(Player player) => player.SendMail(
        "欢迎来到玩具万神殿",
        "亲爱的旅人：\n玩具箱的盖子已经打开，神仙、妖魔、凡人和名士都在等你。这是大家凑的一点见面礼，请收下。\n以后[color=#AE2701]竞技场[/color]和[color=#AE2701]活动[/color]的奖励也会寄到这里，记得常来看看！",
        Player.ItemReward(E_ITEM_EASY.gem, WelcomeGems), Player.ItemReward(E_ITEM_EASY.gold, WelcomeGold));

    [Call("mail.AllMail")]
    private List<MailInfo> AllMails(Player player) => Deliver(player, afterId: 0);

    /// <summary>Only mails that weren't delivered before; the client adds them to its list.</summary>
    [Call("mail.UnreceivedMail")]
    private List<MailInfo> NewMails(Player player) => Deliver(player, afterId: player.ReadOnly<MailBox>().delivered);

    [Call("mail.MailById")]
    private List<MailInfo> ById(Player player, MailRequest request) => MailsIn(player.ReadOnly<MailBox>(), request);

    [Call("mail.MarkAsRead")]
    private string[] MarkRead(Player player, MailRequest request)
    {
        foreach (var mail in MailsIn(player.Part<MailBox>(), request)) mail.read = 1;
        // The client doesn't use the answer.
        return [];
    }

    [Call("mail.ReceiveRewards")]
    private List<MailInfo> Claim(Player player, MailRequest request)
    {
        var mails = MailsIn(player.Part<MailBox>(), request);
        Refusal.If(mails.Count == 0, "没有这封邮件");
        Refusal.If(mails.TrueForAll(mail => mail.content.rewards.Count == 0), "这封邮件没有附件");
        var unclaimed = mails.FindAll(mail => mail.HasUnclaimed());
        Refusal.If(unclaimed.Count == 0, "奖励已经领取");
        GiveRewards(player, unclaimed);
        return unclaimed;
    }

    [Call("mail.ReceiveAllRewards")]
    private string[] ClaimAll(Player player)
    {
        GiveRewards(player, player.Part<MailBox>().mails);
        // The client doesn't use the answer.
        return [];
    }

    /// <summary>Deletes mails, except unread ones and those with an unclaimed reward. Returns the whole mailbox.</summary>
    [Call("mail.Delete")]
    private List<MailInfo> Delete(Player player, MailRequest request)
    {
        var box = player.Part<MailBox>();
        var requested = MailsIn(box, request);
        box.mails.RemoveAll(mail => mail.IsDone() && requested.Contains(mail));
        return AllMails(player);
    }

    /// <summary>The mails with a higher id. From now on, all mails count as delivered.</summary>
    private static List<MailInfo> Deliver(Player player, int afterId)
    {
        var box = player.ReadOnly<MailBox>();
        if (box.delivered != box.last) player.Part<MailBox>().delivered = box.last;
        return box.mails.FindAll(mail => mail.id > afterId);
    }

    /// <summary>The mails whose ids the request lists.</summary>
    private static List<MailInfo> MailsIn(MailBox box, MailRequest request)
    {
        Refusal.If(request.mailIds.Length > MaxIdsInRequest, "一次选择的邮件太多");
        return box.mails.FindAll(mail => request.mailIds.Contains(mail.id));
    }

    /// <summary>Gives the player the unclaimed rewards in these mails, and marks the mails as read.</summary>
    private static void GiveRewards(Player player, List<MailInfo> mails)
    {
        var attached = mails.Where(mail => mail.HasUnclaimed()).SelectMany(mail => mail.content.rewards);
        var given = player.Give(attached.Select(Player.ToReward));
        foreach (var mail in mails) mail.read = mail.rewarded = 1;
        if (given.Count > 0) player.SendEvent(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_REWARD, given);
    }

    private sealed record MailRequest(int[] mailIds);
}

[Part("mails")]
public sealed class MailBox
{
    /// <summary>With more mails than this, the oldest ones without an unclaimed reward are removed.</summary>
    public const int MaxMails = 100;

    /// <summary>The oldest first.</summary>
    public List<MailInfo> mails = [];

    /// <summary>The id of the last mail, and of the last one that the client has got.</summary>
    public int last, delivered;
}

// Sending mails to the player.
public sealed partial class Player
{
    /// <summary>The text may contain colour markup, so it must not include anything that a player has typed.</summary>
    public void SendMail(string title, string text, params IEnumerable<rewardItem> rewards)
    {
        var box = Part<MailBox>();
        if (box.mails.Count >= MailBox.MaxMails && box.mails.Find(mail => !mail.HasUnclaimed()) is { } oldest) box.mails.Remove(oldest);
        box.mails.Add(new()
        {
            id = ++box.last, senderName = "玩具万神殿", createTime = World.Clock.Now,
            content = new() { title = title, content = text, rewards = Preview(rewards) },
        });
    }
}
