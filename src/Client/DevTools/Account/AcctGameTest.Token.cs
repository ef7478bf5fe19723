using Toybox.Client;

namespace Shop;

// The account panel asks the account service whether a login token is valid. The token, the secret and the signature are never logged. As in the
// rest of the panel, normal messages are logged as errors and warnings, too.
public partial class AcctGameTest
{
    /// <summary>The fields of the last check, in the order in which they are sent.</summary>
    private OrderedDictionary<string, string> serverData = [];

    private static AccountServiceSettings Settings => GameContext.Current.Get<AccountServiceSettings>();
    private static string serverKey => Settings.Secret;

    /// <summary>In milliseconds.</summary>
    public static long unixTimestamp(DateTimeOffset when) => when.ToUnixTimeMilliseconds();

    /// <summary>Signs a request for the token and sends it. Returns the service's reply.</summary>
    public Task<string> verifyToken(string token)
    {
        string seconds = $"{unixTimestamp(GameClock.Current.UtcNow) / 1000}";
        serverData = new() { ["app_id"] = Settings.AppId, ["access_token"] = token, ["ts"] = seconds };
        Log.Error($"serverData: {Settings.AppId} {seconds}");
        string sign = Accounts.Sign(serverData, serverKey);
        Log.Error("sign: made");
        return verifySign(sign);
    }

    /// <summary>Sends the request with its signature. Returns the service's reply.</summary>
    public async Task<string> verifySign(string sign)
    {
        serverData["sign"] = sign;
        string[] credentials = [serverData["access_token"], sign, serverKey];
        string reply = await AccountWeb.Current.PostForm(Settings.VerifyUrl, serverData);
        // An error reply often quotes the request, so remove the credentials.
        foreach (string credential in credentials.Where(static text => text.Length > 0))
            reply = reply.Replace(credential, "***").Replace(Uri.EscapeDataString(credential), "***");
        Log.Warning("verifySign: " + reply);
        return reply;
    }
}
