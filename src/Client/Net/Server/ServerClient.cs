using System.Globalization;
using System.Net;
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json;

namespace Toybox.Client;

/// <summary>A call without a reply, or one that the server couldn't process.</summary>
public sealed class ServerError(string message, int status = 0, Exception? inner = null) : Exception(message, inner)
{
    /// <summary>The HTTP status; 0 when there was no reply.</summary>
    public int Status => status;

    /// <summary>The server can't be reached, has an internal error, or has closed the session. The player sees the message.</summary>
    public bool IsUnanswered => status is 0 or (int)HttpStatusCode.Unauthorized or >= 500;

    /// <summary>The server's own error code, which is more precise.</summary>
    public int Code { get; init; }
}

public sealed record ServerSession(string UserName, string UserId, string AuthToken, bool Created);

/// <summary>The raw reply to a call: the JSON text of its envelope. When it is overtaken by newer notifications, it contains an old state.</summary>
public sealed record RpcReply(string Payload, bool IsOutdated = false)
{
    /// <summary>The call has changed the account, now or when it was first sent.</summary>
    internal bool HasChanged { get; init; }

    /// <summary>The server has returned the stored reply of an earlier, identical call, perhaps from another day. This call has changed nothing.</summary>
    internal bool IsRepeated { get; init; }
}

/// <summary>A push message from the server. The content is JSON text.</summary>
public sealed record Notification(long Id, int Code, string Content);

/// <summary>
/// Calls the game server over HTTP. All methods must be called on the main thread, and complete
/// there. Calls may overlap: they are numbered, and the server answers them in this order.
/// </summary>
public sealed class ServerClient : IDisposable
{
    /// <summary>The server's code for a session that has expired.</summary>
    private const int SessionEnded = 440;

    private sealed record LoginReply(string token, string uid, bool created, long seen);

    private readonly NetworkSettings settings = GameContext.Current.Get<NetworkSettings>();
    private readonly HttpClient http;
    private readonly CertificateCheck certificate = new();
    private CallKeys keys = new();
    private string secret = "";
    private long number;
    private Task? renewing;

    public ServerClient()
    {
        if (settings.Address.Scheme != Uri.UriSchemeHttps && !settings.Address.IsLoopback)
            throw new InvalidOperationException("A server beyond this computer must be reached over https.");
        var handler = new SocketsHttpHandler
        {
            Proxy = OutsideProxy.Instance, ConnectTimeout = TimeSpan.FromSeconds(10), MaxConnectionsPerServer = 8,
            SslOptions = new() { RemoteCertificateValidationCallback = certificate.Accepts },
        };
        http = new(handler) { BaseAddress = settings.Address, Timeout = Timeout.InfiniteTimeSpan };
    }

    public ServerSession? Session { get; private set; }

    /// <summary>The id of the last notification that was passed on.</summary>
    public long Seen { get; private set; }

    /// <summary>Receives every notification once, in order, before the call that brought it completes.</summary>
    public event Action<Notification>? Notified;

    /// <summary>Another client has logged in with this account.</summary>
    public event Action? Replaced;

    public Task<ServerSession> Login(string userName, string password) => Login(userName, password, null);

    /// <summary>
    /// Makes a call for the player. The code in the reply says whether it succeeded. If a call
    /// gets no reply and is repeated, it is executed only once: see <see cref="CallKeys"/>.
    /// </summary>
    /// <param name="fight">The fight that the call reports, see <see cref="NetworkMgr.ReportOnce"/>.</param>
    public async Task<RpcReply> Rpc(string id, string payload, object? fight = null)
    {
        var call = keys.Begin(id, payload, fight);
        try
        {
            var reply = await RpcInSession(id, payload, call.Key);
            keys.Answered(call, reply.HasChanged);
            return reply;
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            keys.Unanswered(call);
            throw;
        }
    }

    /// <summary>For automatic reads and saves, which may run twice. They don't affect the keys of the player's unanswered calls.</summary>
    public Task<RpcReply> RpcWithoutKey(string id, string payload) => RpcInSession(id, payload, "");

    private async Task<RpcReply> RpcInSession(string id, string payload, string key)
    {
        if (renewing != null) await renewing;
        var asking = Session;
        var (status, body) = await Send(id, payload, key);
        double arrival = GameClock.Current.RealTime + settings.Lag;
        if (settings.Lag > 0) await GameTask.WaitUntil(() => GameClock.Current.RealTime >= arrival);
        // The session has expired; or it was renewed during this call, and the server accepts only the new one.
        if (status == (int)HttpStatusCode.Unauthorized && (renewing != null || Session != asking || Error(status, body).Code == SessionEnded))
        {
            if (Session == asking) await (renewing ??= Renew());
            (status, body) = await Send(id, payload, key);
        }
        if (status != (int)HttpStatusCode.OK)
        {
            if (status == (int)HttpStatusCode.Unauthorized) Replaced?.Invoke();
            throw Error(status, body);
        }
        return Open(body);
    }

    /// <summary>Makes a call and returns the reply's data. A refusal is thrown as an error.</summary>
    public async Task<T> Ask<T>(string id, object request)
    {
        var reply = Json.Read<RPCInfo<T>>((await RpcWithoutKey(id, JsonSerializer.Serialize(request, Json.RequestOptions))).Payload)!;
        return reply.code == httpRes.Ok ? reply.data! : throw new ServerError(reply.msg, reply.code);
    }

