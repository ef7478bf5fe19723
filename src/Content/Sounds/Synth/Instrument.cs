using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>Something that plays single notes: a synthesised instrument, or a drum.</summary>
internal abstract class Instrument
{
    /// <summary>
    /// Renders one note. It is held for this time and may continue to sound afterwards. All notes of all instruments are equally loud.
    /// </summary>
    public float[] Play(double hz, double seconds)
    {
        using var buffer = new SampleBuffer();
        return Play(hz, seconds, buffer).ToArray();
    }

    /// <summary>The same without a copy: the samples can lie in the buffer, and are then valid until it is used again.</summary>
    public Span<float> Play(double hz, double seconds, SampleBuffer buffer)
    {
        var note = Make(hz, seconds, buffer);
        float scale = .25f / Math.Max(1e-6f, Loudness.OfNote(note));
        foreach (ref float sample in note) sample *= scale;
        return note;
    }

    protected abstract Span<float> Make(double hz, double seconds, SampleBuffer buffer);
}

/// <summary>
/// One of the sine waves in the sound of a struck instrument: its frequency as a multiple of the note, its level, and the seconds until it
/// has faded out at 440 Hz.
/// </summary>
internal readonly record struct Partial(double Ratio, double Level, double FallSeconds);

/// <summary>Bells, music boxes, wooden bars: a soft knock, followed by partials that fade out.</summary>
/// <param name="knock">The level of the knock.</param>
/// <param name="damped">Whether the sound stops soon after the note's end, so that fast low notes don't blur.</param>
internal sealed class Struck(double knock, bool damped, params Partial[] partials) : Instrument
{
    protected override Span<float> Make(double hz, double seconds, SampleBuffer buffer)
    {
        // Low notes ring longer.
        double longer = Math.Clamp(Math.Sqrt(440 / hz), .5, 1.8);
        var note = buffer.Clear(Basics.Frames(partials.Max(partial => partial.FallSeconds) * longer));
        foreach (var partial in partials)
            if (hz * partial.Ratio < 15000) Basics.AddRingingSine(note, hz * partial.Ratio, partial.Level, partial.FallSeconds * longer);
        var noise = new Noise(7);
        var filter = new Filter();
        filter.Tune(Math.Min(hz * 3, 5000), q: .8);
        int knocked = Math.Min(note.Length, Basics.Frames(.012));
        for (int i = 0; i < knocked; i++)
        {
            filter.Push(noise.Next());
            note[i] += (float)knock * filter.Band * (1 - i / (float)knocked);
        }
        if (damped && note.Length > Basics.Frames(seconds + .1)) note = note[..Basics.Frames(seconds + .1)];
        Basics.FadeEnd(note, seconds: .1);
        return note;
    }
}

/// <summary>A plucked string: one period is repeated again and again, and gets slightly weaker each time (the Karplus-Strong method).</summary>
/// <param name="bright">How strong the upper harmonics are at first, 0 to 1.</param>
/// <param name="dull">How fast the upper harmonics fade out, from .26 (steel) to 1.5 (nylon).</param>
/// <param name="rings">The duration in seconds at 440 Hz.</param>
/// <param name="at">The place where the string is plucked, as a share of its length.</param>
internal sealed class Plucked(double bright, double dull, double rings, double at = .17) : Instrument
{
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    protected override Span<float> Make(double hz, double seconds, SampleBuffer buffer)
    {
        double fall = rings * Math.Clamp(Math.Pow(440 / hz, .6), .4, 2.2);
        // The addition makes room for the first period, even of the lowest notes.
        var note = buffer.Clear(Basics.Frames(fall) + 1024);
        // The filter in the loop adds a delay of one frame, which is subtracted here.
        double period = Basics.Rate / hz - 1;
        int whole = (int)period;
        float part = (float)(period - whole);
        // Interpolating between two samples also dampens the sound. This is compensated, so that all notes sound alike.
        float side = (float)(dull - part * (1 - part)) / 2, middle = 1 - 2 * side;
        float loss = (float)Math.Pow(.001, 1 / (hz * fall));
        // Each sample is the weighted sum of four neighbouring ones, one period before.
        float c0 = loss * side * (1 - part), c1 = loss * (middle * (1 - part) + side * part);
        float c2 = loss * (side * (1 - part) + middle * part), c3 = loss * side * part;

        // All harmonics up to 9 kHz.
        var harmonics = new double[(int)Math.Clamp(9000 / hz, 1, 40)];
        for (int n = 1; n <= harmonics.Length; n++) harmonics[n - 1] = Math.Sin(Math.PI * n * at) / Math.Pow(n, 2.2 - 1.2 * bright);
        // The first period; after it, the string repeats itself.
        var start = Basics.MakeWave(length: whole + 4, period: period + 1, harmonics);
        start.CopyTo(note);
        int wide = Vector<float>.Count, i = start.Length;
        Vector<float> v0 = new(c0), v1 = new(c1), v2 = new(c2), v3 = new(c3);
        // Several samples at once, unless the period is so short that they would depend on each other.
        if (whole > wide)
            for (; i + wide <= note.Length; i += wide)
            {
                int from = i - whole;
                var next = v0 * new Vector<float>(note[from..]) + v1 * new Vector<float>(note[(from - 1)..])
                    + v2 * new Vector<float>(note[(from - 2)..]) + v3 * new Vector<float>(note[(from - 3)..]);
                next.CopyTo(note[i..]);
            }
        for (; i < note.Length; i++)
        {
            int from = i - whole;
            note[i] = c0 * note[from] + c1 * note[from - 1] + c2 * note[from - 2] + c3 * note[from - 3];
        }
        // A short rise, so that the note doesn't begin with a click.
        for (int n = 0; n < 40; n++) note[n] *= n / 40f;
        Basics.FadeEnd(note, seconds: .05);
        return note;
    }
}

