namespace Toybox.Client;

/// <summary>Makes four meshes of the town move to the music: each shows the level and the peak of some frequency bands.</summary>
public sealed partial class StartMgr : SceneComponent
{
    private const int Bins = 128, Bands = 12;

    public SoundListener? DJListener;
    public SceneObject? DJ1, DJ2, DJ3, DJ4;

    /// <summary>How the bins of the spectrum are grouped into bands, 0 to 3.</summary>
    public int djType = 2;

    /// <summary>The share of the spectrum that a band of grouping 2 and 3 covers.</summary>
    public float djValue = .1f;

    public FftWindow m_FFTWindow = FftWindow.Blackman;
    public int m_resolution = 12;
    public readonly float[] m_graphArray = new float[21], m_graphArrayHighestValue = new float[21];

    public float[] Spectrum { get; } = new float[Bins];
    public float[] SpectrumHighestValues { get; } = new float[Bins];

    /// <summary>The level of the last frame in decibels, at least -80.</summary>
    public float MaxDB { get; private set; } = -80;

    /// <summary>Called every frame.</summary>
    public void StepMusic()
    {
        if (DJListener.IsNullOrDestroyed())
        {
            DJListener = SoundManager.inst.mSoundServer.mPlayer?.Get<SoundListener>();
            return;
        }
        DJListener.ReadOutput(Spectrum);
        float squares = 0;
        foreach (float sample in Spectrum) squares += sample * sample;
        MaxDB = MathF.Max(20 * MathF.Log10(MathF.Sqrt(squares / Bins)), -80);

        DJListener.ReadSpectrum(Spectrum, 0, m_FFTWindow);
        float fall = (float)GameClock.Current.FrameSeconds * 5;
        for (int i = 0; i < Bins; i++)
        {
            float peak = SpectrumHighestValues[i];
            SpectrumHighestValues[i] = Spectrum[i] > peak ? Spectrum[i] : Math.Clamp(peak - peak * fall, 0, 1);
        }
        Show("_MusicSlide", Spectrum, m_graphArray);
        Show("_MusicMax", SpectrumHighestValues, m_graphArrayHighestValue);
    }

    private void Show(string property, float[] spectrum, float[] graph)
    {
        for (int group = 0; group < Bands; group += 3)
            graph[group + 1] = (Band(spectrum, group) + Band(spectrum, group + 1) + Band(spectrum, group + 2)) / 3;
        DJ4?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[1]);
        DJ1?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[4]);
        DJ2?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[7]);
        DJ3?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[10]);
    }

    /// <summary>0 for silence to 1 for full scale. A band without bins is silent.</summary>
    private float Band(float[] spectrum, int band)
    {
        float sum = 0;
        int taken = 0, count = Bins / Math.Max(1, m_resolution);
        switch (djType)
        {
            case 0:
                for (int k = 0; k < count; k++) Take(band * count + k);
                break;
            case 1:
                for (int k = 0; k < count; k++) Take(k % 2 == 0 ? band * count + 7 + k / 2 : 126 - band * count - (k - 1) / 2);
                break;
            case 2 or 3:
                // Only the first band of each group of three has a width.
                float before = (band + 2) / 3 * djValue, width = band % 3 == 0 ? djValue : 0;
                for (int bin = (int)(Bins * before); bin < Bins * (before + width); bin++) Take(bin);
                if (djType == 2) break;
                int rest = (int)(djValue * Bins * 4);
                for (int bin = rest; bin < (1 - 4 * djValue) / 5 + rest; bin++) Take(bin);
                break;
        }
        return taken == 0 ? 0 : dBNormalized(lin2dB(sum / taken));

        void Take(int bin)
        {
            if (bin is < 0 or >= Bins) return;
            sum += spectrum[bin];
            taken++;
        }
    }

    private static float lin2dB(float linear) => Math.Clamp(20 * MathF.Log10(linear), -160, 0);
    private static float dBNormalized(float db) => (db + 160) / 160;
}
