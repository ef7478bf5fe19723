using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>
/// The shape of the mouth at one moment: three resonances in Hz, which make a vowel; the level of the voice, of the breath, and of a hiss for
/// consonants such as s.
/// </summary>
internal readonly record struct Mouth(double First, double Second, double Third, double Voice, double Air = 0, double Hiss = 0)
{
    public static Mouth Between(Mouth a, Mouth b, double share) => new(
        a.First + (b.First - a.First) * share, a.Second + (b.Second - a.Second) * share, a.Third + (b.Third - a.Third) * share,
        a.Voice + (b.Voice - a.Voice) * share, a.Air + (b.Air - a.Air) * share, a.Hiss + (b.Hiss - a.Hiss) * share);
}

/// <summary>A synthesised singer who calls single syllables. voices.txt describes the singers and their calls.</summary>
internal sealed class Singer
{
    /// <summary>The length of a short syllable.</summary>
    private const double SyllableSeconds = .17;

    private static readonly Dictionary<char, Mouth> Vowels = new()
    {
        ['a'] = new(760, 1250, 2600, 1), ['e'] = new(520, 1800, 2500, .95), ['i'] = new(300, 2250, 3000, .8),
        ['o'] = new(500, 880, 2500, .95), ['u'] = new(330, 720, 2300, .8),
    };

    /// <summary>The mouth at the beginning of a syllable, and for how many seconds.</summary>
    private static readonly Dictionary<char, (Mouth Mouth, double Time)> Consonants = new()
    {
        ['h'] = (new(600, 1400, 2600, 0, 1), .055), ['y'] = (new(280, 2250, 3000, .6), .05), ['w'] = (new(300, 650, 2300, .6), .05),
        ['l'] = (new(360, 1300, 2700, .45), .05), ['m'] = (new(260, 1000, 2200, .35), .06), ['n'] = (new(260, 1500, 2500, .35), .05),
        ['r'] = (new(420, 1200, 1700, .6), .06), ['d'] = (new(250, 1750, 2700, .1, .4, .3), .025), ['s'] = (new(400, 1600, 2600, 0, .1, 1), .08),
    };

    /// <summary>The piano key of the note "1".</summary>
    private readonly double key;

    /// <summary>A factor on all resonances: smaller heads have higher ones.</summary>
    private readonly double head;

    // From 0 to 1.
    private readonly double rough, breath;

    public Singer(NoteLine line)
    {
        string[] words = line.Words;
        string ValueAfter(string name)
        {
            int at = Array.IndexOf(words, name);
            return at < 0 ? throw line.Wrong($"the setting \"{name}\" is missing.") : words.ElementAtOrDefault(at + 1) ?? "";
        }
        double Setting(string name) => line.ToNumber(ValueAfter(name));
        key = Score.KeyNumber(line, ValueAfter("key"));
        (head, rough, breath, Room) = (Setting("head"), Setting("rough"), Setting("breath"), Setting("room"));
    }

    /// <summary>The level of the echo.</summary>
    public double Room { get; }

