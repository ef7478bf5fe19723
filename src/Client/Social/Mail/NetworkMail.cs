namespace Toybox.Client;

/// <summary>The player's mailbox. After a claim, the server sends a notification that shows the rewards.</summary>
public sealed class NetworkMail : IStartService
{
    private const int MsBetweenReads = 300_000;

    /// <summary>Newest first.</summary>
    public List<MailInfo> mails = [];

    /// <summary>Called when mails were added, removed, read or claimed.</summary>
    public readonly ActionHandler onRefreshRed = new();

    public static NetworkMail inst => GameContext.Current.Get<NetworkMail>();

    [RedDot(Dot.Mail, E_SYSTEM_TYPE.Mail)]
    public static bool IsMailRed() => inst.mails.Exists(static mail => mail.read == 0);

    public async Task Init()
    {
        await Requests.KeepFresh(AllMail);
        TimerManager.instance.doLoop(MsBetweenReads, () => UnreceivedMail().Forget());
    }

    // In the texts for the log, Requests replaces {0} by the reply's code. With "wait: false", the player can use the screen meanwhile.

    public Task AllMail() => Requests.Refresh<List<MailInfo>>("mail.AllMail", request: null, ReplaceAll, failure: "所有未删除邮件列表,code:{0},msg:");

    /// <summary>
    /// Reads the new mails. The server delivers each of them only once, so this
    /// is sent as a change: a read may be repeated, and its first reply dropped.
    /// </summary>
    public Task UnreceivedMail() => NetworkMgr.inst.InBackground(() =>
        Change("mail.UnreceivedMail", request: null, AddOrUpdate, "获取所有未收邮件,code:{0},msg:"));

    public Task MailById(List<int> mailIds) =>
        Requests.Refresh<List<MailInfo>>("mail.MailById", new { mailIds }, AddOrUpdate, failure: "根据ID获取邮件,code:{0},msg:");

    public Task<bool> MarkAsRead(List<int> mailIds) => Requests.Change("mail.MarkAsRead", new { mailIds }, () =>
    {
        Mark(mail => mailIds.Contains(mail.id), isClaimed: false);
        return Task.CompletedTask;
    }, wait: false, "标为已读,code:{0},msg:");

    public Task<bool> ReceiveRewards(List<int> mailIds) => Change("mail.ReceiveRewards", new { mailIds },
        claimed => Mark(mail => claimed.Exists(claimedMail => claimedMail.id == mail.id), isClaimed: true), "领取奖励,code:{0},msg:");

    public Task<bool> ReceiveAllRewards() => Requests.Change("mail.ReceiveAllRewards", request: null, () =>
    {
        Mark(static _ => true, isClaimed: true);
        return Task.CompletedTask;
    }, wait: false, "一键领取,code:{0},msg:");

    public Task<bool> Delete(List<int> ids) => Change("mail.Delete", new { mailIds = ids }, ReplaceAll, "删除已读邮件,code:{0},msg:");

    /// <summary>Requests a change whose reply is a list of mails.</summary>
    private static Task<bool> Change(string call, object? request, Action<List<MailInfo>> store, string failure) =>
        Requests.Change<List<MailInfo>>(call, request, reply =>
        {
            store(reply);
            return Task.CompletedTask;
        }, wait: false, failure);

    // UnionBy keeps the new record where both lists contain a mail.
    private void AddOrUpdate(List<MailInfo> changed) => ReplaceAll([.. changed.UnionBy(mails, static mail => mail.id)]);

    private void ReplaceAll(List<MailInfo> all)
    {
        mails = [.. all.OrderByDescending(static mail => mail.createTime).ThenByDescending(static mail => mail.id)];
        Changed();
    }

    /// <summary>Marks cached mails as read, and with <paramref name="isClaimed"/> also their rewards as claimed.</summary>
    private void Mark(Predicate<MailInfo> which, bool isClaimed)
    {
        foreach (var mail in mails.FindAll(which))
        {
            mail.read = 1;
            if (isClaimed) mail.rewarded = 1;
        }
        Changed();
    }

    private void Changed()
    {
        onRefreshRed.Invoke();
        RedDots.Changed();
    }
}