/// <summary>A resonance in the body of an instrument or in a mouth.</summary>
internal readonly record struct Peak(double Hz, double Width, double Level);

/// <summary>Blown, bowed or sung instruments: a steady wave with resonances, some breath noise and vibrato.</summary>
internal sealed class Held : Instrument
{
    /// <summary>How far each of the three players is out of tune, as a factor on <see cref="Ensemble"/>.</summary>
    private static readonly double[] PlayerDetuning = [0, 1, -.73];

    /// <summary>How quickly the harmonics get weaker: 1 is harsh, 3 nearly a sine.</summary>
    public double Slope { get; init; } = 1.5;
    /// <summary>The resonances of the instrument's body, or of the mouth.</summary>
    public Peak[] Body { get; init; } = [];

    /// <summary>The seconds in which a note rises to its full volume; <see cref="Release"/> those in which it fades out.</summary>
    public double Attack { get; init; } = .05;
    public double Release { get; init; } = .12;
    /// <summary>The level of the breath noise.</summary>
    public double Breath { get; init; }
    public double VibratoCents { get; init; } = 8;
    public double VibratoHz { get; init; } = 5;

    /// <summary>The detuning between several players in cents; 0 for a single player.</summary>
    public double Ensemble { get; init; }

    /// <summary>How much stronger the upper harmonics get when the note has reached its full volume.</summary>
    public double Blare { get; init; }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    protected override Span<float> Make(double hz, double seconds, SampleBuffer buffer)
    {
        // One period of the wave, with all harmonics up to 11 kHz, is calculated once, and then played at the speed of the note.
        const int Length = 1024;
        var harmonics = new double[(int)Math.Clamp(11000 / hz, 1, 60)];
        for (int n = 1; n <= harmonics.Length; n++) harmonics[n - 1] = Math.Pow(n, -Slope) * BodyResonance(hz * n);
        var full = Basics.MakeWave(Length, Length, harmonics);
        for (int n = 1; n <= harmonics.Length; n++) harmonics[n - 1] *= Math.Pow(n, -Blare);
        // The wave at the beginning of a note, with weaker upper harmonics.
        var soft = Blare > 0 ? Basics.MakeWave(Length, Length, harmonics) : full;

        int held = Basics.Frames(Math.Max(seconds, Attack)), release = Basics.Frames(Release), attack = Basics.Frames(Attack);
        var note = buffer.Clear(held + release);
        int players = Ensemble > 0 ? 3 : 1;
        var noise = new Noise((uint)hz);
        var air = new Filter();
        air.Tune(Math.Min(hz * 2, 6000), q: 1.2);
        for (int player = 0; player < players; player++)
        {
            // The first player is in tune, and two quieter ones are slightly detuned. If all were equally loud, they would cancel each
            // other out at times.
            double step = hz * Length / Basics.Rate * Math.Pow(2, Ensemble * PlayerDetuning[player] / 1200);
            // Each player starts at another point of the wave.
            double at = player * 110, bend = 0;
            float level = player == 0 ? 1 : .5f;
            for (int i = 0; i < note.Length; i++)
            {
                if (i % 64 == 0)
                {
                    double time = i / (double)Basics.Rate;
                    // The vibrato starts after the note has settled. The note starts slightly too low.
                    double cents = VibratoCents * Math.Clamp((time - .18) * 3, 0, 1) * Math.Sin(Math.Tau * (VibratoHz + player * .37) * time + player)
                        - 14 * Math.Exp(-time * 30);
                    bend = step * Math.Pow(2, cents / 1200);
                }
                int index = (int)at;
                float between = (float)(at - index);
                int next = (index + 1) & (Length - 1);
                float strong = full[index] + (full[next] - full[index]) * between;
                if (Blare > 0)
                {
                    float weak = soft[index] + (soft[next] - soft[index]) * between;
                    float share = Math.Min(1, i / (attack * 2f));
                    strong = weak + (strong - weak) * share;
                }
                note[i] += strong * level;
                at += bend;
                if (at >= Length) at -= Length;
            }
        }
        for (int i = 0; i < note.Length; i++)
        {
            if (Breath > 0)
            {
                air.Push(noise.Next());
                note[i] += (float)Breath * air.Band * (1 + 3 * MathF.Exp(-i / (Basics.Rate * .03f)));
            }
            float rise = Math.Min(1, i / (float)attack), fall = i < held ? 1 : 1 - (i - held) / (float)release;
            note[i] *= rise * rise * (3 - 2 * rise) * fall * fall;
        }
        return note;
    }

    /// <summary>How strongly the body lets a frequency through.</summary>
    private double BodyResonance(double hz)
    {
        if (Body.Length == 0) return 1;
        double level = .12;
        foreach (var peak in Body) level += peak.Level / (1 + Math.Pow((hz - peak.Hz) / peak.Width, 2));
        return level;
    }
}
