using System.Buffers;
using System.Globalization;
using System.Net;
using System.Text.Json;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Primitives;

namespace Toybox.Server;

/// <summary>
/// The server's HTTP interface: POST /challenge, POST /login, POST /call/ID?n=NUMBER&amp;seen=NOTICE&amp;key=KEY, and the WebSocket at /socket.
/// "n" numbers the client's calls, "seen" is the last notice (a message about changed state) that it has applied, and a repeated call has the
/// same "key". The token is sent in a header, never in the URL.
/// </summary>
internal sealed class HttpFront(World world, Sessions sessions, Accounts accounts, CallHandler handler)
{
    private const string CallPath = "/call/";

    /// <summary>The code that tells a client to log in again with the same secret. It is sent with the HTTP status 401.</summary>
    private const int SessionEnded = 440;

    private const string SessionLost = "登录已失效，请重新登录";

    /// <summary>The length that <see cref="ReadBody"/> returns when the body was too large. The client then already has its answer.</summary>
    private const int TooLarge = -1;

    public Task Handle(HttpContext http)
    {
        // Web pages that somebody opens on this computer can send requests, too. The browser then adds this header; the game doesn't have it.
        if (http.Request.Headers.Origin.Count > 0) return Fail(http, 403, "没有权限");
        string path = http.Request.Path.Value ?? "";
        if (path.StartsWith(CallPath, StringComparison.Ordinal) && HttpMethods.IsPost(http.Request.Method))
            return AnswerCall(http, path[CallPath.Length..]);
        return path switch
        {
            "/challenge" when HttpMethods.IsPost(http.Request.Method) =>
                Answer<ChallengeRequest>(http, request => Task.FromResult<object>(sessions.Challenge(request))),
            "/login" when HttpMethods.IsPost(http.Request.Method) =>
                Answer<LoginRequest>(http, async request => await sessions.Login(request, ClientOf(http))),
            "/socket" when http.WebSockets.IsWebSocketRequest => Connect(http),
            _ => Fail(http, 404, "没有这个功能"),
        };
    }

    private async Task AnswerCall(HttpContext http, string id)
    {
        if (await SessionOf(http) is not { } session) return;
        if (!handler.HasCall(id))
        {
            await Fail(http, 404, "没有这个功能");
            return;
        }
        string key = http.Request.Query["key"].ToString();
        if (key.Length > StoredReplies.LongestKey)
        {
            await Fail(http, 400, "请求格式不正确");
            return;
        }
        byte[]? rented = null;
        try
        {
            (rented, int length) = await ReadBody(http);
            if (length == TooLarge) return;
            var query = http.Request.Query;
            byte[] reply = await handler.Handle(session, id, payload: rented.AsMemory(0, length), number: ToNumber(query["n"]),
                seenNotice: ToNumber(query["seen"]), key: key);
            await Send(http, 200, reply);
        }
        catch (OlderWorldException)
        {
            // The client knows a later state of the world than the file. It loads everything again when it logs in.
            await Fail(http, 401, SessionLost);
        }
        catch (Exception e) when (e is not OperationCanceledException and not BadHttpRequestException)
        {
            world.Settings.Log($"{id}: {e}");
            await Fail(http, 500, WorldFileException.MessageForPlayers(e));
        }
        finally
        {
            if (rented != null) ArrayPool<byte>.Shared.Return(rented);
        }
    }

    /// <summary>Answers a client that isn't logged in yet.</summary>
    private async Task Answer<TRequest>(HttpContext http, Func<TRequest, Task<object>> answer) where TRequest : class
    {
        var (body, length) = await ReadBody(http);
        try
        {
            if (length == TooLarge) return;
            object reply = await answer(Call.ReadRequest<TRequest>(body.AsSpan(0, length)));
            await Send(http, 200, JsonSerializer.SerializeToUtf8Bytes(reply, Json.Options));
        }
        catch (Refusal e)
        {
            await Fail(http, 403, e.Message);
        }
        catch (JsonException)
        {
            await Fail(http, 400, "请求格式不正确");
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            world.Settings.Log("login: " + e);
            await Fail(http, 500, WorldFileException.MessageForPlayers(e));
        }
        finally
        {
            // The buffer may hold a password, so it is cleared.
            ArrayPool<byte>.Shared.Return(body, clearArray: true);
        }
    }

