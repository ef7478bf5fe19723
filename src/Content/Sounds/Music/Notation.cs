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

    public double ToNumber(string text) =>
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

/// <summary>One note: when and how long, in beats; how high, as a piano key; how strong, 1 being normal.</summary>
internal readonly record struct Note(double Beat, double Length, double Key, float Strength, bool Rolled = false);

/// <summary>A chord of three tones, in half steps above the key note "1". The first one is the root.</summary>
internal readonly record struct Chord(double Beat, double Length, int Root, int Third, int Fifth)
{
    private static readonly Dictionary<string, (int, int)> Kinds = new()
    {
        [""] = (4, 7), ["m"] = (3, 7), ["sus"] = (5, 7), ["2"] = (2, 7), ["7"] = (4, 10), ["m7"] = (3, 10), ["maj7"] = (4, 11), ["6"] = (4, 9),
            ["o"] = (3, 6),
    };

    public static Chord Parse(NoteLine line, string text, double beat, double length)
    {
        int at = 0, root = Notation.Degree(text, ref at);
        if (root < 0 || !Kinds.TryGetValue(text[at..], out var kind)) throw line.Wrong($"\"{text}\" is not a chord.");
        return new(beat, length, root, root + kind.Item1, root + kind.Item2);
    }

    /// <summary>Returns the tones from the lowest up. All are close to the key note, so that changes between chords sound smooth.</summary>
    public int Tone(int index)
    {
        Span<int> tones = [Near(Root), Near(Third), Near(Fifth)];
        tones.Sort();
        return tones[index % 3] + index / 3 * 12;
    }

    public int Bass => Root > 6 ? Root - 12 : Root;

    private static int Near(int tone) => ((tone + 5) % 12 + 12) % 12 - 5;
}

/// <summary>
/// Reads numbered musical notation: "1" to "7" are the steps of the scale, "'" and "," raise and lower by an octave, "-" holds a note, "0"
/// is a rest. Notes without a space between them share one beat. The README describes the rest.
/// </summary>
internal static class Notation
{
    private static readonly int[] Steps = [0, 2, 4, 5, 7, 9, 11];
    private static readonly int[] FiveTones = [0, 2, 4, 7, 9];

    /// <summary>Returns the half steps above the key note, or -1 if there is no scale step at this position.</summary>
    public static int Degree(string text, ref int at)
    {
        int shift = 0, start = at;
        for (; at < text.Length && text[at] is '#' or 'b' && at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]); at++)
            shift += text[at] == '#' ? 1 : -1;
        if (at < text.Length && text[at] is >= '1' and <= '7') return Steps[text[at++] - '1'] + shift;
        at = start;
        return -1;
    }

    /// <summary>The notes of one voice. Letters are the tones of the chord that sounds at that moment.</summary>
    public static List<Note> Read(NoteLine line, string text, int beats, Func<double, Chord?> chordAt, out double length)
    {
        var notes = new List<Note>();
        double beat = 0;
        float strength = 1;
        string last = "0";
        foreach (string word in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (word == "|")
            {
                if (beat % beats != 0) throw line.Wrong($"the bar that ends at beat {beat} is not {beats} beats long.");
            }
            else if (word[0] == '<') strength = (float)line.ToNumber(word.Trim('<', '>'));
            else
            {
                var symbols = Split(line, word);
                double part = 1.0 / symbols.Count;
                for (int i = 0; i < symbols.Count; i++) Add(symbols[i], beat + i * part, part);
                beat++;
            }
        }
        length = beat;
        return notes;

        void Add(string symbol, double at, double part)
        {
            // If a chord is held while the harmony changes, it changes too.
            if (symbol == "-" && last[0] == 'C' && chordAt(at) != chordAt(notes[^1].Beat)) symbol = last;
            if (symbol == "-")
            {
                if (last != "0") Hold(notes, part);
                return;
            }
            last = symbol;
            if (symbol == "0") return;
            if (symbol[0] == 'C')
            {
                foreach (char tone in "abc") notes.Add(new(at, part, Tone(line, tone + symbol[1..], at, chordAt), strength * .6f));
                return;
            }
            float stress = at % beats == 0 ? 1.08f : at % 1 == 0 ? 1 : .88f;
            notes.Add(new(at, part, Tone(line, symbol, at, chordAt), strength * stress * (symbol[0] == 'X' ? 1.35f : 1), symbol[^1] == '='));
            if (symbol[^1] == '~') AddGrace(notes);
        }
    }

    /// <summary>Makes the last note longer, and all that began with it.</summary>
    private static void Hold(List<Note> notes, double more)
    {
        double start = notes[^1].Beat;
        for (int i = notes.Count - 1; i >= 0 && notes[i].Beat == start; i--) notes[i] = notes[i] with { Length = notes[i].Length + more };
    }

    /// <summary>Moves the steps of a tune up or down within the five tones 1 2 3 5 6.</summary>
    public static int Shift(int halfSteps, int steps)
    {
        int octave = (int)Math.Floor(halfSteps / 12.0), index = Array.IndexOf(FiveTones, halfSteps - octave * 12);
        if (index < 0) return halfSteps;
        index += steps + octave * 5;
        octave = (int)Math.Floor(index / 5.0);
        return octave * 12 + FiveTones[index - octave * 5];
    }

    private static List<string> Split(NoteLine line, string word)
    {
        var parts = new List<string>();
        for (int at = 0; at < word.Length;)
        {
            int start = at;
            if (Degree(word, ref at) < 0)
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

    private static int Tone(NoteLine line, string symbol, double beat, Func<double, Chord?> chordAt)
    {
        int at = 0, tone = Degree(symbol, ref at);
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
        foreach (char mark in symbol) tone += mark == '\'' ? 12 : mark == ',' ? -12 : 0;
        return tone;
    }

    /// <summary>Adds a short grace note, one step higher, before the last note.</summary>
    private static void AddGrace(List<Note> notes)
    {
        const double Short = .11;
        var main = notes[^1];
        notes[^1] = main with { Length = Short, Key = Shift((int)main.Key, steps: 1), Strength = main.Strength * .7f };
        notes.Add(main with { Beat = main.Beat + Short, Length = main.Length - Short });
    }
}