    public Task<ServerAccount> Account() => Ask<ServerAccount>("user.Account", new { });
    public Task<List<ServerUser>> Users(params IEnumerable<string> ids) => Ask<List<ServerUser>>("user.Users", new { ids });

    /// <summary>Processes the notifications in a message from the server, and returns its reply.</summary>
    internal RpcReply Open(byte[] message)
    {
        string reply = "";
        long at = long.MaxValue;
        bool hasChanged = false, isRepeated = false;
        JsonDocument? notices = null;
        var json = new Utf8JsonReader(message);
        json.Read();
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            bool isReply = json.ValueTextEquals("reply"), isNotices = json.ValueTextEquals("notices"), isAt = json.ValueTextEquals("at");
            hasChanged |= json.ValueTextEquals("changed");
            isRepeated |= json.ValueTextEquals("again");
            json.Read();
            if (isNotices)
            {
                notices = JsonDocument.ParseValue(ref json);
                continue;
            }
            if (isAt) at = json.GetInt64();
            long start = json.TokenStartIndex;
            json.Skip();
            if (isReply) reply = Encoding.UTF8.GetString(message, (int)start, (int)(json.BytesConsumed - start));
        }
        if (notices != null)
            using (notices)
                foreach (var notice in notices.RootElement.EnumerateArray())
                {
                    long id = notice.GetProperty("id").GetInt64();
                    // The socket and the replies both deliver notifications, so the same one may arrive twice.
                    if (id <= Seen) continue;
                    Seen = id;
                    var notification = new Notification(id, notice.GetProperty("code").GetInt32(), notice.GetProperty("content").GetRawText());
                    Guard.Run("notification " + notification.Code, Notified ?? (_ => { }), notification);
                }
        return new(reply, at < Seen) { HasChanged = hasChanged, IsRepeated = isRepeated };
    }

    public void Dispose() => http.Dispose();

    private async Task<ServerSession> Login(string userName, string password, long? seen)
    {
        string body = JsonSerializer.Serialize(new { name = userName, secret = password, seen }, Json.RequestOptions);
        var (status, reply) = await Post("login", "login", body);
        if (status != (int)HttpStatusCode.OK) throw Error(status, reply);
        var login = JsonSerializer.Deserialize<LoginReply>(reply, Json.Options)!;
        secret = password;
        // While a session is being renewed, newer notifications may have arrived than the reply mentions.
        if (seen == null) Seen = login.seen;
        if (login.uid != Session?.UserId) keys = new();
        number = 0;
        return Session = new(userName, login.uid, login.token, login.created);
    }

    /// <summary>Renews an expired session without involving the player.</summary>
    private async Task Renew()
    {
        try
        {
            await Login(Session!.UserName, secret, Seen);
        }
        finally
        {
            renewing = null;
        }
    }

    private Task<(int Status, byte[] Body)> Send(string id, string payload, string key) =>
        Post(id, string.Create(CultureInfo.InvariantCulture, $"call/{Uri.EscapeDataString(id)}?n={++number}&seen={Seen}&key={key}"), payload);

    private async Task<(int Status, byte[] Body)> Post(string name, string address, string body)
    {
        using var request = new HttpRequestMessage(HttpMethod.Post, address) { Content = new StringContent(body, Encoding.UTF8, "application/json") };
        if (Session != null) request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", Session.AuthToken);
        using var limit = new CallLimit(settings.CallLimit);
        using var work = ExternalWork.Current.Begin(name);
        try
        {
            using var response = await http.SendAsync(request, limit.Token);
            return ((int)response.StatusCode, await response.Content.ReadAsByteArrayAsync(limit.Token));
        }
        catch (Exception e) when (e is HttpRequestException or IOException or OperationCanceledException)
        {
            throw new ServerError(limit.Token.IsCancellationRequested ? "服务器没有回应" : WhyUnreached(e), 0, e);
        }
        finally
        {
            // A quick server answers before the call has returned, and its caller may still be opening a screen.
            await Task.Yield();
        }
    }

    private string WhyUnreached(Exception failure) => failure is HttpRequestException { HttpRequestError: HttpRequestError.SecureConnectionError }
        ? certificate.Objection ?? "和服务器建立不了加密连接"
        : "连接不上服务器";

    private static ServerError Error(int status, byte[] body)
    {
        try
        {
            var reply = JsonSerializer.Deserialize<httpRes>(body, Json.Options)!;
            return new(reply.msg, status) { Code = reply.code };
        }
        catch (JsonException)
        {
            return new("服务器的回答看不懂", status);
        }
    }
}

/// <summary>A cancellation token that fires after some seconds of the game's real time.</summary>
internal sealed class CallLimit : IDisposable
{
    private readonly CancellationTokenSource limit = new(), done = new();

    public CallLimit(double seconds) => Watch(GameClock.Current.RealTime + seconds).Forget();

    public CancellationToken Token => limit.Token;

    public void Dispose()
    {
        done.Cancel();
        done.Dispose();
    }

    private async Task Watch(double end)
    {
        await GameTask.WaitUntil(() => GameClock.Current.RealTime >= end, done.Token);
        await limit.CancelAsync();
    }
}
