using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// How a service asks the server. <see cref="Change"/> and <see cref="Obtain"/> are for what the player asked for,
/// <see cref="Refresh"/> and <see cref="Fetch"/> read state. A request is any object, written as JSON; null is "{}".
/// </summary>
public static class Requests
{
    private const int MaxReads = 3;

    /// <summary>Stands in the log texts of failures for the reply's code, or for a dash when there was no reply.</summary>
    private const string CodeMark = "{0}";

    /// <summary>What the requests of one game know of each other, by call and payload.</summary>
    private sealed class Traffic
    {
        public readonly HashSet<string> Running = [];
        public readonly Dictionary<string, long> NewestStored = [];
        public long Reads;
    }

    private static Traffic Own => GameContext.Current.Get<Traffic>();
    private static NetworkMgr Net => NetworkMgr.inst;

    /// <summary>
    /// Asks for a change and says whether it was made. The player reads why it wasn't, also when the server can't be reached.
    /// The same request a second time, while the first runs, is dropped without a word.
    /// </summary>
    /// <param name="then">Follows a success and counts as a part of the request. The change stands even if this loses the server.</param>
    /// <param name="wait">False leaves the screen open to touches.</param>
    public static Task<bool> Change(string call, object? request = null, Func<Task>? then = null, bool wait = true, string failure = "") =>
        Run(call, request, _ => then?.Invoke() ?? Task.CompletedTask, wait, failure);

    /// <summary>The same for a change whose reply has data.</summary>
    public static Task<bool> Change<T>(string call, object? request, Func<T, Task> then, bool wait = true, string failure = "") =>
        Run(call, request, reply => then(Read<T>(reply)), wait, failure);

    /// <summary>The data of a <see cref="Change"/>, or of a list that the player has asked for; null when there is none.</summary>
    public static async Task<T?> Obtain<T>(string call, object? request = null, bool wait = true, string failure = "") where T : class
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
    /// Reads state and hands it to <paramref name="store"/>; false leaves the old state. An answer never replaces a newer one.
    /// </summary>
    /// <param name="wait">True covers the screen meanwhile, and tells the player of a failure.</param>
    public static async Task<bool> Refresh<T>(string call, object? request, Action<T> store, bool wait = false, string failure = "")
    {
        bool isTold = wait && !Net.IsQuiet;
        string payload = Payload(request);
        var traffic = Own;
        long number = ++traffic.Reads;
        var reply = await Granted(ReadLatest(call, payload, isTold), isTold, failure);
        if (reply == null) return false;
        if (traffic.NewestStored.GetValueOrDefault(call + payload) > number) return true;
        traffic.NewestStored[call + payload] = number;
        store(Read<T>(reply));
        return true;
    }

    /// <summary>State that the caller can't do without.</summary>
    /// <exception cref="ServerError">It was refused or not answered; the caller tells the player.</exception>
    public static async Task<T> Fetch<T>(string call, object? request = null, bool wait = false)
    {
        var reply = await ReadLatest(call, Payload(request), wait && !Net.IsQuiet);
        if (reply.code == httpRes.Ok) return Read<T>(reply);
        throw new ServerError(reply.msg.Length > 0 ? reply.msg : "没有收到需要的数据：" + call);
    }

    /// <summary>
    /// For a service's start: reads its state now, and again whenever a new day begins or a lost connection is back.
    /// </summary>
    /// <exception cref="ServerError">The first read was not answered, so the start can be tried again.</exception>
    public static async Task KeepFresh(Func<Task> read)
    {
        await Net.Insist(read);
        Net.ReadAgain(read);
    }

    /// <summary>A change, with the words that the log has for its failure and its success.</summary>
    /// <param name="isDeed">False for what may simply be done again, see <see cref="ServerClient.RpcWithoutKey"/>.</param>
    internal static async Task<bool> Run(string call, object? request, Func<httpRes, Task> then, bool wait, string failure = "", string success = "",
        bool isDeed = true)
    {
        bool isTold = !Net.IsQuiet;
        string payload = Payload(request);
        var running = Own.Running;
        if (!running.Add(call + payload)) return false;
        try
        {
            var reply = await Granted(Net.Call(call, payload, wait && isTold, isDeed), isTold, failure);
            if (reply == null) return false;
            if (success.Length > 0) Log.Info(success);
            await Settled(() => then(reply));
            return true;
        }
        finally
        {
            running.Remove(call + payload);
            if (isTold) NetworkScreens.Ins.EndTap();
        }
    }

    /// <summary>Runs reads that may be lost: what they should have brought is read when the connection is back.</summary>
    internal static async Task Settled(Func<Task> reads)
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

    /// <summary>The server says why in words for the player.</summary>
    internal static void Failed(string what, string why, bool isTold)
    {
        Log.Warning(what + why);
        if (isTold && !string.IsNullOrEmpty(why)) NetworkScreens.Ins.ShowToast(why);
    }

    /// <summary>The reply when it is a success.</summary>
    private static async Task<httpRes?> Granted(Task<httpRes> call, bool isTold, string failure)
    {
        try
        {
            var reply = await call;
            if (reply.code == httpRes.Ok) return reply;
            Failed(failure.Replace(CodeMark, $"{reply.code}"), reply.msg, isTold);
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            Failed(failure.Replace(CodeMark, "-"), e.Message, isTold);
        }
        return null;
    }

    /// <summary>An answer that newer notices have overtaken would bring an old state back, so it's asked for again.</summary>
    private static async Task<httpRes> ReadLatest(string call, string payload, bool wait)
    {
        var reply = await Net.Call(call, payload, wait, isDeed: false);
        for (int reads = 1; reads < MaxReads && reply is { code: httpRes.Ok, isOvertaken: true }; reads++)
            reply = await Net.Call(call, payload, wait, isDeed: false);
        return reply;
    }

    private static string Payload(object? request) => request == null ? "{}" : Json.Write(request);

    private static T Read<T>(httpRes reply) => reply.data is { } data ? data.Deserialize<T>(Json.Options)! : default!;
}
