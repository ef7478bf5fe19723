using System.Net.WebSockets;
using System.Text;
using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// The realtime socket, over which the server sends notifications and chat messages, and answers calls. It
/// is read on another thread; its messages are handled on the main thread, frame by frame.
/// </summary>
public sealed class ServerSocket
{
    /// <summary>The close code that the server sends when another client has logged in.</summary>
    private const int ReplacedCode = 4001;

    /// <summary>The status of an error that the server has reported for a call. The status 0 would mean that there was no reply.</summary>
    private const int CallFailed = 404;

    private const double ConnectSeconds = 30;

    /// <summary>A call that has no reply yet.</summary>
    /// <param name="Work">Holds the clock of tests until the call has ended.</param>
    private sealed record OpenCall(TaskCompletionSource<RpcReply> Reply, IDisposable Work);

    private readonly ServerClient client;
    private readonly ClientWebSocket socket = new();
    private readonly MainThreadQueue mainThread = MainThreadQueue.ins;

    /// <summary>By the number of the call.</summary>
    private readonly Dictionary<long, OpenCall> openCalls = [];

    /// <summary>Completes when all messages so far are sent.</summary>
    private Task sending = Task.CompletedTask;

    private long callCount;

    private ServerSocket(ServerClient client) => this.client = client;

    public bool IsConnected { get; private set; }

    public event Action<ChannelMessage>? MessageReceived;

    /// <summary>
    /// Raised when the connection was closed, but not by this client. The
    /// argument is true when another client has logged in with this account.
    /// </summary>
    public event Action<bool>? Closed;

    public static async Task<ServerSocket> Connect(ServerClient client)
    {
        var settings = GameContext.Current.Get<NetworkSettings>();
        var connection = new ServerSocket(client);
        var options = connection.socket.Options;
        options.SetRequestHeader("Authorization", "Bearer " + client.Session!.AuthToken);
        options.Proxy = OutsideProxy.Instance;
        options.KeepAliveInterval = options.KeepAliveTimeout = TimeSpan.FromSeconds(15);
        string scheme = settings.Address.Scheme == Uri.UriSchemeHttps ? "wss" : "ws";
        var address = new UriBuilder(new Uri(settings.Address, "socket")) { Scheme = scheme }.Uri;
        using var limit = new CallLimit(ConnectSeconds);
        using var work = ExternalWork.Current.Begin("socket");
        try
        {
            await connection.socket.ConnectAsync(address, limit.Token);
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException)
        {
            connection.socket.Dispose();
            throw new ServerError("连接不上服务器", status: 0, e);
        }
        connection.IsConnected = true;
        connection.StartReading();
        return connection;
    }

    /// <summary>Makes a call over the socket. Replies arrive in the order of the calls.</summary>
    public async Task<RpcReply> Rpc(string id, string payload)
    {
        if (!IsConnected) throw new ServerError("连接不上服务器");
        long number = ++callCount;
        var reply = new TaskCompletionSource<RpcReply>();
        openCalls[number] = new(reply, ExternalWork.Current.Begin(id));
        string text = $"{{\"id\":{number},\"call\":{JsonSerializer.Serialize(id)},\"seen\":{client.Seen},\"payload\":{payload}}}";
        sending = SendAfter(sending, Encoding.UTF8.GetBytes(text));
        await sending;
        return await reply.Task;
    }

    /// <summary>Makes a call over the socket and returns the reply's data. A refusal is thrown as an error.</summary>
    public async Task<T> Ask<T>(string id, object request)
    {
        var reply = await Rpc(id, JsonSerializer.Serialize(request, Json.RequestOptions));
        var answer = Json.Read<RPCInfo<T>>(reply.Payload)!;
        return answer.code == httpRes.Ok ? answer.data! : throw new ServerError(answer.msg, answer.code);
    }

    /// <summary>Closes the connection on purpose, without an event.</summary>
    public void Close()
    {
        if (!IsConnected) return;
        Closed = null;
        IsConnected = false;
        socket.Abort();
        FailOpenCalls();
    }

    /// <summary>Sends a message when the previous one is sent, because the socket can only send one at a time.</summary>
    private async Task SendAfter(Task previous, byte[] message)
    {
        try
        {
            await previous;
        }
        catch (ServerError)
        {
            // The sender of the previous message has already received this error.
        }
        try
        {
            await socket.SendAsync(message, WebSocketMessageType.Text, endOfMessage: true, CancellationToken.None);
        }
        catch (Exception e) when (e is WebSocketException or InvalidOperationException or OperationCanceledException)
        {
            throw new ServerError("连接不上服务器", status: 0, e);
        }
    }

    private void StartReading()
    {
        var mainContext = SynchronizationContext.Current;
        // Without a synchronisation context, the reader's awaits continue on thread pool threads.
        SynchronizationContext.SetSynchronizationContext(null);
        try
        {
            Read().Forget();
        }
        finally
        {
            SynchronizationContext.SetSynchronizationContext(mainContext);
        }
    }

    /// <summary>Reads messages until the connection ends. Runs on other threads.</summary>
    private async Task Read()
    {
        byte[] buffer = new byte[16 * 1024];
        try
        {
            while (true)
            {
                // A message may arrive in several parts.
                int length = 0;
                ValueWebSocketReceiveResult part;
                do
                {
                    if (length == buffer.Length) Array.Resize(ref buffer, length * 2);
                    part = await socket.ReceiveAsync(buffer.AsMemory(length), CancellationToken.None);
                    length += part.Count;
                }
                while (!part.EndOfMessage);
                if (part.MessageType == WebSocketMessageType.Close)
                {
                    // The server waits until its close message is answered.
                    await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, statusDescription: null, CancellationToken.None);
                    break;
                }
                mainThread.QueueOnMainThread(HandleMessage, buffer[..length]);
            }
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The connection is lost. The code below reports it.
        }
        mainThread.QueueOnMainThread(HandleEnd);
    }

    private void HandleEnd(object? _)
    {
        bool isReplaced = (int?)socket.CloseStatus == ReplacedCode;
        IsConnected = false;
        socket.Dispose();
        FailOpenCalls();
        Closed?.Invoke(isReplaced);
    }

    private void FailOpenCalls()
    {
        // Copied first, because the callers may make new calls.
        var calls = openCalls.Values.ToList();
        openCalls.Clear();
        foreach (var call in calls)
        {
            call.Work.Dispose();
            call.Reply.SetException(new ServerError("与服务器断开连接"));
        }
    }

    /// <summary>Handles a JSON object from the server: a chat message, or notifications together with the reply to a call.</summary>
    private void HandleMessage(object? received)
    {
        byte[] bytes = (byte[])received!;
        using var message = JsonDocument.Parse(bytes);
        if (message.RootElement.TryGetProperty("message", out var chat))
        {
            MessageReceived?.Invoke(chat.Deserialize<ChannelMessage>(Json.Options)!);
            return;
        }
        var reply = client.ReadMessage(bytes);
        // "re" is the number of the call. Without it, the message has only notifications.
        if (!message.RootElement.TryGetProperty("re", out var number) || !openCalls.Remove(number.GetInt64(), out var call)) return;
        call.Work.Dispose();
        if (message.RootElement.TryGetProperty("error", out var error)) call.Reply.SetException(new ServerError(error.GetString()!, CallFailed));
        else call.Reply.SetResult(reply);
    }
}
