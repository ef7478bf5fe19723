using System.Runtime.CompilerServices;

namespace Toybox.Battle;

public sealed partial class Fight
{
    /// <summary>Reads the single steps. Their texts are only put together when somebody does.</summary>
    public Action<string>? StepLog;

    private readonly HashSet<string> complaints = [];

    /// <summary>A step, for those who read along.</summary>
    public void Note([InterpolatedStringHandlerArgument("")] FightNote note)
    {
        StepLog?.Invoke(note.Text);
    }

    /// <summary>A row that can't be played as it is written. The fight makes the best of it and goes on.</summary>
    public void Complain(string message)
    {
        if (complaints.Add(message)) Log.Error(message, "Fight");
    }

    public IReadOnlyCollection<string> Complaints => complaints;
}

[InterpolatedStringHandler]
public ref struct FightNote
{
    private DefaultInterpolatedStringHandler text;

    public FightNote(int literalLength, int formattedCount, Fight fight, out bool isWanted)
    {
        isWanted = fight.StepLog != null;
        if (isWanted) text = new(literalLength, formattedCount, System.Globalization.CultureInfo.InvariantCulture);
    }

    internal string Text => text.ToStringAndClear();

    public void AppendLiteral(string value) => text.AppendLiteral(value);
    public void AppendFormatted<T>(T value) => text.AppendFormatted(value);
}
