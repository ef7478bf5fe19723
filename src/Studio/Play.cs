using Toybox.Desktop;
using Toybox.Game;
using Toybox.Tests;

namespace Toybox.Studio;

/// <summary>Plays the real game by text scripts, each against a fresh server.</summary>
internal static class Play
{
    public static int Run(string[] words)
    {
        bool inWindow = words.Contains("--window");
        string[] files = [.. words.Where(word => word != "--window")];
        if (files.Length == 0 || files.FirstOrDefault(file => !File.Exists(file)) is not null)
        {
            foreach (string file in files.Where(file => !File.Exists(file))) Console.WriteLine($"There is no file {file}.");
            Console.WriteLine($"./dev play FILE... [--window]{Environment.NewLine}{Environment.NewLine}Lines of a script:{Environment.NewLine}{PlayScript.Words}");
            return 2;
        }
        foreach (string file in files)
        {
            string name = Path.GetFileNameWithoutExtension(file);
            try
            {
                var clock = System.Diagnostics.Stopwatch.StartNew();
                using var script = new PlayScript(Path.GetFileName(file), Path.Combine("artifacts", "plays", inWindow ? name + "-window" : name),
                    options => new(options, inWindow ? GameWindow.Open(name) : null));
                script.Play(File.ReadAllText(file));
                Console.WriteLine($"{file}: played in {clock.Elapsed.TotalSeconds:0.0} s");
            }
            catch (Exception e) when (e is PlayException or NoWindowException)
            {
                Console.WriteLine(e.Message);
                return 1;
            }
        }
        return 0;
    }
}
