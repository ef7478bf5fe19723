namespace Toybox.Engine;

/// <summary>A sound as plain samples, -1 to 1; interleaved when it has two channels.</summary>
public sealed class SoundClip(string name, int sampleRate, int channels, float[] samples)
{
    public string Name => name;
    public int SampleRate => sampleRate;
    public int Channels => channels;
    public float[] Samples => samples;
    public double Length => samples.Length / (double)(sampleRate * channels);
}
