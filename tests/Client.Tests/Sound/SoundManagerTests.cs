/*
 * Checks which sound players run, with which clip and at what position, after requests to the
 * shared SoundManager. The constructor enters the host's game context, registers the clips and
 * only then creates the manager. Each test then makes requests, moves the host's clock with
 * Advance and reads the players of the layers, so positions can be computed from the milliseconds
 * passed.
 */
using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Music and sound effects of the game. Here every sound is five seconds of silence.</summary>
public sealed class SoundManagerTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public SoundManagerTests()
    {
        entered = host.Enter();
        foreach (string key in new[] { "main_bgm", "map_1", "hit" })
            AssetCatalog.Current.AddSound(key, () => new SoundClip(key, channels: 1, new short[SoundClip.Rate * 5]));
        SoundManager.inst.Create();
    }

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    private static SoundPlayer Music => ((SoundLayerBackground)SoundManager.inst.mSoundLayers[_eSoundLayer.Background]).mSoundPlayer;

    private static void PlayMusic(string key) => SoundManager.inst.Play(_eSoundLayer.Background, key);

    [Fact]
    public void Music_loops_and_a_second_request_for_it_does_not_start_it_again()
    {
        PlayMusic("main_bgm");
        // Six seconds outlast the five-second clip, so only looping music still plays. After 6100
        // ms in all it stands at 6.1 - 5 = 1.1 s, whereas a restart by the second request would
        // leave it at 0.1 s.
        host.Advance(6000);
        PlayMusic("main_bgm");
        host.Advance(100);
        Assert.True(Music.IsPlaying);
        Assert.InRange(Music.Position, 1, 1.2);
        PlayMusic("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip!.Name);
    }

    [Fact]
    public void The_latest_request_for_music_wins()
    {
        PlayMusic("main_bgm");
        PlayMusic("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip!.Name);
        // Now map_1 is already playing, and the request for main_bgm in between must not win.
        PlayMusic("main_bgm");
        PlayMusic("map_1");
        host.Advance(100);
        Assert.Equal("map_1", Music.Clip.Name);
        // Stop must also cancel a request made just before it.
        PlayMusic("main_bgm");
        SoundManager.inst.Stop(_eSoundLayer.Background);
        host.Advance(100);
        Assert.False(Music.IsPlaying);
        PlayMusic("map_1");
        host.Advance(100);
        Assert.True(Music.IsPlaying);
    }

    [Fact]
    public void The_same_effect_for_five_figures_at_once_is_played_only_once()
    {
        var effects = (SoundLayerEffect)SoundManager.inst.mSoundLayers[_eSoundLayer.Effect];
        // No time passes between these calls, so they count as one. The call 100 ms later counts
        // as a new one and takes a second player, while the first still has most of its clip left.
        for (int i = 0; i < 5; i++) SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
        host.Advance(100);
        Assert.Single(effects.mSoundPlayers, player => player.IsPlaying);
        SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
        host.Advance(100);
        Assert.Equal(2, effects.mSoundPlayers.Count(player => player.IsPlaying));
    }

    [Fact]
    public void Five_effects_play_at_once_and_the_next_one_replaces_the_oldest()
    {
        var effects = (SoundLayerEffect)SoundManager.inst.mSoundLayers[_eSoundLayer.Effect];
        SoundManager.inst.SetVolume(_eSoundLayer.Effect, .3f);
        // Peek leaves the player in the queue, so this is the one that the first effect will use.
        var first = effects.mSoundPlayers.Peek();
        for (int i = 0; i < 5; i++)
        {
            SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
            // The gap keeps the effects from being merged into one. After five rounds the first
            // player stands at about 0.5 s.
            host.Advance(100);
        }
        Assert.Equal((5, .3f, false), (effects.mSoundPlayers.Count(player => player.IsPlaying), first.Volume, first.Loop));
        Assert.InRange(first.Position, .4, .51);
        // The sixth effect starts again with the first player.
        SoundManager.inst.Play(_eSoundLayer.Effect, "hit");
        host.Advance(50);
        Assert.InRange(first.Position, 0, .06);

        // An effect without a key is ignored, but an unknown key is an error in the log.
        SoundManager.inst.Play(_eSoundLayer.Effect, "");
        // The cast selects the overload that takes a key, since Play also accepts a clip.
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
