using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>The reverb of a small warm room: four echoes that repeat themselves, then two filters that blur them.</summary>
internal static class Room
{
    // The delays of the four echoes and the two blurring filters, in frames. They all differ, so that no echo stands out.
    private static readonly int[] Echoes = [1116, 1277, 1422, 1617], Blurs = [556, 225];

    /// <param name="send">The sound that the room answers to.</param>
    /// <param name="once">Whether the sound is played only once. If it loops, the reverb of its end continues at its beginning.</param>
    public static void Add(ReadOnlySpan<float> send, Span<float> left, Span<float> right, bool once)
    {
        // The right side is slightly later, which makes the room sound wide.
        AddToSide(send, left, extraDelay: 0, once);
        AddToSide(send, right, extraDelay: 23, once);
    }

    /// <param name="extraDelay">In frames.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void AddToSide(ReadOnlySpan<float> send, Span<float> target, int extraDelay, bool once)
    {
        // How much of an echo is repeated, and how much softer its high tones are each time.
        const float Back = .77f, Soft = .35f;
        float[] echo1 = new float[Echoes[0] + extraDelay], echo2 = new float[Echoes[1] + extraDelay], echo3 = new float[Echoes[2] + extraDelay],
            echo4 = new float[Echoes[3] + extraDelay];
        float[] blur1 = new float[Blurs[0] + extraDelay], blur2 = new float[Blurs[1] + extraDelay];
        // Each delay line is used as a ring: at1 is the current position in echo1. Soft1 is its last output without high tones.
        int at1 = 0, at2 = 0, at3 = 0, at4 = 0, blurAt1 = 0, blurAt2 = 0;
        float soft1 = 0, soft2 = 0, soft3 = 0, soft4 = 0;
        // For a loop, the echoes are first filled with its end.
        int before = once ? 0 : Math.Min(send.Length, Basics.Frames(1.5));
        for (int i = -before; i < send.Length; i++)
        {
            float input = send[i < 0 ? i + send.Length : i] * .25f;
            float out1 = echo1[at1], out2 = echo2[at2], out3 = echo3[at3], out4 = echo4[at4];
            echo1[at1] = input + Back * (soft1 = out1 + (soft1 - out1) * Soft);
            echo2[at2] = input + Back * (soft2 = out2 + (soft2 - out2) * Soft);
            echo3[at3] = input + Back * (soft3 = out3 + (soft3 - out3) * Soft);
            echo4[at4] = input + Back * (soft4 = out4 + (soft4 - out4) * Soft);
            if (++at1 == echo1.Length) at1 = 0;
            if (++at2 == echo2.Length) at2 = 0;
            if (++at3 == echo3.Length) at3 = 0;
            if (++at4 == echo4.Length) at4 = 0;
            float output = out1 + out2 + out3 + out4, blurOut1 = blur1[blurAt1], blurOut2 = blur2[blurAt2];
            blur1[blurAt1] = output += blurOut1 * .5f;
            output = blurOut1 - output * .5f;
            if (++blurAt1 == blur1.Length) blurAt1 = 0;
            blur2[blurAt2] = output += blurOut2 * .5f;
            output = blurOut2 - output * .5f;
            if (++blurAt2 == blur2.Length) blurAt2 = 0;
            if (i >= 0) target[i] += output;
        }
    }
}

/// <summary>The last step of every sound.</summary>
internal static class Master
{
    /// <summary>No sample gets louder than this.</summary>
    private const float Top = .89f;

    /// <summary>Samples up to this size stay as they are; above it, they are pressed together.</summary>
    private const float Unchanged = .6f;

    /// <summary>Scales a sound to its loudness. Peaks are limited smoothly instead of being clipped.</summary>
    public static void Level(Span<float> samples, double scale)
    {
        foreach (ref float sample in samples)
        {
            float x = sample * (float)scale, size = MathF.Abs(x);
            sample = size < Unchanged ? x
                : MathF.CopySign(Unchanged + (Top - Unchanged) * MathF.Tanh((size - Unchanged) / (Top - Unchanged)), x);
        }
    }

    public static short[] ToSamples(ReadOnlySpan<float> samples)
    {
        var result = new short[samples.Length];
        for (int i = 0; i < samples.Length; i++) result[i] = (short)MathF.Round(Math.Clamp(samples[i], -1, 1) * 32767);
        return result;
    }
}
