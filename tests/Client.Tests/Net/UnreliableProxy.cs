using System.Net;
using System.Net.Sockets;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>A proxy between a game and its server that sometimes cuts a connection, either before a request or before its answer.</summary>
internal sealed class UnreliableProxy : IDisposable
{
    /// <summary>While the proxy is unreliable, it cuts a connection at one in this many messages.</summary>
    private const int MessagesPerCut = 15;

    private readonly TcpListener listener = new(IPAddress.Loopback, port: 0);
    private readonly Dice dice;
    private volatile int serverPort;

    /// <summary>Completes when the answers that are held back may go on; null if none were ever held back.</summary>
    private volatile TaskCompletionSource? release;

    private int held;

    public UnreliableProxy(int serverPort, ulong seed)
    {
        this.serverPort = serverPort;
        dice = new(seed);
        listener.Start();
        _ = AcceptConnections();
    }

    /// <summary>Whether connections are cut now and then.</summary>
    public volatile bool IsUnreliable;

    /// <summary>If true, every request arrives but no answer does.</summary>
    public volatile bool LosesAnswers;

    /// <summary>The number of answers that are being held back.</summary>
    public int Held => Volatile.Read(ref held);

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    /// <summary>Forwards to this server from now on. Returns the proxy's own address.</summary>
    public Uri LeadTo(Uri address)
    {
        serverPort = address.Port;
        return new($"http://127.0.0.1:{Port}");
    }

    /// <summary>Holds back answers to calls until they are released. The WebSocket isn't affected.</summary>
    public void HoldAnswers() => release = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public void ReleaseAnswers() => release!.SetResult();

    public void Dispose() => listener.Stop();

    private async Task AcceptConnections()
    {
        while (true)
        {
            Socket client;
            try { client = await listener.AcceptSocketAsync().ConfigureAwait(false); }
            catch (Exception e) when (e is SocketException or ObjectDisposedException) { return; }
            _ = Connect(client);
        }
    }

    /// <summary>Connects a client with the server until one of them closes the connection, or the proxy cuts it.</summary>
    private async Task Connect(Socket client)
    {
        using var server = new Socket(SocketType.Stream, ProtocolType.Tcp);
        using (client)
            try
            {
                client.NoDelay = server.NoDelay = true;
                await server.ConnectAsync(IPAddress.Loopback, serverPort).ConfigureAwait(false);
                await Task.WhenAny(Forward(client, server, isAnswer: false), Forward(server, client, isAnswer: true)).ConfigureAwait(false);
            }
            catch (SocketException)
            {
                // The server isn't there.
            }
    }

    private async Task Forward(Socket from, Socket to, bool isAnswer)
    {
        byte[] buffer = new byte[64 * 1024];
        try
        {
            while (await from.ReceiveAsync(buffer).ConfigureAwait(false) is > 0 and int length)
            {
                if (isAnswer && LosesAnswers) return;
                if (release is { Task.IsCompleted: false } waiting && buffer.AsSpan(0, length).StartsWith("HTTP/1.1 200"u8))
                {
                    Interlocked.Increment(ref held);
                    await waiting.Task.ConfigureAwait(false);
                }
                if (IsUnreliable && CutsNow()) return;
                for (int sent = 0; sent < length;) sent += await to.SendAsync(buffer.AsMemory(sent, length - sent)).ConfigureAwait(false);
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // One side has closed the connection, so the other one is closed too.
        }
    }

    private bool CutsNow()
    {
        lock (dice) return dice.Range(0, MessagesPerCut) == 0;
    }
}
