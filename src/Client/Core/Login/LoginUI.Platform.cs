using Toybox.Client;

namespace Main;

// Logging in with a platform's account. It ends in the same login call.
public partial class LoginUI
{
    private readonly Queue<PlatformUser?> heard = [];
    private AcctSimpleCallback? _acctCb;

    public AcctSimpleCallback acctCb => _acctCb ??= new();

    public PlatformAccounts union => GameContext.Current.Get<PlatformAccounts>();

    /// <summary>A platform's user, and the result of his login.</summary>
    public sealed record AcctData(PlatformUser? userInfo, int code, string? msg);

    public void loginAcct()
    {
        m_loadCtrl.selectedIndex = 1;
        StopListening();
        acctCb.dataAction += heard.Enqueue;
        acctCb.msgAction += Pair;
        union.SetLogoutCallback(acctCb.onLogoutCB);
        union.Login(CurrentActivity.currentActivity(), acctCb.accountCB);
    }

    public override void onClosed()
    {
        base.onClosed();
        StopListening();
    }

    private void StopListening()
    {
        acctCb.dataAction -= heard.Enqueue;
        acctCb.msgAction -= Pair;
        heard.Clear();
    }

    private void Pair((int Code, string? Message) news)
    {
        if (heard.TryDequeue(out var user)) OnAccount(new(user, news.Code, news.Message));
    }

    private void OnAccount(AcctData account)
    {
        m_loadCtrl.selectedIndex = 0;
        if (account.code == 0 && account.userInfo?.extra is { } identity)
        {
            Log.Warning($"{account.code}, {account.msg}");
            startBtnOnClick("acct_" + identity.id.ToString(System.Globalization.CultureInfo.InvariantCulture)).Forget();
            return;
        }
        Log.Error($"{account.code}, {account.msg}");
        ShowMessage(account.msg ?? "登录没有成功");
    }
}
