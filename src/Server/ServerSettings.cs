namespace Toybox.Server;

public sealed record ServerSettings
{
    /// <summary>Where it listens: an IP address, or "localhost". Beyond the loopback address it speaks https only and needs a certificate.</summary>
    public string Address { get; init; } = "127.0.0.1";

    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; } = 7352;

    /// <summary>A PFX file, with its password if it has one.</summary>
    public string? Certificate { get; init; }

    public string? CertificatePassword { get; init; }

    /// <summary>The one file that holds all accounts.</summary>
    public string Data { get; init; } = "world.db";

    /// <summary>Names of the accounts that may use the developer calls; "*" means all.</summary>
    public IReadOnlyCollection<string> Developers { get; init; } = [];

    /// <summary>New accounts begin with the tutorial.</summary>
    public bool Tutorial { get; init; }

    /// <summary>How many invented players live on a new server.</summary>
    public int Inhabitants { get; init; } = 200;

    /// <summary>The time of day at which a new day begins, on the clock of <see cref="Zone"/>; weeks begin with a Monday.</summary>
    public TimeSpan DayBegins { get; init; } = TimeSpan.Zero;

    public TimeZoneInfo Zone { get; init; } = TimeZoneInfo.Local;

    /// <summary>How far the server's clock is ahead of the computer's when it starts. For tests and scripts.</summary>
    public TimeSpan ClockOffset { get; init; }

    /// <summary>The clock begins at this moment and moves only when it is turned. For a <see cref="Sandbox"/>.</summary>
    public DateTimeOffset? StandsAt { get; init; }

    /// <summary>Makes the dice repeat themselves, as long as one call runs at a time. For tests and scripts.</summary>
    public ulong? Seed { get; init; }

    /// <summary>How long a session stays good without a call.</summary>
    public TimeSpan SessionLife { get; init; } = TimeSpan.FromHours(12);

    /// <summary>How long a call waits for those that its client has sent before it.</summary>
    public TimeSpan OrderPatience { get; init; } = TimeSpan.FromMilliseconds(250);

    /// <summary>Off, nothing happens between calls until <see cref="GameServer.Tick"/> is called. For tests.</summary>
    public bool TicksByItself { get; init; } = true;

    /// <summary>Happens before each wait for the disk. For tests: it may take its time, or fail.</summary>
    public Action? BeforeFlush { get; init; }

    /// <summary>The largest request in bytes.</summary>
    public int LargestRequest { get; init; } = 256 * 1024;

    /// <summary>Rounds of the hash that protects a secret.</summary>
    public int SecretRounds { get; init; } = 210_000;

    /// <summary>Looks after every call for state that was changed without being fetched for it. For tests: it's slow.</summary>
    public bool FindsForgottenChanges { get; init; }

    /// <summary>Counts the wrong passwords and new accounts of this computer's players like those of others. For tests.</summary>
    public bool LimitsThisComputer { get; init; }

    public Action<string> Log { get; init; } = _ => { };
}
