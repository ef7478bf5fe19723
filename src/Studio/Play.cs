using Toybox.Client;
using Toybox.Desktop;
using Toybox.Game;
using Toybox.Tests;

namespace Toybox.Studio;

/// <summary>./dev play: plays the real game by text scripts, each against a fresh server.</summary>
internal static class Play
{
    public static int Run(string[] words)
    {
        // Draws as with a graphics card, even if there is none.
        bool asWithCard = words.Contains("--card");
        bool isInWindow = asWithCard || words.Contains("--window");
        bool continuesByHand = words.Contains("--hand");
        string[] files = [.. words.Where(word => word is not ("--window" or "--hand" or "--card"))];
        string[] missingFiles = [.. files.Where(file => !File.Exists(file))];
        if (files.Length == 0 || missingFiles.Length > 0)
        {
            foreach (string file in missingFiles) Console.WriteLine($"There is no file {file}.");
            Console.WriteLine("./dev play FILE... [--window] [--hand] [--card]");
            Console.WriteLine();
            Console.WriteLine("Lines of a script:");
            Console.WriteLine(PlayScript.Words);
            return 2;
        }
        // For scripts that begin where a feature is unlocked.
        using var arrivals = new Arrivals();
        foreach (string file in files)
        {
            string name = Path.GetFileNameWithoutExtension(file);
            try
            {
                var clock = System.Diagnostics.Stopwatch.StartNew();
                string pictures = Path.Combine("artifacts", "plays", isInWindow ? name + "-window" : name);
                // Called at each start of the game, so it always sees the latest value of isInWindow.
                GameProgram StartGame(GameOptions options) => isInWindow ? OpenWindow(options, name, asWithCard) : new(options);
                using var script = new PlayScript(Path.GetFileName(file), pictures, StartGame, arrivals.Find);
                script.Play(File.ReadAllText(file));
                Console.WriteLine($"{file}: played in {clock.Elapsed.TotalSeconds:0.0} s");
                if (!continuesByHand) continue;
                // The script was played without a window to be faster. Now the player wants to see the game.
                isInWindow = true;
                script.Play("restart");
                ContinueByHand(script);
            }
            catch (Exception e) when (e is PlayException or NoWindowException)
            {
                Console.WriteLine(e.Message);
                return 1;
            }
        }
        return 0;
    }

    private static GameProgram OpenWindow(GameOptions options, string title, bool asWithCard)
    {
        var window = GameWindow.Open(title, asWithCard: asWithCard);
        window.ReportsGlErrors = true;
        return new GameProgram(options, window);
    }

    /// <summary>
    /// The player continues by mouse until "leave" or until the window is closed. He can also type lines of a script; a wrong line is only
    /// reported.
    /// </summary>
    private static void ContinueByHand(PlayScript script)
    {
        // ReadLine() blocks, so it runs on its own thread.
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
                // The game only runs while a line of the script is played. Each line costs the time of a frame, so short waits would slow it down.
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
