namespace Toybox.Engine;

/// <summary>A clip that is being played.</summary>
public sealed class SoundVoice
{
    // The number of frames over which the volume changes. A sudden change would be heard as a click.
    private const float Glide = SoundClip.Rate * .008f;

    /// <summary>One more than the largest 16-bit sample.</summary>
    private const float FullSample = 32768;

    private readonly SoundMixer mixer;
    private double position;

    /// <summary>The volume that is heard now. It moves towards the wanted one; -1 before the first sample.</summary>
    private float gain = -1;
    private float fadeStep = 1 / Glide;
    private bool stopping;
    private short[] samples = [];

    internal SoundVoice(SoundMixer mixer, SoundClip clip, bool loop, float volume)
    {
        (this.mixer, Clip, Loop, Volume) = (mixer, clip, loop, volume);
    }

    public SoundClip Clip { get; }
    public bool Loop { get; set; }
    public float Volume { get; set; }
    public bool Paused { get; set; }
    public bool IsPlaying => mixer.Read(() => !HasEnded && !stopping && !Paused);
    public double Position => mixer.Read(() => position / SoundClip.Rate);

    internal bool HasEnded { get; private set; }

    // The mixer runs this while it isn't mixing sound on its own thread.
    public void Stop(double fadeSeconds = 0) => mixer.Read(() =>
    {
        fadeStep = 1 / Math.Max(Glide, (float)fadeSeconds * SoundClip.Rate);
        // Nothing was heard yet, so there is nothing to fade out.
        if (gain <= 0) HasEnded = true;
        stopping = true;
        // "Read" needs a result, but nobody uses it.
        return true;
    });

    /// <summary>Moves on without being heard.</summary>
    internal void Skip(double frames)
    {
        // Without a sound device, there is nothing to fade out.
        if (stopping) HasEnded = true;
        if (!Paused) Move(frames);
    }

    /// <summary>Adds the next samples to those of the other sounds.</summary>
    internal void AddTo(Span<float> stereo)
    {
        // A clip that is still being rendered begins when it is ready.
        if (HasEnded || !HasSamples()) return;
        float target = stopping || Paused ? 0 : Volume;
        // The clip starts at full volume, because a fade-in would soften its attack.
        if (gain < 0) gain = target;
        int channels = Clip.Channels, frame = (int)position;
        for (int i = 0; i < stereo.Length; i += 2)
        {
            if (gain != target) gain = gain < target ? Math.Min(target, gain + fadeStep) : Math.Max(target, gain - fadeStep);
            if (gain == 0 && (stopping || Paused)) break;
            if (frame >= Clip.Frames)
            {
                if (!Loop) break;
                frame = 0;
            }
            float scale = gain / FullSample;
            int at = frame * channels;
            // For a clip with one channel, both are the same sample.
            stereo[i] += samples[at] * scale;
            stereo[i + 1] += samples[at + channels - 1] * scale;
            frame++;
        }
        position = frame;
        HasEnded = stopping && gain == 0 || !Loop && frame >= Clip.Frames;
    }

    /// <summary>Adds the samples that were played last.</summary>
    internal void AddHeard(Span<float> output, int channel)
    {
        if (HasEnded || Paused || stopping || !HasSamples()) return;
        int channels = Clip.Channels, from = (int)position - output.Length;
        float scale = Volume / FullSample;
        for (int i = 0; i < output.Length; i++)
        {
            int frame = from + i;
            if (frame < 0 && Loop) frame += Clip.Frames;
            if (frame >= 0 && frame < Clip.Frames) output[i] += samples[frame * channels + Math.Min(channel, channels - 1)] * scale;
        }
    }

    /// <summary>Keeps a reference to the samples, so that the clip can release them in the meantime.</summary>
    private bool HasSamples()
    {
        if (samples.Length == 0) samples = Clip.Samples ?? [];
        return samples.Length > 0;
    }

    private void Move(double frames)
    {
        position += frames;
        if (position < Clip.Frames) return;
        if (Loop && Clip.Frames > 0) position %= Clip.Frames;
        else HasEnded = true;
    }
}
