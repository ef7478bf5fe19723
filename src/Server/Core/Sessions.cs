using System.Collections.Concurrent;
using System.Globalization;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Microsoft.Data.Sqlite;

namespace Toybox.Server;

/// <summary>A login that is valid until a given time. An account has at most one.</summary>
internal sealed class Session(long account, string name, byte[] tokenHash)
{
    public long Account => account;
    public string Name => name;

    /// <summary>The hash of the token that the client sends with each call.</summary>
    public byte[] TokenHash => tokenHash;

    /// <summary>When the session expires, in milliseconds since 1970.</summary>
    public long Until;
}

/// <param name="key">The public half of the key of the player's computer.</param>
internal sealed record ChallengeRequest(string name, byte[] key);

/// <param name="secret">The password, if the player has typed one.</param>
/// <param name="proof">Otherwise, the key of his computer.</param>
/// <param name="owner">Only for a game's own server: its <see cref="ServerSettings.OwnerSecret"/>.</param>
/// <param name="seen">The last notice that the client has seen. Only a client that renews its session sends it.</param>
internal sealed record LoginRequest(string name, string? secret = null, KeyProof? proof = null, string? owner = null, long? seen = null);

/// <param name="created">The login has created the account.</param>
/// <param name="seen">Notices up to this number aren't sent to the client any more.</param>
internal sealed record LoginReply(string token, string uid, bool created, long seen);

/// <summary>
/// Logins. The first login with a name creates the account. The file keeps only hashes of secrets and tokens, so reading the file gives no
/// access to accounts.
/// </summary>
internal sealed class Sessions(World world, Accounts accounts, ReaderPool readers, Journal journal, LoginLimits limits, LoginKeys keys)
{
    private const int SaltBytes = 16, TokenBytes = 32;

    /// <summary>The token is written with two hexadecimal digits for each byte.</summary>
    private const int TokenLength = 2 * TokenBytes;

    /// <summary>The database's error when a unique column already has the value.</summary>
    private const int SqliteConstraint = 19;

    private readonly ConcurrentDictionary<string, Session> byToken = new();

    /// <summary>Hashing a secret takes long on purpose, so logins use at most half of the processor's cores.</summary>
    private readonly SemaphoreSlim hashing = new(Math.Max(1, Environment.ProcessorCount / 2));

    public LoginChallenge Challenge(ChallengeRequest request)
    {
        var account = FindAccount(request.name.Trim());
        bool isOpened = account?.HasKey(LoginKeys.HashOf(request.key)) == true;
        return new(keys.Challenge, isOpened ? null : account?.Salt, account?.Rounds ?? 0);
    }

