namespace Toybox.Battle;

/// <summary>A file that contains a <see cref="FightScript"/> and, below a line of dashes, the text of the fight.</summary>
public sealed record RecordedFight(string Script, string Text)
{
    private const string Line = "\n---\n";

    public static RecordedFight Read(string file)
    {
        string[] parts = File.ReadAllText(file).ReplaceLineEndings("\n").Split(Line, 2);
        return new(parts[0], parts.Length > 1 ? parts[1] : "");
    }

    public string Play(bool withSteps = false) => FightText.Of(FightScript.Parse(Script).Fight(), withSteps);

    /// <summary>Saves the current text of the fight to the file; false when it hasn't changed.</summary>
    public bool Accept(string file)
    {
        string now = Play();
        if (now == Text) return false;
        File.WriteAllText(file, Script.TrimEnd() + Line + now);
        return true;
    }
}
