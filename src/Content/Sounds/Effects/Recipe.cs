using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>
/// A short sound that consists of layers: noise, a tone with a changing pitch, or notes of an instrument. Drums are recipes too, so it is also
/// an instrument.
/// </summary>
internal sealed class Recipe(string name) : Instrument
{
    private readonly List<Layer> layers = [];

    public string Name => name;

    /// <summary>Decibels above or below the usual loudness.</summary>
    public double ExtraDecibels { get; private set; }

    public double Seconds => layers.Max(layer => layer.At + layer.Length);

    /// <summary>The first line names the recipe, each further line is a layer.</summary>
    public static Recipe Read(List<NoteLine> lines)
    {
        string[] words = lines[0].Words;
        var recipe = new Recipe(words[0]) { ExtraDecibels = words is [_, "loud", var loud] ? lines[0].ToNumber(loud) : 0 };
        recipe.layers.AddRange(lines.Skip(1).Select(Layer.Read));
        if (recipe.layers.Count == 0) throw lines[0].Wrong("a sound needs at least one layer.");
        return recipe;
    }

    /// <summary>A drum sounds the same whatever note is requested.</summary>
    protected override Span<float> Make(double hz, double seconds, SampleBuffer buffer) => Make();

    public float[] Make()
    {
        var sound = new float[Basics.Frames(Seconds)];
        for (int i = 0; i < layers.Count; i++) layers[i].AddTo(sound, (uint)i + 1);
        Basics.FadeEnd(sound, seconds: .01);
        return sound;
    }
}

/// <summary>One layer of a short sound. The README of the folder "Sounds" explains the settings.</summary>
internal sealed class Layer
{
    /// <summary>The piano key of the note "1" in short sounds: D5.</summary>
    private const int KeyNote = 74;

    private enum Kind { Noise, Tone, Notes }

    private Kind kind;
    private Instrument? instrument;
    private List<Note> notes = [];

    /// <summary>The frequency at the beginning and at the end, in Hz. Noises and tones must set it.</summary>
    private double from, to;

    // In seconds; step is the time between two notes.
    private double length = .2, attack = .002, step = .08;

    private double level = 1;

    /// <summary>For noise: how narrow its band is, and the number of crackles per second (0 for a steady hiss).</summary>
    private double narrow = 1, grain;

    /// <summary>For tones: how rough they sound.</summary>
    private double edge;

    /// <summary>How many times per second the volume goes up and down, and how strongly.</summary>
    private double wobble, depth = .5;

    /// <summary>When it begins, in seconds.</summary>
    public double At { get; private set; }
    public double Length => kind == Kind.Notes ? length + notes.Max(note => note.Beat) * step : length;

    public static Layer Read(NoteLine line)
    {
        var layer = new Layer();
        string[] words = line.Words;
        int at = 0;
        if (line.Word == "noise") layer.kind = Kind.Noise;
        else if (line.Word == "tone") layer.kind = Kind.Tone;
        else
        {
            layer.kind = Kind.Notes;
            // Notes ring on longer than noises.
            layer.length = 1.2;
            layer.instrument = Timbres.Find(line.Word);
            // The notes end at the first word without digits, which is a setting.
            int end = Array.FindIndex(words, word => word.All(char.IsAsciiLetter));
            at = end < 0 ? words.Length : end;
            layer.notes = Notation.Read(line, string.Join(' ', words[..at]), beats: 1, chordAt: _ => null, out _);
        }
        for (; at < words.Length; at += 2)
        {
            double value = line.ToNumber(words.ElementAtOrDefault(at + 1));
            switch (words[at])
            {
                // Without "to", which comes after "from", the pitch stays the same.
                case "from": layer.from = layer.to = value; break;
                case "to": layer.to = value; break;
                case "for": layer.length = value; break;
                case "at": layer.At = value; break;
                case "level": layer.level = value; break;
                case "attack": layer.attack = value; break;
                case "narrow": layer.narrow = value; break;
                case "edge": layer.edge = value; break;
                case "grain": layer.grain = value; break;
                case "wobble": layer.wobble = value; break;
                case "depth": layer.depth = value; break;
                case "step": layer.step = value; break;
                default: throw line.Wrong($"\"{words[at]}\" is not known here.");
            }
        }
        return layer;
    }

    public void AddTo(float[] sound, uint seed)
    {
        if (kind == Kind.Notes) AddNotes(sound);
        else AddGlide(sound, seed);
    }

    private void AddNotes(float[] sound)
    {
        foreach (var note in notes)
        {
            // Instruments ring on for a moment after the end of a note, which is subtracted.
            var played = instrument!.Play(Basics.HertzOf(KeyNote + note.Key), Math.Max(.04, length - .12));
            int start = Basics.Frames(At + note.Beat * step),
                end = Math.Min(sound.Length, Math.Min(start + played.Length, start + Basics.Frames(length)));
            float fadeFrames = Basics.Frames(Math.Min(.1, length / 2));
            for (int i = start; i < end; i++)
                sound[i] += played[i - start] * (float)level * note.Strength * Math.Min(1, (end - i) / fadeFrames);
        }
    }

    /// <summary>Adds noise or a tone whose pitch glides from one frequency to another.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void AddGlide(float[] sound, uint seed)
    {
        int start = Basics.Frames(At), frames = Math.Min(Basics.Frames(length), sound.Length - start);
        var noise = new Noise(seed * 77);
        var filter = new Filter();
        double phase = 0, hz = from, envelope = 0;
        float spark = 1;
        for (int i = 0; i < frames; i++)
        {
            // These values change slowly, so every 16th sample is enough.
            if (i % 16 == 0)
            {
                double time = i / (double)Basics.Rate, done = i / (double)frames;
                hz = from * Math.Pow(to / from, done);
                // The volume falls to a thousandth at the end, and starts softly.
                envelope = Math.Min(1, time / attack) * Math.Pow(.001, Math.Max(0, time - attack) / Math.Max(.001, length - attack));
                if (wobble > 0) envelope *= 1 - depth * (.5 + .5 * Math.Sin(Math.Tau * wobble * time));
                if (kind == Kind.Noise) filter.Tune(hz, narrow);
            }
            float x;
            if (kind == Kind.Noise)
            {
                x = noise.Next();
                if (grain > 0)
                {
                    // Makes single crackles instead of a steady hiss.
                    spark *= .985f;
                    if (noise.Next() > 1 - 2 * grain / Basics.Rate) spark = 1;
                    x *= spark;
                }
                filter.Push(x);
                x = filter.Band * 1.6f;
            }
            else
            {
                phase += hz / Basics.Rate;
                phase -= Math.Floor(phase);
                double sine = Math.Sin(Math.Tau * phase);
                x = (float)(edge == 0 ? sine : Math.Tanh(sine * (1 + edge * 6)) / (1 + edge * .6));
            }
            sound[start + i] += x * (float)(envelope * level) * .5f;
        }
    }
}
