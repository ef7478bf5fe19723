using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// A real server on a free port of this computer, with its own file. Its days begin at midnight UTC, its random numbers have a fixed seed,
/// and every account is a developer. A call fails if it changes state that it fetched for reading only.
/// </summary>
public sealed class ServerFixture : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox").FullName;
    private readonly Func<ServerSettings, ServerSettings> change;
    private readonly TableSet tables;
    private readonly TimeSpan clockOffset = TestDate.ClockOffset(TimeZoneInfo.Utc);
    private readonly Socket reservation = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
    private int port;

    public ServerFixture(Func<ServerSettings, ServerSettings>? change = null, TableSet? tables = null)
    {
        this.tables = tables ?? TestTables.All;
        this.change = change ?? (settings => settings);
        ReservePort();
        Server = Start();
    }

    public GameServer Server { get; private set; }
    public World World => Server.World;
    public string File => Path.Combine(folder, "world.db");

    /// <summary>The messages that the server has logged.</summary>
    public List<string> Log { get; } = [];

    /// <summary>Stops the server, so that calls get no connection.</summary>
    public void Stop() => Block(() => Server.DisposeAsync().AsTask());

    /// <summary>Starts the server again with the same address and file, optionally with its clock advanced.</summary>
    public void StartAgain(TimeSpan later = default) => Server = Start(later);

    /// <summary>Advances the server's clock, and runs everything that is due by then.</summary>
    public void Advance(TimeSpan time)
    {
        World.Clock.Advance(time);
        Block(Server.Tick);
    }

    /// <summary>Changes an account without a call from its client.</summary>
    public void Change(string uid, Action<Player> change) => Block(() => World.Change(uid, change));

    /// <summary>Sets the number of an item that a player has.</summary>
    public void SetItem(string uid, int item, long count) => Change(uid, player => player.SetItem(item, count));

    public Caller Login(string name = "旅人甲乙丙", string secret = "secret") => Caller.Login(Server.Address, name, secret);

    public void Dispose()
    {
        Stop();
        reservation.Dispose();
        Directory.Delete(folder, true);
    }

    /// <summary>Waits for the server's work. If it started on the game's thread, it would wait forever for that game's next frame.</summary>
    internal static void Block(Func<Task> work) => Task.Run(work).GetAwaiter().GetResult();

    /// <summary>
    /// Otherwise another test could get the port while this server is stopped. Only Linux allows a server to listen on a reserved port.
    /// </summary>
    private void ReservePort()
    {
        if (!OperatingSystem.IsLinux()) return;
        reservation.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        port = ((IPEndPoint)reservation.LocalEndPoint!).Port;
    }

    private GameServer Start(TimeSpan later = default)
    {
        var settings = change(new()
        {
            Port = port, Data = File, Zone = TimeZoneInfo.Utc, ClockOffset = clockOffset, Seed = 1,
            Inhabitants = 12, Developers = ["*"], SecretRounds = 10, DetectsUntrackedChanges = true,
            Log = line => { lock (Log) Log.Add(line); },
        });
        var server = Task.Run(() => GameServer.Start(settings with { ClockOffset = settings.ClockOffset + later }, tables)).GetAwaiter().GetResult();
        port = server.Address.Port;
        return server;
    }
}

/// <summary>A player without a game: calls the server as an enemy would, and sees the bare replies.</summary>
public sealed class Caller : IDisposable
{
    private readonly HttpClient http;

    public Caller(Uri server, string token)
    {
        http = Direct(server);
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", token);
        Token = token;
    }

    public string Token { get; }
    public string Uid { get; private init; } = "";

    public static Caller Login(Uri server, string name, string secret)
    {
        using var http = Direct(server);
        using var reply = http.PostAsync("login", Body(JsonSerializer.Serialize(new { name, secret }))).GetAwaiter().GetResult();
        using var login = JsonDocument.Parse(reply.Content.ReadAsStringAsync().GetAwaiter().GetResult());
        if (reply.StatusCode != HttpStatusCode.OK) throw new InvalidOperationException(login.RootElement.GetProperty("msg").GetString());
        return new(server, login.RootElement.GetProperty("token").GetString()!) { Uid = login.RootElement.GetProperty("uid").GetString()! };
    }

    /// <summary>The reply's data; a refusal fails.</summary>
    public T Call<T>(string id, object? request = null)
    {
        var reply = Ask<T>(id, request);
        return reply.code == httpRes.Ok ? reply.data! : throw new InvalidOperationException($"{id}: {reply.msg}");
    }

    public void Call(string id, object? request = null) => Call<object>(id, request);

    /// <summary>Why the server refuses; empty when it doesn't.</summary>
    public string Refusal(string id, object? request = null) => Ask<object>(id, request).msg;

    public RPCInfo<T> Ask<T>(string id, object? request = null)
    {
        var (status, body) = Post("call/" + id, request as string ?? Json.Write(request ?? new { }));
        if (status != HttpStatusCode.OK) throw new HttpRequestException($"{id}: {status} {body}", null, status);
        using var message = JsonDocument.Parse(body);
        return message.RootElement.GetProperty("reply").Deserialize<RPCInfo<T>>(Json.Options)!;
    }

    public (HttpStatusCode Status, string Body) Post(string path, string body) => Task.Run(() => PostAsync(path, body)).GetAwaiter().GetResult();

    public async Task<(HttpStatusCode Status, string Body)> PostAsync(string path, string body)
    {
        using var reply = await http.PostAsync(path, Body(body));
        return (reply.StatusCode, await reply.Content.ReadAsStringAsync());
    }

    public long Items(int id) => Call<List<HttpItemInfo>>("wallet.getmyitembyids", new { id = new[] { id } })[0].count;

    public void Dispose() => http.Dispose();

    /// <summary>The server is on this computer, where no proxy finds it.</summary>
    private static HttpClient Direct(Uri server) => new(new SocketsHttpHandler { UseProxy = false }) { BaseAddress = server };

    private static StringContent Body(string text) => new(text, Encoding.UTF8, "application/json");
}
