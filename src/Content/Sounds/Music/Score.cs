namespace Toybox.Content.Sounds;

/// <summary>
/// One musician of a piece: the name and the instrument, the volume relative to the others, the stereo position from -1 (left) to 1, the share
/// of reverb, and the octaves by which the notes are moved up.
/// </summary>
internal sealed record Musician(string Name, string Instrument, double Volume, double Pan, double Room, int Octave)
{
    public List<Note> Notes { get; } = [];
}

/// <summary>
/// A piece of music as its notes. Its text defines the musicians first, then sections ("part A") with what each of them plays, and at the end the
/// order of the sections ("play A B A").
/// </summary>
internal sealed class Score
{
    private readonly Dictionary<string, Musician> musicians = [];

    private Score(string name) => Name = name;

    public string Name { get; }
    /// <summary>In beats per minute.</summary>
    public double Tempo { get; private set; } = 90;
    public int BeatsInBar { get; private set; } = 4;

    /// <summary>The key note "1" as a piano key.</summary>
    public int Key { get; private set; } = 62;

    /// <summary>True for a jingle, which is played once and rings out; everything else loops.</summary>
    public bool IsPlayedOnce { get; private set; }

    /// <summary>Decibels above or below the usual loudness.</summary>
    public double ExtraDecibels { get; private set; }

    /// <summary>In beats.</summary>
    public double Length { get; private set; }

    public IReadOnlyCollection<Musician> Musicians => musicians.Values;
    public List<Chord> Chords { get; } = [];
    public double Seconds => Length * 60 / Tempo;

    /// <param name="phrases">The tunes that a piece can quote with "@name".</param>
    public static Score Read(List<NoteLine> lines, Dictionary<string, string> phrases)
    {
        var score = new Score(lines[0].Rest);
        var sections = new Dictionary<string, List<NoteLine>>();
        List<NoteLine>? section = null;
        foreach (var line in lines.Skip(1))
        {
            if (line.Word == "part") sections[line.Rest] = section = [];
            else if (line.Word == "play")
            {
                foreach (string name in line.Words)
                    score.AppendSection(sections.TryGetValue(name, out var found) ? found : throw line.Wrong($"there is no part \"{name}\"."),
                        phrases);
            }
            else if (section != null) section.Add(line);
            else score.ReadSetting(line);
        }
        if (score.Length == 0) throw lines[^1].Wrong("nothing is played: the last line says \"play\" and the parts in their order.");
        return score;
    }

    /// <summary>Converts a name such as D4 or Bb3 to the number of the piano key.</summary>
    public static int KeyNumber(NoteLine line, string name)
    {
        // The position of a letter here is its distance from C in half steps.
        int halfSteps = name.Length < 2 ? -1 : "C D EF G A B".IndexOf(name[0]);
        if (halfSteps < 0 || !char.IsAsciiDigit(name[^1])) throw line.Wrong($"\"{name}\" is not a key such as D4 or Bb3.");
        if (name.Contains('b')) halfSteps--;
        else if (name.Contains('#')) halfSteps++;
        int octave = name[^1] - '0';
        return 12 * (octave + 1) + halfSteps;
    }

    /// <summary>Reads a line above the parts: a setting of the piece, or an instrument such as "flute = flute volume .8".</summary>
    private void ReadSetting(NoteLine line)
    {
        switch (line.Word)
        {
            case "tempo": Tempo = line.ToNumber(line.Rest); break;
            case "beats": BeatsInBar = (int)line.ToNumber(line.Rest); break;
            case "loud": ExtraDecibels = line.ToNumber(line.Rest); break;
            case "once": IsPlayedOnce = true; break;
            case "key": Key = KeyNumber(line, line.Rest); break;
            default:
                if (line.Words is not ["=", var instrument, .. var settings]) throw line.Wrong($"\"{line.Word}\" is not known here.");
                double Setting(string name, double otherwise)
                {
                    int found = Array.IndexOf(settings, name);
                    return found < 0 ? otherwise : line.ToNumber(settings.ElementAtOrDefault(found + 1));
                }
                if (!Timbres.Has(instrument)) throw line.Wrong($"there is no instrument \"{instrument}\".");
                musicians[line.Word] = new(line.Word, instrument, Setting("volume", otherwise: 1), Setting("pan", otherwise: 0),
                    Setting("room", otherwise: .25), (int)Setting("octave", otherwise: 0));
                break;
        }
    }

    /// <summary>Appends a section. Its length is that of its chords, or of its longest voice.</summary>
    private void AppendSection(List<NoteLine> section, Dictionary<string, string> phrases)
    {
        var texts = new Dictionary<string, (NoteLine Line, string Text)>();
        foreach (var line in section)
            texts[line.Word] = texts.TryGetValue(line.Word, out var before) ? (before.Line, before.Text + " " + line.Rest) : (line, line.Rest);

        List<Chord> chords = texts.Remove("chords", out var written) ? [.. ReadChords(written.Line, written.Text)] : [];
        // The small addition makes up for rounding.
        Chord? ChordAt(double beat) => chords.Count == 0 ? null : chords.FindLast(chord => chord.Beat <= beat + 1e-6);

        double length = chords.Sum(chord => chord.Length);
        var voices = new List<(Musician Musician, NoteLine Line, string Text, double Length)>();
        foreach (var (name, (line, text)) in texts)
        {
            if (!musicians.TryGetValue(name, out var musician)) throw line.Wrong($"nobody is called \"{name}\".");
            string full = string.Join(' ', text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(word => WithPhrase(line, word)));
            // Reads the notes a first time only for their length.
            Notation.Read(line, full, BeatsInBar, _ => new Chord(), out double voiceLength);
            voices.Add((musician, line, full, voiceLength));
            if (chords.Count == 0) length = Math.Max(length, voiceLength);
        }
        // Voices that are shorter than the section are repeated.
        foreach (var (musician, line, text, voiceLength) in voices)
        {
            if (voiceLength == 0 || length % voiceLength != 0)
                throw line.Wrong($"{musician.Name} has {voiceLength} beats, which doesn't fill the {length} of this part.");
            for (double from = 0; from < length; from += voiceLength)
            {
                double start = from;
                foreach (var note in Notation.Read(line, text, BeatsInBar, beat => ChordAt(start + beat), out _))
                    musician.Notes.Add(note with { Beat = Length + start + note.Beat, Key = Key + note.Key + musician.Octave * 12 });
            }
        }
        Chords.AddRange(chords.Select(chord => chord with { Beat = chord.Beat + Length }));
        Length += length;

        string WithPhrase(NoteLine line, string word)
        {
            if (word[0] != '@') return word;
            return phrases.GetValueOrDefault(word[1..]) ?? throw line.Wrong($"there is no phrase \"{word[1..]}\".");
        }
    }

    private IEnumerable<Chord> ReadChords(NoteLine line, string text)
    {
        string[] bars = text.Split('|', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        for (int bar = 0; bar < bars.Length; bar++)
        {
            string[] names = bars[bar].Split(' ', StringSplitOptions.RemoveEmptyEntries);
            double chordBeats = BeatsInBar / (double)names.Length;
            for (int i = 0; i < names.Length; i++) yield return Chord.Parse(line, names[i], bar * BeatsInBar + i * chordBeats, chordBeats);
        }
    }
}
