using Toybox.Client;

namespace Main;

// Logging in with a platform's account. The game has no platform of its own, so nothing calls loginAcct. A program that contains the game
// could do so: the user of its platform then logs in to the game server like any other.
public partial class LoginUI
{
    /// <summary>The users that the platform has reported. The result of each login follows as a second event.</summary>
    private readonly Queue<PlatformUser?> reportedUsers = [];
    private AcctSimpleCallback? _acctCb;

    public AcctSimpleCallback acctCb => _acctCb ??= new();

    public PlatformAccounts union => GameContext.Current.Get<PlatformAccounts>();

    /// <summary>A platform's user, and the result of his login.</summary>
    public sealed record AcctData(PlatformUser? userInfo, int code, string? msg);

    /// <summary>Asks the platform to log the player in.</summary>
    public void loginAcct()
    {
        m_loadCtrl.SelectedPage = "busy";
        StopListening();
        acctCb.dataAction += reportedUsers.Enqueue;
        acctCb.msgAction += HandleResult;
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
        acctCb.dataAction -= reportedUsers.Enqueue;
        acctCb.msgAction -= HandleResult;
        reportedUsers.Clear();
    }

    private void HandleResult((int Code, string? Message) result)
    {
        if (reportedUsers.TryDequeue(out var user)) OnAccount(new(user, result.Code, result.Message));
    }

    private void OnAccount(AcctData account)
    {
        m_loadCtrl.SelectedPage = "idle";
        if (account.code == 0 && account.userInfo?.extra is { } identity)
        {
            // A warning, so that the log file also contains successful logins.
            Log.Warning($"{account.code}, {account.msg}");
            startBtnOnClick("acct_" + identity.id.ToString(System.Globalization.CultureInfo.InvariantCulture)).Forget();
            return;
        }
        Log.Error($"{account.code}, {account.msg}");
        ShowMessage(account.msg ?? "登录没有成功");
    }
}
