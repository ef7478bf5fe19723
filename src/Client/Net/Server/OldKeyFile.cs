using System.Text.Json;

namespace Toybox.Client;

/// <summary>
/// Until the end of 2026, the game had a random key for each account without a password. In a shared world, such a key opens its account once
/// more. After that, <see cref="ComputerKey"/> does.
/// </summary>
/// <param name="folder">Where the game has stored them; null if there are none.</param>
public sealed class OldKeyFile(string? folder)
{
    /// <summary>A server that asks for more is no game server, and would only keep the game busy.</summary>
    private const int MaxRounds = 1_000_000;

    /// <summary>The second one is a file that the game has put aside because of an empty value. The keys in it are good.</summary>
    private static readonly string[] fileNames = ["keys.json", "keys.json.damaged"];

    private sealed record Entry(string Server, string User, byte[] Key);

    private List<Entry>? entries;

    public OldKeyFile() : this(folder: null) { }

    private List<Entry> Entries => entries ??= folder == null ? [] : [.. fileNames.SelectMany(name => Read(Path.Combine(folder, name)))];

    /// <summary>The names of all accounts.</summary>
    public IEnumerable<string> Names => Entries.Select(static entry => entry.User);

    public IEnumerable<string> NamesOn(string server) => Entries.Where(entry => entry.Server == server).Select(static entry => entry.User);

    /// <summary>
    /// The keys of a name, for <see cref="KeyProof.oldKeys"/>. Those of other servers are among them, because a world may have moved. Only the
    /// world that has the account can read its key.
    /// </summary>
    /// <param name="text">What the client signs for this login.</param>
    public byte[] Hide(string userName, LoginChallenge challenge, byte[] text)
    {
        if (challenge is not { salt: { } salt, rounds: > 0 and <= MaxRounds and var rounds }) return [];
        // A key is stored once for each address that its world has had.
        var keys = Entries.Where(entry => entry.User == userName).Select(static entry => entry.Key).DistinctBy(Convert.ToHexStringLower);
        return [.. keys.Take(OldKey.MaxCount).SelectMany(key => OldKey.Hide(key, PasswordHash.Of(Convert.ToHexStringLower(key), salt, rounds), text))];
    }

    private static List<Entry> Read(string file)
    {
        try
        {
            using var document = JsonDocument.Parse(File.ReadAllBytes(file));
            // An entry's name is "game.key SERVER USER". The user's name may contain spaces.
            return
            [
                .. from entry in document.RootElement.EnumerateObject()
                   let words = entry.Name.Split(' ', 3)
                   where words is ["game.key", _, _] && entry.Value.ValueKind == JsonValueKind.String
                   select new Entry(words[1], words[2], Convert.FromHexString(entry.Value.GetString()!)),
            ];
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException or InvalidOperationException or FormatException)
        {
            // Most computers don't have these files.
            if (File.Exists(file)) Log.Warning($"{Path.GetFileName(file)} can't be read: {e.Message}");
            return [];
        }
    }
}
