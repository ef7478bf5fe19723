namespace Toybox.Client;

/// <summary>A player as the account service of a platform knows him.</summary>
public sealed class PlatformUser
{
    public PlatformIdentity? extra;
}

public sealed class PlatformIdentity
{
    public long id;
    public bool isVerified;
}

public sealed record PlatformResult(int code, string? msg, PlatformUser? userInfo = null);

/// <summary>Whom the account service calls; it may leave out what it has no news of.</summary>
public sealed class PlatformCallback
{
    public Action<PlatformResult?>? success, failure, logout;
}

/// <summary>The account service of the platform on which the game runs. A desktop has none, so every login is refused.</summary>
public class PlatformAccounts
{
    public const int Refused = -1;

    public virtual void SetLogoutCallback(PlatformCallback callback) { }

    public virtual void Login(object? activity, PlatformCallback callback) => callback.failure?.Invoke(new(Refused, "这里没有平台账号"));
}

/// <summary>What the platform calls its foremost window. A desktop has no such thing.</summary>
public static class CurrentActivity
{
    public static object? currentActivity() => null;
}

/// <summary>Turns everything that the account service tells into two events: whom it is about, then how it went.</summary>
public sealed class AcctSimpleCallback
{
    private const int NotVerified = -1, AlreadyVerified = -1202;

    public readonly PlatformCallback accountCB = new(), switchCB = new(), onLogoutCB = new(), verifyCB = new();
    public PlatformUser? userInfo;

    public event Action<PlatformUser?>? dataAction;
    public event Action<(int Code, string? Message)>? msgAction;

    public AcctSimpleCallback()
    {
        accountCB.success = accountCB.failure = handleResult;
        switchCB.success = switchCB.failure = switchCB.logout = handleResult;
        onLogoutCB.logout = _ => handleResult();
        verifyCB.success = handleResult;
        verifyCB.failure = handleVerifyFail;
    }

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
        if (result?.code != AlreadyVerified || userInfo?.extra is not { } identity) return;
        identity.isVerified = true;
        dataAction?.Invoke(userInfo);
        msgAction?.Invoke((result.code, result.msg));
    }
}
