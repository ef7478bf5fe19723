using System.Globalization;

namespace Toybox.Content.Sounds;

/// <summary>A text that can't be played, with the place of the mistake.</summary>
internal sealed class NotationException(NoteLine line, string reason) : Exception($"{line.File}, line {line.Number}: {reason}")
{
    public string File => line.File;
    public int Line => line.Number;
    public string Text => $"{line.Word} {line.Rest}";
    public string Reason => reason;
}

/// <summary>A line of a notes file: its first word, and the rest.</summary>
internal readonly record struct NoteLine(string File, int Number, string Word, string Rest)
{
    public Exception Wrong(string reason) => new NotationException(this, reason);

    /// <param name="text">Null if a setting has no value, which is reported like any other text that isn't a number.</param>
    public double ToNumber(string? text) =>
        double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double value)
            ? value
            : throw Wrong($"\"{text}\" is not a number.");

    public static NoteLine? Parse(string file, int number, string text)
    {
        int comment = text.StartsWith('#') ? 0 : text.IndexOf(" # ", StringComparison.Ordinal);
        if (comment >= 0) text = text[..comment];
        text = text.Trim().Replace('\t', ' ');
        if (text.Length == 0) return null;
        int space = text.IndexOf(' ');
        return space < 0 ? new(file, number, text, "") : new(file, number, text[..space], text[space..].Trim());
    }

    public string[] Words => Rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
}

/// <summary>
/// One note: when and how long, in beats; how high, in half steps above the key note, and in a finished score as a piano key; how strong, 1 being
/// normal; and whether it is quickly repeated, as on a drum.
/// </summary>
internal readonly record struct Note(double Beat, double Length, double Key, float Strength, bool Rolled = false);

/// <summary>A chord of three tones, in half steps above the key note "1". The first one is the root.</summary>
internal readonly record struct Chord(double Beat, double Length, int Root, int Third, int Fifth)
{
    /// <summary>The third and the fifth of each kind of chord, in half steps above its root.</summary>
    private static readonly Dictionary<string, (int Third, int Fifth)> Intervals = new()
    {
        [""] = (4, 7), ["m"] = (3, 7), ["sus"] = (5, 7), ["2"] = (2, 7), ["7"] = (4, 10), ["m7"] = (3, 10), ["maj7"] = (4, 11),
        ["6"] = (4, 9), ["o"] = (3, 6),
    };

    public static Chord Parse(NoteLine line, string text, double beat, double length)
    {
        int at = 0, root = Notation.ReadHalfSteps(text, ref at);
        if (root < 0 || !Intervals.TryGetValue(text[at..], out var above)) throw line.Wrong($"\"{text}\" is not a chord.");
        return new(beat, length, root, root + above.Third, root + above.Fifth);
    }

    /// <summary>Returns the tones from the lowest up. All are close to the key note, so that changes between chords sound smooth.</summary>
    public int Tone(int index)
    {
        Span<int> tones = [MoveNearKeyNote(Root), MoveNearKeyNote(Third), MoveNearKeyNote(Fifth)];
        tones.Sort();
        // After the three tones come the same ones an octave higher.
        return tones[index % 3] + index / 3 * 12;
    }

    /// <summary>The root for the bass: the upper half of the scale is played an octave lower.</summary>
    public int Bass => Root > 6 ? Root - 12 : Root;

    /// <summary>Moves a tone by octaves until it is -5 to 6 half steps from the key note.</summary>
    private static int MoveNearKeyNote(int tone) => ((tone + 5) % 12 + 12) % 12 - 5;
}

/// <summary>
/// Reads numbered musical notation: "1" to "7" are the steps of the scale, "'" and "," raise and lower by an octave, "-" holds a note, "0"
/// is a rest. Notes without a space between them share one beat. The README describes the rest.
/// </summary>
internal static class Notation
{
    /// <summary>The half steps from the key note to the seven steps of a major scale.</summary>
    private static readonly int[] Steps = [0, 2, 4, 5, 7, 9, 11];

    /// <summary>The same for the five tones of Chinese music: 1 2 3 5 6.</summary>
    private static readonly int[] FiveTones = [0, 2, 4, 7, 9];

