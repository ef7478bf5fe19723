namespace Toybox.Server;

/// <summary>
/// Ends a call and undoes everything that it has changed, so a call may pay or count before it checks the rest. The message is a short
/// sentence that the player reads. The code is sent with it in the reply.
/// </summary>
public sealed class Refusal(string message, int code = 400) : Exception(message)
{
    public int Code => code;

    /// <summary>Refuses the call when the condition is true.</summary>
    public static void If([DoesNotReturnIf(true)] bool condition, string message)
    {
        if (condition) throw new Refusal(message);
    }
}
