using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Players, the mixer and the listener. A sample of 32768 in a clip is 1 in the mixed sound.</summary>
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

    /// <param name="frames">The length in samples.</param>
    private static SoundClip Constant(int value, int frames) =>
        new("constant", channels: 1, Enumerable.Repeat((short)value, frames).ToArray());

    /// <summary>A sine wave with the frequency of one bin of a spectrum with 128 bins, which is made from 256 samples.</summary>
    private static SoundClip Sine(int bin, double seconds)
    {
        short Sample(int i) => (short)(short.MaxValue * Math.Sin(Math.Tau * bin * i / 256));
        return new("sine", channels: 1, Enumerable.Range(0, (int)(seconds * SoundClip.Rate)).Select(Sample).ToArray());
    }

    [Fact]
    public void Without_a_device_sounds_follow_the_real_time_and_not_the_games_speed()
    {
        // One second long.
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
    public void With_a_device_sounds_only_advance_when_the_device_takes_them()
    {
        const float HalfVolume = .5f;
        var mixer = SoundMixer.Current;
        mixer.HasDevice = true;
        // 100 samples for each of the two channels, at a quarter of the highest value. They are only rendered below.
        var late = new SoundClip("late", channels: 2, frames: 100, () => Enumerable.Repeat((short)8192, 200).ToArray());
        SoundClip? requested = null;
        mixer.Renderer = clip =>
        {
            requested = clip;
            return Task.CompletedTask;
        };
        var voice = mixer.Play(late, HalfVolume);
        host.Advance(1000);
        // 64 samples for each channel.
        var heard = new float[64 * 2];
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.Equal(0, sample));
        Assert.Equal(late, requested);
        late.Render();
        mixer.Play(Constant(16384, 1000), HalfVolume);
        mixer.Mix(heard);
        // Half of a quarter, and half of a half.
        Assert.All(heard, sample => Assert.Equal(.375f, sample, 3));
        mixer.Mix(heard);
        // The late clip ends after 36 more samples for each channel, which is at index 72.
        Assert.Equal((.375f, .25f, false), (heard[70], heard[74], voice.IsPlaying));
        // The sum would be far above 1, so the mixer must limit it.
        for (int i = 0; i < 20; i++) mixer.Play(Constant(32000, 1000));
        mixer.Mix(heard);
        Assert.All(heard, sample => Assert.InRange(sample, .8f, 1));
    }

    [Fact]
    public void A_loop_has_no_gap_and_a_stopped_sound_fades_out()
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
        // The samples of one channel fall in small steps.
        for (int i = 2; i < heard.Length; i += 2) Assert.InRange(heard[i - 2] - heard[i], 0, .01f);
    }

    [Fact]
    public void The_listener_reads_the_samples_and_the_spectrum_of_what_is_played()
    {
        var listener = new SceneObject("ears").Add<SoundListener>();
        float[] bins = new float[128], samples = new float[128];
        // Silence must overwrite old values.
        bins[3] = 7;
        listener.ReadSpectrum(bins, channel: 0, FftWindow.Blackman);
        Assert.All(bins, bin => Assert.Equal(0, bin));
        player.Clip = Sine(bin: 12, seconds: 1);
        player.Play();
        host.Advance(500);
        listener.ReadOutput(samples);
        Assert.InRange(samples.Max(), .9f, 1);
        foreach (var window in Enum.GetValues<FftWindow>())
        {
            listener.ReadSpectrum(bins, channel: 0, window);
            Assert.Equal(12, Array.IndexOf(bins, bins.Max()));
            Assert.InRange(bins[12], .9f, 1.01f);
            Assert.InRange(bins[40], 0, .01f);
        }
    }
}
