using System.Runtime.CompilerServices;

namespace Toybox.Battle;

// The log of a fight: its steps, and its problems. The steps are described in Chinese, like the skills in the tables.
public sealed partial class Fight
{
    /// <summary>Receives a text for each step of the rules. The texts are only built when this is set.</summary>
    public Action<string>? StepLog;

    private readonly HashSet<string> problems = [];

    /// <summary>Logs a step if <see cref="StepLog"/> is set.</summary>
    /// <param name="note">Written as a text like $"…", which the compiler turns into a <see cref="FightNote"/> of this fight.</param>
    public void Note([InterpolatedStringHandlerArgument("")] FightNote note)
    {
        StepLog?.Invoke(note.Text);
    }

    /// <summary>Logs, only once, a table row that can't be played as it is written. The fight continues as well as it can.</summary>
    public void ReportProblem(string message)
    {
        if (problems.Add(message)) Log.Error(message, "Fight");
    }

    public IReadOnlyCollection<string> Problems => problems;
}

/// <summary>Builds the text of a step, but only if someone wants it: a fight takes many steps, and most fights aren't logged.</summary>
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
