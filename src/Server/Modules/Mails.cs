namespace Toybox.Server;

public sealed class Mails : Module
{
    [Call("mail.AllMail")]
    private List<MailInfo> All(Player player)
    {
        var box = player.Part<MailBox>();
        box.delivered = box.last;
        return box.mails;
    }

    /// <summary>Only what was never delivered: the client adds it to what it has.</summary>
    [Call("mail.UnreceivedMail")]
    private List<MailInfo> New(Player player)
    {
        var box = player.Look<MailBox>();
        if (box.last == box.delivered) return [];
        var fresh = box.mails.Where(mail => mail.id > box.delivered).ToList();
        player.Part<MailBox>().delivered = box.last;
        return fresh;
    }
}

[Part("mails")]
public sealed class MailBox
{
    public List<MailInfo> mails = [];
    public int last, delivered;
}

public sealed partial class Player
{
    public void SendMail(string title, string text, params IEnumerable<rewardItem> rewards)
    {
        var box = Part<MailBox>();
        box.mails.Add(new()
        {
            id = ++box.last, senderName = "玩具万神殿", createTime = World.Clock.Now,
            content = new() { title = title, content = text, rewards = [.. rewards.Select(Line)] },
        });
    }
}
