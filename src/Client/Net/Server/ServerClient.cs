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

    /// <summary>
    /// Whether nobody knows if the call was executed: the server can't be reached,
    /// has an internal error, or has closed the session. The player sees the message.
    /// </summary>
    public bool IsUnanswered => status is 0 or (int)HttpStatusCode.Unauthorized or >= 500;

    /// <summary>The server's own error code, which is more precise than the status.</summary>
    public int Code { get; init; }
}

/// <param name="Created">Whether this login has created the account.</param>
public sealed record ServerSession(string UserName, string UserId, string AuthToken, bool Created);

/// <summary>The reply to a call.</summary>
/// <param name="Payload">A JSON text with the result code and the data.</param>
/// <param name="IsOutdated">Whether newer notifications have arrived before the reply, so that it contains an old state.</param>
public sealed record RpcReply(string Payload, bool IsOutdated = false)
{
    /// <summary>Whether the call has changed the account, now or when it was first sent.</summary>
    internal bool HasChanged { get; init; }

    /// <summary>
    /// Whether the server has returned the stored reply of an earlier, identical call,
    /// perhaps from another day. Then this call has changed nothing.
    /// </summary>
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
    /// <summary>The server's codes for a session that has expired, and for a call that only newer servers know.</summary>
    private const int SessionEnded = 440, UnknownCall = 404;

    /// <param name="seen">The id of the newest notification at the time of the login.</param>
    private sealed record LoginReply(string token, string uid, bool created, long seen);

    private readonly NetworkSettings settings = GameContext.Current.Get<NetworkSettings>();
    private readonly HttpClient http;
    private readonly CertificateCheck certificateCheck = new();
    private CallKeys keys = new();

    /// <summary>The password of the login, to renew the session.</summary>
    private string password = "";

    /// <summary>The number of the last call in this session.</summary>
    private long callNumber;

    /// <summary>The renewal of the session, while it runs.</summary>
    private Task? renewal;

    public ServerClient()
    {
        // The password would be readable on the way.
        if (settings.Address.Scheme != Uri.UriSchemeHttps && !settings.Address.IsLoopback)
            throw new InvalidOperationException("A server beyond this computer must be reached over https.");
        var handler = new SocketsHttpHandler
        {
            Proxy = OutsideProxy.Instance, ConnectTimeout = TimeSpan.FromSeconds(10), MaxConnectionsPerServer = 8,
            // The game server never redirects. If another program does, the password must not follow.
            AllowAutoRedirect = false,
            SslOptions = new() { RemoteCertificateValidationCallback = certificateCheck.Accepts },
        };
        // CallLimit limits the time of each call instead, by the game's clock.
        http = new(handler) { BaseAddress = settings.Address, Timeout = Timeout.InfiniteTimeSpan };
    }

    public ServerSession? Session { get; private set; }

    /// <summary>The id of the last notification that was passed on.</summary>
    public long Seen { get; private set; }

    /// <summary>Receives every notification once, in order, before the call that brought it completes.</summary>
    public event Action<Notification>? Notified;

    /// <summary>Raised when another client has logged in with this account, or when an older copy of the world was restored.</summary>
    public event Action? Replaced;

