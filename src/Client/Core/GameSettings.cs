namespace Toybox.Client;

/// <summary>The player's settings for sound and drawing. Kept in the preferences, applied when the game starts and on every change.</summary>
public sealed class GameSettings
{
    // Keys in the preferences.
    private const string MusicKey = "gameMusicValue", SoundKey = "gameSoundValue", HighFrameKey = "gameHighFrame", SmoothKey = "gameAntiAliasing";

    private const float DefaultVolume = .5f;

    public static GameSettings Current => GameContext.Current.Get<GameSettings>();

    private float music = DefaultVolume, sound = DefaultVolume;

    /// <summary>The volume of the music, from 0 to 1.</summary>
    public float MusicValue
    {
        get => music;
        set
        {
            music = value;
            SoundManager.inst.SetVolume(_eSoundLayer.Background, value);
        }
    }

    /// <summary>The volume of all other sounds, from 0 to 1.</summary>
    public float SoundValue
    {
        get => sound;
        set
        {
            sound = value;
            ApplySoundVolume();
        }
    }

    /// <summary>Whether the game draws 60 frames a second instead of 30.</summary>
    public bool highFrame
    {
        get => GetSwitch(HighFrameKey, defaultValue: true);
        set
        {
            SetSwitch(HighFrameKey, value);
            ApplyFrameRate();
        }
    }

    /// <summary>Smooth edges. Until the player decides, they are on where there is a graphics card.</summary>
    public bool antialiasing
    {
        get => GetSwitch(SmoothKey, defaultValue: GameContext.Current.Get<ProgramControl>().HasCard);
        set
        {
            if (value == antialiasing) return;
            SetSwitch(SmoothKey, value);
            OnAntiAliasingChange?.Invoke();
        }
    }

    public event Action? OnAntiAliasingChange;

    public void Load()
    {
        music = Preferences.GetFloat(MusicKey, DefaultVolume);
        sound = Preferences.GetFloat(SoundKey, DefaultVolume);
        SoundManager.inst.SetVolume(_eSoundLayer.Background, music);
        ApplySoundVolume();
        ApplyFrameRate();
    }

    /// <summary>A volume applies immediately, but is stored only when the slider is released, because every change writes a file.</summary>
    public void StoreVolumes()
    {
        if (music != Preferences.GetFloat(MusicKey, DefaultVolume)) Preferences.SetFloat(MusicKey, music);
        if (sound != Preferences.GetFloat(SoundKey, DefaultVolume)) Preferences.SetFloat(SoundKey, sound);
    }

    // The preferences store a switch as 1 or 0.
    private static bool GetSwitch(string key, bool defaultValue) => Preferences.GetInt(key, defaultValue ? 1 : 0) == 1;

    private static void SetSwitch(string key, bool value) => Preferences.SetInt(key, value ? 1 : 0);

    private void ApplyFrameRate() => GameContext.Current.Get<ProgramControl>().FrameRate = highFrame ? 60 : 30;

    private void ApplySoundVolume()
    {
        SoundManager.inst.SetVolume(_eSoundLayer.Effect, sound);
        SoundManager.inst.SetVolume(_eSoundLayer.EffectUI, sound);
    }
}
