using System.Collections.Concurrent;
using System.Globalization;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Microsoft.Data.Sqlite;

namespace Toybox.Server;

/// <summary>A login that is valid until a given time. An account has at most one.</summary>
internal sealed class Session(long account, string name, byte[] token)
{
    public long Account => account;
    public string Name => name;
    public byte[] Token => token;
    public long Until;
}

/// <summary>A client that only renews its session says which notices it has seen.</summary>
internal sealed record LoginRequest(string name, string secret, long? seen = null);

internal sealed record LoginReply(string token, string uid, bool created, long seen);

/// <summary>
/// Logins. The first login with a name creates the account. The file keeps only hashes of secrets and tokens, so reading the file gives no
/// access to accounts.
/// </summary>
internal sealed class Sessions(World world, Accounts accounts, ReaderPool readers, Journal journal, LoginLimits limits)
{
    private const int SaltBytes = 16;

    private readonly ConcurrentDictionary<string, Session> byToken = new();
    private readonly SemaphoreSlim hashing = new(Math.Max(1, Environment.ProcessorCount / 2));

    public async Task<LoginReply> Login(LoginRequest request, IPAddress from)
    {
        string name = request.name.Trim();
        Refusal.If(name.Length is 0 or > 64 || name.Any(char.IsControl), "用户名不正确");
        Refusal.If(request.secret.Length is 0 or > 256, "密码不正确");
        bool created = false;
        var known = Find(name);
        if (known == null)
        {
            limits.NewAccount(from);
            created = await Create(name, request.secret);
            known = Find(name)!;
        }
        if (!created)
        {
            // Asked again afterwards, because many guesses may be on their way at once.
            limits.Guess(from, name, isWrong: false);
            bool isWrong = !await Matches(known.Value, request.secret);
            limits.Guess(from, name, isWrong);
            Refusal.If(isWrong, "密码错误");
        }

        string token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));
        var session = new Session(known.Value.Id, name, Hash(token)) { Until = world.Clock.Now + (long)world.Settings.SessionLife.TotalMilliseconds };
        Connection? old = null;
        long seen = await accounts.RunInOrder(session.Account, 0, player =>
        {
            old = player.Connection;
            player.Connection = null;
            player.Calls.Restart();
            accounts.BeginDayIfDue(player, isOnline: true);
            long start = request.seen ?? player.Notices.BeginSession();
            player.AddDatabaseChange(database => database.Execute("UPDATE account SET token = ?2, until = ?3 WHERE id = ?1", session.Account,
                session.Token, session.Until));
            return (start, player.Accept());
        });
        // A client that only renews its session still has its old socket. It may reconnect after this one is closed.
        if (request.seen == null) old?.Close(Connection.Replaced);
        else old?.Close();
        foreach (var (key, other) in byToken)
            if (other.Account == session.Account) byToken.TryRemove(key, out _);
        byToken[token] = session;
        return new(token, session.Account.ToString(CultureInfo.InvariantCulture), created, seen);
    }

    /// <summary>The session of a token. A session that has expired is still found, with <paramref name="ended"/> set.</summary>
    public Session? Of(string? token, out bool ended)
    {
        ended = false;
        if (token is not { Length: 64 }) return null;
        if (!byToken.TryGetValue(token, out var session))
        {
            byte[] hash = Hash(token);
            session = readers.Read(database => database.All("SELECT id, name, until FROM account WHERE token = ?1",
                row => new Session(row.GetInt64(0), row.GetString(1), hash) { Until = row.GetInt64(2) }, hash)).FirstOrDefault();
            if (session == null) return null;
            byToken[token] = session;
        }
        ended = !KeepAlive(session);
        return ended ? null : session;
    }

    /// <summary>Extends the session on each use; false when it has expired.</summary>
    public bool KeepAlive(Session session)
    {
        long now = world.Clock.Now, life = (long)world.Settings.SessionLife.TotalMilliseconds;
        if (session.Until < now) return false;
        // Saved only now and then: if a crash loses an extension, the client renews the session. No session lasts longer than the lifetime
        // in the settings.
        if (session.Until - now > life * 3 / 4 && session.Until - now <= life) return true;
        session.Until = now + life;
        var changes = new Changes(session.Account);
        changes.AddDatabaseChange(database => database.Execute("UPDATE account SET until = ?2 WHERE token = ?1", session.Token, session.Until));
        _ = journal.Write(changes);
        return true;
    }

    /// <summary>The salt and hash of a secret, for accounts that weren't created by a login.</summary>
    public static (byte[] Salt, byte[] Hash) Protect(string secret, int rounds)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(SaltBytes);
        return (salt, Stretch(secret, salt, rounds));
    }

    public void Tidy()
    {
        foreach (var (token, session) in byToken)
            if (session.Until < world.Clock.Now) byToken.TryRemove(token, out _);
    }

    private readonly record struct Known(long Id, byte[]? Salt, byte[]? Secret, int Rounds);

    private Known? Find(string name) => readers.Read(database => database.All("SELECT id, salt, secret, rounds FROM account WHERE name = ?1",
        row => (Known?)new Known(row.GetInt64(0), row[1] as byte[], row[2] as byte[], row.GetInt32(3)), name)).FirstOrDefault();

    /// <summary>False when another client has just created an account with this name.</summary>
    private async Task<bool> Create(string name, string secret)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(SaltBytes);
        int rounds = world.Settings.SecretRounds;
        byte[] hash = await StretchInTurn(secret, salt, rounds);
        long id = accounts.NextId(), now = world.Clock.Now;
        try
        {
            await accounts.Create(id, name, false, database => database.Execute(
                "INSERT INTO account (id, name, salt, secret, rounds, created) VALUES (?1, ?2, ?3, ?4, ?5, ?6)", id, name, salt, hash, rounds, now));
            return true;
        }
        catch (SqliteException e) when (e.SqliteErrorCode == 19)
        {
            return false;
        }
    }

    private async Task<bool> Matches(Known account, string secret) =>
        account is { Salt: not null, Secret: not null } &&
        CryptographicOperations.FixedTimeEquals(await StretchInTurn(secret, account.Salt, account.Rounds), account.Secret);

    private async Task<byte[]> StretchInTurn(string secret, byte[] salt, int rounds)
    {
        await hashing.WaitAsync();
        try
        {
            return Stretch(secret, salt, rounds);
        }
        finally
        {
            hashing.Release();
        }
    }

    private static byte[] Stretch(string secret, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(secret, salt, rounds, HashAlgorithmName.SHA512, 32);

    private static byte[] Hash(string token) => SHA256.HashData(Encoding.ASCII.GetBytes(token));
}
