/*
 * Turns the words of the command line into settings, starts a game server with them and keeps the
 * process alive until a signal ends it. Run blocks on RunAsync, which first has Read parse all
 * words, so nothing is started when one of them is refused. The exit code is 0 after a signal, 1
 * when an exception caught here ends the run, and 2 after refused words.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Toybox.Config;
using Toybox.Content;
using Toybox.Game;
using Toybox.Server;

namespace Toybox.Studio;

/// <summary>./dev server: the game server alone, so that several players can share a world.</summary>
internal static class ServerAlone
{
    private const string Usage = """
        ./dev server [--port N] [--data FILE]    for this computer
            --address IP --certificate PFX [--certificate-password TEXT]    for others as well, over https
            --developer [NAME]                   lets this account, or all, use the developer calls
            --no-tutorial                        new accounts have five heroes and no guide
            --day-begins HH:MM                   when daily things start anew, on the clock of this computer
        """;

    public static int Run(string[] words) => RunAsync(words).GetAwaiter().GetResult();

    private static async Task<int> RunAsync(string[] words)
    {
        if (Read(words) is not { } settings)
        {
            Console.WriteLine(Usage);
            return 2;
        }
        try
        {
            await using var server = await GameServer.Start(settings, TableSet.Load(GameTables.Text));
            Console.WriteLine($"The server listens at {server.Address}. Its world is {Path.GetFullPath(settings.Data)}. Ctrl+C ends it.");
            // Completed only by End, so awaiting it holds the method, and with it the server,
            // until a signal comes.
            var end = new TaskCompletionSource();
            using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
            using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
            await end.Task;
            return 0;

            void End(PosixSignalContext signal)
            {
                // Without this, the signal would end the process at once, before the method can
                // return and dispose of the server.
                signal.Cancel = true;
                // A second signal may come during the shutdown; SetResult would then throw.
                end.TrySetResult();
            }
        }
        catch (Exception e) when (e is InvalidOperationException or IOException)
        {
            Console.WriteLine("The server can't start: " + e.Message);
            return 1;
        }
    }

    /// <summary>
    /// Returns null for an unknown word, and also when a value is missing or malformed, because a
    /// failed "when" falls through to the default case.
    /// </summary>
    private static ServerSettings? Read(string[] words)
    {
        var settings = new ServerSettings { Tutorial = true, Log = Terminal.Tell, Version = GameTables.Version() };
        var left = new Queue<string>(words);
        bool Value([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out string? value) => left.TryDequeue(out value);
        while (left.TryDequeue(out string? word))
            switch (word)
            {
                case "--port" when Value(out var text) && ushort.TryParse(text, CultureInfo.InvariantCulture, out ushort port):
                    settings = settings with { Port = port };
                    break;
                case "--data" when Value(out var file): settings = settings with { Data = file }; break;
                case "--address" when Value(out var address): settings = settings with { Address = address }; break;
                case "--certificate" when Value(out var file): settings = settings with { Certificate = file }; break;
                case "--certificate-password" when Value(out var password): settings = settings with { CertificatePassword = password }; break;
                case "--no-tutorial": settings = settings with { Tutorial = false }; break;
                case "--developer":
                    // The name is optional, so the next word is only looked at first: "--developer
                    // --port 80" adds "*" and leaves --port in the queue. Repeated names add up,
                    // while other options keep their last value.
                    string name = left.TryPeek(out var next) && !next.StartsWith("--", StringComparison.Ordinal) ? left.Dequeue() : "*";
                    settings = settings with { Developers = [.. settings.Developers, name] };
                    break;
                // Needs two digits each: 06:30 is taken, 6:30 and 24:00 are refused.
                case "--day-begins" when Value(out var text) && TimeSpan.TryParseExact(text, @"hh\:mm", CultureInfo.InvariantCulture, out var time):
                    settings = settings with { DayBegins = time };
                    break;
                default: return null;
            }
        return settings;
    }
}
