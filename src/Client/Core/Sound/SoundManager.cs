namespace Toybox.Client;

/// <summary>The music, the sounds of what happens in the game, and the sounds of buttons and screens.</summary>
public enum _eSoundLayer { Background = 0, Effect = 1, EffectUI = 2 }

/// <summary>Plays all music and sound effects of the game by asset key, on three layers with separate volumes.</summary>
public sealed class SoundManager
{
    public static SoundManager inst => GameContext.Current.Get<SoundManager>();

    public SoundServer mSoundServer { get; } = new();
    public Dictionary<_eSoundLayer, ISoundLayer> mSoundLayers { get; } = [];

    public void Create()
    {
        mSoundServer.Create("Sound");
        mSoundLayers.Add(_eSoundLayer.Background, new SoundLayerBackground(mSoundServer));
        mSoundLayers.Add(_eSoundLayer.Effect, new SoundLayerEffect(mSoundServer, track_number: 5));
        mSoundLayers.Add(_eSoundLayer.EffectUI, new SoundLayerUI(mSoundServer, track_number: 3));
        // A button without a sound of its own plays the usual one.
        UiStage.Current.Sounds += name => Play(_eSoundLayer.EffectUI, name ?? "ui_btn");
    }

    public void Play(_eSoundLayer layer, string? sound_name)
    {
        if (!string.IsNullOrEmpty(sound_name)) mSoundLayers[layer].Play(sound_name);
    }

    public void Play(_eSoundLayer layer, SoundClip? sound)
    {
        if (sound != null) mSoundLayers[layer].Play(sound);
    }

    public void Stop(_eSoundLayer layer) => mSoundLayers[layer].Stop();
    public void SetVolume(_eSoundLayer layer, float volume) => mSoundLayers[layer].SetVolume(volume);

    public void Destroy()
    {
        foreach (var layer in mSoundLayers.Values) layer.Destroy();
        mSoundLayers.Clear();
    }
}
