using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>White noise, the same every time. An xorshift generator.</summary>
internal struct Noise(uint seed)
{
    // Never 0, because the generator couldn't leave it.
    private uint state = seed * 2654435761 | 1;

    public float Next()
    {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return (int)state * (1f / int.MaxValue);
    }
}

/// <summary>
/// A state-variable filter: each sample that is pushed in gives a low-pass, a band-pass and a high-pass output. The frequency can change while
/// it runs.
/// </summary>
internal struct Filter
{
    private float a1, a2, a3, k;

    /// <summary>What the filter remembers of earlier samples.</summary>
    private float s1, s2;

    /// <param name="q">How narrow the band is, from .5 (wide) to 50 (it rings).</param>
    public void Tune(double hz, double q)
    {
        float g = MathF.Tan(MathF.PI * (float)Math.Clamp(hz, 10, SoundClip.Rate * .45) / SoundClip.Rate);
        k = 1 / (float)q;
        a1 = 1 / (1 + g * (g + k));
        a2 = g * a1;
        a3 = g * a2;
    }

    public float Low { get; private set; }
    public float Band { get; private set; }
    public float High { get; private set; }

    public void Push(float x)
    {
        float v3 = x - s2, v1 = a1 * s1 + a2 * v3, v2 = s2 + a2 * s1 + a3 * v3;
        s1 = 2 * v1 - s1;
        s2 = 2 * v2 - s2;
        // Times k, so that the middle of the band keeps its strength, however narrow the band is.
        (Low, Band, High) = (v2, v1 * k, x - k * v1 - v2);
    }
}

/// <summary>Conversions and waves that all instruments use.</summary>
internal static class Basics
{
    /// <summary>Frames per second. A frame is one sample for each channel.</summary>
    public const int Rate = SoundClip.Rate;

    public static int Frames(double seconds) => Math.Max(1, (int)(seconds * Rate));

    /// <summary>The factor on samples that changes their loudness by so many decibels.</summary>
    public static double FactorOf(double decibels) => Math.Pow(10, decibels / 20);

    /// <summary>The frequency of a piano key. One half step is 1, and 69 is the A with 440 Hz.</summary>
    public static double HertzOf(double key) => 440 * Math.Pow(2, (key - 69) / 12);

    /// <summary>A wave with the given levels of its harmonics, starting with the fundamental.</summary>
    /// <param name="period">In frames; not always a whole number.</param>
    public static float[] MakeWave(int length, double period, ReadOnlySpan<double> harmonics)
    {
        var wave = new float[length];
        for (int n = 1; n <= harmonics.Length && n < period / 2; n++)
        {
            if (harmonics[n - 1] == 0) continue;
            // Harmonics that all start together make a spike; scattered ones make a rounder wave.
            double step = Math.Tau * n / period, phase = n * n * 1.7;
            // Each sample of a sine follows from the two before it, which is faster than Math.Sin.
            double now = harmonics[n - 1] * Math.Sin(phase), before = harmonics[n - 1] * Math.Sin(phase - step), turn = 2 * Math.Cos(step);
            for (int i = 0; i < length; i++)
            {
                wave[i] += (float)now;
                (now, before) = (turn * now - before, now);
            }
        }
        return wave;
    }

    /// <summary>Adds a sine that dies away; <paramref name="fall"/> is the time in seconds until it is a thousandth.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public static void AddRingingSine(Span<float> target, double hz, double level, double fall)
    {
        double turn = Math.Tau * hz / Rate, loss = Math.Pow(.001, 1 / (fall * Rate));
        int wide = Vector<float>.Count;
        Span<float> first = stackalloc float[wide * 2];
        for (int i = 0; i < first.Length; i++) first[i] = (float)(level * Math.Pow(loss, i) * Math.Sin(turn * i));
        // Calculates as many samples at once as the CPU supports: each follows from the samples one and two steps before.
        var before = new Vector<float>(first[..wide]);
        var now = new Vector<float>(first[wide..]);
        var a = new Vector<float>((float)(2 * Math.Pow(loss, wide) * Math.Cos(turn * wide)));
        var b = new Vector<float>((float)Math.Pow(loss, wide * 2));
        int end = Math.Min(target.Length, Frames(fall * 1.2));
        for (int i = 0; i + wide <= end; i += wide)
        {
            var part = target.Slice(i, wide);
            (before + new Vector<float>(part)).CopyTo(part);
            (before, now) = (now, a * now - b * before);
        }
    }

    /// <summary>Lets the last samples run out to nothing, so that no sound ends with a click.</summary>
    public static void FadeEnd(Span<float> samples, double seconds)
    {
        int length = Math.Min(samples.Length, Frames(seconds));
        for (int i = 0; i < length; i++) samples[samples.Length - 1 - i] *= i / (float)length;
    }
}