    public async Task<LoginReply> Login(LoginRequest request, IPAddress client)
    {
        string name = request.name.Trim();
        Refusal.If(name.Length is 0 or > 64 || name.Any(char.IsControl), "账号名不正确");
        // The server at home lets only the game past this line that has started it. That game opens every account by its name.
        bool isAtHome = world.Settings.OwnerSecret != null;
        Refusal.If(isAtHome && !IsOwner(request.owner), "这个世界没有开放");
        string? key = request.proof == null ? null : keys.Check(request.proof);
        Refusal.If(!isAtHome && key == null && request.secret is not { Length: > 0 and <= 256 }, "密码不正确");
        var account = FindAccount(name);
        bool created = account == null;
        if (account == null)
        {
            limits.CountNewAccount(client);
            account = await Create(name, request.secret, key);
        }
        else if (!isAtHome && !account.HasKey(key))
        {
            if (request.proof != null) await CheckOldKeys(account, name, request.proof, client);
            else await CheckPassword(account, name, request.secret!, client);
        }

        // From now on, the key opens the account. At home, that is for the day when the world is shared.
        string newKey = key == null || account.HasKey(key) ? "" : key + " ";
        string token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(TokenBytes));
        long until = world.Clock.Now + (long)world.Settings.SessionLife.TotalMilliseconds;
        var session = new Session(account.Id, name, HashToken(token)) { Until = until };
        Connection? oldConnection = null;
        long seen = await accounts.RunInOrder(session.Account, number: 0, player =>
        {
            oldConnection = player.Connection;
            player.Connection = null;
            player.Calls.Restart();
            accounts.BeginDayIfDue(player, isOnline: true);
            long lastSeen = request.seen ?? player.Notices.BeginSession();
            player.AddDatabaseChange(database => database.Execute("UPDATE account SET token = ?2, until = ?3, keys = keys || ?4 WHERE id = ?1",
                session.Account, session.TokenHash, session.Until, newKey));
            return (lastSeen, player.Accept());
        });
        // "Replaced" tells a client that another one has taken its place, so it doesn't reconnect. A client that only renews its session is
        // still the same, and may reconnect.
        bool isRenewal = request.seen != null;
        if (isRenewal) oldConnection?.Close();
        else oldConnection?.Close(Connection.Replaced);
        foreach (var (oldToken, other) in byToken)
            if (other.Account == session.Account) byToken.TryRemove(oldToken, out _);
        byToken[token] = session;
        return new(token, session.Account.ToString(CultureInfo.InvariantCulture), created, seen);
    }

    /// <summary>The session of a token; null when there is none, or when it has expired.</summary>
    /// <param name="hasExpired">Tells an expired session from none at all.</param>
    public Session? Find(string? token, out bool hasExpired)
    {
        hasExpired = false;
        if (token is not { Length: TokenLength }) return null;
        if (!byToken.TryGetValue(token, out var session))
        {
            byte[] hash = HashToken(token);
            session = readers.Read(database => database.Query("SELECT id, name, until FROM account WHERE token = ?1",
                row => new Session(row.GetInt64(0), row.GetString(1), hash) { Until = row.GetInt64(2) }, hash)).FirstOrDefault();
            if (session == null) return null;
            byToken[token] = session;
        }
        hasExpired = !KeepAlive(session);
        return hasExpired ? null : session;
    }

    /// <summary>Extends the session on each use; false when it has expired.</summary>
    public bool KeepAlive(Session session)
    {
        long now = world.Clock.Now, life = (long)world.Settings.SessionLife.TotalMilliseconds;
        if (session.Until < now) return false;
        // Extended only when a quarter of its life has passed, because each extension is stored. If more than a full life is left, the
        // settings or the clock have changed, and the session is shortened.
        long left = session.Until - now;
        if (left > life * 3 / 4 && left <= life) return true;
        session.Until = now + life;
        var changes = new Changes(session.Account);
        changes.AddDatabaseChange(database => database.Execute("UPDATE account SET until = ?2 WHERE token = ?1", session.TokenHash, session.Until));
        // Nobody waits for the disk: if a crash loses the extension, the client renews the session.
        _ = journal.Write(changes);
        return true;
    }

    public void RemoveExpired()
    {
        foreach (var (token, session) in byToken)
            if (session.Until < world.Clock.Now) byToken.TryRemove(token, out _);
    }

    /// <summary>What a login needs to know of an account. Its password opens it, or one of its keys.</summary>
    /// <param name="Keys">The hashes of the keys, each with a space after it.</param>
    private sealed record StoredAccount(long Id, byte[]? Salt, byte[]? SecretHash, int Rounds, string Keys)
    {
        public bool HasKey(string? key) => key != null && Keys.Contains(key, StringComparison.Ordinal);
    }

    /// <summary>Null if there is none, or if it belongs to an inhabitant, a player whom the server has invented.</summary>
    private StoredAccount? FindAccount(string name) => readers.Read(database =>
        database.Query("SELECT id, salt, secret, rounds, keys FROM account WHERE name = ?1 AND invented = 0",
            row => new StoredAccount(row.GetInt64(0), row[1] as byte[], row[2] as byte[], row.GetInt32(3), row.GetString(4)), name)).FirstOrDefault();

    private async Task<StoredAccount> Create(string name, string? password, string? key)
    {
        Refusal.If(password != null && IsTypedWithInputMethod(password), "密码里有汉字或全角符号。请关掉中文输入法，再输入一遍");
        byte[]? salt = null, hash = null;
        int rounds = world.Settings.SecretRounds;
        if (password != null)
        {
            salt = RandomNumberGenerator.GetBytes(SaltBytes);
            hash = await HashSecret(password, salt, rounds);
        }
        var account = new StoredAccount(accounts.NextId(), salt, hash, rounds, key == null ? "" : key + " ");
        long now = world.Clock.Now;
        try
        {
            await accounts.Create(account.Id, name, isInhabitant: false, database => database.Execute(
                "INSERT INTO account (id, name, salt, secret, rounds, keys, created) VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7)",
                account.Id, name, salt, hash, rounds, account.Keys, now));
            return account;
        }
        catch (SqliteException e) when (e.SqliteErrorCode == SqliteConstraint)
        {
            // An inhabitant has the name, or another client has just created the account.
            throw new Refusal("账号名已被占用");
        }
    }

    /// <summary>
    /// Whether a password has Chinese characters or signs. Players type their names with an input method, and forget to switch it off: the keys
    /// "woaini1314" then become 我爱你314, but they see only dots, and couldn't log in later without it.
    /// </summary>
    private static bool IsTypedWithInputMethod(string password) =>
        password.Any(static letter => letter is >= '\u2E80' or '‘' or '’' or '“' or '”' or '—' or '…');

    private async Task CheckPassword(StoredAccount account, string name, string password, IPAddress client)
    {
        limits.CheckPasswordLimit(client, name);
        bool isRight = await IsSecretOf(account, password);
        // Checked again, because the client may have sent many guesses at once.
        if (isRight) limits.CheckPasswordLimit(client, name);
        else limits.CountWrongPassword(client, name);
        Refusal.If(!isRight, "密码错误，或者账号名已被占用。\n没有设过密码，就不要填");
    }

    /// <summary>Refuses the login unless the client has the <see cref="OldKey"/> of the account.</summary>
    private async Task CheckOldKeys(StoredAccount account, string name, KeyProof proof, IPAddress client)
    {
        if (account.SecretHash != null && proof.oldKeys.Length > 0)
        {
            limits.CountOldKeys(client, name);
            byte[] text = KeyProof.TextOf(proof.host, proof.challenge);
            foreach (byte[] hidden in proof.oldKeys.Chunk(OldKey.Length).Take(OldKey.MaxCount))
                if (await IsSecretOf(account, Convert.ToHexStringLower(OldKey.Hide(hidden, account.SecretHash, text)))) return;
        }
        throw new Refusal("这台电脑打不开这个账号。\n请输入密码，或者换一个账号名");
    }

    private async Task<bool> IsSecretOf(StoredAccount account, string secret)
    {
        if (account.Salt == null || account.SecretHash == null) return false;
        byte[] hash = await HashSecret(secret, account.Salt, account.Rounds);
        return CryptographicOperations.FixedTimeEquals(hash, account.SecretHash);
    }

    private async Task<byte[]> HashSecret(string secret, byte[] salt, int rounds)
    {
        await hashing.WaitAsync();
        try
        {
            return PasswordHash.Of(secret, salt, rounds);
        }
        finally
        {
            hashing.Release();
        }
    }

    private bool IsOwner(string? secret) =>
        secret != null && CryptographicOperations.FixedTimeEquals(HashToken(secret), HashToken(world.Settings.OwnerSecret!));

    /// <summary>A token is random, so unlike a secret it can't be guessed and needs no slow hash.</summary>
    private static byte[] HashToken(string token) => SHA256.HashData(Encoding.ASCII.GetBytes(token));
}
