using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// Sends the services' requests to the server. <see cref="Change"/> and <see cref="ChangeAndGet"/> are for requests by the player,
/// <see cref="Refresh"/> and <see cref="Fetch"/> read state. A request is any object, written as JSON; null becomes "{}".
/// "failure" is the text for the log before the server's reason.
/// </summary>
public static class Requests
{
    /// <summary>How often a state is read at most, when newer notifications keep arriving before the reply.</summary>
    private const int MaxReads = 3;

    /// <summary>The placeholder in log texts for the reply's code; replaced by a dash when there was no reply.</summary>
    private const string CodeMark = "{0}";

    /// <summary>Tracks the requests of one game, by call and payload.</summary>
    private sealed class Traffic
    {
        /// <summary>The changes that have no reply yet.</summary>
        public readonly HashSet<string> Running = [];

        /// <summary>For each kind of read, the number of the newest one whose reply was stored.</summary>
        public readonly Dictionary<string, long> NewestStored = [];

        /// <summary>The number of reads so far.</summary>
        public long Reads;
    }

    private static Traffic CurrentTraffic => GameContext.Current.Get<Traffic>();
    private static NetworkMgr Net => NetworkMgr.inst;

    /// <summary>
    /// Requests a change and returns whether it was made. On failure the player sees the reason, also
    /// when the server can't be reached. While a request is running, an identical second one is ignored.
    /// </summary>
    /// <param name="then">Called after a success, as part of the request. The change counts even if the connection is lost during this.</param>
    /// <param name="wait">When false, the player can use the screen meanwhile.</param>
    public static Task<bool> Change(string call, object? request = null, Func<Task>? then = null, bool wait = true, string failure = "") =>
        Run(call, request, _ => then?.Invoke() ?? Task.CompletedTask, wait, failure);

    /// <summary>The same for a change whose reply has data, which is passed to <paramref name="then"/>.</summary>
    public static Task<bool> Change<T>(string call, object? request, Func<T, Task> then, bool wait = true, string failure = "") =>
        Run(call, request, reply => then(Read<T>(reply)), wait, failure);

    /// <summary>The reply data of a <see cref="Change"/>, or of a list that the player has requested; null on failure.</summary>
    public static async Task<T?> ChangeAndGet<T>(string call, object? request = null, bool wait = true, string failure = "") where T : class
    {
        T? data = null;
        await Run(call, request, reply =>
        {
            data = Read<T>(reply);
            return Task.CompletedTask;
        }, wait, failure);
        return data;
    }

    /// <summary>
    /// Reads state and passes it to <paramref name="store"/>. Returns false on
    /// failure, and keeps the old state. An older reply never replaces a newer one.
    /// </summary>
    /// <param name="wait">When true, the wait overlay covers the screen, and the player sees an error message.</param>
    public static async Task<bool> Refresh<T>(string call, object? request, Action<T> store, bool wait = false, string failure = "")
    {
        bool showsErrors = wait && !Net.IsInBackground;
        string payload = Payload(request);
        var traffic = CurrentTraffic;
        long number = ++traffic.Reads;
        var reply = await SuccessOrNull(ReadLatest(call, payload, showsErrors), showsErrors, failure);
        if (reply == null) return false;
        // The reply to a later read was faster.
        if (traffic.NewestStored.GetValueOrDefault(call + payload) > number) return true;
        traffic.NewestStored[call + payload] = number;
        store(Read<T>(reply));
        return true;
    }

    /// <summary>Reads state that the caller needs in order to continue.</summary>
    /// <exception cref="ServerError">The server refused or didn't answer. The caller must tell the player.</exception>
    public static async Task<T> Fetch<T>(string call, object? request = null, bool wait = false)
    {
        var reply = await ReadLatest(call, Payload(request), wait && !Net.IsInBackground);
        if (reply.code == httpRes.Ok) return Read<T>(reply);
        throw new ServerError(reply.msg.Length > 0 ? reply.msg : "没有收到需要的数据：" + call);
    }

    /// <summary>For the start of a service: reads its state now, and again on each new day and after reconnecting.</summary>
    /// <exception cref="ServerError">The first read got no reply, so the start can be retried.</exception>
    public static async Task KeepFresh(Func<Task> read)
    {
        await Net.ThrowIfUnanswered(read);
        Net.RepeatOnCatchUp(read);
    }

    /// <summary>Requests a change, with log texts for failure and success.</summary>
    /// <param name="hasKey">False for requests that may run twice, see <see cref="ServerClient.RpcWithoutKey"/>.</param>
    internal static async Task<bool> Run(string call, object? request, Func<httpRes, Task> then, bool wait, string failure = "", string success = "",
        bool hasKey = true)
    {
        bool showsErrors = !Net.IsInBackground;
        string payload = Payload(request);
        var running = CurrentTraffic.Running;
        if (!running.Add(call + payload)) return false;
        try
        {
            var reply = await SuccessOrNull(Net.Call(call, payload, wait && showsErrors, hasKey), showsErrors, failure);
            if (reply == null) return false;
            if (success.Length > 0) Log.Info(success);
            await IgnoreLostConnection(() => then(reply));
            return true;
        }
        finally
        {
            running.Remove(call + payload);
            // With the wait overlay, Net.Call has already done this.
            if (showsErrors) NetworkScreens.Ins.EndTap();
        }
    }

    /// <summary>Runs reads that may fail when the connection is lost: the same state is read again after reconnecting.</summary>
    internal static async Task IgnoreLostConnection(Func<Task> reads)
    {
        try
        {
            await reads();
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Log.Warning(e.Message);
        }
    }

    /// <summary>Logs a refused request, and shows the server's reason to the player.</summary>
    internal static void ReportFailure(string failure, string reason, bool showsErrors)
    {
        Log.Warning(failure + reason);
        if (showsErrors && !string.IsNullOrEmpty(reason)) NetworkScreens.Ins.ShowToast(reason);
    }

    /// <summary>The reply if it is a success, otherwise null.</summary>
    private static async Task<httpRes?> SuccessOrNull(Task<httpRes> call, bool showsErrors, string failure)
    {
        try
        {
            var reply = await call;
            if (reply.code == httpRes.Ok) return reply;
            ReportFailure(failure.Replace(CodeMark, $"{reply.code}"), reply.msg, showsErrors);
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            ReportFailure(failure.Replace(CodeMark, "-"), e.Message, showsErrors);
        }
        return null;
    }

    /// <summary>If newer notifications have arrived before this reply, it contains an old state, so request it again.</summary>
    private static async Task<httpRes> ReadLatest(string call, string payload, bool wait)
    {
        var reply = await Net.Call(call, payload, wait, hasKey: false);
        for (int reads = 1; reads < MaxReads && reply is { code: httpRes.Ok, isOutdated: true }; reads++)
            reply = await Net.Call(call, payload, wait, hasKey: false);
        return reply;
    }

    private static string Payload(object? request) => request == null ? "{}" : Json.Write(request);

    private static T Read<T>(httpRes reply) => reply.data is { } data ? data.Deserialize<T>(Json.Options)! : default!;
}
