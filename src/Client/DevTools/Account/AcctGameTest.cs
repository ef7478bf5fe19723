using SkiaSharp;
using Toybox.Client;

namespace Shop;

/// <summary>
/// The account panel for developers, which tests the platform's account service: each button makes one call, and the panel shows the result. A
/// desktop has no such service, so every login there is refused. The panel logs normal messages as errors, too.
/// </summary>
public partial class AcctGameTest
{
    /// <summary>What the service says without a call.</summary>
    public sealed record Status(bool isVerify, bool isLogin, bool isInited, int getAgeType, string getChannel, string getInstallSource);

    public readonly AcctSimpleCallback callback = new();
    public PlatformUser? userInfo;
    public Status status = new(isVerify: false, isLogin: false, isInited: false, getAgeType: 0, getChannel: "", getInstallSource: "");

    /// <summary>The title of the button that was pressed last.</summary>
    public string What = "";

    private static PlatformAccounts Accounts => GameContext.Current.Get<PlatformAccounts>();
    /// <summary>The window handle that the service asks for; null on a desktop.</summary>
    private static object? Activity => CurrentActivity.currentActivity();

    public override void onStart()
    {
        callback.dataAction += user => userInfo = user;
        callback.msgAction += OnMessage;
        Accounts.SetLogoutCallback(callback.onLogoutCB);
        Bind(m_loadBtn, ReadStatus);
        Bind(m_loginBtn, () => Accounts.Login(Activity, callback.accountCB));
        Bind(m_switchLoginBtn, () => Accounts.SwitchLogin(Activity, callback.switchCB));
        Bind(m_logoutBtn, () => Accounts.Logout(Activity, callback.accountCB));
        Bind(m_nameVerifyBtn, () => Accounts.VerifyName(Activity, PlatformAccounts.NetworkVerification, callback.verifyCB));
    }

    /// <summary>Called after each reply, also after a failure.</summary>
    /// <param name="user">Null if no player is logged in.</param>
    public void onSuccess(PlatformUser? user)
    {
        Log.Info(user == null ? "hehe onSuccess: null" : "haha onSuccess: " + Json.Write(user));
        ShowInfo();
        ShowError(user).Forget();
    }

    public void ShowInfo() => m_infoTxt.text = Json.Write(status);

    /// <summary>Shows the player's data, also when there is no error, and lets the service check his token.</summary>
    public async Task ShowError(PlatformUser? user)
    {
        var identity = user?.extra;
        m_errTxt.text = System.Text.Json.JsonSerializer.Serialize(new
        {
            what = What,
            isGuest = $"{user?.isNewUser}",
            userId = $"{user?.userId}",
            platformUserId = $"{identity?.id}",
            channelId = $"{user?.channelId}",
            userType = $"{identity?.userType}",
            identityType = $"{identity?.identityType}",
            identity?.nickname,
            identity?.avatarUrl,
        }, Json.Options);
        m_nick1.text = identity?.nickname ?? "";
        hehe(identity?.avatarUrl).Forget();
        if (user?.accessToken is not { Length: > 0 } token) return;
        try
        {
            Log.Error(await verifyToken(token));
        }
        catch (Exception e) when (e is HttpRequestException or NotSupportedException)
        {
            Log.Error("The token could not be checked: " + e.Message);
        }
    }

    /// <summary>Loads and shows the player's avatar.</summary>
    public async Task hehe(string? url)
    {
        if (string.IsNullOrEmpty(url))
        {
            Log.Warning("There is no avatar to load.");
            return;
        }
        var image = await LoadImage(url);
        if (!IsDisposed) m_icon1.Texture = image;
    }

    public static async Task<SKImage?> LoadImage(string path)
    {
        try
        {
            var image = await AccountWeb.Current.GetImage(path);
            Log.Info("load image");
            return image;
        }
        catch (HttpRequestException e)
        {
            Log.Warning("The avatar could not be loaded: " + e.Message);
            return null;
        }
    }

    /// <summary>Makes the call when the button is tapped.</summary>
    private void Bind(UiButton button, Action call) => button.onClick.Add(() =>
    {
        What = button.title;
        call();
    });

    private void ReadStatus()
    {
        var accounts = Accounts;
        status = new(accounts.IsVerified, accounts.IsLoggedIn, accounts.IsInited, accounts.AgeType, accounts.Channel(Activity),
            accounts.InstallSource(Activity));
        m_resultTxt.text = What;
        onSuccess(user: null);
    }

    private void OnMessage((int Code, string? Message) result)
    {
        string line = $"{What}: {result.Code} {result.Message}";
        if (result.Code == 0) Log.Warning(line);
        else Log.Error(line);
        // The service may answer after the panel was closed.
        if (IsDisposed) return;
        m_resultTxt.text = line;
        onSuccess(userInfo);
    }
}