    /// <summary>Turns the request into a WebSocket, and keeps it until the client is gone.</summary>
    private async Task Connect(HttpContext http)
    {
        if (await SessionOf(http) is not { } session) return;
        using var socket = await http.WebSockets.AcceptWebSocketAsync(new WebSocketAcceptContext
        {
            KeepAliveInterval = TimeSpan.FromSeconds(15), KeepAliveTimeout = TimeSpan.FromSeconds(15),
        });
        var connection = new Connection(socket, session, sessions, handler, world.Settings) { Since = world.Clock.Now };
        Connection? oldConnection = null;
        await accounts.Change(session.Account, player =>
        {
            oldConnection = player.Connection;
            player.Connection = connection;
            player.Part<Profile>().lastOnline = world.Clock.Now;
        });
        oldConnection?.Close();
        try
        {
            await connection.Run();
        }
        finally
        {
            world.Chat.Leave(connection);
            await accounts.Change(session.Account, player =>
            {
                // The client may already have reconnected with a new socket.
                if (player.Connection != connection) return;
                player.Connection = null;
                player.Part<Profile>().lastOffline = world.Clock.Now;
            });
        }
    }

    /// <summary>
    /// The session of the calling client. If there is none, the client gets an error. Its code says whether the session has expired,
    /// because then the client renews it. It doesn't renew a session that another login has replaced.
    /// </summary>
    private async Task<Session?> SessionOf(HttpContext http)
    {
        var session = sessions.Find(Token(http), out bool hasExpired);
        if (session == null) await Fail(http, 401, SessionLost, hasExpired ? SessionEnded : 401);
        return session;
    }

    /// <summary>The whole body in a rented array, which the caller must return.</summary>
    private async Task<(byte[] Body, int Length)> ReadBody(HttpContext http)
    {
        int limit = world.Settings.LargestRequest, length = 0;
        byte[] body = ArrayPool<byte>.Shared.Rent((int)Math.Clamp(http.Request.ContentLength ?? 1024, 256, limit));
        // A body that says it is too large isn't read at all.
        if (http.Request.ContentLength > limit) length = limit + 1;
        while (length <= limit)
        {
            if (length == body.Length)
            {
                byte[] larger = ArrayPool<byte>.Shared.Rent(length * 2);
                body.CopyTo(larger, 0);
                ArrayPool<byte>.Shared.Return(body, clearArray: true);
                body = larger;
            }
            int read = await http.Request.Body.ReadAsync(body.AsMemory(length), http.RequestAborted);
            if (read == 0) return (body, length);
            length += read;
        }
        // To keep the connection, the server would have to read the rest of the body.
        http.Response.Headers.Connection = "close";
        await Fail(http, 413, "请求太大");
        return (body, TooLarge);
    }

    /// <summary>The client's address. A web server that passes his requests on adds it to a header, as the last.</summary>
    private IPAddress ClientOf(HttpContext http)
    {
        var sender = http.Connection.RemoteIpAddress!;
        string last = http.Request.Headers["X-Forwarded-For"].ToString().Split(',')[^1].Trim();
        bool isPassedOn = world.Settings.Host != null && IPAddress.IsLoopback(sender);
        return isPassedOn && IPAddress.TryParse(last, out var client) ? client : sender;
    }

    private static string? Token(HttpContext http)
    {
        const string Scheme = "Bearer ";
        string header = http.Request.Headers.Authorization.ToString();
        return header.StartsWith(Scheme, StringComparison.Ordinal) ? header[Scheme.Length..] : null;
    }

    /// <summary>0 when the text is no number.</summary>
    private static long ToNumber(StringValues text) =>
        long.TryParse(text.ToString(), NumberStyles.None, CultureInfo.InvariantCulture, out long number) ? number : 0;

    /// <param name="code">The code in the body, if it isn't the HTTP status.</param>
    private static Task Fail(HttpContext http, int status, string message, int? code = null) =>
        Send(http, status, JsonSerializer.SerializeToUtf8Bytes(new { code = code ?? status, msg = message }, Json.Options));

    private static Task Send(HttpContext http, int status, byte[] body)
    {
        http.Response.StatusCode = status;
        http.Response.ContentType = "application/json; charset=utf-8";
        http.Response.ContentLength = body.Length;
        return http.Response.Body.WriteAsync(body).AsTask();
    }
}
