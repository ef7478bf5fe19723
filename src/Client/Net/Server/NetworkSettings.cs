namespace Toybox.Client;

/// <summary>Which server the game connects to, and how. The program sets it before the login.</summary>
public sealed class NetworkSettings
{
    /// <summary>The <see cref="StorageName"/> of the game's own server.</summary>
    public const string OwnServer = "own";

    /// <summary>Delays every reply by this many seconds of real time. For tests with a distant server.</summary>
    public double Lag { get; set; }

    public Uri Address { get; set; } = new("http://127.0.0.1:7352");

    /// <summary>The secret that only the game and its own server know. Null in a shared world.</summary>
    public string? OwnerSecret { get; set; }

    /// <summary>Whether the game plays on its own server, where the name is enough for a login.</summary>
    public bool IsAtHome => OwnerSecret != null;

    /// <summary>At home, the names that have accounts, the last player first. Known when the server has started.</summary>
    public IReadOnlyList<string> Players { get; set; } = [];

    /// <summary>Stands for the world in the names of stored preferences. The address of the game's own server changes.</summary>
    public string StorageName => IsAtHome ? OwnServer : Address.Authority;

    /// <summary>The version of the game's tables, to compare it with the server's.</summary>
    public string Version { get; set; } = "";

    /// <summary>Nothing sets it. With it, the user name "test" opens the account of this device.</summary>
    public string? TestDeviceId { get; set; }

    /// <summary>The timeout for a call, in seconds of real time.</summary>
    public double CallLimit { get; set; } = 20;
}

/// <summary>
/// Keeps the session's token, in a file that only its owner can read. By default it exists only while the game runs. Nothing reads it.
/// </summary>
public sealed class Credentials(IPreferenceStore store)
{
    public Credentials() : this(new MemoryPreferences()) { }

    public void Set(string key, string value) => store.Set(key, value);
}
