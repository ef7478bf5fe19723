namespace Toybox.Game;

/// <summary>The options with which the game was started. Those that <see cref="Read"/> doesn't know are only set by tests and ./dev.</summary>
public sealed record GameOptions
{
    /// <summary>Holds the player's settings, the key of this computer, and the world of the game's own server.</summary>
    public string Folder { get; init; } = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData,
        Environment.SpecialFolderOption.DoNotVerify), "ToyboxPantheon");

    /// <summary>The address of another server; if null, the game starts its own.</summary>
    public Uri? Server { get; init; }

    /// <summary>Logs in immediately as this user.</summary>
    public string? User { get; init; }

    /// <summary>Enables the developer calls on the game's own server, and prints the log to the terminal.</summary>
    public bool Developer { get; init; }

    /// <summary>Suggests an unused login name.</summary>
    public bool NewPlayer { get; init; }

    /// <summary>A new account has five heroes and no guide.</summary>
    public bool NoTutorial { get; init; }

    /// <summary>The hub offers no check-in and no reminder by itself.</summary>
    public bool NoPopUps { get; init; }

    /// <summary>Makes the random numbers of the game's own server the same in every run.</summary>
    public ulong? Seed { get; init; }

    /// <summary>How far the date of the game and its own server is ahead of the computer's.</summary>
    public TimeSpan ClockOffset { get; init; }

    /// <summary>Prints after how many milliseconds the loading screen and the login screen were visible, and ends the game.</summary>
    public bool TimesStart { get; init; }

    /// <summary>Opens the test bench for skills, without a login.</summary>
    public bool TestBench { get; init; }

    /// <summary>Opens the browser of the tables over the hub.</summary>
    public bool ConfigBrowser { get; init; }

    /// <summary>How many invented players a new world has.</summary>
    public int Inhabitants { get; init; } = 200;

    /// <summary>Shown when an argument is invalid. It leaves out --time and --data, which ./dev bench uses to measure the start.</summary>
    public const string Usage = "./dev run [--developer] [--new-player] [--no-tutorial] [--seed N] [--server URL] [--user NAME] " +
        "[--test-bench] [--config-browser]";

    /// <exception cref="FormatException">An argument is invalid. The message says which.</exception>
    public static GameOptions Read(IReadOnlyList<string> words)
    {
        var options = new GameOptions();
        // Next() also moves this index, past the value of an option.
        int i = 0;
        for (; i < words.Count; i++)
            options = words[i] switch
            {
                "--developer" => options with { Developer = true },
                "--new-player" => options with { NewPlayer = true },
                "--no-tutorial" => options with { NoTutorial = true },
                "--seed" => options with { Seed = Number(Next()) },
                "--time" => options with { TimesStart = true },
                "--test-bench" => options with { TestBench = true },
                // The tutorial would cover the browser.
                "--config-browser" => options with { ConfigBrowser = true, NoTutorial = true },
                "--server" => options with { Server = Address(Next()) },
                "--user" => options with { User = Next() },
                "--data" => options with { Folder = Path.GetFullPath(Next()) },
                _ => throw new FormatException($"\"{words[i]}\" is not understood."),
            };
        return options;

        string Next() => ++i < words.Count ? words[i] : throw new FormatException($"{words[i - 1]} needs a value.");
    }

    private static ulong Number(string text) =>
        ulong.TryParse(text, out ulong number) ? number : throw new FormatException($"\"{text}\" is no whole number.");

    private static Uri Address(string text)
    {
        if (!Uri.TryCreate(text, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            throw new FormatException($"\"{text}\" is no address like https://example.org:7352.");
        if (address.Scheme != "https" && !address.IsLoopback)
            throw new FormatException("A server beyond this computer must be reached over https.");
        // "localhost" also means ::1. The server doesn't listen there, but another user of this computer could, and would get the password.
        if (address is { Scheme: "http", Host: "localhost" }) address = new UriBuilder(address) { Host = "127.0.0.1" }.Uri;
        // Without the last slash, the calls would leave out the last part of the path.
        return address.AbsolutePath.EndsWith('/') ? address : new(address.AbsoluteUri + "/");
    }
}
