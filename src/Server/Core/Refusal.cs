namespace Toybox.Server;

/// <summary>Ends a call without any change. The message is a short sentence that the player reads; the code is the reply's.</summary>
public sealed class Refusal(string message, int code = 400) : Exception(message)
{
    public int Code => code;

    /// <summary>Refuses the call when the condition is true.</summary>
    public static void If([DoesNotReturnIf(true)] bool condition, string message)
    {
        if (condition) throw new Refusal(message);
    }
}
