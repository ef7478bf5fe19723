namespace Toybox.Client;

/// <summary>Which server a game speaks to. The program sets it before the login.</summary>
public sealed class NetworkSettings
{
    /// <summary>Seconds of the game's real time by which every answer comes later. For tests: a server far away.</summary>
    public double Lag { get; set; }

    public Uri Address { get; set; } = new("http://127.0.0.1:7352");

    /// <summary>The name under which this computer keeps the accounts' keys for the server. Needed when the port may change.</summary>
    public string? Name { get; set; }

    /// <summary>For tests: the user name "test" then stands for this device. Players' games leave it empty.</summary>
    public string? TestDeviceId { get; set; }

    /// <summary>Seconds of real time after which a call counts as never answered.</summary>
    public double CallLimit { get; set; } = 20;
}

/// <summary>
/// Secrets of this computer's player: the session token, and the keys of accounts without a password. The program puts them
/// into a file that only its owner can read; by default they live as long as the game.
/// </summary>
public sealed class Credentials
{
    private readonly IPreferenceStore store;

    public Credentials() : this(new MemoryPreferences()) { }

    public Credentials(IPreferenceStore store) => this.store = store;

    public string? Get(string key) => store.TryGet(key, out var value) ? value : null;
    public void Set(string key, string value) => store.Set(key, value);

    /// <summary>False when it would be lost with this run; then it isn't known now either.</summary>
    public bool Keep(string key, string value)
    {
        store.Set(key, value);
        if (store.IsSaved) return true;
        store.Delete(key);
        return false;
    }
}
