using Toybox.Engine;

namespace Toybox.Tests;

public sealed class SoundTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;
    private readonly SoundPlayer player;

    public SoundTests()
    {
        entered = host.Enter();
        player = new SceneObject("player").Add<SoundPlayer>();
    }

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    private static SoundClip Constant(int value, int frames, int channels = 1) =>
        new("constant", channels, Enumerable.Repeat((short)value, frames * channels).ToArray());

    private static SoundClip Sine(int bin, double seconds) => new("sine", 1,
        Enumerable.Range(0, (int)(seconds * SoundClip.Rate)).Select(i => (short)(32767 * Math.Sin(Math.Tau * bin * i / 256))).ToArray());

    [Fact]
    public void Without_a_device_sounds_follow_the_real_clock()
    {
        player.Clip = Constant(1, SoundClip.Rate);
        GameClock.Current.TimeScale = 2;
        player.Play();
        host.Advance(600);
        Assert.True(player.IsPlaying);
        Assert.Equal(.6, player.Position, 3);
        host.Advance(500);
        Assert.False(player.IsPlaying);
        player.Loop = true;
        player.Play();
        host.Advance(2300);
        Assert.Equal(.3, player.Position, 3);
        player.Object.Active = false;
        Assert.False(player.IsPlaying);
    }

    [Fact]
    public void A_device_gets_the_mixed_sound_and_moves_it_on()
    {
        var mixer = SoundMixer.Current;
        mixer.HasDevice = true;
        var late = new SoundClip("late", 2, 100, () => Enumerable.Repeat((short)8192, 200).ToArray());
        SoundClip? asked = null;
        mixer.Renderer = clip =>
        {
            asked = clip;
            return Task.CompletedTask;
        };
        var voice = mixer.Play(late, .5f);
        host.Advance(1000);
        var heard = new float[64 * 2];
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.Equal(0, sample));
        Assert.Equal(late, asked);
        late.Render();
        mixer.Play(Constant(16384, 1000), .5f);
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.Equal(.375f, sample, 3));
        mixer.Mix(heard);
        Assert.Equal((.375f, .25f, false), (heard[70], heard[74], voice.IsPlaying));
        for (int i = 0; i < 20; i++) mixer.Play(Constant(32000, 1000));
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.InRange(sample, .8f, 1));
    }

    [Fact]
    public void A_loop_has_no_seam_and_a_stop_no_click()
    {
        var mixer = SoundMixer.Current;
        mixer.HasDevice = true;
        player.Clip = Constant(16384, 100);
        player.Loop = true;
        player.Play();
        var heard = new float[2 * 1000];
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.Equal(.5f, sample));
        player.Stop();
        mixer.Mix(heard);
        Assert.Equal(0, heard[^1]);
        for (int i = 2; i < heard.Length; i += 2) Assert.InRange(heard[i - 2] - heard[i], 0, .01f);
    }

    [Fact]
    public void The_listener_hears_levels_and_bins()
    {
        var listener = new SceneObject("ears").Add<SoundListener>();
        float[] bins = new float[128], samples = new float[128];
        bins[3] = 7;
        listener.ReadSpectrum(bins, 0, FftWindow.Blackman);
        Assert.All(bins, bin => Assert.Equal(0, bin));
        player.Clip = Sine(bin: 12, seconds: 1);
        player.Play();
        host.Advance(500);
        listener.ReadOutput(samples);
        Assert.InRange(samples.Max(), .9f, 1);
        foreach (var window in Enum.GetValues<FftWindow>())
        {
            listener.ReadSpectrum(bins, 0, window);
            Assert.Equal(12, Array.IndexOf(bins, bins.Max()));
            Assert.InRange(bins[12], .9f, 1.01f);
            Assert.InRange(bins[40], 0, .01f);
        }
    }
}
