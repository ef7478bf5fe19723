using Toybox.Content;
using Toybox.Content.Sounds;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class SoundContentTests
{
    [Fact]
    public void Every_listed_sound_is_fit_to_be_heard() =>
        Assert.Empty(SoundCheck.Mistakes(AssetKeys.Load([]).Of("sound")));

    [Fact]
    public void Bad_sounds_are_found()
    {
        static short Tone(int i, double level = .137) => (short)(32767 * level * Math.Sin(i * .0627));
        var found = new Dictionary<string, Func<int, short>>
        {
            ["peak"] = i => (short)Math.Clamp(Tone(i, .9) * 2, -32768, 32767),
            ["offset"] = i => (short)(Tone(i) + 400),
            ["loudness"] = i => Tone(i, .03),
            ["pause"] = i => i % 400_000 < 80_000 ? (short)0 : Tone(i),
            ["seam"] = i => (short)(Tone(i) * .9 + (i < 1000 ? 6000 * (1 - i / 1000.0) : 0)),
            [""] = i => Tone(i),
        };
        foreach (var (what, sample) in found)
        {
            // A loop of whole periods.
            int frames = (int)Math.Round(Math.Round(11 * SoundClip.Rate * .0627 / Math.Tau) * Math.Tau / .0627);
            var clip = new SoundClip("music", 1, [.. Enumerable.Range(0, frames).Select(sample)]);
            var columns = SoundCheck.Mistakes(clip).Select(mistake => mistake.Column).ToList();
            if (what == "") Assert.Empty(columns);
            else Assert.Contains(what, columns);
        }
    }

    [Fact]
    public void No_two_instruments_rub_against_each_other() =>
        Assert.Empty(Notes.Music.SelectMany(score => Harmony.Clashes(score).Select(clash => $"{score.Name}, {clash}")));

    [Fact]
    public void Instruments_play_in_tune()
    {
        foreach (string name in Timbres.Names)
            foreach (int key in new[] { 45, 64, 83 })
            {
                float[] note = Timbres.Find(name).Play(Basics.HertzOf(key), .7);
                double Strength(double cents) => Power(note.AsSpan(0, Math.Min(note.Length, 30000)), Basics.HertzOf(key + cents / 100));
                Assert.True(Strength(0) > Strength(-35) && Strength(0) > Strength(35), $"{name}, key {key}");
            }
    }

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
