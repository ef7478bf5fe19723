using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// How requests are sent. Services use <see cref="Requests"/>, which is built on these methods. A request of the player
/// gets a key, so that the server executes it only once, even if it is repeated after a lost reply.
/// </summary>
public sealed partial class NetworkMgr
{
    /// <summary>The text "{}", not an empty object.</summary>
    private static readonly JsonElement NoData = JsonSerializer.SerializeToElement("{}");

    /// <summary>The fight that <see cref="ReportOnce"/> reports. Only requests that are made within that call see it.</summary>
    private readonly AsyncLocal<object?> reportedFight = new();

    /// <summary>True while <see cref="InBackground"/> starts a request.</summary>
    internal bool IsInBackground { get; private set; }

    /// <summary>
    /// Starts a request that the player didn't ask for: no wait overlay, and no message on failure. If
    /// <paramref name="start"/> makes several calls, this applies only to those before its first "await" that has to wait.
    /// </summary>
    public T InBackground<T>(Func<T> start)
    {
        bool wasInBackground = IsInBackground;
        IsInBackground = true;
        try
        {
            return start();
        }
        finally
        {
            IsInBackground = wasInBackground;
        }
    }

    /// <summary>Reports a fight to the server. The same fight counts only once, however late the report is repeated.</summary>
    public async Task ReportOnce(object fight, Func<Task> report)
    {
        // This method must be async: only then does the value end with it, and isn't seen by the caller's later requests.
        reportedFight.Value = fight;
        await report();
    }

    /// <summary>A request that the player has made, with the wait overlay.</summary>
    public Task<httpRes> rpcRes(string rpcID, string payload) => rpcRes<httpRes>(rpcID, payload);

    public Task<T> rpcRes<T>(string rpcID, string payload, bool logJson = false) => Call<T>(rpcID, payload, wait: !IsInBackground, logJson);

    /// <param name="wait">Whether the wait overlay covers the screen until the reply arrives.</param>
    /// <param name="hasKey">False for automatic reads and saves, which may run twice.</param>
    internal Task<httpRes> Call(string rpcID, string payload, bool wait, bool hasKey = true) =>
        Call<httpRes>(rpcID, payload, wait, logJson: false, hasKey);

    private async Task<T> Call<T>(string rpcID, string payload, bool wait, bool logJson, bool hasKey = true)
    {
        if (wait) Screens.OpenWait(rpcID);
        RpcReply reply;
        try
        {
            var server = getClient();
            bool sendsKey = hasKey && !IsInBackground;
            reply = await (sendsKey ? server.Rpc(rpcID, payload, reportedFight.Value) : server.RpcWithoutKey(rpcID, payload));
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            lastUnanswered = e;
            needsCatchUp = true;
            // A fight's rewards are shown when its report is repeated or abandoned, not now.
            needsLevelCatchUp |= hasKey && reportedFight.Value == null;
            throw;
        }
        finally
        {
            // If a later request is waiting by now, the overlay belongs to it.
            if (wait && Screens.WaitingFor == rpcID) Screens.CloseWait();
            if (wait) Screens.EndTap();
        }
        // The caller stores an old reply, which may be out of date (today's gift would look claimed), so read the state again.
        needsCatchUp |= reply.IsRepeated;
        // Tell the player, because he may have meant a new request.
        if (reply.IsRepeated && wait && reportedFight.Value == null) Screens.ShowToast("上次其实成功了，这次只是补上结果");
        if (logJson) Log.Warning(reply.Payload);
        var answer = Json.Read<T>(reply.Payload)!;
        if (answer is httpRes plain) plain.isOutdated = reply.IsOutdated;
        return answer;
    }

    /// <summary>The data of a successful reply; null when the server refused. A reply without data gives "{}".</summary>
    public async Task<JsonElement?> rpcData(string rpcID, string payload, bool hasKey = true)
    {
        bool showsErrors = !IsInBackground;
        var reply = await Call(rpcID, payload, wait: showsErrors, hasKey);
        if (reply.code == httpRes.Ok) return reply.data ?? NoData;
        Requests.ReportFailure(failure: "", reply.msg, showsErrors);
        return null;
    }

    /// <summary>The lowest-level call: no overlay, and the caller checks the reply. Services use <see cref="Requests"/>.</summary>
    public async Task<RpcReply> onRPC(string keyId, string value)
    {
        Log.Info("onRPC:" + keyId);
        try
        {
            return await client!.RpcWithoutKey(keyId, value);
        }
        catch (ServerError e) when (e.Status != 0)
        {
            Log.Error("Error:" + e.Message);
            throw;
        }
    }

    /// <summary>Makes a call over the realtime socket. An error is only logged; <paramref name="fail"/> is never called.</summary>
    public void onSocketRPC(string keyId, string value, Action<RpcReply>? success, Action? fail = null) =>
        CallOverSocket(keyId, value, success).Forget();

    private async Task CallOverSocket(string keyId, string value, Action<RpcReply>? success)
    {
        try
        {
            var reply = await Socket.Rpc(keyId, value);
            success?.Invoke(reply);
        }
        catch (ServerError e)
        {
            // The status is 0 when the connection was lost, which isn't an error of the game.
            if (e.Status != 0) Log.Error("Error:" + e.Message);
        }
    }

    /// <summary>Sends a change, with the texts for the log.</summary>
    private static Task<bool> Change(string rpcID, object request, string failure, string success, Func<httpRes, Task> then) =>
        Requests.Run(rpcID, request, then, wait: true, failure, success);

    private static Task<T> Fetch<T>(string rpcID, object? request = null) => Requests.Fetch<T>(rpcID, request, wait: true);

    /// <summary>Reads data; null when the server refused. Throws when it can't be reached.</summary>
    private async Task<T?> TryFetch<T>(string rpcID, object? request = null) where T : class
    {
        var data = await rpcData(rpcID, request == null ? "{}" : Json.Write(request), hasKey: false);
        return data == null ? null : Read<T>(data.Value);
    }

    private static Task<T?> ChangeAndGet<T>(string rpcID, object? request = null) where T : class => Requests.ChangeAndGet<T>(rpcID, request);

    private static Task IgnoreLostConnection(Func<Task> reads) => Requests.IgnoreLostConnection(reads);

    private static T Read<T>(JsonElement data) => data.Deserialize<T>(Json.Options)!;

    private static void Send(E_HttpEvent type, object? argument = null) => EventMgr.Ins.Send(type, argument);
}
