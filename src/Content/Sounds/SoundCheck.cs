namespace Toybox.Content.Sounds;

/// <summary>Measures all sounds and finds faulty ones, so that mistakes are found without listening.</summary>
public static class SoundCheck
{
    /// <summary>Clips of at least this length are music; they loop.</summary>
    private const double MusicSeconds = 10;

    /// <param name="Loudness">In decibels.</param>
    /// <param name="Peak">The loudest sample, from 0 to 1.</param>
    /// <param name="Offset">The average of all samples, which should be 0.</param>
    /// <param name="Seam">How strong the click at the end of a loop is; from about 1.5 on it can be heard.</param>
    /// <param name="Pause">The longest silence in seconds.</param>
    private sealed record Measures(double Loudness, double Peak, double Offset, double Seam, double Pause);

    /// <summary>Renders every sound. Reports faults, and differences from the list of asset keys.</summary>
    /// <param name="listed">The keys in that list.</param>
    public static IReadOnlyList<TableMistake> Mistakes(IReadOnlyCollection<string> listed)
    {
        SoundClip[] clips;
        try
        {
            clips = [.. SoundCatalog.All()];
        }
        catch (NotationException e)
        {
            return [new("sounds", e.File, $"line {e.Line}", e.Text, e.Reason)];
        }
        var names = clips.Select(clip => clip.Name).ToHashSet();
        var found = new List<TableMistake>[clips.Length];
        Parallel.For(0, clips.Length, i => found[i] = [.. Mistakes(clips[i])]);
        return
        [
            .. listed.Where(key => !names.Contains(key)).Select(key => new TableMistake("sounds", key, "key", key, "is listed but can't be played")),
            .. names.Where(key => !listed.Contains(key))
                .Select(key => new TableMistake("sounds", key, "key", key, "is missing in the list AssetKeys")),
            .. found.SelectMany(mistakes => mistakes),
        ];
    }

    public static IEnumerable<TableMistake> Mistakes(SoundClip clip)
    {
        var m = MeasureClip(clip);
        bool isMusic = clip.Length >= MusicSeconds;
        if (m.Peak > .97) yield return Wrong("peak", m.Peak, "is clipped: the loudest sample may be 0.97");
        if (Math.Abs(m.Offset) > .004) yield return Wrong("offset", m.Offset, "isn't 0 on average");
        if (m.Loudness is < -32 or > -9) yield return Wrong("loudness", m.Loudness, "lies outside -32 to -9");
        if (isMusic && Math.Abs(m.Loudness + 18) > 1.5) yield return Wrong("loudness", m.Loudness, "differs from the other music, which lies at -18");
        if (m.Seam > 1.5) yield return Wrong("seam", m.Seam, isMusic ? "is a click where the loop begins again" : "is a click at the end");
        if (m.Pause > (isMusic ? 1.2 : .35)) yield return Wrong("pause", m.Pause, "seconds of silence");

        TableMistake Wrong(string what, double value, string reason) =>
            new("sounds", clip.Name, what, value.ToString("0.###", System.Globalization.CultureInfo.InvariantCulture), reason);
    }

    /// <summary>All measures of a sound in one line.</summary>
    public static string Describe(SoundClip clip)
    {
        var m = MeasureClip(clip);
        return FormattableString.Invariant($"{clip.Name,-24} {clip.Length,6:0.00} s  loudness {m.Loudness,6:0.0}  peak {m.Peak:0.00}  ") +
            FormattableString.Invariant($"offset {m.Offset,6:0.000}  seam {m.Seam:0.00}  pause {m.Pause:0.00}");
    }

    private static Measures MeasureClip(SoundClip clip)
    {
        var samples = clip.Render();
        var plain = new float[samples.Length];
        double sum = 0;
        float peak = 0;
        for (int i = 0; i < samples.Length; i++)
        {
            plain[i] = samples[i] / 32768f;
            sum += plain[i];
            peak = Math.Max(peak, Math.Abs(plain[i]));
        }
        bool isMusic = clip.Length >= MusicSeconds;
        double loudness = isMusic ? Loudness.OfPiece(plain, clip.Channels) : Loudness.OfLoudestPart(plain, clip.Channels);
        return new(loudness, peak, sum / Math.Max(1, plain.Length), Seam(plain, clip.Channels, loops: isMusic), Pause(plain, clip.Channels, isMusic));
    }

    /// <summary>The jump between the last sample and what follows it, relative to the largest jump between neighbouring samples nearby.</summary>
    private static double Seam(float[] samples, int channels, bool loops)
    {
        double worst = 0;
        int near = Math.Min(2000, samples.Length / channels - 2);
        for (int channel = 0; channel < channels; channel++)
        {
            int last = samples.Length - channels + channel;
            double usual = .01;
            for (int i = 1; i < near; i++)
            {
                usual = Math.Max(usual, Math.Abs(samples[last - i * channels] - samples[last - (i + 1) * channels]));
                usual = Math.Max(usual, Math.Abs(samples[channel + i * channels] - samples[channel + (i - 1) * channels]));
            }
            worst = Math.Max(worst, Math.Abs(samples[last] - (loops ? samples[channel] : 0)) / usual);
        }
        return worst;
    }

    /// <summary>The longest silence in seconds. Silence at the end of a short sound doesn't count.</summary>
    private static double Pause(float[] samples, int channels, bool isMusic)
    {
        int longest = 0, from = 0;
        for (int i = 0; i < samples.Length; i++)
        {
            bool isSilent = Math.Abs(samples[i]) < .0015f;
            if (isSilent) continue;
            longest = Math.Max(longest, i - from);
            from = i;
        }
        // If "from" is still 0, nothing was heard at all.
        if (isMusic || from == 0) longest = Math.Max(longest, samples.Length - from);
        return longest / (double)(channels * SoundClip.Rate);
    }
}
