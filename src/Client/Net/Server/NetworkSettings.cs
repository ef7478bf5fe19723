namespace Toybox.Client;

/// <summary>Which server the game connects to, and how. The program sets it before the login.</summary>
public sealed class NetworkSettings
{
    /// <summary>The <see cref="Name"/> of the game's own server. Its port changes.</summary>
    public const string OwnServer = "own";

    /// <summary>Delays every reply by this many seconds of real time. For tests with a distant server.</summary>
    public double Lag { get; set; }

    public Uri Address { get; set; } = new("http://127.0.0.1:7352");

    /// <summary>The name of the game's own server, whose address changes; null for any other server.</summary>
    public string? Name { get; set; }

    /// <summary>What stands for the server in the names of stored keys and preferences: its name, or else its address.</summary>
    public string StorageName => Name ?? Address.Authority;

    /// <summary>The version of the game's tables, to compare it with the server's.</summary>
    public string Version { get; set; } = "";

    /// <summary>Nothing sets it. With it, the user name "test" opens the account of this device.</summary>
    public string? TestDeviceId { get; set; }

    /// <summary>The timeout for a call, in seconds of real time.</summary>
    public double CallLimit { get; set; } = 20;
}

/// <summary>
/// The secrets of this computer's player: the session token, and the keys of accounts without a password. The
/// program stores them in a file that only its owner can read; by default they exist only while the game runs.
/// </summary>
public sealed class Credentials
{
    private readonly IPreferenceStore store;

    public Credentials() : this(new MemoryPreferences()) { }

    public Credentials(IPreferenceStore store) => this.store = store;

    /// <summary>The secret that is stored under this key; null if there is none.</summary>
    public string? Get(string key) => store.TryGet(key, out var value) ? value : null;
    public void Set(string key, string value) => store.Set(key, value);
    public void Delete(string key) => store.Delete(key);

    /// <summary>Stores a new secret. Returns false when the key already has one, or when it can't be saved to disk.</summary>
    public bool TryStore(string key, string value) => store.TryAdd(key, value);

    /// <summary>The keys of all secrets.</summary>
    public IReadOnlyCollection<string> Names => store.Keys;
}
