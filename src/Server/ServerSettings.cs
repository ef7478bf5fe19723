namespace Toybox.Server;

/// <summary>How a <see cref="GameServer"/> runs. Everything has a default that suits a single player's world on his own computer.</summary>
public sealed record ServerSettings
{
    /// <summary>
    /// The address to listen on: an IP address, or "localhost". On any address other than loopback the server uses https only and needs a
    /// certificate.
    /// </summary>
    public string Address { get; init; } = "127.0.0.1";

    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; } = 7352;

    /// <summary>A PFX file, with its password if it has one.</summary>
    public string? Certificate { get; init; }

    public string? CertificatePassword { get; init; }

    /// <summary>
    /// The host name in the players' addresses, if a web server on this computer passes their calls on. Such a server has the certificate.
    /// </summary>
    public string? Host { get; init; }

    /// <summary>
    /// Set if a game has started this server for itself: a random text that only the two know. Then nobody else can log in, and the player opens
    /// every account by its name.
    /// </summary>
    public string? OwnerSecret { get; init; }

    /// <summary>The one file that holds all accounts.</summary>
    public string Data { get; init; } = "world.db";

    /// <summary>The version of the tables. The client compares it with its own, and warns the player if they differ.</summary>
    public string Version { get; init; } = "";

    /// <summary>Names of the accounts that may use the developer calls; "*" means all.</summary>
    public IReadOnlyCollection<string> Developers { get; init; } = [];

    /// <summary>New accounts begin with the tutorial.</summary>
    public bool Tutorial { get; init; }

    /// <summary>How many inhabitants live on a new server. They are players whom the server invents, so that the world isn't empty.</summary>
    public int Inhabitants { get; init; } = 200;

    /// <summary>The time of day at which a new day begins, on the clock of <see cref="Zone"/>; weeks begin with a Monday.</summary>
    public TimeSpan DayBegins { get; init; } = TimeSpan.Zero;

    public TimeZoneInfo Zone { get; init; } = TimeZoneInfo.Local;

    /// <summary>How far the server's clock is ahead of the computer's when it starts. For tests and scripts.</summary>
    public TimeSpan ClockOffset { get; init; }

    /// <summary>If set, the clock starts at this time and only moves when it is advanced. For a <see cref="Sandbox"/>.</summary>
    public DateTimeOffset? FixedTime { get; init; }

    /// <summary>Makes the random numbers repeatable, as long as only one call runs at a time. For tests and scripts.</summary>
    public ulong? Seed { get; init; }

    /// <summary>How long a session stays valid without a call.</summary>
    public TimeSpan SessionLife { get; init; } = TimeSpan.FromHours(12);

    /// <summary>How long a call waits for earlier calls of the same client that haven't arrived yet.</summary>
    public TimeSpan MaxOrderWait { get; init; } = TimeSpan.FromMilliseconds(250);

    /// <summary>If false, nothing happens between calls until <see cref="GameServer.Tick"/> is called. For tests.</summary>
    public bool HasTicker { get; init; } = true;

    /// <summary>Called before each flush to disk. For tests: it may be slow, or fail.</summary>
    public Action? BeforeFlush { get; init; }

    /// <summary>The largest request in bytes.</summary>
    public int LargestRequest { get; init; } = 256 * 1024;

    /// <summary>Rounds of the hash that protects a secret.</summary>
    public int SecretRounds { get; init; } = 210_000;

    /// <summary>
    /// Checks after every call for state that was changed although it was fetched for reading only. For tests, because it is slow.
    /// </summary>
    public bool DetectsUntrackedChanges { get; init; }

    public Action<string> Log { get; init; } = _ => { };
}
