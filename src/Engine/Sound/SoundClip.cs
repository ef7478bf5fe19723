namespace Toybox.Engine;

/// <summary>
/// A sound as 16-bit samples, interleaved if it has two channels. Its length is known immediately, but the samples may be calculated only
/// when they are needed, on any thread.
/// </summary>
public sealed class SoundClip
{
    public const int Rate = 44100;

    private readonly Func<short[]> make;
    private readonly Lock gate = new();
    private volatile short[]? samples;

    public SoundClip(string name, int channels, int frames, Func<short[]> make)
    {
        (Name, Channels, Frames, this.make) = (name, channels, frames, make);
    }

    public SoundClip(string name, int channels, short[] samples) : this(name, channels, samples.Length / channels, () => samples)
    {
        this.samples = samples;
    }

    public string Name { get; }
    public int Channels { get; }
    public int Frames { get; }
    public double Length => Frames / (double)Rate;

    /// <summary>Null until <see cref="Render"/> was called.</summary>
    public short[]? Samples => samples;

    public short[] Render()
    {
        if (samples is { } ready) return ready;
        lock (gate)
        {
            if (samples is { } made) return made;
            var result = make();
            if (result.Length != Frames * Channels)
                throw new InvalidOperationException($"{Name} has {result.Length / Channels} frames instead of {Frames}.");
            return samples = result;
        }
    }

    /// <summary>Frees the memory. Voices that are playing keep their samples, and the next <see cref="Render"/> calculates them again.</summary>
    public void Release() => samples = null;
}
