using System.Text.Json.Serialization;

namespace Toybox.Client;

/// <summary>A player's data from the account service of a platform.</summary>
public sealed class PlatformUser
{
    public bool isNewUser;
    public string? userId, channelId;

    /// <summary>A credential: never shown, logged or stored.</summary>
    [JsonIgnore] public string? accessToken;

    public PlatformIdentity? extra;
}

/// <summary>Who the player is on the platform, and whether his real name was verified.</summary>
public sealed class PlatformIdentity
{
    public long id;
    public bool isVerified;
    public int userType, identityType;
    public string? nickname, avatarUrl;
}

/// <summary>The reply of the account service. The code 0 means success.</summary>
public sealed record PlatformResult(int code, string? msg, PlatformUser? userInfo = null);

/// <summary>The callbacks for the account service. Those that a call doesn't need stay null.</summary>
public sealed class PlatformCallback
{
    public Action<PlatformResult?>? success, failure, logout;
}

/// <summary>The account service of the platform on which the game runs. A desktop has none, so every login is refused.</summary>
public class PlatformAccounts
{
    private const string NoService = "这里没有平台账号";

    /// <summary>The result code of a request that the platform can't fulfil.</summary>
    public const int Refused = -1;

    /// <summary>The kind of real-name verification that asks the service over the network.</summary>
    public const int NetworkVerification = 0;

    public virtual bool IsInited => false;
    public virtual bool IsLoggedIn => false;
    public virtual bool IsVerified => false;
    public virtual int AgeType => 0;

    public virtual string Channel(object? activity) => "";
    public virtual string InstallSource(object? activity) => "";

    public virtual void SetLogoutCallback(PlatformCallback callback) { }

    public virtual void Login(object? activity, PlatformCallback callback) => Refuse(callback);
    public virtual void SwitchLogin(object? activity, PlatformCallback callback) => Refuse(callback);
    public virtual void Logout(object? activity, PlatformCallback callback) => Refuse(callback);
    public virtual void VerifyName(object? activity, int kind, PlatformCallback callback) => Refuse(callback);

    /// <summary>Creates the signature that the service expects with these fields. Only the platform knows how.</summary>
    public virtual string Sign(IReadOnlyDictionary<string, string> fields, string secret) => throw new NotSupportedException(NoService);

    private static void Refuse(PlatformCallback callback) => callback.failure?.Invoke(new(Refused, NoService));
}

/// <summary>The window handle that the platform's account service asks for. A desktop has none.</summary>
public static class CurrentActivity
{
    public static object? currentActivity() => null;
}

/// <summary>Turns all callbacks of the account service into two events: first the user, then the result.</summary>
public sealed class AcctSimpleCallback
{
    /// <summary>
    /// Result codes of a failed verification of the player's real name. All other failures aren't reported. The first one is also what a platform
    /// without accounts answers (<see cref="PlatformAccounts.Refused"/>).
    /// </summary>
    private const int NotVerified = -1, AlreadyVerified = -1202;

    public readonly PlatformCallback accountCB = new(), switchCB = new(), onLogoutCB = new(), verifyCB = new();
    public PlatformUser? userInfo;

    public event Action<PlatformUser?>? dataAction;
    public event Action<(int Code, string? Message)>? msgAction;

    public AcctSimpleCallback()
    {
        accountCB.success = accountCB.failure = OnMainThread(handleResult);
        switchCB.success = switchCB.failure = switchCB.logout = OnMainThread(handleResult);
        onLogoutCB.logout = OnMainThread(_ => handleResult());
        verifyCB.success = OnMainThread(handleResult);
        verifyCB.failure = OnMainThread(handleVerifyFail);
    }

    /// <summary>The service calls back on a thread of its own.</summary>
    private static Action<PlatformResult?> OnMainThread(Action<PlatformResult?> handle)
    {
        var main = GameContext.Current.Get<MainThread>();
        return result =>
        {
            if (main.IsCurrent) handle(result);
            else main.Post(_ => handle(result), state: null);
        };
    }

    /// <summary>For a logout, which has no result. It is reported like a success, but without a user.</summary>
    public void handleResult() => handleResult(null);

    public void handleResult(PlatformResult? result)
    {
        userInfo = result?.userInfo;
        dataAction?.Invoke(userInfo);
        msgAction?.Invoke((result?.code ?? 0, result?.msg));
    }

    public void handleVerifyFail(PlatformResult? result)
    {
        if (result?.code == NotVerified) msgAction?.Invoke((result.code, result.msg));
        // The player's name is known to be real, so this counts as a success.
        if (result?.code != AlreadyVerified || userInfo?.extra is not { } identity) return;
        identity.isVerified = true;
        dataAction?.Invoke(userInfo);
        msgAction?.Invoke((result.code, result.msg));
    }
}
