namespace Toybox.Client;

/// <summary>
/// Makes four meshes on the town's music stand move to the music. The spectrum has 128 bins, which are
/// summed up in 12 bands. Each mesh shows the level and the peak of three bands.
/// </summary>
public sealed partial class StartMgr : SceneComponent
{
    private const int Bins = 128, Bands = 12, BandsPerMesh = 3;

    /// <summary>The lowest level in decibels that counts: for the whole sound, and for one band.</summary>
    private const float MinDecibels = -80, MinBandDecibels = -160;

    /// <summary>Hears what the player hears.</summary>
    public SoundListener? DJListener;

    /// <summary>The four meshes.</summary>
    public SceneObject? DJ1, DJ2, DJ3, DJ4;

    /// <summary>How the bins of the spectrum are grouped into bands, 0 to 3; see <see cref="Band"/>.</summary>
    public int djType = 2;

    /// <summary>The share of the spectrum that a band of grouping 2 and 3 covers.</summary>
    public float djValue = .1f;

    public FftWindow m_FFTWindow = FftWindow.Blackman;

    /// <summary>The number of bands into which grouping 0 and 1 divide the spectrum.</summary>
    public int m_resolution = 12;

    /// <summary>The level of each mesh, and its peak. Only the entries 1, 4, 7 and 10 are used: the middle of each three bands.</summary>
    public readonly float[] m_graphArray = new float[21], m_graphArrayHighestValue = new float[21];

    /// <summary>The volume in each bin, from 0 to 1.</summary>
    public float[] Spectrum { get; } = new float[Bins];

    /// <summary>The peak in each bin, which rises at once and falls slowly.</summary>
    public float[] SpectrumHighestValues { get; } = new float[Bins];

    /// <summary>The loudness of the last frame in decibels, from -80 to 0.</summary>
    public float MaxDB { get; private set; } = MinDecibels;

    /// <summary>Called every frame.</summary>
    public void StepMusic()
    {
        if (DJListener.IsNullOrDestroyed())
        {
            DJListener = SoundManager.inst.mSoundServer.mPlayer?.Get<SoundListener>();
            return;
        }
        // The loudness is calculated from the samples. The array is filled with the spectrum after that.
        DJListener.ReadOutput(Spectrum);
        float squares = 0;
        foreach (float sample in Spectrum) squares += sample * sample;
        MaxDB = MathF.Max(20 * MathF.Log10(MathF.Sqrt(squares / Bins)), MinDecibels);

        DJListener.ReadSpectrum(Spectrum, channel: 0, m_FFTWindow);
        const float FallPerSecond = 5;
        float fall = (float)GameClock.Current.FrameSeconds * FallPerSecond;
        for (int i = 0; i < Bins; i++)
        {
            float peak = SpectrumHighestValues[i];
            SpectrumHighestValues[i] = Spectrum[i] > peak ? Spectrum[i] : Math.Clamp(peak - peak * fall, 0, 1);
        }
        MoveMeshes("_MusicSlide", Spectrum, m_graphArray);
        MoveMeshes("_MusicMax", SpectrumHighestValues, m_graphArrayHighestValue);
    }

    private void MoveMeshes(string property, float[] spectrum, float[] graph)
    {
        for (int first = 0; first < Bands; first += BandsPerMesh)
            graph[first + 1] = (Band(spectrum, first) + Band(spectrum, first + 1) + Band(spectrum, first + 2)) / BandsPerMesh;
        // From the lowest bands to the highest.
        DJ4?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[1]);
        DJ1?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[4]);
        DJ2?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[7]);
        DJ3?.Get<MeshRenderer>()?.Material.SetFloat(property, graph[10]);
    }

    /// <summary>The average level of a band, from 0 for silence to 1 for the full volume. A band without bins is silent.</summary>
    private float Band(float[] spectrum, int band)
    {
        float sum = 0;
        int added = 0, binsPerBand = Bins / Math.Max(1, m_resolution);
        switch (djType)
        {
            // Neighbouring bins.
            case 0:
                for (int i = 0; i < binsPerBand; i++) Add(band * binsPerBand + i);
                break;
            // In turn a low bin, counted upwards from 7, and a high one, counted downwards from 126.
            case 1:
                for (int i = 0; i < binsPerBand; i++)
                {
                    int low = band * binsPerBand + 7 + i / 2, high = 126 - band * binsPerBand - (i - 1) / 2;
                    Add(i % 2 == 0 ? low : high);
                }
                break;
            // Neighbouring bins, but only for the first band of each mesh. The other two have no width, and get at most the bin in which
            // they start.
            case 2 or 3:
                float start = (band + 2) / BandsPerMesh * djValue, width = band % BandsPerMesh == 0 ? djValue : 0;
                for (int bin = (int)(Bins * start); bin < Bins * (start + width); bin++) Add(bin);
                if (djType == 2) break;
                // Grouping 3 also adds the first bin after those of the four meshes. The width is less than 1, so there is never a second one.
                int rest = (int)(djValue * Bins * 4);
                for (int bin = rest; bin < (1 - 4 * djValue) / 5 + rest; bin++) Add(bin);
                break;
        }
        return added == 0 ? 0 : dBNormalized(lin2dB(sum / added));

        void Add(int bin)
        {
            if (bin is < 0 or >= Bins) return;
            sum += spectrum[bin];
            added++;
        }
    }

    /// <summary>A volume from 0 to 1 in decibels.</summary>
    private static float lin2dB(float linear) => Math.Clamp(20 * MathF.Log10(linear), MinBandDecibels, 0);

    /// <summary>Decibels as a level from 0 to 1.</summary>
    private static float dBNormalized(float db) => (db - MinBandDecibels) / -MinBandDecibels;
}
