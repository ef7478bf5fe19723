namespace Toybox.Engine;

/// <summary>
/// Everything that sounds. A sound device fetches the mixed result with <see cref="Mix"/>, on its own thread. Without a
/// device the sounds move on with the real clock, so that a silent game behaves the same.
/// </summary>
public sealed class SoundMixer
{
    private readonly Lock gate = new();
    private readonly List<SoundVoice> voices = [];
    private readonly GameClock clock = GameClock.Current;
    private double movedAt;

    public static SoundMixer Current => GameContext.Current.Get<SoundMixer>();

    /// <summary>Set while a device fetches the sound.</summary>
    public bool HasDevice { get; set; }

    /// <summary>Renders clips on another thread. Set by a host that plays the sound.</summary>
    public Func<SoundClip, Task>? Renderer { get; set; }

    /// <summary>Completes when the clip can be played without delay; in a silent game, immediately.</summary>
    public Task Prepare(SoundClip clip) =>
        clip.Samples == null && Renderer is { } render ? render(clip) : Task.CompletedTask;

    public SoundVoice Play(SoundClip clip, float volume = 1, bool loop = false)
    {
        Prepare(clip).Forget("sound " + clip.Name);
        var voice = new SoundVoice(this, clip, loop, volume);
        lock (gate)
        {
            SkipPassedTime();
            voices.Add(voice);
        }
        return voice;
    }

    /// <summary>Fills a stereo buffer with the next samples.</summary>
    public void Mix(Span<float> stereo)
    {
        stereo.Clear();
        lock (gate)
        {
            foreach (var voice in voices) voice.AddTo(stereo);
            voices.RemoveAll(static voice => voice.HasEnded);
        }
        foreach (ref float sample in stereo) sample = Limit(sample);
    }

    /// <summary>The last samples that were played, the newest at the end.</summary>
    public void ReadOutput(Span<float> samples, int channel)
    {
        samples.Clear();
        lock (gate)
        {
            SkipPassedTime();
            foreach (var voice in voices) voice.AddHeard(samples, channel);
        }
        foreach (ref float sample in samples) sample = Limit(sample);
    }

    /// <summary>Reads the state of a voice while no sound is being mixed.</summary>
    internal T Read<T>(Func<T> get)
    {
        lock (gate)
        {
            SkipPassedTime();
            return get();
        }
    }

    /// <summary>Without a device, moves all sounds on by the time that has passed since the last call.</summary>
    private void SkipPassedTime()
    {
        double passed = clock.RealTime - movedAt;
        movedAt = clock.RealTime;
        if (HasDevice || passed <= 0 || voices.Count == 0) return;
        foreach (var voice in voices) voice.Skip(passed * SoundClip.Rate);
        voices.RemoveAll(static voice => voice.HasEnded);
    }

    /// <summary>Limits the loudest peaks and leaves quiet sound unchanged, so that many sounds at once don't crackle.</summary>
    private static float Limit(float x)
    {
        const float Knee = .8f;
        float size = MathF.Abs(x);
        return size <= Knee ? x : MathF.CopySign(Knee + (1 - Knee) * MathF.Tanh((size - Knee) / (1 - Knee)), x);
    }
}
