using System.Net.WebSockets;
using System.Text;
using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// The realtime socket for push messages, chat and requests. It is read on
/// another thread; its messages are handled on the main thread, frame by frame.
/// </summary>
public sealed class ServerSocket
{
    /// <summary>The close code that the server sends when another client has logged in.</summary>
    private const int ReplacedCode = 4001;

    private readonly ServerClient client;
    private readonly ClientWebSocket socket = new();
    private readonly MainThreadQueue main = MainThreadQueue.ins;
    private readonly Dictionary<long, (TaskCompletionSource<RpcReply> Answer, IDisposable Work)> open = [];
    private Task sending = Task.CompletedTask;
    private long questions;

    private ServerSocket(ServerClient client) => this.client = client;

    public bool IsConnected { get; private set; }

    public event Action<ChannelMessage>? MessageReceived;

    /// <summary>The connection was closed, but not by this client. True when another client has replaced this one.</summary>
    public event Action<bool>? Closed;

    public static async Task<ServerSocket> Connect(ServerClient client)
    {
        var settings = GameContext.Current.Get<NetworkSettings>();
        var made = new ServerSocket(client);
        made.socket.Options.SetRequestHeader("Authorization", "Bearer " + client.Session!.AuthToken);
        made.socket.Options.Proxy = OutsideProxy.Instance;
        made.socket.Options.KeepAliveInterval = made.socket.Options.KeepAliveTimeout = TimeSpan.FromSeconds(15);
        string scheme = settings.Address.Scheme == Uri.UriSchemeHttps ? "wss" : "ws";
        using var limit = new CallLimit(30);
        using var work = ExternalWork.Current.Begin("socket");
        try
        {
            await made.socket.ConnectAsync(new UriBuilder(settings.Address) { Scheme = scheme, Path = "/socket" }.Uri, limit.Token);
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException)
        {
            made.socket.Dispose();
            throw new ServerError("连接不上服务器", 0, e);
        }
        made.IsConnected = true;
        made.StartReading();
        return made;
    }

    /// <summary>Makes a call over the socket. Replies arrive in the order of the calls.</summary>
    public async Task<RpcReply> Rpc(string id, string payload)
    {
        if (!IsConnected) throw new ServerError("连接不上服务器");
        long number = ++questions;
        var answer = new TaskCompletionSource<RpcReply>();
        open[number] = (answer, ExternalWork.Current.Begin(id));
        string text = $"{{\"id\":{number},\"call\":{JsonSerializer.Serialize(id)},\"seen\":{client.Seen},\"payload\":{payload}}}";
        sending = SendAfter(sending, Encoding.UTF8.GetBytes(text));
        await sending;
        return await answer.Task;
    }

    public async Task<T> Ask<T>(string id, object request)
    {
        var reply = Json.Read<RPCInfo<T>>((await Rpc(id, JsonSerializer.Serialize(request, Json.RequestOptions))).Payload)!;
        return reply.code == httpRes.Ok ? reply.data! : throw new ServerError(reply.msg, reply.code);
    }

    /// <summary>Closes the connection on purpose, without an event.</summary>
    public void Close()
    {
        if (!IsConnected) return;
        Closed = null;
        IsConnected = false;
        socket.Abort();
        GiveUp();
    }

    private async Task SendAfter(Task before, byte[] message)
    {
        try
        {
            await before;
        }
        catch (ServerError)
        {
            // The sender of the previous message has already received this error.
        }
        try
        {
            await socket.SendAsync(message, WebSocketMessageType.Text, true, CancellationToken.None);
        }
        catch (Exception e) when (e is WebSocketException or InvalidOperationException or OperationCanceledException)
        {
            throw new ServerError("连接不上服务器", 0, e);
        }
    }

    private void StartReading()
    {
        var mainThread = SynchronizationContext.Current;
        // Without a synchronisation context, the reader's awaits continue on thread pool threads.
        SynchronizationContext.SetSynchronizationContext(null);
        try
        {
            Read().Forget();
        }
        finally
        {
            SynchronizationContext.SetSynchronizationContext(mainThread);
        }
    }

    private async Task Read()
    {
        byte[] buffer = new byte[16 * 1024];
        try
        {
            while (true)
            {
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
                    await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, CancellationToken.None);
                    break;
                }
                main.QueueOnMainThread(Handle, buffer[..length]);
            }
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The connection is lost. The code below reports it.
        }
        main.QueueOnMainThread(End);
    }

    private void End(object? _)
    {
        bool replaced = (int?)socket.CloseStatus == ReplacedCode;
        IsConnected = false;
        socket.Dispose();
        GiveUp();
        Closed?.Invoke(replaced);
    }

    private void GiveUp()
    {
        var lost = open.Values.ToList();
        open.Clear();
        foreach (var (answer, work) in lost)
        {
            work.Dispose();
            answer.SetException(new ServerError("与服务器断开连接"));
        }
    }

    private void Handle(object? received)
    {
        byte[] bytes = (byte[])received!;
        using var message = JsonDocument.Parse(bytes);
        if (message.RootElement.TryGetProperty("message", out var chat))
        {
            MessageReceived?.Invoke(chat.Deserialize<ChannelMessage>(Json.Options)!);
            return;
        }
        var reply = client.Open(bytes);
        if (!message.RootElement.TryGetProperty("re", out var number) || !open.Remove(number.GetInt64(), out var question)) return;
        question.Work.Dispose();
        if (message.RootElement.TryGetProperty("error", out var error)) question.Answer.SetException(new ServerError(error.GetString()!, 404));
        else question.Answer.SetResult(reply);
    }
}
