using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>White noise, the same every time.</summary>
internal struct Noise(uint seed)
{
    private uint state = seed * 2654435761 | 1;

    public float Next()
    {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return (int)state * (1f / int.MaxValue);
    }
}

/// <summary>A filter whose frequency can change while it runs. It returns the low, band and high output together.</summary>
internal struct Filter
{
    private float a1, a2, a3, k, s1, s2;

    /// <summary>Q: how narrow, .5 (wide) to 50 (rings).</summary>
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
        (Low, Band, High) = (v2, v1 * k, x - k * v1 - v2);
    }
}

internal static class Basics
{
    public const int Rate = SoundClip.Rate;

    public static int Frames(double seconds) => Math.Max(1, (int)(seconds * Rate));

    public static double Decibels(double level) => Math.Pow(10, level / 20);

    /// <summary>The frequency of a piano key. One half step is 1, and 69 is the A with 440 Hz.</summary>
    public static double Pitch(double key) => 440 * Math.Pow(2, (key - 69) / 12);

    /// <summary>A wave with the given harmonics, starting with the fundamental. The period is in frames.</summary>
    public static float[] Waves(int length, double period, ReadOnlySpan<double> harmonics)
    {
        var wave = new float[length];
        for (int n = 1; n <= harmonics.Length && n < period / 2; n++)
        {
            if (harmonics[n - 1] == 0) continue;
            // Harmonics that all start together make a spike; scattered ones make a rounder wave.
            double step = Math.Tau * n / period, phase = n * n * 1.7;
            double now = harmonics[n - 1] * Math.Sin(phase), before = harmonics[n - 1] * Math.Sin(phase - step), turn = 2 * Math.Cos(step);
            for (int i = 0; i < length; i++)
            {
                wave[i] += (float)now;
                (now, before) = (turn * now - before, now);
            }
        }
        return wave;
    }

    /// <summary>Adds a sine that dies away; <paramref name="fall"/> is the time until it is a thousandth.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public static void AddRinging(Span<float> target, double hz, double level, double fall)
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
