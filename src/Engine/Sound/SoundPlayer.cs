namespace Toybox.Engine;

/// <summary>Plays one sound at a time, as long as its object is there and switched on.</summary>
public sealed class SoundPlayer : SceneComponent
{
    // Music fades out when the next piece begins; a short sound is simply cut off.
    private const double LongClip = 10, LongFade = .6;

    private SoundVoice? voice;
    private bool loop;
    private float volume = 1;

    public SoundClip? Clip { get; set; }

    public bool Loop
    {
        get => loop;
        set
        {
            loop = value;
            if (voice != null) voice.Loop = value;
        }
    }

    /// <summary>0 to 1.</summary>
    public float Volume
    {
        get => volume;
        set
        {
            volume = float.IsFinite(value) ? Math.Clamp(value, 0, 1) : 1;
            if (voice != null) voice.Volume = volume;
        }
    }

    public bool IsPlaying => voice?.IsPlaying ?? false;

    /// <summary>Seconds since the start of the clip.</summary>
    public double Position => voice?.Position ?? 0;

    /// <summary>Plays the clip from its start.</summary>
    public void Play()
    {
        Stop();
        if (Clip != null && Object.IsActive && Enabled) voice = SoundMixer.Current.Play(Clip, volume, loop);
    }

    public void Stop()
    {
        voice?.Stop(voice.Clip.Length > LongClip ? LongFade : 0);
        voice = null;
    }

    /// <summary>Silences the sound. It can't be continued: <see cref="Play"/> starts the clip again.</summary>
    public void Pause()
    {
        if (voice != null) voice.Paused = true;
    }

    protected override void OnDisabled() => Stop();
}
