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
            Preferences.SetFloat(Music, music = value);
            SoundManager.inst.SetVolume(_eSoundLayer.Background, value);
        }
    }

    public float SoundValue
    {
        get => sound;
        set
        {
            Preferences.SetFloat(Sound, sound = value);
            SetSound();
        }
    }

    /// <summary>60 frames a second, else 30.</summary>
    public bool highFrame
    {
        get => Preferences.GetInt(HighFrame) == 1;
        set
        {
            Preferences.SetInt(HighFrame, value ? 1 : 0);
            GameContext.Current.Get<ProgramControl>().FrameRate = value ? 60 : 30;
        }
    }

    public bool antialiasing
    {
        get => Preferences.GetInt(Smooth) == 1;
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
    }

    private void SetSound()
    {
        SoundManager.inst.SetVolume(_eSoundLayer.Effect, sound);
        SoundManager.inst.SetVolume(_eSoundLayer.EffectUI, sound);
    }
}
