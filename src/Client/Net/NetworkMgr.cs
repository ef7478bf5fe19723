namespace Toybox.Client;

/// <summary>
/// The client's only access to the game server: the session, all requests, and the cached state of
/// the player that all screens read. Each topic has its own file. This one opens the session. An account
/// without a password belongs to this computer: a random key, which is stored here, takes the place of the password.
/// </summary>
public sealed partial class NetworkMgr : IPlayerState, IDisposable
{
    /// <summary>The names under which the session's token and the accounts' keys are stored in <see cref="Credentials"/>.</summary>
    private const string TokenName = "game.session", KeyPrefix = "game.key";

    /// <summary>The key from another address that the next login tries, because the player says that the world has moved here.</summary>
    private (string User, string Key)? keyFromOldAddress;

    /// <summary>
    /// The old addresses and their keys about which the player was asked, the newest last. After the next refusal, the questions begin with the
    /// others. So he comes to all of them, even if he always agrees, or closes the question instead of answering.
    /// </summary>
    private readonly List<(string Server, string Key)> askedQuestions = [];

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
        var settings = GameContext.Current.Get<NetworkSettings>();
        var credentials = GameContext.Current.Get<Credentials>();
        if (userName == "test" && settings.TestDeviceId is { } device) (userName, password) = (device, device);
        // Without a password, the key is sent in its place.
        bool usesKey = password.Length == 0;
        if (usesKey) password = keyFromOldAddress is { } old && old.User == userName ? old.Key : KeyOf(userName, credentials, settings);
        Log.Info("getClient");
        try
        {
            session = await getClient().Login(userName, password);
        }
        catch (ServerError e) when (usesKey && !e.IsUnanswered)
        {
            keyFromOldAddress = null;
            if (password == newKey) credentials.Delete(KeyName(settings.StorageName, userName));
            // Only a game server's refusal has a code. Another program may answer at a wrong address.
            if (e.Code != 0) AskWhetherMoved(userName, password, credentials, settings);
            throw;
        }
        catch (ServerError e) when (e is { IsUnanswered: false, Code: not 0 } && NamesWithKey().Contains(userName))
        {
            // There is a key, so the account was probably made without a password. The server's advice about passwords, which follows in its
            // second sentence, would be wrong then.
            string reason = e.Message.Split('。')[0];
            throw new ServerError(reason + "\n没有设过密码，就不要填", e.Status, e) { Code = e.Code };
        }
        credentials.Set(TokenName, session.AuthToken);
        if (usesKey) StoreKey(settings.StorageName, userName, password, credentials);
        // After a login with keyFromOldAddress, that key is also the stored one, so it may stay set.
        newKey = null;
        Log.Info("GetAccountAsync");
        account = await getClient().Account();
        TrakMgr.inst.traceEvent("login_suc");
        m_userInfo = UserInfo.Create(account.user);
    }

    /// <summary>The stored key of an account. If there is none, creates and stores it.</summary>
    private string KeyOf(string userName, Credentials credentials, NetworkSettings settings)
    {
        string name = KeyName(settings.StorageName, userName);
        if (credentials.Get(name) is { } storedKey) return storedKey;
        newKey = Convert.ToHexStringLower(System.Security.Cryptography.RandomNumberGenerator.GetBytes(32));
        if (credentials.TryStore(name, newKey)) return newKey;
        // Another program may have stored a key for this name just now. Otherwise the file can't be read or written.
        return credentials.Get(name) ?? throw new ServerError("磁盘读写不了，记不住这个账号。请重试；如果是新账号，也可以设一个密码");
    }

    /// <summary>
    /// Stores the key that the server has accepted. If another key was stored for this address, it belongs to
    /// a world that was there before. That world may come back, so its key is kept under a name of its own.
    /// </summary>
    private static void StoreKey(string server, string userName, string key, Credentials credentials)
    {
        string name = KeyName(server, userName);
        if (credentials.Get(name) is { } oldKey && oldKey != key)
            credentials.Set(KeyName($"{server}/{oldKey[..8]}", userName), oldKey);
        credentials.Set(name, key);
    }

    /// <summary>
    /// The keys are stored by the server's address, but a world may have moved to another one. So after a refusal, the player is
    /// asked about each other address where he has an account with this name. He must decide, because a server that only pretends to
    /// have the same world would learn the key.
    /// </summary>
    private void AskWhetherMoved(string userName, string refusedKey, Credentials credentials, NetworkSettings settings)
    {
        var found = new List<(string Server, string Key)>();
        // The newest address first, because a world may have moved before. Keys that StoreKey has replaced come last: their worlds may have
        // another address by now, and the player would be asked about the old one.
        foreach (string name in credentials.Names.Reverse().OrderBy(IsReplaced))
        {
            // The parts of a KeyName. The user's name may contain spaces itself.
            if (name.Split(' ', 3) is not [KeyPrefix, var server, var user]) continue;
            if (user != userName || server == settings.StorageName) continue;
            if (credentials.Get(name) is not { } key || key == refusedKey) continue;
            // StoreKey may have added a part to the address. A new world at an old address gets the same key as the world before. When both have
            // moved, that key has two addresses, and the player agrees to only one of them.
            var question = (server.Split('/')[0], key);
            if (!found.Contains(question)) found.Add(question);
        }
        var questions = new Queue<(string Server, string Key)>(found.OrderBy(askedQuestions.LastIndexOf));
        AskAboutNext();

        static bool IsReplaced(string name) => name.Split(' ', 3) is [_, var server, _] && server.Contains('/');

        void AskAboutNext()
        {
            if (!questions.TryDequeue(out var other)) return;
            askedQuestions.Add(other);
            string place = other.Server == NetworkSettings.OwnServer ? "自己的世界" : $" {other.Server} ";
            Screens.Confirm($"你在{place}也有这个账号。如果那个世界搬到了这里，点“确定”，然后重试。如果设过密码，请输入密码。",
                cancel: AskAboutNext, confirm: () => keyFromOldAddress = (userName, other.Key));
        }
    }

    /// <summary>The accounts without a password that were opened on this server from this computer, the newest last.</summary>
    public static List<string> NamesWithKey()
    {
        var settings = GameContext.Current.Get<NetworkSettings>();
        string start = KeyName(settings.StorageName, userName: "");
        var keyNames = GameContext.Current.Get<Credentials>().Names.Where(name => name.StartsWith(start, StringComparison.Ordinal));
        return [.. keyNames.Select(name => name[start.Length..])];
    }

    private static string KeyName(string server, string userName) => $"{KeyPrefix} {server} {userName}";
}
