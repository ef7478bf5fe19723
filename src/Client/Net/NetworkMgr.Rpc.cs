using System.Text.Json;

namespace Toybox.Client;

public sealed partial class NetworkMgr
{
    private static readonly JsonElement NoData = JsonSerializer.SerializeToElement("{}");

    private bool isQuiet;

    /// <summary>Starts a request that the player didn't ask for: he isn't kept waiting, and doesn't hear of a failure.</summary>
    public T Quietly<T>(Func<T> start)
    {
        isQuiet = true;
        try
        {
            return start();
        }
        finally
        {
            isQuiet = false;
        }
    }

    /// <summary>A request of the player's own doing, under the wait overlay.</summary>
    public Task<httpRes> rpcRes(string rpcID, string payload) => rpcRes<httpRes>(rpcID, payload);

    public async Task<T> rpcRes<T>(string rpcID, string payload, bool logJson = false)
    {
        if (!isQuiet) Screens.OpenWait(rpcID);
        RpcReply reply;
        try
        {
            reply = await getClient().Rpc(rpcID, payload);
        }
        finally
        {
            // A later request has taken the overlay over, and closes it.
            if (Screens.WaitingFor == rpcID) Screens.CloseWait();
        }
        if (logJson) Log.Warning(reply.Payload);
        var answer = Json.Read<T>(reply.Payload)!;
        if (answer is httpRes plain) plain.isOvertaken = reply.IsOvertaken;
        return answer;
    }

    /// <summary>The data of a successful reply, or nothing. A reply without data gives the text "{}".</summary>
    public async Task<JsonElement?> rpcData(string rpcID, string payload) => (await Granted(rpcID, payload))?.data;

    /// <summary>A successful reply, or nothing.</summary>
    private async Task<httpRes?> Granted(string rpcID, string payload)
    {
        bool isTold = !isQuiet;
        var reply = await rpcRes(rpcID, payload);
        if (reply.code == httpRes.Ok)
        {
            reply.data ??= NoData;
            return reply;
        }
        Refused(reply, "", isTold);
        return null;
    }

    /// <summary>The plain road of the feature services: no overlay, and the caller reads the reply.</summary>
    public async Task<RpcReply> onRPC(string keyId, string value)
    {
        Log.Info("onRPC:" + keyId);
        try
        {
            return await client!.Rpc(keyId, value);
        }
        catch (ServerError e) when (e.Status != 0)
        {
            Log.Error("Error:" + e.Message);
            throw;
        }
    }

    public async void onSocketRPC(string keyId, string value, Action<RpcReply>? success, Action? fail = null)
    {
        try
        {
            var reply = await Line.Rpc(keyId, value);
            success?.Invoke(reply);
        }
        catch (ServerError e)
        {
            if (e.Status != 0) Log.Error("Error:" + e.Message);
        }
    }

    /// <summary>
    /// The pattern of every change: asks, logs how it went, and after a success runs what follows it. Says whether it
    /// succeeded; the player reads why it didn't.
    /// </summary>
    private async Task<bool> Change(string rpcID, object request, string failure, string success, Func<httpRes, Task>? then = null)
    {
        bool isTold = !isQuiet;
        httpRes reply;
        try
        {
            reply = await rpcRes(rpcID, Json.Write(request));
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Log.Warning(failure + e.Message);
            if (isTold) Screens.ShowToast(e.Message);
            return false;
        }
        if (reply.code != httpRes.Ok)
        {
            Refused(reply, failure, isTold);
            return false;
        }
        Log.Info(success);
        try
        {
            if (then != null) await then(reply);
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            // It has happened all the same, and the notices that came with the reply have told most of it.
            Log.Warning($"{success}; {e.Message}");
        }
        return true;
    }

    /// <summary>The server says why in words for the player.</summary>
    private static void Refused(httpRes reply, string what, bool isTold)
    {
        Log.Warning(what + reply.msg);
        if (isTold && !string.IsNullOrEmpty(reply.msg)) Screens.ShowToast(reply.msg);
    }

    /// <summary>Data that a cache can't do without; a refusal is an error.</summary>
    private async Task<T> Fetch<T>(string rpcID, object? request = null) where T : class =>
        await TryFetch<T>(rpcID, request) ?? throw new ServerError("没有收到需要的数据：" + rpcID);

    /// <summary>The same, or nothing when the server refused.</summary>
    private async Task<T?> TryFetch<T>(string rpcID, object? request = null) where T : class
    {
        var data = await rpcData(rpcID, request == null ? "{}" : Json.Write(request));
        return data == null ? null : Read<T>(data.Value);
    }

    /// <summary>
    /// State that notices tell as well. When a newer one has overtaken the answer, it's asked for again, or it would bring
    /// the old state back.
    /// </summary>
    private async Task<T> FetchState<T>(string rpcID, object? request = null) where T : class
    {
        string payload = Json.Write(request ?? new { });
        var reply = await Granted(rpcID, payload);
        for (int tries = 1; tries < 3 && reply is { isOvertaken: true }; tries++) reply = await Granted(rpcID, payload);
        return reply == null ? throw new ServerError("没有收到需要的数据：" + rpcID) : Read<T>(reply.data!.Value);
    }

    /// <summary>What the player asked for, or nothing. He reads why, also when the server can't be reached.</summary>
    private async Task<T?> Obtain<T>(string rpcID, object? request = null) where T : class
    {
        try
        {
            return await TryFetch<T>(rpcID, request);
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Log.Warning($"{rpcID}: {e.Message}");
            Screens.ShowToast(e.Message);
            return null;
        }
    }

    private static T Read<T>(JsonElement data) => data.Deserialize<T>(Json.Options)!;

    private static void Send(E_HttpEvent type, object? argument = null) => EventMgr.Ins.Send(type, argument);
}
