namespace Toybox.Client;

/// <summary>What the player has set. Kept in the preferences, applied when the game starts and on every change.</summary>
public sealed class GameSettings
{
    private const string Music = "gameMusicValue", Sound = "gameSoundValue", HighFrame = "gameHighFrame", Smooth = "gameAntiAliasing";

    public static GameSettings Current => GameContext.Current.Get<GameSettings>();

    private float music = .5f, sound = .5f;

    public float MusicValue
    {
        get => music;
        set
        {
            music = value;
            SoundManager.inst.SetVolume(_eSoundLayer.Background, value);
        }
    }

    public float SoundValue
    {
        get => sound;
        set
        {
            sound = value;
            SetSound();
        }
    }

    /// <summary>60 frames a second, else 30.</summary>
    public bool highFrame
    {
        get => Preferences.GetInt(HighFrame, 1) == 1;
        set
        {
            Preferences.SetInt(HighFrame, value ? 1 : 0);
            SetFrameRate();
        }
    }

    /// <summary>Smooth edges. Until the player decides, they are on where there is a graphics card.</summary>
    public bool antialiasing
    {
        get => Preferences.GetInt(Smooth, GameContext.Current.Get<ProgramControl>().HasCard ? 1 : 0) == 1;
        set
        {
            if (value == antialiasing) return;
            Preferences.SetInt(Smooth, value ? 1 : 0);
            OnAntiAliasingChange?.Invoke();
        }
    }

    public event Action? OnAntiAliasingChange;

    public void Load()
    {
        music = Preferences.GetFloat(Music, .5f);
        sound = Preferences.GetFloat(Sound, .5f);
        SoundManager.inst.SetVolume(_eSoundLayer.Background, music);
        SetSound();
        SetFrameRate();
    }

    /// <summary>A volume applies immediately, but is stored only when the slider is released, because every change writes a file.</summary>
    public void StoreVolumes()
    {
        if (music != Preferences.GetFloat(Music, .5f)) Preferences.SetFloat(Music, music);
        if (sound != Preferences.GetFloat(Sound, .5f)) Preferences.SetFloat(Sound, sound);
    }

    private void SetFrameRate() => GameContext.Current.Get<ProgramControl>().FrameRate = highFrame ? 60 : 30;

    private void SetSound()
    {
        SoundManager.inst.SetVolume(_eSoundLayer.Effect, sound);
        SoundManager.inst.SetVolume(_eSoundLayer.EffectUI, sound);
    }
}
