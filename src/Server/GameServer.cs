using System.Net;
using System.Security.Cryptography.X509Certificates;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace Toybox.Server;

/// <summary>
/// A running game server with one world. A single player's game starts a server on his own computer, a shared world has a server that runs
/// without a game. Disposing the object stops the server.
/// </summary>
public sealed class GameServer : IAsyncDisposable
{
    private readonly WebApplication app;
    private readonly Journal journal;
    private readonly ReaderPool readers;
    private readonly Accounts accounts;
    private readonly Sessions sessions;
    private readonly LoginLimits limits;
    private readonly IReadOnlyList<Module> modules;
    private readonly CancellationTokenSource stopping = new();
    private readonly SemaphoreSlim tickLock = new(1);

    /// <summary>Calls <see cref="Tick"/> once a second until the server stops.</summary>
    private Task ticker = Task.CompletedTask;

    /// <summary>The number of the day at the last tick.</summary>
    private int lastTickDay;

    private GameServer(ServerSettings settings, TableSet tables)
    {
        // Checked first, so that a mistake in the settings doesn't leave a new world file behind.
        var address = Listening.AddressOf(settings);
        var certificate = Listening.CertificateOf(settings);
        string? webHost = Listening.WebHostOf(settings);
        journal = new(settings.Data, settings.BeforeFlush);
        readers = new(journal.File);
        limits = new();
        try
        {
            World = new(settings, tables, readers, journal);
            accounts = World.Accounts;
            sessions = new(World, accounts, readers, journal, limits, new(certificate, webHost));
            modules = Module.CreateAll(World);
            accounts.SetModules(modules);
            lastTickDay = World.Clock.Today;
            var handler = new CallHandler(World, accounts, Call.FindAll(modules));
            app = Build(new(address, settings.Port), certificate, new HttpFront(World, sessions, accounts, handler));
        }
        catch
        {
            journal.Dispose();
            readers.Dispose();
            limits.Dispose();
            throw;
        }
    }

    public World World { get; }

    /// <summary>Where clients reach the server. Known once it listens.</summary>
    public Uri Address { get; private set; } = null!;

    /// <summary>The names of the players' accounts, the last player first.</summary>
    public IReadOnlyList<string> Players => readers.Read(database =>
        database.Query("SELECT name FROM account WHERE invented = 0 ORDER BY until DESC", static row => row.GetString(0)));

    /// <exception cref="WorldFileException">The world's file can't be used.</exception>
    /// <exception cref="InvalidOperationException">The server can't listen as the settings ask. The message says why.</exception>
    public static async Task<GameServer> Start(ServerSettings settings, TableSet tables)
    {
        try
        {
            return await Open(settings, tables);
        }
        catch (Exception e) when (WorldFileException.Of(e, settings.Data) is { } problem)
        {
            throw problem;
        }
    }

    private static async Task<GameServer> Open(ServerSettings settings, TableSet tables)
    {
        var server = new GameServer(settings, tables);
        try
        {
            await server.World.AdjustClock();
            await server.World.CorrectTimeColumns();
            foreach (var module in server.modules) await module.Started();
            await Listening.Start(server.app, settings);
            string address = server.app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First();
            server.Address = new(address);
            if (settings.HasTicker) server.ticker = server.KeepTicking();
            return server;
        }
        catch
        {
            await server.DisposeAsync();
            throw;
        }
    }

    /// <summary>
    /// The work of about once a second: starts new days for players who are online, and runs the modules' ticks. Tests that advanced the
    /// clock call it themselves.
    /// </summary>
    public async Task Tick()
    {
        await tickLock.WaitAsync();
        try
        {
            await World.AdjustClock();
            if (World.Clock.Today != lastTickDay)
            {
                lastTickDay = World.Clock.Today;
                // The day also changes when a wrong clock is corrected. Times that were stored before may then be in the future.
                await World.CorrectTimeColumns();
                // Every change of an account starts its new day first, so an empty change is enough.
                var online = accounts.Cached.Where(player => player.Connection != null);
                await Task.WhenAll(online.Select(player => World.TryChange(player.Uid, _ => { })));
            }
            // A module that fails must not stop the others.
            using (World.EnterContext())
                foreach (var module in modules)
                    try
                    {
                        module.Tick();
                    }
                    catch (Exception e)
                    {
                        LogTick(module, e);
                    }
            // Not within the context, which only counts for one thread: after an await, the work may continue on another.
            foreach (var module in modules)
                try
                {
                    await module.Advance();
                }
                catch (Exception e)
                {
                    LogTick(module, e);
                }
            accounts.EvictUnused();
            sessions.RemoveExpired();
        }
        finally
        {
            tickLock.Release();
        }
    }

    public async ValueTask DisposeAsync()
    {
        if (stopping.IsCancellationRequested) return;
        await stopping.CancelAsync();
        await ticker;
        // The web server only stops at once when no sockets are open.
        foreach (var player in accounts.Cached) player.Connection?.Close();
        using (var timeout = new CancellationTokenSource(TimeSpan.FromSeconds(3)))
            await app.StopAsync(timeout.Token);
        await app.DisposeAsync();
        journal.Dispose();
        readers.Dispose();
        limits.Dispose();
        World.Dispose();
    }

    private void LogTick(Module module, Exception failure) => World.LogOnceADay("tick of " + module.GetType().Name, failure);

    private async Task KeepTicking()
    {
        using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1));
        try
        {
            while (await timer.WaitForNextTickAsync(stopping.Token))
                try
                {
                    await Tick();
                }
                catch (Exception e)
                {
                    World.LogOnceADay("tick", e);
                }
        }
        catch (OperationCanceledException)
        {
            // The server is stopping.
        }
    }

    private static WebApplication Build(IPEndPoint address, X509Certificate2? certificate, HttpFront front)
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.Services.AddSingleton<IHostLifetime, GuestLifetime>();
        builder.WebHost.UseKestrelCore().UseKestrelHttpsConfiguration().ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            // HttpFront checks the size itself, because it answers with a proper message.
            kestrel.Limits.MaxRequestBodySize = null;
            // 0.0.0.0 stands for all addresses, also those of IPv6: many homes can only be reached by them.
            if (address.Address.Equals(IPAddress.Any)) kestrel.ListenAnyIP(address.Port, UseCertificate);
            else kestrel.Listen(address, UseCertificate);

            void UseCertificate(ListenOptions listen)
            {
                if (certificate != null) listen.UseHttps(certificate);
            }
        });
        var app = builder.Build();
        app.UseWebSockets();
        app.Run(front.Handle);
        return app;
    }

    /// <summary>The server runs inside another program, which handles the signals. The default lifetime would catch Ctrl+C.</summary>
    private sealed class GuestLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}
