using System.Runtime.InteropServices;

namespace Toybox.Content.Sounds;

/// <summary>
/// Memory for samples that are only needed while a sound is rendered. It isn't managed by the garbage collector, which would have to stop
/// the game to free so many megabytes.
/// </summary>
internal sealed unsafe class SampleBuffer : IDisposable
{
    private float* samples;
    private int capacity;

    /// <summary>Returns this many samples, all 0. What was returned before can't be used any more.</summary>
    public Span<float> Clear(int length)
    {
        if (length > capacity)
        {
            Dispose();
            samples = (float*)NativeMemory.AllocZeroed((nuint)length, sizeof(float));
            capacity = length;
        }
        else new Span<float>(samples, length).Clear();
        return new(samples, length);
    }

    public void Dispose()
    {
        NativeMemory.Free(samples);
        samples = null;
        capacity = 0;
    }
}
