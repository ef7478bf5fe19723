using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class MusicVisualiserTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;
    private readonly StartMgr start = new();
    private readonly Material lowest = new Material().With("_MusicSlide", -1).With("_MusicMax", -1);

    public MusicVisualiserTests()
    {
        entered = host.Enter();
        SoundManager.inst.Create();
        start.DJ4 = new SceneObject("lowest");
        start.DJ4.Add(new MeshRenderer() { Material = lowest });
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

    private static SoundClip Sine(int bin) => new("sine", 1,
        Enumerable.Range(0, SoundClip.Rate).Select(i => (short)(32767 * Math.Sin(Math.Tau * bin * i / 256))).ToArray());

    [Fact]
    public void Silence_is_0_and_a_full_sine_1_with_a_falling_peak()
    {
        Frame();
        Assert.Equal(-1, lowest.GetFloat("_MusicSlide"));
        Frame();
        Assert.Equal((0f, 0f, -80f), (lowest.GetFloat("_MusicSlide"), lowest.GetFloat("_MusicMax"), start.MaxDB));

        SoundManager.inst.Play(_eSoundLayer.Background, Sine(bin: 12));
        host.Advance(500);
        Frame();
        Assert.Equal(-3, start.MaxDB, .5f);
        // Two of the three bands of the lowest group are bin 12 alone.
        Assert.InRange(lowest.GetFloat("_MusicSlide"), .95f, 1);
        Assert.Equal(lowest.GetFloat("_MusicSlide"), lowest.GetFloat("_MusicMax"));

        SoundManager.inst.Stop(_eSoundLayer.Background);
        float peak = start.SpectrumHighestValues[12];
        Frame();
        Assert.Equal(0, lowest.GetFloat("_MusicSlide"));
        Assert.Equal(peak * (1 - 5 / 60f), start.SpectrumHighestValues[12], 3);
    }

    [Theory]
    [InlineData(0, .1f, 12)]
    [InlineData(1, .1f, 12)]
    [InlineData(2, .125f, 12)] // bands of no bins
    [InlineData(2, .25f, 12)]
    [InlineData(3, .1f, 12)]
    [InlineData(2, 3f, 0)] // beyond the spectrum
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
