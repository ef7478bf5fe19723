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
/// and every account may use the developer calls. A call fails if it changes state that it fetched for reading only.
/// </summary>
public sealed class ServerFixture : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox").FullName;
    private readonly Func<ServerSettings, ServerSettings> changeSettings;
    private readonly TableSet tables;
    private readonly TimeSpan clockOffset = TestDate.ClockOffset(TimeZoneInfo.Utc);
    private readonly Socket reservation = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
    private int port;

    /// <param name="tables">If null, the small tables for tests.</param>
    public ServerFixture(Func<ServerSettings, ServerSettings>? changeSettings = null, TableSet? tables = null)
    {
        this.tables = tables ?? TestTables.All;
        this.changeSettings = changeSettings ?? (settings => settings);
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

    /// <summary>Advances the server's clock, and runs everything that is due by then. Throws if a part of that fails.</summary>
    public void Advance(TimeSpan time)
    {
        int logged = Log.Count;
        World.Clock.Advance(time);
        Block(Server.Tick);
        // The server itself logs a failure and goes on.
        lock (Log)
            if (Log.Count > logged) throw new InvalidOperationException(Log[logged]);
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
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Waits for the server's work. If it started on the game's thread, it would wait forever for that game's next frame.</summary>
    internal static void Block(Func<Task> work) => Task.Run(work).GetAwaiter().GetResult();

    /// <summary>
    /// Finds a free port and keeps it. Otherwise another test could get the port while this server is stopped. Only Linux allows a server to
    /// listen on a port that is reserved by another socket; elsewhere the server finds a port itself.
    /// </summary>
    private void ReservePort()
    {
        if (!OperatingSystem.IsLinux()) return;
        const int AnyFreePort = 0;
        reservation.Bind(new IPEndPoint(IPAddress.Loopback, AnyFreePort));
        port = ((IPEndPoint)reservation.LocalEndPoint!).Port;
    }

    private GameServer Start(TimeSpan later = default)
    {
        // Few rounds for the hash of a password ("SecretRounds") make logins fast.
        var settings = changeSettings(new()
        {
            Port = port, Data = File, Zone = TimeZoneInfo.Utc, ClockOffset = clockOffset, Seed = 1,
            Inhabitants = 12, Developers = ["*"], SecretRounds = 10, DetectsUntrackedChanges = true,
            Log = line => { lock (Log) Log.Add(line); },
        });
        settings = settings with { ClockOffset = settings.ClockOffset + later };
        var server = Task.Run(() => GameServer.Start(settings, tables)).GetAwaiter().GetResult();
        port = server.Address.Port;
        return server;
    }
}

/// <summary>
/// A player without the game's client: sends any calls to the server, also such that the client would never send, and returns the replies as
/// they come.
/// </summary>
public sealed class Caller : IDisposable
{
    private readonly HttpClient http;

    public Caller(Uri server, string token)
    {
        http = NewClient(server);
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", token);
        Token = token;
    }

    public string Token { get; }
    public string Uid { get; private init; } = "";

    public static Caller Login(Uri server, string name, string secret)
    {
        using var http = NewClient(server);
        using var reply = http.PostAsync("login", Body(JsonSerializer.Serialize(new { name, secret }))).GetAwaiter().GetResult();
        using var login = JsonDocument.Parse(reply.Content.ReadAsStringAsync().GetAwaiter().GetResult());
        string Field(string name) => login.RootElement.GetProperty(name).GetString()!;
        if (reply.StatusCode != HttpStatusCode.OK) throw new InvalidOperationException(Field("msg"));
        return new(server, Field("token")) { Uid = Field("uid") };
    }

    /// <summary>Makes a call and returns the data of its reply. Throws if the server refuses the call.</summary>
    /// <param name="id">The name of the call, such as "wallet.getmyitembyids".</param>
    /// <param name="request">The parameters: an object, or a text that is already JSON.</param>
    public T Call<T>(string id, object? request = null)
    {
        var reply = Ask<T>(id, request);
        return reply.code == httpRes.Ok ? reply.data! : throw new InvalidOperationException($"{id}: {reply.msg}");
    }

    public void Call(string id, object? request = null) => Call<object>(id, request);

    /// <summary>The message with which the server refuses a call; empty if it accepts the call.</summary>
    public string Refusal(string id, object? request = null) => Ask<object>(id, request).msg;

    /// <summary>The complete reply, also if the server refuses the call.</summary>
    public RPCInfo<T> Ask<T>(string id, object? request = null)
    {
        var (status, body) = Post("call/" + id, request as string ?? Json.Write(request ?? new { }));
        if (status != HttpStatusCode.OK) throw new HttpRequestException($"{id}: {status} {body}", inner: null, status);
        using var message = JsonDocument.Parse(body);
        return message.RootElement.GetProperty("reply").Deserialize<RPCInfo<T>>(Json.Options)!;
    }

    public (HttpStatusCode Status, string Body) Post(string path, string body) => Task.Run(() => PostAsync(path, body)).GetAwaiter().GetResult();

    public async Task<(HttpStatusCode Status, string Body)> PostAsync(string path, string body)
    {
        using var reply = await http.PostAsync(path, Body(body));
        return (reply.StatusCode, await reply.Content.ReadAsStringAsync());
    }

    /// <summary>How many of an item the player has.</summary>
    public long Items(int id) => Call<List<HttpItemInfo>>("wallet.getmyitembyids", new { id = new[] { id } })[0].count;

    public void Dispose() => http.Dispose();

    /// <summary>Without a proxy, because the server is on this computer.</summary>
    private static HttpClient NewClient(Uri server) => new(new SocketsHttpHandler { UseProxy = false }) { BaseAddress = server };

    private static StringContent Body(string text) => new(text, Encoding.UTF8, "application/json");
}
