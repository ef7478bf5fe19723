using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>
/// Measures loudness as people hear it: low tones count less and high tones more, and pauses don't count. The scale is the one used in
/// broadcasting (in decibels), where 0 is the maximum and music in games is at about -18.
/// </summary>
internal static class Loudness
{
    /// <summary>A tenth of a second.</summary>
    private const int BlockFrames = SoundClip.Rate / 10;

    /// <summary>The loudness of a whole piece.</summary>
    public static double OfPiece(ReadOnlySpan<float> samples, int channels)
    {
        var blocks = Blocks(samples, channels);
        // Windows of 400 ms, each 100 ms after the last one.
        var windows = new List<double>();
        for (int i = 0; i + 4 <= blocks.Length; i++) windows.Add((blocks[i] + blocks[i + 1] + blocks[i + 2] + blocks[i + 3]) / 4);
        if (windows.Count == 0) return OfLoudestPart(samples, channels);
        // First without silence, then also without everything that is much quieter than the rest.
        double heard = MeanPower(windows, above: -70);
        return ToLevel(MeanPower(windows, above: heard == 0 ? -70 : ToLevel(heard) - 10));
    }

    /// <summary>The loudness of the loudest fifth of a second, which is what counts for a short sound.</summary>
    public static double OfLoudestPart(ReadOnlySpan<float> samples, int channels)
    {
        var blocks = Blocks(samples, channels);
        double loudest = 0;
        for (int i = 0; i < blocks.Length; i++) loudest = Math.Max(loudest, (blocks[i] + (i + 1 < blocks.Length ? blocks[i + 1] : 0)) / 2);
        return ToLevel(loudest);
    }

    /// <summary>A quick measure of a note where it is strongest, in which low tones count less.</summary>
    public static float OfNote(ReadOnlySpan<float> note)
    {
        int window = Basics.Frames(.2), end = Math.Min(note.Length, window * 3);
        // Low follows the samples slowly, so it contains only the low tones.
        float low = 0, sum = 0, most = 0;
        for (int i = 0; i < end; i++)
        {
            low += (note[i] - low) * .03f;
            float heard = note[i] - .8f * low;
            sum += heard * heard;
            if (i % window != window - 1) continue;
            most = Math.Max(most, sum);
            sum = 0;
        }
        return MathF.Sqrt(Math.Max(most, sum) / window);
    }

    /// <summary>Converts a power to decibels. The constant is part of the broadcasting scale.</summary>
    public static double ToLevel(double power) => power <= 0 ? -100 : -.691 + 10 * Math.Log10(power);

    /// <param name="above">In decibels; quieter windows don't count.</param>
    private static double MeanPower(List<double> windows, double above)
    {
        var counted = windows.Where(power => ToLevel(power) > above).ToList();
        return counted.Count == 0 ? 0 : counted.Average();
    }

    /// <summary>The power of each tenth of a second, weighted as ears do.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static double[] Blocks(ReadOnlySpan<float> samples, int channels)
    {
        int frames = samples.Length / channels;
        var blocks = new double[(frames + BlockFrames - 1) / BlockFrames];
        for (int channel = 0; channel < channels; channel++)
        {
            // First a filter that raises everything above 1.7 kHz by 4 decibels, then a high-pass filter at 38 Hz.
            double x1 = 0, x2 = 0, y1 = 0, y2 = 0, z1 = 0, z2 = 0;
            for (int block = 0; block < blocks.Length; block++)
            {
                double sum = 0;
                int end = Math.Min(frames, (block + 1) * BlockFrames);
                for (int i = block * BlockFrames; i < end; i++)
                {
                    double x = samples[i * channels + channel];
                    double y = 1.5308412 * x - 2.6509799 * x1 + 1.1690790 * x2 + 1.6636551 * y1 - .7125954 * y2;
                    double z = y - 2 * y1 + y2 + 1.9891696 * z1 - .9891990 * z2;
                    (x2, x1, y2, y1, z2, z1) = (x1, x, y1, y, z1, z);
                    sum += z * z;
                }
                // A single channel is heard from both speakers.
                blocks[block] += sum / BlockFrames * (channels == 1 ? 2 : 1);
            }
        }
        return blocks;
    }
}
