using System.Runtime.CompilerServices;

namespace Toybox.Content.Sounds;

/// <summary>Renders a score to stereo samples. If a loop's last notes are still sounding at its end, they continue at its beginning.</summary>
internal sealed class Orchestra
{
    /// <summary>In decibels; see <see cref="Loudness"/>.</summary>
    private const double MusicLoudness = -18;

    /// <summary>How long a jingle rings out.</summary>
    private const double EndSeconds = 2.2;

    /// <summary>A note of an instrument. Its length is rounded to fiftieths of a second, so that many notes are the same.</summary>
    private readonly record struct Tone(string Instrument, double Key, int Fiftieths);

    /// <summary>A tone at a time in seconds.</summary>
    private readonly record struct Stroke(Musician Musician, double Time, Tone Tone, float Strength);

    private readonly Score score;
    private readonly List<Stroke> strokes = [];

    private Orchestra(Score score) => this.score = score;

    public static int Frames(Score score) => Basics.Frames(score.Seconds + (score.IsPlayedOnce ? EndSeconds : 0));

    /// <summary>
    /// Returns stereo samples. If names are given, only these voices are rendered, without adjusting the total loudness, so that each can
    /// be heard alone.
    /// </summary>
    public static float[] Play(Score score, params string[] only)
    {
        var stereo = new float[Frames(score) * 2];
        Play(score, only, stereo);
        return stereo;
    }

    /// <summary>The same as 16-bit samples.</summary>
    public static short[] Record(Score score)
    {
        using var buffer = new SampleBuffer();
        var stereo = buffer.Clear(Frames(score) * 2);
        Play(score, [], stereo);
        return Master.ToSamples(stereo);
    }

    private static void Play(Score score, string[] only, Span<float> stereo)
    {
        var orchestra = new Orchestra(score);
        foreach (var musician in score.Musicians)
            if (only.Length == 0 || only.Contains(musician.Name)) orchestra.AddStrokes(musician);
        orchestra.Play(stereo);
        if (score.IsPlayedOnce) Basics.FadeEnd(stereo, seconds: .3);
        if (only.Length == 0) Master.Level(stereo, Basics.FactorOf(MusicLoudness + score.ExtraDecibels - Loudness.OfPiece(stereo, channels: 2)));
    }

    /// <summary>Converts the notes of a musician to strokes.</summary>
    private void AddStrokes(Musician musician)
    {
        // The seed is the same every time, and another one for most of the other musicians.
        var chance = new Noise((uint)musician.Name.Length * 31 + (uint)musician.Notes.Count);
        double beatSeconds = 60 / score.Tempo;
        foreach (var note in musician.Notes)
        {
            // Makes the timing slightly irregular, as with real players, and makes each phrase of four bars louder and softer again.
            double time = note.Beat * beatSeconds + (chance.Next() + 1) * .004, length = note.Length * beatSeconds;
            double phrase = note.Beat / score.BeatsInBar % 4 / 4;
            float strength = note.Strength * (float)(musician.Volume * (.94 + .12 * Math.Sin(Math.PI * phrase)) * (1 + .06 * chance.Next()));
            // A rolled note is repeated about eleven times a second, softer after the first time.
            int rolls = note.Rolled ? Math.Max(2, (int)(length * 11)) : 1;
            for (int i = 0; i < rolls; i++)
                strokes.Add(new(musician, time + i * length / rolls, new(musician.Instrument, note.Key, (int)(length / rolls * 50)),
                    strength * (i == 0 ? 1 : .45f + .2f * i / rolls)));
        }
    }

    // Uses only one core on purpose, because the game needs the others.
    private void Play(Span<float> stereo)
    {
        using SampleBuffer notes = new(), tracks = new();
        int frames = Frames(score);
        var all = tracks.Clear(frames * 3);
        Span<float> left = all[..frames], right = all.Slice(frames, frames), room = all[^frames..];
        // Most notes come again and again, so each is made only once.
        foreach (var same in strokes.GroupBy(static stroke => stroke.Tone))
        {
            var sound = Timbres.Find(same.Key.Instrument).Play(Basics.HertzOf(same.Key.Key), seconds: same.Key.Fiftieths / 50.0, notes);
            foreach (var stroke in same)
            {
                double side = (stroke.Musician.Pan + 1) * Math.PI / 4;
                Mix(left, sound, stroke, Math.Cos(side));
                Mix(right, sound, stroke, Math.Sin(side));
                Mix(room, sound, stroke, stroke.Musician.Room);
            }
        }
        Room.Add(room, left, right, score.IsPlayedOnce);
        for (int i = 0; i < frames; i++) (stereo[i * 2], stereo[i * 2 + 1]) = (left[i], right[i]);
    }

    /// <summary>Adds a note to a channel. In a loop, what is left of it at the end goes on at the beginning.</summary>
    private void Mix(Span<float> target, ReadOnlySpan<float> sound, Stroke stroke, double share)
    {
        int start = (int)(stroke.Time * Basics.Rate), end = score.IsPlayedOnce ? Math.Min(sound.Length, target.Length - start) : sound.Length;
        for (int done = 0; done < end;)
        {
            int at = (start + done) % target.Length, length = Math.Min(end - done, target.Length - at);
            AddScaled(target.Slice(at, length), sound.Slice(done, length), stroke.Strength * (float)share);
            done += length;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void AddScaled(Span<float> target, ReadOnlySpan<float> sound, float scale)
    {
        int i = 0, wide = Vector<float>.Count;
        for (; i + wide <= sound.Length; i += wide)
        {
            var part = target.Slice(i, wide);
            (new Vector<float>(part) + new Vector<float>(sound.Slice(i, wide)) * scale).CopyTo(part);
        }
        for (; i < sound.Length; i++) target[i] += sound[i] * scale;
    }
}
