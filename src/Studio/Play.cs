using Toybox.Client;
using Toybox.Desktop;
using Toybox.Game;
using Toybox.Tests;

namespace Toybox.Studio;

/// <summary>Plays the real game by text scripts, each against a fresh server.</summary>
internal static class Play
{
    public static int Run(string[] words)
    {
        bool asWithCard = words.Contains("--card");
        bool inWindow = asWithCard || words.Contains("--window");
        bool byHand = words.Contains("--hand");
        string[] files = [.. words.Where(word => word is not ("--window" or "--hand" or "--card"))];
        if (files.Length == 0 || files.FirstOrDefault(file => !File.Exists(file)) is not null)
        {
            foreach (string file in files.Where(file => !File.Exists(file))) Console.WriteLine($"There is no file {file}.");
            Console.WriteLine("./dev play FILE... [--window] [--hand] [--card]");
            Console.WriteLine();
            Console.WriteLine("Lines of a script:");
            Console.WriteLine(PlayScript.Words);
            return 2;
        }
        using var arrivals = new Arrivals();
        foreach (string file in files)
        {
            string name = Path.GetFileNameWithoutExtension(file);
            try
            {
                var clock = System.Diagnostics.Stopwatch.StartNew();
                using var script = new PlayScript(Path.GetFileName(file), Path.Combine("artifacts", "plays", inWindow ? name + "-window" : name),
                    options => inWindow ? InWindow(options, name, asWithCard) : new(options), arrivals.Find);
                script.Play(File.ReadAllText(file));
                Console.WriteLine($"{file}: played in {clock.Elapsed.TotalSeconds:0.0} s");
                if (!byHand) continue;
                // The script was played without a window to be faster. Now the player wants to see the game.
                inWindow = true;
                script.Play("restart");
                GoOn(script);
            }
            catch (Exception e) when (e is PlayException or NoWindowException)
            {
                Console.WriteLine(e.Message);
                return 1;
            }
        }
        return 0;
    }

    private static GameProgram InWindow(GameOptions options, string title, bool asWithCard)
    {
        var window = GameWindow.Open(title, asWithCard: asWithCard);
        window.ReportsGlErrors = true;
        return new GameProgram(options, window);
    }

    /// <summary>
    /// The player continues by mouse until "leave" or until the window is closed. He can also type lines of a script; a wrong line is only
    /// reported.
    /// </summary>
    private static void GoOn(PlayScript script)
    {
        var lines = new System.Collections.Concurrent.ConcurrentQueue<string>();
        new Thread(() =>
        {
            while (Console.ReadLine() is { } line) lines.Enqueue(line);
            lines.Enqueue("leave");
        })
        { IsBackground = true }.Start();
        while (!script.Program.IsOver)
        {
            bool isTyped = lines.TryDequeue(out string? line);
            if (line == "leave") return;
            try
            {
                // The game loses a frame's time with every line, so short waits would slow it down.
                script.Play(line ?? "wait 300");
                if (isTyped) Console.WriteLine("done: " + line);
            }
            catch (PlayException e)
            {
                if (isTyped) Console.WriteLine(e.Message);
            }
        }
    }
}
