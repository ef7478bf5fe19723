namespace Toybox.Battle;

/// <summary>A file that contains a <see cref="FightScript"/> and, below a line of dashes, the text of the fight.</summary>
public sealed record RecordedFight(string Script, string Text)
{
    private const string Separator = "\n---\n";

    public static RecordedFight Read(string file)
    {
        string[] parts = File.ReadAllText(file).ReplaceLineEndings("\n").Split(Separator, 2);
        return new(parts[0], parts.Length > 1 ? parts[1] : "");
    }

    /// <summary>Runs the script and describes the fight, with the rules as they are now.</summary>
    public string Play(bool withSteps = false) => FightText.Of(FightScript.Parse(Script).CreateFight(), withSteps);

    /// <summary>Runs the script and saves the new text of the fight to the file; false when it hasn't changed.</summary>
    public bool Accept(string file)
    {
        string newText = Play();
        if (newText == Text) return false;
        File.WriteAllText(file, Script.TrimEnd() + Separator + newText);
        return true;
    }
}
