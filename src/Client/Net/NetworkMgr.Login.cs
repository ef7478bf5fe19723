namespace Toybox.Client;

/// <summary>The login: opens the session and loads the state that the screens need.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>The latest login, running or done; null before the first.</summary>
    private Task<ServerAccount>? login;

    /// <summary>True when everything that the screens need has been loaded.</summary>
    public bool isLoginin { get; private set; }

    /// <summary>Logs a user in and loads his state. Further calls return the same login, except after a failure: then they try again.</summary>
    public Task<ServerAccount> Login(string userName, string password = "")
    {
        bool hasFailed = login is { IsFaulted: true } or { IsCanceled: true };
        if (login == null || hasFailed) login = LoginOnce(userName, password);
        return login;
    }

    private async Task<ServerAccount> LoginOnce(string userName, string password)
    {
        try
        {
            Log.Info("LoginStart");
            TrakMgr.inst.traceEvent("login_start");
            Screens.OpenWait("Login");
            // The server would treat the socket of an interrupted login as another running game.
            CloseSocket();
            await OpenSession(userName, password);
            Log.Info("OnSocket");
            StartSocket().Forget();
            LoadRecents();
            Log.Info("getItemList");
            TrakMgr.inst.traceEvent("get_roledata");

            StoreCalendar(await Requests.Fetch<HttpCalendar>("common.servertime"));
            // Everything is read below, so nothing is left to catch up on.
            needsCatchUp = isNewDay = false;
            await getItemList(isCache: false);
            await getRoleList(isCache: false);
            await getEquipList(isCache: false);
            await CheckAfkList();
            foreach (int pool in (int[])[SummonPools.Normal, SummonPools.High, SummonPools.Friend]) await getSummonInfo(pool);
            await getRuneList(isCache: false);
            await checkUnreadMsg();
            await getAvatarList();
            await getSyncInfo();
            await getSyncCell();
            // The game can do without these when the server refuses them. When the server can't be reached, the login fails.
            foreach (var load in (Func<Task>[])[getBeastInfo, getGrowRoadInfo, getDailyGiftInfo, getNewbeeSevenInfo, getRentInfo, getHeroLimit])
                await ThrowIfUnanswered(load);

            // A request that has taken over the overlay closes it itself.
            if (Screens.WaitingFor == "Login") Screens.CloseWait();
            TrakMgr.inst.traceEvent("get_roledata_suc");
            Send(E_HttpEvent.LOGIN_SUC);
            isLoginin = true;
            StartSyncTime();
            return account!;
        }
        catch
        {
            // The caller shows the error. The overlay must be closed so that the player can retry.
            Screens.CloseWait();
            throw;
        }
    }
}
