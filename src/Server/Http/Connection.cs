using System.Net.WebSockets;
using System.Text.Json;
using System.Threading.Channels;

namespace Toybox.Server;

/// <summary>The WebSocket of one running client. It carries calls with their answers, notices, and chat.</summary>
internal sealed class Connection(WebSocket socket, Session session, Sessions sessions, CallHandler handler, ServerSettings settings)
{
    /// <summary>Another client has logged in with this account; this one must not come back by itself.</summary>
    public const int Replaced = 4001;

    private const int Ended = 4002, TooSlow = 4003, NotUnderstood = 4004;

    private readonly Channel<byte[]> outgoing = Channel.CreateBounded<byte[]>(new BoundedChannelOptions(2000) { SingleReader = true });
    private readonly CancellationTokenSource end = new();
    private int closeCode;
    private long sentUpTo;

    public Session Session => session;

    /// <summary>When it was made, on the server's clock.</summary>
    public required long Since { get; init; }

    public void Send(byte[] message)
    {
        // A client that reads too slowly is disconnected. When it comes back, it gets everything that it has missed.
        if (!outgoing.Writer.TryWrite(message)) Close(TooSlow);
    }

    public void Close(int code = Ended)
    {
        Interlocked.CompareExchange(ref closeCode, code, 0);
        outgoing.Writer.TryComplete();
    }

    /// <summary>The notices that weren't sent over this socket yet. Call it only during the player's turn.</summary>
    public byte[]? UnsentNotices(Player player)
    {
        var notices = player.ReadOnly<Notices>();
        if (notices.open.Count == 0 || notices.last <= sentUpTo) return null;
        using var buffer = new MemoryStream();
        using (var json = new Utf8JsonWriter(buffer, new() { Encoder = Json.Options.Encoder, SkipValidation = true }))
        {
            json.WriteStartObject();
            notices.Write(json, player, sentUpTo);
            json.WriteEndObject();
        }
        sentUpTo = notices.last;
        return buffer.ToArray();
    }

    /// <summary>Runs until one side ends it.</summary>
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
                await socket.SendAsync(message, WebSocketMessageType.Text, true, CancellationToken.None);
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                await socket.CloseOutputAsync((WebSocketCloseStatus)closeCode, null, CancellationToken.None).WaitAsync(TimeSpan.FromSeconds(2));
        }
        catch (Exception e) when (e is WebSocketException or TimeoutException or OperationCanceledException or IOException or ObjectDisposedException)
        {
            outgoing.Writer.TryComplete();
        }
        // Don't wait long for a client that doesn't answer the close message.
        end.CancelAfter(TimeSpan.FromSeconds(2));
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
                part = await socket.ReceiveAsync(buffer.AsMemory(length), end.Token);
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

    /// <summary>Answers a call of the form {"id", "call", "payload", "seen"}. A message that can't be read closes the connection.</summary>
    private async Task<bool> Answer(ReadOnlyMemory<byte> message)
    {
        long id, seen;
        string call;
        byte[] payload;
        try
        {
            using var question = JsonDocument.Parse(message, new() { MaxDepth = 32 });
            id = question.RootElement.GetProperty("id").GetInt64();
            seen = question.RootElement.TryGetProperty("seen", out var number) ? number.GetInt64() : 0;
            call = question.RootElement.GetProperty("call").GetString() ?? "";
            payload = System.Text.Encoding.UTF8.GetBytes(question.RootElement.GetProperty("payload").GetRawText());
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or FormatException)
        {
            return false;
        }
        sessions.KeepAlive(session);
        if (handler.HasCall(call)) Send(await handler.Handle(session, call, payload, 0, seen, id));
        else Send(JsonSerializer.SerializeToUtf8Bytes(new { re = id, error = "没有这个功能" }, Json.Options));
        return true;
    }
}
