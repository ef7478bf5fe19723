namespace Toybox.Game;

/// <summary>The terminal in which a program was started. The program may outlive it.</summary>
public static class Terminal
{
    /// <summary>May be called on any thread.</summary>
    public static void Tell(string line)
    {
        try
        {
            Console.Error.WriteLine(line);
        }
        catch (IOException)
        {
            // It has been closed. Whoever reports a fault must not meet another one by that.
        }
    }
}