    /// <summary>
    /// Reads a step of the scale such as "5" or "b7", and moves the position behind it. Returns the half steps above the key note, or -1 if there
    /// is none at this position. "b1" would be -1 too, so it can't be used: write "7,".
    /// </summary>
    public static int ReadHalfSteps(string text, ref int at)
    {
        // A "b" is only a sign before a digit. Alone, it is the second tone of a chord.
        int shift = 0, start = at;
        for (; at < text.Length && text[at] is '#' or 'b' && at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]); at++)
            shift += text[at] == '#' ? 1 : -1;
        if (at < text.Length && text[at] is >= '1' and <= '7') return Steps[text[at++] - '1'] + shift;
        at = start;
        return -1;
    }

    /// <summary>Reads the notes of one voice. Letters are the tones of the chord that sounds at that moment.</summary>
    /// <param name="beats">The beats in a bar.</param>
    /// <param name="length">The length of the text in beats.</param>
    public static List<Note> Read(NoteLine line, string text, int beats, Func<double, Chord?> chordAt, out double length)
    {
        var notes = new List<Note>();
        double beat = 0;
        float strength = 1;
        string lastSymbol = "0";
        foreach (string word in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (word == "|")
            {
                if (beat % beats != 0) throw line.Wrong($"the bar that ends at beat {beat} is not {beats} beats long.");
            }
            // "<.8>": how strong the notes are from here on.
            else if (word[0] == '<') strength = (float)line.ToNumber(word.Trim('<', '>'));
            else
            {
                var symbols = SplitSymbols(line, word);
                double part = 1.0 / symbols.Count;
                for (int i = 0; i < symbols.Count; i++) Add(symbols[i], beat + i * part, part);
                beat++;
            }
        }
        length = beat;
        return notes;

        void Add(string symbol, double at, double part)
        {
            // If a chord is held while the harmony changes, it is played again with the new tones.
            bool isHeldChord = symbol == "-" && lastSymbol[0] == 'C';
            if (isHeldChord && chordAt(at) != chordAt(notes[^1].Beat)) symbol = lastSymbol;
            if (symbol == "-")
            {
                if (lastSymbol != "0") Lengthen(notes, part);
                return;
            }
            lastSymbol = symbol;
            if (symbol == "0") return;
            if (symbol[0] == 'C')
            {
                // The whole chord; its three tones together are about as loud as one note.
                foreach (char tone in "abc") notes.Add(new(at, part, HalfStepsOf(line, tone + symbol[1..], at, chordAt), strength * .6f));
                return;
            }
            bool isFirstInBar = at % beats == 0, isOnBeat = at % 1 == 0, isStrongDrum = symbol[0] == 'X', isRolled = symbol[^1] == '=';
            float stress = isOnBeat ? 1 : .88f;
            if (isFirstInBar) stress = 1.08f;
            if (isStrongDrum) stress *= 1.35f;
            notes.Add(new(at, part, HalfStepsOf(line, symbol, at, chordAt), strength * stress, isRolled));
            if (symbol[^1] == '~') AddGrace(notes);
        }
    }

    /// <summary>Makes the last note longer, and all that began with it.</summary>
    private static void Lengthen(List<Note> notes, double more)
    {
        double start = notes[^1].Beat;
        for (int i = notes.Count - 1; i >= 0 && notes[i].Beat == start; i--) notes[i] = notes[i] with { Length = notes[i].Length + more };
    }

    /// <summary>Moves the steps of a tune up or down within the five tones 1 2 3 5 6.</summary>
    public static int MoveBySteps(int halfSteps, int steps)
    {
        int octave = (int)Math.Floor(halfSteps / 12.0), index = Array.IndexOf(FiveTones, halfSteps - octave * 12);
        if (index < 0) return halfSteps;
        index += steps + octave * 5;
        octave = (int)Math.Floor(index / 5.0);
        return octave * 12 + FiveTones[index - octave * 5];
    }

    /// <summary>Splits a word into its notes: "35,-" into "3", "5," and "-".</summary>
    private static List<string> SplitSymbols(NoteLine line, string word)
    {
        var parts = new List<string>();
        for (int at = 0; at < word.Length;)
        {
            int start = at;
            if (ReadHalfSteps(word, ref at) < 0)
            {
                if (!(word[at] is '-' or '0' or 'x' or 'X' or 'R' or 'T' or 'F' or 'C' or >= 'a' and <= 'i'))
                    throw line.Wrong($"\"{word[at..]}\" in \"{word}\" is not a note.");
                at++;
            }
            while (at < word.Length && word[at] is '\'' or ',' or '~' or '=') at++;
            parts.Add(word[start..at]);
        }
        return parts;
    }

    /// <summary>The height of a symbol in half steps above the key note; 0 for drums.</summary>
    private static int HalfStepsOf(NoteLine line, string symbol, double beat, Func<double, Chord?> chordAt)
    {
        int at = 0, tone = ReadHalfSteps(symbol, ref at);
        if (tone < 0 && symbol[0] is 'x' or 'X') return 0;
        if (tone < 0)
        {
            var chord = chordAt(beat) ?? throw line.Wrong($"\"{symbol}\" needs a chord, but this part has no line of chords.");
            tone = symbol[0] switch
            {
                'R' => chord.Bass,
                'T' => chord.Bass + chord.Third - chord.Root,
                'F' => chord.Bass + chord.Fifth - chord.Root,
                _ => chord.Tone(symbol[0] - 'a'),
            };
        }
        int octaves = symbol.Count(mark => mark == '\'') - symbol.Count(mark => mark == ',');
        return tone + 12 * octaves;
    }

    /// <summary>Adds a short grace note, one step higher, before the last note.</summary>
    private static void AddGrace(List<Note> notes)
    {
        // In beats.
        const double Short = .11;
        var main = notes[^1];
        notes[^1] = main with { Length = Short, Key = MoveBySteps((int)main.Key, steps: 1), Strength = main.Strength * .7f };
        notes.Add(main with { Beat = main.Beat + Short, Length = main.Length - Short });
    }
}
