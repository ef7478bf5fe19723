using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Game;

/// <summary>
/// The server that the game brings along. It starts beside the window, and keeps its address when it is stopped and started
/// again.
/// </summary>
public sealed class LocalServer(GameOptions options) : IDisposable
{
    private int port;

    /// <summary>Where it listens; the task ends when it does.</summary>
    public Task<GameServer>? Running { get; private set; }

    /// <summary>Starts it, unless it runs already. After a failure it can be started again.</summary>
    public Task<GameServer> Start()
    {
        if (Running is { IsFaulted: false }) return Running;
        return Running = Task.Run(Open);
    }

    public void Stop()
    {
        if (Running is not { } running) return;
        Running = null;
        try
        {
            running.GetAwaiter().GetResult().DisposeAsync().AsTask().GetAwaiter().GetResult();
        }
        catch (Exception) when (running.IsFaulted)
        {
            // It never ran; whoever waited for it knows.
        }
    }

    public void Dispose() => Stop();

    private async Task<GameServer> Open()
    {
        var settings = new ServerSettings
        {
            Port = port, Data = Path.Combine(options.Folder, "world.db"), Tutorial = options.NewPlayer, Inhabitants = options.Inhabitants,
            Developers = options.Developer ? ["*"] : [],
        };
        try
        {
            var server = await GameServer.Start(settings, TableSet.Load(GameTables.Text));
            port = server.Address.Port;
            return server;
        }
        catch (InvalidOperationException e) when (e.InnerException is IOException)
        {
            throw new InvalidOperationException("游戏已经在另一个窗口里开着，请先关掉它", e);
        }
    }
}
