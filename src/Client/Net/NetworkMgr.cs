namespace Toybox.Client;

/// <summary>
/// The client's only access to the game server: the session, all requests, and the cached state of
/// the player that all screens read. Each topic has its own file. This one opens the session.
/// </summary>
public sealed partial class NetworkMgr : IPlayerState, IDisposable
{
    /// <summary>The name under which the session's token is stored in <see cref="Credentials"/>.</summary>
    private const string TokenName = "game.session";

    public NetworkMgr() => GameContext.Current.Set<IPlayerState>(this);

    public static NetworkMgr inst => GameContext.Current.Get<NetworkMgr>();

    public static string IP => GameContext.Current.Get<NetworkSettings>().Address.Host;
    public static int PORT => GameContext.Current.Get<NetworkSettings>().Address.Port;

    /// <summary>The server time in milliseconds; 0 until the server has answered.</summary>
    public long serverTime;

    /// <summary>When the server opened, in milliseconds; 0 until the server has answered.</summary>
    public long serverOpenTime;

    public ServerClient? client;
    public ServerSocket? socket;
    public ServerSession? session;

    /// <summary>The account as the server has last sent it.</summary>
    public ServerAccount? account;

    /// <summary>The player's record that the screens read. It is created from the account at the login, and updated separately.</summary>
    public UserInfo? m_userInfo;

    public long serverTimeS => serverTime / 1000;

    public UserMetaData MetaData => m_userInfo!.user.MetaData!;
    public int UserCE => MetaData.profile.CE;
    public int UserLv => MetaData.level;
    public int UserExp => MetaData.experience;
    public string NickName => m_userInfo!.user.display_name;
    public string Avater => m_userInfo!.user.avatar_url;

    private static NetworkScreens Screens => NetworkScreens.Ins;

    public string GetUserId() => account!.user.id;
    public HttpUser GetUserInfo() => m_userInfo!.user;

    public ServerClient getClient()
    {
        if (client != null) return client;
        client = new();
        client.Notified += handleNotification;
        client.Replaced += () => OnReplaced(SessionLost);
        return client;
    }

    /// <summary>Called when the game ends. Closes the socket without reporting a lost connection.</summary>
    public void Logout() => CloseSocket();

    public void Dispose()
    {
        Logout();
        client?.Dispose();
    }

    /// <summary>Reloads the account. The cached user record stays unchanged.</summary>
    public void updateAccount() => IgnoreLostConnection(async () => account = await getClient().Account()).Forget();

    /// <summary>Reloads the player's level and experience, and shows the level-up dialog after a new level.</summary>
    public async Task<UserInfo> refreshUserInfo()
    {
        var progress = await Fetch<UserMetaData>("wallet.mylevelexp");
        int oldLevel = MetaData.level;
        MetaData.level = progress.level;
        MetaData.experience = progress.experience;
        if (oldLevel < progress.level) Screens.ShowLevelUp(oldLevel);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_USERINFO);
        return m_userInfo!;
    }

    /// <summary>Logs in, and loads the account and the user.</summary>
    private async Task OpenSession(string userName, string password)
    {
        if (userName == "test" && GameContext.Current.Get<NetworkSettings>().TestDeviceId is { } device) (userName, password) = (device, device);
        Log.Info("getClient");
        session = await getClient().Login(userName, password);
        GameContext.Current.Get<Credentials>().Set(TokenName, session.AuthToken);
        Log.Info("GetAccountAsync");
        account = await getClient().Account();
        TrakMgr.inst.traceEvent("login_suc");
        m_userInfo = UserInfo.Create(account.user);
    }
}
