namespace Toybox.Engine;

/// <summary>
/// A sound as plain 16-bit samples, interleaved when it has two channels. Its length is known at once; the samples may
/// be computed only when something is really heard, on any thread.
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

    /// <summary>Null until somebody has called <see cref="Render"/>.</summary>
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

    /// <summary>Gives the memory back. Who is playing the samples keeps them; the next <see cref="Render"/> makes them again.</summary>
    public void Release() => samples = null;
}
