using System.Security.Cryptography;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Game;

/// <summary>The game's own server. It starts in parallel with the window, and keeps its address when it is restarted.</summary>
/// <param name="log">Called with the server's error messages, on any thread.</param>
public sealed class LocalServer(GameOptions options, Action<string> log) : IDisposable
{
    private Task<GameServer>? running;
    private Uri? address;

    /// <summary>Only the game knows it, so nobody else on this computer can log in.</summary>
    public string Secret { get; } = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));

    /// <summary>How far the server's clock is ahead of the computer's; kept when it is stopped.</summary>
    public TimeSpan ClockOffset { get; private set; } = options.ClockOffset;

    /// <summary>Starts it, unless it runs already. After a failure it can be started again.</summary>
    public Task<GameServer> Start()
    {
        if (running is { IsFaulted: false }) return running;
        return running = Task.Run(Open);
    }

    /// <summary>The server's address. The first call starts the server, but one that was stopped stays so.</summary>
    public async Task<Uri> Find() => running == null && address != null ? address : (await Start()).Address;

    /// <summary>The names that have accounts in its world, the last player first; none while it doesn't run.</summary>
    public IReadOnlyList<string> Players => running is { IsCompletedSuccessfully: true } ? running.Result.Players : [];

    /// <summary>Makes a call without effect, so that the code on both sides was already run once before the player has to wait for it.</summary>
    public async Task WarmUp()
    {
        try
        {
            if (running is not { } server) return;
            using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
            (await http.PostAsync((await server).Address, new StringContent(""))).Dispose();
        }
        catch (Exception)
        {
            // A failure is reported when the player logs in.
        }
    }

    /// <summary>Advances the server's clock, and runs everything that is due by then.</summary>
    public void Advance(TimeSpan time)
    {
        var server = running?.GetAwaiter().GetResult();
        ClockOffset += time;
        if (server == null) return;
        server.World.Clock.Advance(time);
        // On another thread, because the work couldn't continue on this one while it waits here.
        Task.Run(server.Tick).GetAwaiter().GetResult();
    }

    public void Stop()
    {
        if (running is not { } last) return;
        running = null;
        try
        {
            last.GetAwaiter().GetResult().DisposeAsync().AsTask().GetAwaiter().GetResult();
        }
        catch (Exception) when (last.IsFaulted)
        {
            // The server never started, and the login has reported that.
        }
    }

    public void Dispose() => Stop();

    private async Task<GameServer> Open()
    {
        // At the first start the system chooses the port; a restarted server keeps it.
        var settings = new ServerSettings
        {
            Port = address?.Port ?? 0, OwnerSecret = Secret, Data = Path.Combine(options.Folder, "world.db"), Inhabitants = options.Inhabitants,
            Tutorial = !options.NoTutorial, Seed = options.Seed, ClockOffset = ClockOffset,
            Developers = options.Developer ? ["*"] : [], Log = log,
        };
        try
        {
            var server = await GameServer.Start(settings, TableSet.Load(GameTables.Text));
            address = server.Address;
            return server;
        }
        catch (WorldFileException e)
        {
            // The login screen has little room, the log has the whole path. The file manager of Windows doesn't know "~".
            var (known, shortName) = OperatingSystem.IsWindows()
                ? (Environment.SpecialFolder.LocalApplicationData, "%LOCALAPPDATA%")
                : (Environment.SpecialFolder.UserProfile, "~");
            string folder = Environment.GetFolderPath(known), file = settings.Data;
            if (folder.Length > 1 && file.StartsWith(folder, StringComparison.Ordinal)) file = shortName + file[folder.Length..];
            if (e.Problem != WorldFileProblem.InUse) log(e.Message);
            throw new ServerError(e.Problem switch
            {
                WorldFileProblem.InUse => "游戏已经在另一个窗口里开着，请先关掉它",
                WorldFileProblem.Damaged => $"存档坏了。移走它就能重新开始：\n{file}",
                WorldFileProblem.Newer => "存档来自更新的版本，请先更新游戏",
                WorldFileProblem.Disk => "磁盘满了或者出了错，存档写不进去",
                _ => $"存档不能写入，请检查权限，或者磁盘是不是只读的：\n{file}",
            }, inner: e);
        }
        catch (Exception e)
        {
            log("The server can't start: " + e);
            throw new ServerError("游戏自带的服务器启动不了，原因写在日志里", inner: e);
        }
    }
}
