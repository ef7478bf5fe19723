using System.Net.WebSockets;
using System.Text.Json;
using System.Threading.Channels;

namespace Toybox.Server;

/// <summary>
/// The WebSocket of one running client. It carries calls with their answers, notices (numbered messages about changed state), and chat.
/// </summary>
internal sealed class Connection(WebSocket socket, Session session, Sessions sessions, CallHandler handler, ServerSettings settings)
{
    /// <summary>
    /// The WebSocket is closed with this code when another client has logged in with the account. Then this client doesn't reconnect by
    /// itself.
    /// </summary>
    public const int Replaced = 4001;

    private const int Ended = 4002, TooSlow = 4003, NotUnderstood = 4004;

    private const int MaxUnsentMessages = 2000;

    private readonly Channel<byte[]> outgoing =
        Channel.CreateBounded<byte[]>(new BoundedChannelOptions(MaxUnsentMessages) { SingleReader = true });

    /// <summary>Stops waiting for messages of the client.</summary>
    private readonly CancellationTokenSource stopReceiving = new();

    /// <summary>Why the connection is closed; 0 while it's open.</summary>
    private int closeCode;

    /// <summary>The number of the last notice that was sent over this socket.</summary>
    private long lastSentNotice;

    public Session Session => session;

    /// <summary>When the client connected, in milliseconds since 1970.</summary>
    public required long Since { get; init; }

    public void Send(byte[] message)
    {
        // A client that reads too slowly is disconnected. When it comes back, it gets everything that it has missed. Writing also fails after
        // the connection was closed, and closing it again has no effect.
        if (!outgoing.Writer.TryWrite(message)) Close(TooSlow);
    }

    /// <summary>Closes the connection after all messages were sent.</summary>
    public void Close(int code = Ended)
    {
        // The first reason counts.
        Interlocked.CompareExchange(ref closeCode, value: code, comparand: 0);
        outgoing.Writer.TryComplete();
    }

    /// <summary>
    /// A message with the notices that weren't sent over this socket yet; null when there are none. Call it only in a call of this player.
    /// </summary>
    public byte[]? UnsentNotices(Player player)
    {
        var notices = player.ReadOnly<Notices>();
        if (notices.open.Count == 0 || notices.last <= lastSentNotice) return null;
        using var buffer = new MemoryStream();
        using (var json = new Utf8JsonWriter(buffer, new() { Encoder = Json.Options.Encoder, SkipValidation = true }))
        {
            json.WriteStartObject();
            notices.Write(json, player, after: lastSentNotice);
            json.WriteEndObject();
        }
        lastSentNotice = notices.last;
        return buffer.ToArray();
    }

    /// <summary>Sends and receives messages until the client or the server closes the connection.</summary>
    public async Task Run()
    {
        var sending = SendAll();
        try
        {
            await Receive();
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or IOException)
        {
            // The client has closed the connection or lost it.
        }
        finally
        {
            Close();
            await sending;
        }
    }

    private async Task SendAll()
    {
        try
        {
            await foreach (byte[] message in outgoing.Reader.ReadAllAsync())
                await socket.SendAsync(message, WebSocketMessageType.Text, endOfMessage: true, CancellationToken.None);
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                await socket.CloseOutputAsync((WebSocketCloseStatus)closeCode, null, CancellationToken.None).WaitAsync(TimeSpan.FromSeconds(2));
        }
        catch (Exception e) when (e is WebSocketException or TimeoutException or OperationCanceledException or IOException or ObjectDisposedException)
        {
            outgoing.Writer.TryComplete();
        }
        // Don't wait long for a client that doesn't answer the close message.
        stopReceiving.CancelAfter(TimeSpan.FromSeconds(2));
    }

    private async Task Receive()
    {
        byte[] buffer = new byte[4096];
        while (true)
        {
            int length = 0;
            ValueWebSocketReceiveResult part;
            do
            {
                if (length == buffer.Length)
                {
                    if (length >= settings.LargestRequest)
                    {
                        Close((int)WebSocketCloseStatus.MessageTooBig);
                        return;
                    }
                    Array.Resize(ref buffer, length * 2);
                }
                part = await socket.ReceiveAsync(buffer.AsMemory(length), stopReceiving.Token);
                length += part.Count;
            }
            while (!part.EndOfMessage);
            if (part.MessageType == WebSocketMessageType.Close) return;
            if (!await Answer(buffer.AsMemory(0, length)))
            {
                Close(NotUnderstood);
                return;
            }
        }
    }

    /// <summary>
    /// Answers a call of the form {"id":MESSAGE, "call":CALL, "payload":REQUEST, "seen":NOTICE}. Returns false when the message can't be
    /// read.
    /// </summary>
    private async Task<bool> Answer(ReadOnlyMemory<byte> message)
    {
        long messageId, seenNotice;
        string call;
        byte[] payload;
        try
        {
            using var document = JsonDocument.Parse(message, new() { MaxDepth = 32 });
            var root = document.RootElement;
            messageId = root.GetProperty("id").GetInt64();
            seenNotice = root.TryGetProperty("seen", out var seen) ? seen.GetInt64() : 0;
            call = root.GetProperty("call").GetString() ?? "";
            payload = System.Text.Encoding.UTF8.GetBytes(root.GetProperty("payload").GetRawText());
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or FormatException)
        {
            return false;
        }
        sessions.KeepAlive(session);
        // A socket delivers calls in their order, so they need no number.
        if (handler.HasCall(call)) Send(await handler.Handle(session, call, payload, number: 0, seenNotice, messageId));
        else Send(JsonSerializer.SerializeToUtf8Bytes(new { re = messageId, error = "没有这个功能" }, Json.Options));
        return true;
    }
}
