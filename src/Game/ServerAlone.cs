/*
 * Turns command-line words into a running game server and an exit code. Run blocks while RunAsync
 * has ReadSettings translate the words, starts the server and waits until EndSignals reports that
 * the program should end. The code is 2 for words that can't be read, 1 when an
 * InvalidOperationException or IOException is caught, and 0 after a normal end.
 */
using System.Globalization;
using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Game;

/// <summary>./dev server: the game server alone, so that several players can share a world.</summary>
internal static class ServerAlone
{
    /// <summary>
    /// Must stay in step with the cases in ReadSettings: an option listed here without a case there
    /// only prints this text again.
    /// </summary>
    private const string Usage = """
        ./dev server [--port N] [--data FILE]    for this computer
            --address IP --certificate PFX [--certificate-password TEXT]    for others as well, over https
            --host NAME                          for others as well, if a web server at this address passes their calls on
            --developer [NAME]                   lets this account, or all, use the developer calls
            --no-tutorial                        new accounts have five heroes and no guide
            --day-begins HH:MM                   when daily things start anew, on the clock of this computer
        """;

    public static int Run(string[] words) => RunAsync(words).GetAwaiter().GetResult();

    private static async Task<int> RunAsync(string[] words)
    {
        if (ReadSettings(words) is not { } settings)
        {
            Console.WriteLine(Usage);
            return 2;
        }
        try
        {
            var end = new TaskCompletionSource();
            // TrySetResult ignores a second signal, where SetResult would throw. As this is
            // declared before the server, it is disposed after it, so signals are still handled
            // while the server closes.
            using var signals = new EndSignals(() => end.TrySetResult());
            await using var server = await GameServer.Start(settings, TableSet.Load(GameTables.Text));
            Console.WriteLine($"The server listens at {server.Address}. Its world is {Path.GetFullPath(settings.Data)}. Ctrl+C ends it.");
            await end.Task;
            return 0;
        }
        catch (Exception e) when (e is InvalidOperationException or IOException)
        {
            Console.WriteLine("The server can't start: " + e.Message);
            return 1;
        }
    }

    /// <summary>Returns null if an option or its value is wrong.</summary>
    private static ServerSettings? ReadSettings(string[] words)
    {
        var settings = new ServerSettings { Tutorial = true, Log = Terminal.Tell, Version = GameTables.Version() };
        var unread = new Queue<string>(words);
        // Takes the next word whatever it looks like, and gives false when none is left. If a
        // guard below fails, the default case returns null: for "--port 70000" the value is taken,
        // but ushort ends at 65535.
        bool ReadValue([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out string? value) => unread.TryDequeue(out value);
        // An option given twice keeps its last value; only --developer adds to what is there.
        while (unread.TryDequeue(out string? word))
            switch (word)
            {
                case "--port" when ReadValue(out var text) && ushort.TryParse(text, CultureInfo.InvariantCulture, out ushort port):
                    settings = settings with { Port = port };
                    break;
                case "--data" when ReadValue(out var file): settings = settings with { Data = file }; break;
                case "--address" when ReadValue(out var address): settings = settings with { Address = address }; break;
                case "--certificate" when ReadValue(out var file): settings = settings with { Certificate = file }; break;
                case "--certificate-password" when ReadValue(out var password): settings = settings with { CertificatePassword = password }; break;
                case "--host" when ReadValue(out var host): settings = settings with { Host = host }; break;
                case "--no-tutorial": settings = settings with { Tutorial = false }; break;
                case "--developer":
                    // The account's name is optional.
                    const string AllAccounts = "*";
                    // Only peeks, so that a following option stays in the queue: "--developer
                    // --no-tutorial" adds "*" and then reads --no-tutorial as usual.
                    bool hasName = unread.TryPeek(out var next) && !next.StartsWith("--", StringComparison.Ordinal);
                    settings = settings with { Developers = [.. settings.Developers, hasName ? unread.Dequeue() : AllAccounts] };
                    break;
                // The format wants two digits each and hours below 24: "05:30" is read, "5:30" and
                // "24:00" are refused.
                case "--day-begins" when ReadValue(out var text)
                    && TimeSpan.TryParseExact(text, @"hh\:mm", CultureInfo.InvariantCulture, out var time):
                    settings = settings with { DayBegins = time };
                    break;
                default: return null;
            }
        return settings;
    }
}
