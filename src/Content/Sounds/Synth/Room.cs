using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>A small warm room: what goes in comes back from both sides, a little later and softer.</summary>
internal static class Room
{
    private static readonly int[] Walls = [1116, 1277, 1422, 1617], Smears = [556, 225];

    /// <param name="once">Whether the sound is played only once. If it loops, the reverb of its end continues at its beginning.</param>
    public static void Add(ReadOnlySpan<float> send, Span<float> left, Span<float> right, bool once)
    {
        Side(send, left, extraDelay: 0, once);
        Side(send, right, extraDelay: 23, once);
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Side(ReadOnlySpan<float> send, Span<float> target, int extraDelay, bool once)
    {
        const float Back = .77f, Soft = .35f;
        float[] a = new float[Walls[0] + extraDelay], b = new float[Walls[1] + extraDelay], c = new float[Walls[2] + extraDelay],
            d = new float[Walls[3] + extraDelay];
        float[] e = new float[Smears[0] + extraDelay], f = new float[Smears[1] + extraDelay];
        int ia = 0, ib = 0, ic = 0, id = 0, ie = 0, @if = 0;
        float la = 0, lb = 0, lc = 0, ld = 0;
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
    private const float Top = .89f;

    /// <summary>Scales a sound to its loudness. Peaks are limited smoothly instead of being clipped, and a constant offset is removed.</summary>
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
