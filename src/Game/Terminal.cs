namespace Toybox.Game;

/// <summary>The terminal in which a program was started. The program may outlive it.</summary>
public static class Terminal
{
    /// <summary>Prints a line as an error. May be called on any thread.</summary>
    public static void Tell(string line)
    {
        try
        {
            Console.Error.WriteLine(line);
        }
        catch (IOException)
        {
            // The terminal has been closed. That must not cause another error while one is being reported.
        }
    }
}
