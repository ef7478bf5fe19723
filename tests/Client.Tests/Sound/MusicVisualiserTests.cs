using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Four meshes in the scene move to the music: each shows the level of some frequencies, and its latest peak.</summary>
public sealed class MusicVisualiserTests : IDisposable
{
    private const string Level = "_MusicSlide", Peak = "_MusicMax";

    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;
    private readonly StartMgr start = new();

    // The material of the mesh for the lowest frequencies. -1 means that nothing has been set yet.
    private readonly Material lowest = new Material().With(Level, -1).With(Peak, -1);

    public MusicVisualiserTests()
    {
        entered = host.Enter();
        SoundManager.inst.Create();
        start.DJ4 = new SceneObject("lowest");
        start.DJ4.Add(new MeshRenderer { Material = lowest });
        start.DJ1 = new SceneObject("without a mesh");
    }

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    private void Frame()
    {
        host.Advance(1000 / 60.0);
        start.StepMusic();
    }

    /// <summary>A second of a sine wave with the frequency of one bin of the spectrum, which has 128 bins and is made from 256 samples.</summary>
    private static SoundClip Sine(int bin)
    {
        short Sample(int i) => (short)(short.MaxValue * Math.Sin(Math.Tau * bin * i / 256));
        return new("sine", channels: 1, Enumerable.Range(0, SoundClip.Rate).Select(Sample).ToArray());
    }

    [Fact]
    public void Silence_gives_level_0_and_a_loud_sine_level_1_and_the_peak_falls_slowly()
    {
        // The first frame only finds the listener.
        Frame();
        Assert.Equal(-1, lowest.GetFloat(Level));
        Frame();
        Assert.Equal((0f, 0f, -80f), (lowest.GetFloat(Level), lowest.GetFloat(Peak), start.MaxDB));

        SoundManager.inst.Play(_eSoundLayer.Background, Sine(bin: 12));
        host.Advance(500);
        Frame();
        // The loudness of a sine at full volume, in decibels.
        Assert.Equal(-3, start.MaxDB, .5f);
        // Two of the three bands of the lowest group are bin 12 alone.
        Assert.InRange(lowest.GetFloat(Level), .95f, 1);
        Assert.Equal(lowest.GetFloat(Level), lowest.GetFloat(Peak));

        SoundManager.inst.Stop(_eSoundLayer.Background);
        float peak = start.SpectrumHighestValues[12];
        Frame();
        Assert.Equal(0, lowest.GetFloat(Level));
        // A peak loses five times its value per second, and a frame is a sixtieth of a second.
        Assert.Equal(peak * (1 - 5 / 60f), start.SpectrumHighestValues[12], 3);
    }

    /// <param name="type">The way in which the bins are grouped into bands; 9 is unknown and gives silence.</param>
    [Theory]
    [InlineData(0, .1f, 12)]
    [InlineData(1, .1f, 12)]
    [InlineData(2, .125f, 12)] // some bands have no bins
    [InlineData(2, .25f, 12)]
    [InlineData(3, .1f, 12)]
    [InlineData(2, 3f, 0)] // the bands reach beyond the spectrum
    [InlineData(9, .1f, 0)]
    public void Every_grouping_gives_levels_from_0_to_1(int type, float width, int resolution)
    {
        (start.djType, start.djValue, start.m_resolution) = (type, width, resolution);
        SoundManager.inst.Play(_eSoundLayer.Background, Sine(bin: 12));
        for (int i = 0; i < 3; i++) Frame();
        Assert.All(start.m_graphArray, level => Assert.InRange(level, 0, 1));
        Assert.Equal(type != 9, start.m_graphArray.Max() > .2f);
    }
}
