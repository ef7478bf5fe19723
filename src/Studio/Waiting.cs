/*
 * Answers a word without running anything: a word in the table gets a message with what it waits
 * for, others are called unknown, and both return 2.
 */
namespace Toybox.Studio;

internal static class Waiting
{
    private static readonly Dictionary<string, string> For = new()
    {
        ["server"] = "the game server",
        ["gallery"] = "the 2D toolkit",
        ["shots"] = "the 2D toolkit",
    };

    public static int Say(string word)
    {
        Console.WriteLine(For.TryGetValue(word, out string? room)
            ? $"./dev {word} waits for {room}, which is not built yet."
            : $"\"{word}\" is not a word of ./dev. Call ./dev without words for a list.");
        return 2;
    }
}
