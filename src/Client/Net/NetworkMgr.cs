namespace Toybox.Client;

/// <summary>
/// The client's only access to the game server: the session, all requests, and the
/// cached state of the player that all screens read. Each topic has its own file.
/// </summary>
public sealed partial class NetworkMgr : IPlayerState, IDisposable
{
    private const string TokenKey = "game.session", KeyPrefix = "game.key";

    /// <summary>A key from another address that the player wants to try. It is stored only when the server has accepted it.</summary>
    private (string User, string Key)? moved;

    /// <summary>A key that was created for this login. It is deleted if the server refuses it, because it opens nothing.</summary>
    private string? newKey;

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
    public ServerAccount? account;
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
        client.Replaced += OnReplaced;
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
        var now = await Fetch<UserMetaData>("wallet.mylevelexp");
        int old = MetaData.level;
        MetaData.level = now.level;
        MetaData.experience = now.experience;
        if (old < now.level) Screens.ShowLevelUp(old);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_USERINFO);
        return m_userInfo!;
    }

    /// <summary>Logs in, and loads the account and the user.</summary>
    private async Task OpenSession(string userName, string password)
    {
        var settings = GameContext.Current.Get<NetworkSettings>();
        var credentials = GameContext.Current.Get<Credentials>();
        if (userName == "test" && settings.TestDeviceId is { } device) (userName, password) = (device, device);
        bool hasKey = password.Length == 0;
        if (hasKey) password = moved is { } tried && tried.User == userName ? tried.Key : KeyOf(userName, credentials, settings);
        Log.Info("getClient");
        try
        {
            session = await getClient().Login(userName, password);
        }
        catch (ServerError e) when (hasKey && !e.IsUnanswered)
        {
            moved = null;
            if (password == newKey) credentials.Delete(KeyName(settings.Name ?? settings.Address.Authority, userName));
            AskWhetherMoved(userName, password, credentials, settings);
            throw;
        }
        credentials.Set(TokenKey, session.AuthToken);
        if (hasKey) StoreKey(settings.Name ?? settings.Address.Authority, userName, password, credentials);
        newKey = null;
        Log.Info("GetAccountAsync");
        account = await getClient().Account();
        TrakMgr.inst.traceEvent("login_suc");
        m_userInfo = UserInfo.Create(account.user);
    }

    /// <summary>An account without a password is tied to this computer by a random key, which is created once and stored.</summary>
    private string KeyOf(string userName, Credentials credentials, NetworkSettings settings)
    {
        string name = KeyName(settings.Name ?? settings.Address.Authority, userName);
        if (credentials.Get(name) is { } known) return known;
        newKey = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(32));
        return credentials.TryStore(name, newKey) ? newKey
            : credentials.Get(name) ?? throw new ServerError("磁盘写不进去，记不住这个账号。设一个密码也可以进入");
    }

    /// <summary>Two worlds may exchange their addresses. So the key of the other one is kept as well, under a name of its own.</summary>
    private static void StoreKey(string server, string userName, string key, Credentials credentials)
    {
        string name = KeyName(server, userName);
        if (credentials.Get(name) is { } other && other != key) credentials.Set(KeyName($"{server}/{other[..8]}", userName), other);
        credentials.Set(name, key);
    }

    /// <summary>
    /// The keys are stored by the server's address, but a world may have moved to another one. The player decides, because a server that only
    /// pretends to have the same world would learn the key.
    /// </summary>
    private void AskWhetherMoved(string userName, string refused, Credentials credentials, NetworkSettings settings)
    {
        if (settings.Name != null) return;
        var others = new Queue<(string Server, string Key)>();
        // The newest address first, because a world may have moved before.
        foreach (string name in credentials.Names.Reverse())
            if (name.Split(' ', 3) is [KeyPrefix, var server, var user] && user == userName && server != settings.Address.Authority
                && credentials.Get(name) is { } key && key != refused && !others.Any(other => other.Key == key))
                others.Enqueue((server.Split('/')[0], key));
        AskNext();

        void AskNext()
        {
            if (!others.TryDequeue(out var other)) return;
            string place = other.Server == NetworkSettings.Own ? "自己的世界" : $" {other.Server} ";
            Screens.Confirm($"你在{place}也有这个账号。如果那个世界搬到了这里，点“确定”，然后重试。如果设过密码，请输入密码。",
                AskNext, () => moved = (userName, other.Key));
        }
    }

    /// <summary>The accounts without a password that were opened on this server from this computer, the newest last.</summary>
    public static List<string> NamesWithKey()
    {
        var settings = GameContext.Current.Get<NetworkSettings>();
        string start = KeyName(settings.Name ?? settings.Address.Authority, "");
        return [.. GameContext.Current.Get<Credentials>().Names.Where(name => name.StartsWith(start, StringComparison.Ordinal)).Select(name => name[start.Length..])];
    }

    private static string KeyName(string server, string userName) => $"{KeyPrefix} {server} {userName}";
}
