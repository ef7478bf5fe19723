using FftSharp;

namespace Toybox.Engine;

public enum FftWindow { Rectangular, Triangle, Hamming, Hanning, Blackman }

/// <summary>Measures the volume and the spectrum of the game's sound.</summary>
public sealed class SoundListener : SceneComponent
{
    private readonly Dictionary<(FftWindow, int), double[]> windows = [];
    // Kept, so that measuring the sound in every frame allocates nothing.
    private float[] heard = [];
    private Complex[] spectrum = [];

    /// <summary>The last samples that were played, from -1 to 1; zeros during silence.</summary>
    public void ReadOutput(Span<float> samples, int channel = 0)
    {
        if (Object.IsActive && Enabled) SoundMixer.Current.ReadOutput(samples, channel);
        else samples.Clear();
    }

    /// <summary>
    /// The spectrum of the last samples that were played. The number of bins must be a power of two; they cover the range from 0 to half
    /// the sample rate. A sine wave at full volume gives 1 in its bin.
    /// </summary>
    public void ReadSpectrum(Span<float> bins, int channel, FftWindow window)
    {
        int size = bins.Length * 2;
        if (heard.Length != size) (heard, spectrum) = (new float[size], new Complex[size]);
        ReadOutput(heard, channel);
        if (!heard.AsSpan().ContainsAnyExcept(0f))
        {
            bins.Clear();
            return;
        }
        if (!windows.TryGetValue((window, size), out double[]? weights)) windows[(window, size)] = weights = Weights(window, size);
        for (int i = 0; i < size; i++) spectrum[i] = heard[i] * weights[i];
        FFT.Forward(spectrum);
        for (int i = 0; i < bins.Length; i++) bins[i] = (float)spectrum[i].Magnitude;
    }

    private static double[] Weights(FftWindow window, int size)
    {
        double[] weights = window switch
        {
            FftWindow.Triangle => new FftSharp.Windows.Bartlett().Create(size),
            FftWindow.Hamming => new FftSharp.Windows.Hamming().Create(size),
            FftWindow.Hanning => new FftSharp.Windows.Hanning().Create(size),
            FftWindow.Blackman => new FftSharp.Windows.Blackman().Create(size),
            _ => new FftSharp.Windows.Rectangular().Create(size),
        };
        // Makes a sine wave at full volume give 1, since half of its strength is in the mirrored upper half of the spectrum.
        double scale = 2 / weights.Sum();
        for (int i = 0; i < size; i++) weights[i] *= scale;
        return weights;
    }
}
