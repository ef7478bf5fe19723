using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class SoundManagerTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public SoundManagerTests()
    {
        entered = host.Enter();
        foreach (string key in new[] { "main_bgm", "map_1", "hit" })
            AssetCatalog.Current.AddSound(key, () => new SoundClip(key, 1, new short[SoundClip.Rate * 5]));
        SoundManager.inst.Create();
    }

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    private static SoundPlayer Music => ((SoundLayerBackground)SoundManager.inst.mSoundLayers[_eSoundLayer.Background]).mSoundPlayer;

    private static void Play(string key) => SoundManager.inst.Play(_eSoundLayer.Background, key);

    [Fact]
    public void Music_loops_and_is_not_started_again()
    {
        Play("main_bgm");
        host.Advance(6000);
        Play("main_bgm");
        host.Advance(100);
        Assert.True(Music.IsPlaying);
        Assert.InRange(Music.Position, 1, 1.2);
        Play("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip!.Name);
    }

    [Fact]
    public void The_latest_request_for_music_wins()
    {
        Play("main_bgm");
        Play("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip!.Name);
        Play("main_bgm");
        Play("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip.Name);
        Play("main_bgm");
        SoundManager.inst.Stop(_eSoundLayer.Background);
        host.Advance(100);
        Assert.False(Music.IsPlaying);
        Play("map_1");
        host.Advance(100);
        Assert.True(Music.IsPlaying);
    }

    [Fact]
    public void Effects_take_turns_and_unknown_keys_stop_nothing()
    {
        var effects = (SoundLayerEffect)SoundManager.inst.mSoundLayers[_eSoundLayer.Effect];
        SoundManager.inst.SetVolume(_eSoundLayer.Effect, .3f);
        var first = effects.mSoundPlayers.Peek();
        for (int i = 0; i < 5; i++)
        {
            SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
            host.Advance(100);
        }
        Assert.Equal((5, .3f, false), (effects.mSoundPlayers.Count(player => player.IsPlaying), first.Volume, first.Loop));
        Assert.InRange(first.Position, .4, .51);
        SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
        host.Advance(50);
        Assert.InRange(first.Position, 0, .06);

        SoundManager.inst.Play(_eSoundLayer.Effect, "");
        SoundManager.inst.Play(_eSoundLayer.Effect, (string?)null);
        host.Advance(50);
        Assert.Empty(host.Log.Errors);
        SoundManager.inst.Play(_eSoundLayer.Effect, "nonsense");
        host.Advance(50);
        Assert.Contains("nonsense", Assert.Single(host.Log.Errors).Message);

        SoundManager.inst.Destroy();
        Assert.Empty(SoundManager.inst.mSoundLayers);
        Assert.DoesNotContain(effects.mSoundPlayers, player => player.IsPlaying);
    }
}