    /// <summary>Converts syllables to movements of the mouth and the pitch, and returns their total length.</summary>
    public (List<(double Time, Mouth Mouth)> Mouths, List<(double Time, double Hz)> Tones, double Length) Read(NoteLine line,
        IEnumerable<string> words)
    {
        var mouths = new List<(double, Mouth)> { (0, new(500, 1400, 2600, 0)) };
        var tones = new List<(double, double)>();
        double time = .01;
        foreach (string word in words)
        {
            // A word such as "ya5--": letters, a note, and marks for its octave and length.
            int letters = word.TakeWhile(char.IsAsciiLetter).Count(), at = letters, halfSteps = Notation.ReadHalfSteps(word, ref at);
            string vowels = string.Concat(word[..letters].Where(Vowels.ContainsKey));
            if (halfSteps < 0 || vowels == "") throw line.Wrong($"\"{word}\" is not a syllable with its note.");
            string marks = word[at..];
            int octaves = marks.Count(c => c == '\'') - marks.Count(c => c == ',');
            double hz = Basics.HertzOf(key + halfSteps + 12 * octaves);
            double length = SyllableSeconds * (1 + .75 * marks.Count(c => c == '-'));
            if (Consonants.TryGetValue(word[0], out var consonant))
            {
                mouths.Add((time, consonant.Mouth));
                mouths.Add((time + consonant.Time * .7, consonant.Mouth));
                time += consonant.Time;
            }
            // A call starts below its note, rises to it quickly, and falls at the end.
            tones.Add((time, hz * .9));
            tones.Add((time + .05, hz * 1.02));
            tones.Add((time + length * .7, hz));
            tones.Add((time + length, hz * .86));
            // Several vowels share the syllable. Each gets a little softer.
            for (int i = 0; i < vowels.Length; i++)
            {
                double from = i / (double)vowels.Length, to = (i + .8) / vowels.Length;
                var vowel = Vowels[vowels[i]];
                mouths.Add((time + .02 + from * length, vowel));
                mouths.Add((time + to * length, vowel with { Voice = vowel.Voice * .85 }));
            }
            time += length;
            var lastVowel = Vowels[vowels[^1]];
            // An "n" or "ng" at the end hums on.
            if (word[letters - 1] is 'n' or 'g') mouths.Add((time, new(270, 1200, 2300, .4)));
            mouths.Add((time + .045, lastVowel with { Voice = 0, Air = .1 }));
            // The next syllable begins a little earlier than this one has faded out.
            time += .035;
        }
        return (mouths, tones, time + .05);
    }

    /// <summary>Calculates the samples: a buzz from the vocal folds that passes through the resonances of the mouth.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public float[] Call(List<(double Time, Mouth Mouth)> mouths, List<(double Time, double Hz)> tones, double length)
    {
        var call = new float[Basics.Frames(length)];
        Filter first = new(), second = new(), third = new(), fourth = new(), teeth = new();
        var noise = new Noise(11);
        Mouth now = default;
        // Phase: how far the current vibration of the vocal folds is, from 0 to 1. Wander: a slow random change of the pitch.
        double phase = 0, hz = 100, wander = 0;
        // The opening of the vocal folds one sample before, and the strength of the current vibration.
        float before = 0, gate = 1;
        for (int i = 0; i < call.Length; i++)
        {
            // These values change slowly, so every 32nd sample is enough.
            if (i % 32 == 0)
            {
                double time = i / (double)Basics.Rate;
                now = ValueAt(mouths, time, Mouth.Between);
                wander = wander * .95 + noise.Next() * .05;
                hz = ValueAt(tones, time, static (a, b, share) => a + (b - a) * share)
                    * (1 + .012 * Math.Sin(Math.Tau * 5.5 * time) + wander * (.02 + .1 * rough));
                first.Tune(now.First * head, q: 7);
                second.Tune(now.Second * head, q: 9);
                third.Tune(now.Third * head, q: 9);
                fourth.Tune(hz: 3600 * head, q: 8);
                teeth.Tune(hz: 5600, q: 1);
            }
            phase += hz / Basics.Rate;
            if (phase >= 1)
            {
                phase -= 1;
                // For a rough voice, part of every second vibration is left out.
                gate = gate < 1 ? 1 : 1 - (float)rough * .55f;
            }
            // The vocal folds open slowly and close fast. The audible sound is the change in their opening.
            float open = phase < .6 ? (float)(phase * phase * (.6 - phase) * 11.5) : 0;
            float hiss = noise.Next(), source = (open - before) * 14 * gate * (float)now.Voice;
            before = open;
            source += hiss * (float)(now.Air * .16 + breath * now.Voice * (phase < .6 ? .35 : .08));
            first.Push(source);
            second.Push(source);
            third.Push(source);
            fourth.Push(source);
            teeth.Push(hiss * (float)now.Hiss);
            call[i] = first.Band - second.Band * .65f + third.Band * .4f - fourth.Band * .22f + teeth.Band * .25f;
        }
        return call;
    }

    /// <summary>The value at a time, between those of the neighbouring points.</summary>
    private static T ValueAt<T>(List<(double Time, T Value)> path, double time, Func<T, T, double, T> between)
    {
        int next = path.FindIndex(point => point.Time > time);
        if (next == 0) return path[0].Value;
        if (next < 0) return path[^1].Value;
        var (a, b) = (path[next - 1], path[next]);
        return between(a.Value, b.Value, (time - a.Time) / (b.Time - a.Time));
    }
}
