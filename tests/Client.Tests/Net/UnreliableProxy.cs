using System.Net;
using System.Net.Sockets;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>A proxy between a game and its server that sometimes cuts a connection, either before a request or before its answer.</summary>
internal sealed class UnreliableProxy : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly Dice dice;
    private volatile int server;
    private volatile TaskCompletionSource? barrier;
    private int held;

    public UnreliableProxy(int server, ulong seed)
    {
        (this.server, dice) = (server, new(seed));
        listener.Start();
        _ = Accept();
    }

    public volatile bool IsUnreliable;

    /// <summary>If true, every request arrives but no answer does.</summary>
    public volatile bool LosesAnswers;

    /// <summary>The number of answers that are being held back.</summary>
    public int Held => Volatile.Read(ref held);

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    /// <summary>Forwards to this server from now on. Returns the proxy's own address.</summary>
    public Uri LeadTo(Uri address)
    {
        server = address.Port;
        return new($"http://127.0.0.1:{Port}");
    }

    /// <summary>Holds back answers to calls until they are released. The WebSocket isn't affected.</summary>
    public void HoldAnswers() => barrier = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public void ReleaseAnswers() => barrier!.SetResult();

    public void Dispose() => listener.Stop();

    private async Task Accept()
    {
        while (true)
        {
            Socket near;
            try { near = await listener.AcceptSocketAsync().ConfigureAwait(false); }
            catch (Exception e) when (e is SocketException or ObjectDisposedException) { return; }
            _ = Carry(near);
        }
    }

    private async Task Carry(Socket near)
    {
        using var far = new Socket(SocketType.Stream, ProtocolType.Tcp);
        using (near)
            try
            {
                near.NoDelay = far.NoDelay = true;
                await far.ConnectAsync(IPAddress.Loopback, server).ConfigureAwait(false);
                await Task.WhenAny(Pump(near, far, false), Pump(far, near, true)).ConfigureAwait(false);
            }
            catch (SocketException)
            {
                // The server isn't there.
            }
    }

    private async Task Pump(Socket from, Socket to, bool isAnswer)
    {
        byte[] buffer = new byte[64 * 1024];
        try
        {
            while (await from.ReceiveAsync(buffer).ConfigureAwait(false) is > 0 and int length)
            {
                if (isAnswer && LosesAnswers) return;
                if (barrier is { Task.IsCompleted: false } closed && buffer.AsSpan(0, length).StartsWith("HTTP/1.1 200"u8))
                {
                    Interlocked.Increment(ref held);
                    await closed.Task.ConfigureAwait(false);
                }
                if (IsUnreliable && Roll(15)) return;
                for (int sent = 0; sent < length;) sent += await to.SendAsync(buffer.AsMemory(sent, length - sent)).ConfigureAwait(false);
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // One side has closed the connection, so the other one is closed too.
        }
    }

    private bool Roll(int of)
    {
        lock (dice) return dice.Range(0, of) == 0;
    }
}