    /// <param name="password">If it's empty, this computer's key opens the account. At home the name is enough.</param>
    public Task<ServerSession> Login(string userName, string password) => Login(userName, password, seen: null);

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
            keys.HandleAnswered(call, reply.HasChanged);
            return reply;
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            keys.KeepUnanswered(call);
            throw;
        }
    }

    /// <summary>For automatic reads and saves, which may run twice. They don't affect the keys of the player's unanswered calls.</summary>
    public Task<RpcReply> RpcWithoutKey(string id, string payload) => RpcInSession(id, payload, key: "");

    /// <summary>Makes a call. If the session has expired, renews it and makes the call again.</summary>
    private async Task<RpcReply> RpcInSession(string id, string payload, string key)
    {
        if (renewal != null) await renewal;
        var sessionOfCall = Session;
        var (status, body) = await Send(id, payload, key);
        await WaitForLag();
        if (status == (int)HttpStatusCode.Unauthorized)
        {
            // If the session was renewed during this call, the server accepts only the new one.
            bool isRenewed = renewal != null || Session != sessionOfCall;
            if (isRenewed || ErrorOf(status, body).Code == SessionEnded)
            {
                if (Session == sessionOfCall) await (renewal ??= RenewSession());
                (status, body) = await Send(id, payload, key);
            }
        }
        if (status == (int)HttpStatusCode.OK && TryReadReply(body) is { } reply) return reply;
        var error = ErrorOf(status, body);
        // Only the game server's errors have a code. If another program has taken its port, that counts as no reply, until the server is back.
        if (error.Code == 0) throw new ServerError(error.Message);
        if (status == (int)HttpStatusCode.Unauthorized) Replaced?.Invoke();
        throw error;
    }

    /// <summary>Null if the text isn't a reply of the game server.</summary>
    private RpcReply? TryReadReply(byte[] message)
    {
        try
        {
            return ReadMessage(message) is { Payload.Length: > 0 } reply ? reply : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private async Task WaitForLag()
    {
        if (settings.Lag <= 0) return;
        double arrival = GameClock.Current.RealTime + settings.Lag;
        await GameTask.WaitUntil(() => GameClock.Current.RealTime >= arrival);
    }

    /// <summary>Makes a call and returns the reply's data. A refusal is thrown as an error.</summary>
    public async Task<T> Ask<T>(string id, object request)
    {
        var reply = await RpcWithoutKey(id, JsonSerializer.Serialize(request, Json.RequestOptions));
        var answer = Json.Read<RPCInfo<T>>(reply.Payload)!;
        return answer.code == httpRes.Ok ? answer.data! : throw new ServerError(answer.msg, answer.code);
    }

    public Task<ServerAccount> Account() => Ask<ServerAccount>("user.Account", new { });
    public Task<List<ServerUser>> Users(params IEnumerable<string> ids) => Ask<List<ServerUser>>("user.Users", new { ids });

    /// <summary>
    /// Passes on the notifications in a message from the server, and returns the reply in it. The message is a JSON object with the
    /// members "reply", "notices", "at" (the id of the newest notification when the reply was made), "changed" and "again". It is
    /// read token by token, because a reply can be large: its text is copied without being parsed here.
    /// </summary>
    internal RpcReply ReadMessage(byte[] message)
    {
        string reply = "";
        // A reply without "at" never counts as outdated.
        long newestNotice = long.MaxValue;
        bool hasChanged = false, isRepeated = false;
        JsonDocument? notices = null;
        var json = new Utf8JsonReader(message);
        json.Read();
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            bool isReply = json.ValueTextEquals("reply"), isNotices = json.ValueTextEquals("notices"), isAt = json.ValueTextEquals("at");
            // These two are only there when they are true.
            hasChanged |= json.ValueTextEquals("changed");
            isRepeated |= json.ValueTextEquals("again");
            json.Read();
            if (isNotices)
            {
                notices = JsonDocument.ParseValue(ref json);
                continue;
            }
            if (isAt) newestNotice = json.GetInt64();
            long start = json.TokenStartIndex;
            json.Skip();
            if (isReply) reply = Encoding.UTF8.GetString(message, (int)start, (int)(json.BytesConsumed - start));
        }
        if (notices != null) PassOn(notices);
        return new(reply, IsOutdated: newestNotice < Seen) { HasChanged = hasChanged, IsRepeated = isRepeated };
    }

    private void PassOn(JsonDocument notices)
    {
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
    }

    public void Dispose() => http.Dispose();

    /// <param name="seen">When a session is renewed, the id of the last notification that was received; null for a new login.</param>
    private async Task<ServerSession> Login(string userName, string password, long? seen)
    {
        string body = JsonSerializer.Serialize(await MakeLoginRequest(userName, password, seen), Json.RequestOptions);
        var (status, reply) = await Post(name: "login", address: "login", body);
        // At a wrong address, another program may answer, also with the status OK.
        var login = status == (int)HttpStatusCode.OK ? TryRead<LoginReply>(reply) : null;
        if (login is not { token: not null, uid: not null }) throw ErrorOf(status, reply);
        this.password = password;
        // While a session is being renewed, newer notifications may have arrived than the reply mentions.
        if (seen == null) Seen = login.seen;
        if (login.uid != Session?.UserId) keys = new();
        callNumber = 0;
        return Session = new(userName, login.uid, login.token, login.created);
    }

    private async Task<object> MakeLoginRequest(string name, string password, long? seen) => password.Length > 0 && !settings.IsAtHome
        ? new { name, secret = password, seen }
        : new { name, proof = await Prove(name), owner = settings.OwnerSecret, seen };

    /// <summary>
    /// Proves to the server that this computer has its key. At home the proof isn't needed, but the server stores the key, so that it opens the
    /// account when the world is shared with friends.
    /// </summary>
    private async Task<KeyProof?> Prove(string name)
    {
        var key = GameContext.Current.Get<ComputerKey>();
        if (key.PublicHalf is not { } publicHalf)
            return settings.IsAtHome ? null : throw new ServerError($"存档文件夹里的 {ComputerKey.FileName} 读写不了。\n请重试，或者用密码登录");
        string body = JsonSerializer.Serialize(new { name, key = publicHalf }, Json.RequestOptions);
        var (status, reply) = await Post(name: "challenge", address: "challenge", body);
        if (TryRead<LoginChallenge>(reply) is not { challenge: not null } challenge)
            throw ErrorOf(status, reply) is { Code: not UnknownCall } error ? error : new ServerError("服务器的版本比较旧，请服主先更新游戏");
        string host = KeyProof.HostOf(settings.Address);
        byte[] text = KeyProof.TextOf(host, challenge.challenge);
        return new(host, challenge.challenge, publicHalf, key.Sign(text), GameContext.Current.Get<OldKeyFile>().Hide(name, challenge, text));
    }

    /// <summary>Renews an expired session without involving the player.</summary>
    private async Task RenewSession()
    {
        try
        {
            await Login(Session!.UserName, password, Seen);
        }
        finally
        {
            renewal = null;
        }
    }

    private Task<(int Status, byte[] Body)> Send(string id, string payload, string key)
    {
        callNumber++;
        string address = string.Create(CultureInfo.InvariantCulture, $"call/{Uri.EscapeDataString(id)}?n={callNumber}&seen={Seen}&key={key}");
        return Post(id, address, payload);
    }

    /// <param name="name">Names the call when a test has waited too long for it.</param>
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
            throw new ServerError(limit.Token.IsCancellationRequested ? "服务器没有回应" : ReasonOf(e), status: 0, e);
        }
        finally
        {
            // The game's own server can answer before this method has returned its task. The caller may
            // still be opening a screen then, so let the reply arrive a moment later.
            await Task.Yield();
        }
    }

    /// <summary>Why the server can't be reached, as a text for the player.</summary>
    private string ReasonOf(Exception failure)
    {
        bool isInsecure = failure is HttpRequestException { HttpRequestError: HttpRequestError.SecureConnectionError };
        return isInsecure ? certificateCheck.Problem ?? "和服务器建立不了加密连接" : "连接不上服务器";
    }

    private static ServerError ErrorOf(int status, byte[] body)
    {
        if (TryRead<httpRes>(body) is { msg.Length: > 0 } reply) return new(reply.msg, status) { Code = reply.code };
        // A web server or tunnel may stand before the game server. These are its answers while that one is off.
        bool isServerOff = status > (int)HttpStatusCode.InternalServerError;
        return new(isServerOff ? "连接不上服务器" : "这个地址上的不是游戏服务器", status);
    }

    /// <summary>Null if the text isn't JSON of this type.</summary>
    private static T? TryRead<T>(byte[] json) where T : class
    {
        try
        {
            return JsonSerializer.Deserialize<T>(json, Json.Options);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}

/// <summary>The time limit of a call: a cancellation token that fires after some seconds of the game's real time. Tests control that clock.</summary>
internal sealed class CallLimit : IDisposable
{
    /// <summary>"limit" cancels the call when its time is over. "done" ends the waiting when the call was faster.</summary>
    private readonly CancellationTokenSource limit = new(), done = new();

    public CallLimit(double seconds) => CancelAt(GameClock.Current.RealTime + seconds).Forget();

    public CancellationToken Token => limit.Token;

    public void Dispose()
    {
        // "limit" isn't disposed: it has no timer, and nothing else to free.
        done.Cancel();
        done.Dispose();
    }

    private async Task CancelAt(double end)
    {
        await GameTask.WaitUntil(() => GameClock.Current.RealTime >= end, done.Token);
        await limit.CancelAsync();
    }
}
