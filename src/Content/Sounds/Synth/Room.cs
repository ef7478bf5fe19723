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
        float[] a = new float[Echoes[0] + extraDelay], b = new float[Echoes[1] + extraDelay], c = new float[Echoes[2] + extraDelay],
            d = new float[Echoes[3] + extraDelay];
        float[] e = new float[Blurs[0] + extraDelay], f = new float[Blurs[1] + extraDelay];
        // For each delay line (a to f) its position i; for each echo also its last output without high tones, l. Below, o is an output.
        int ia = 0, ib = 0, ic = 0, id = 0, ie = 0, @if = 0;
        float la = 0, lb = 0, lc = 0, ld = 0;
        // For a loop, the echoes are first filled with its end.
        int before = once ? 0 : Math.Min(send.Length, Basics.Frames(1.5));
        for (int i = -before; i < send.Length; i++)
        {
            float x = send[i < 0 ? i + send.Length : i] * .25f;
            float oa = a[ia], ob = b[ib], oc = c[ic], od = d[id];
            a[ia] = x + Back * (la = oa + (la - oa) * Soft);
            b[ib] = x + Back * (lb = ob + (lb - ob) * Soft);
            c[ic] = x + Back * (lc = oc + (lc - oc) * Soft);
            d[id] = x + Back * (ld = od + (ld - od) * Soft);
            if (++ia == a.Length) ia = 0;
            if (++ib == b.Length) ib = 0;
            if (++ic == c.Length) ic = 0;
            if (++id == d.Length) id = 0;
            float y = oa + ob + oc + od, oe = e[ie], of = f[@if];
            e[ie] = y += oe * .5f;
            y = oe - y * .5f;
            if (++ie == e.Length) ie = 0;
            f[@if] = y += of * .5f;
            y = of - y * .5f;
            if (++@if == f.Length) @if = 0;
            if (i >= 0) target[i] += y;
        }
    }
}

/// <summary>The last step of every sound.</summary>
internal static class Master
{
    /// <summary>No sample gets louder than this.</summary>
    private const float Top = .89f;

    /// <summary>Scales a sound to its loudness. Peaks are limited smoothly instead of being clipped.</summary>
    public static void Level(Span<float> samples, double scale)
    {
        foreach (ref float sample in samples)
        {
            float x = sample * (float)scale, size = MathF.Abs(x);
            sample = size < .6f ? x : MathF.CopySign(.6f + (Top - .6f) * MathF.Tanh((size - .6f) / (Top - .6f)), x);
        }
    }

    public static short[] ToSamples(ReadOnlySpan<float> samples)
    {
        var result = new short[samples.Length];
        for (int i = 0; i < samples.Length; i++) result[i] = (short)MathF.Round(Math.Clamp(samples[i], -1, 1) * 32767);
        return result;
    }
}
