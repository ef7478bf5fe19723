namespace Toybox.Content.Sounds;

/// <summary>Two notes that sound together for some time and are dissonant.</summary>
internal readonly record struct Clash(double Beat, Musician First, Note FirstNote, Musician Second, Note SecondNote)
{
    public override string ToString() =>
        $"beat {Beat:0.##}: {First.Name} {Harmony.Name(FirstNote.Key)} against {Second.Name} {Harmony.Name(SecondNote.Key)}";
}

/// <summary>The names of notes, and a check that no two instruments sound wrong together.</summary>
internal static class Harmony
{
    private static readonly string[] Names = ["C", "C#", "D", "Eb", "E", "F", "F#", "G", "Ab", "A", "Bb", "B"];

    /// <param name="key">The number of a piano key; 60 is C4.</param>
    public static string Name(double key) => Names[(int)key % 12] + ((int)key / 12 - 1);

    /// <summary>Finds notes that are a half step apart, also across octaves, and sound together for at least this many beats.</summary>
    public static IEnumerable<Clash> Clashes(Score score, double beats = .9)
    {
        var notes = score.Musicians.Where(musician => !Timbres.IsDrum(musician.Instrument))
            .SelectMany(musician => musician.Notes.Select(note => (Musician: musician, Note: note)))
            .OrderBy(entry => entry.Note.Beat).ToList();
        for (int i = 0; i < notes.Count; i++)
            for (int j = i + 1; j < notes.Count && notes[j].Note.Beat < notes[i].Note.Beat + notes[i].Note.Length; j++)
            {
                var (one, other) = (notes[i], notes[j]);
                // The notes are ordered by their beginning, so they sound together from the beginning of the second one.
                double together = Math.Min(one.Note.Beat + one.Note.Length, other.Note.Beat + other.Note.Length) - other.Note.Beat;
                bool isHalfStepApart = Math.Abs(one.Note.Key - other.Note.Key) is 1 or 13;
                if (together >= beats && isHalfStepApart)
                    yield return new(other.Note.Beat, one.Musician, one.Note, other.Musician, other.Note);
            }
    }
}
