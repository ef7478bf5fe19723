using Toybox.Content;
using Toybox.Content.Sounds;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Checks all sounds of the game, and the check itself.</summary>
public sealed class SoundContentTests
{
    [Fact]
    public void Every_listed_sound_exists_and_has_no_faults() =>
        Assert.Empty(SoundCheck.Mistakes(AssetKeys.Load([]).Of("sound")));

    [Fact]
    public void Faulty_sounds_are_found()
    {
        // The tone turns by this angle with each sample (about 440 Hz).
        const double Step = .0627;
        static short Tone(int i, double level = .137) => (short)(32767 * level * Math.Sin(i * Step));
        // For each fault, a function that calculates a sample of a clip with this fault; "" has none.
        var faults = new Dictionary<string, Func<int, short>>
        {
            ["peak"] = i => (short)Math.Clamp(Tone(i, .9) * 2, -32768, 32767),
            ["offset"] = i => (short)(Tone(i) + 400),
            ["loudness"] = i => Tone(i, .03),
            ["pause"] = i => i % 400_000 < 80_000 ? (short)0 : Tone(i),
            ["seam"] = i => (short)(Tone(i) * .9 + (i < 1000 ? 6000 * (1 - i / 1000.0) : 0)),
            [""] = i => Tone(i),
        };
        foreach (var (fault, sample) in faults)
        {
            // About 11 seconds, but a whole number of periods, so that the clip loops without a click.
            double periods = Math.Round(11 * SoundClip.Rate * Step / Math.Tau);
            int frames = (int)Math.Round(periods * Math.Tau / Step);
            var clip = new SoundClip("music", channels: 1, [.. Enumerable.Range(0, frames).Select(sample)]);
            var columns = SoundCheck.Mistakes(clip).Select(mistake => mistake.Column).ToList();
            if (fault == "") Assert.Empty(columns);
            else Assert.Contains(fault, columns);
        }
    }

    [Fact]
    public void No_two_instruments_play_dissonant_notes_together() =>
        Assert.Empty(Notes.Music.SelectMany(score => Harmony.Clashes(score).Select(clash => $"{score.Name}, {clash}")));

    [Fact]
    public void Instruments_play_in_tune()
    {
        foreach (string name in Timbres.Names)
            // A low, a middle and a high piano key.
            foreach (int key in new[] { 45, 64, 83 })
            {
                float[] note = Timbres.Find(name).Play(Basics.HertzOf(key), seconds: .7);
                // The strength of a frequency that is so many hundredths of a half step away.
                double Strength(double cents) => Power(note.AsSpan(0, Math.Min(note.Length, 30000)), Basics.HertzOf(key + cents / 100));
                Assert.True(Strength(0) > Strength(-35) && Strength(0) > Strength(35), $"{name}, key {key}");
            }
    }

    /// <summary>The power of one frequency in a note (a single value of its Fourier transform).</summary>
    private static double Power(ReadOnlySpan<float> note, double hz)
    {
        double re = 0, im = 0;
        for (int i = 0; i < note.Length; i++)
        {
            double weight = .5 - .5 * Math.Cos(Math.Tau * i / note.Length), turn = Math.Tau * hz * i / SoundClip.Rate;
            re += weight * note[i] * Math.Cos(turn);
            im += weight * note[i] * Math.Sin(turn);
        }
        return re * re + im * im;
    }
}
