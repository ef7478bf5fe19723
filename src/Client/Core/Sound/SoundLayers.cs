namespace Toybox.Client;

/// <summary>A kind of sound with a volume of its own. Sounds are given by their asset key, or as loaded clips.</summary>
public interface ISoundLayer
{
    void Play(string sound_name);
    void Play(SoundClip sound);
    void Stop();
    void SetVolume(float volume);
    void Destroy();
}

/// <summary>One piece of music at a time, which loops until another one is asked for.</summary>
public sealed class SoundLayerBackground(SoundServer mSoundServer) : ISoundLayer
{
    public SoundPlayer mSoundPlayer { get; } = mSoundServer.CreateSoundPlayer();

    public bool IsSameSound(string sound_name) => mSoundPlayer.Clip?.Name == sound_name;

    public void Play(string sound_name)
    {
        if (!KeepsPlaying(sound_name)) mSoundServer.Play(mSoundPlayer, sound_name, is_loop: true);
    }

    public void Play(SoundClip sound)
    {
        if (!KeepsPlaying(sound.Name)) mSoundServer.Play(mSoundPlayer, sound, is_loop: true);
    }

    public void Stop() => mSoundServer.Stop(mSoundPlayer);
    public void SetVolume(float volume) => mSoundPlayer.Volume = volume;
    public void Destroy() => mSoundServer.DestroySoundPlayer(mSoundPlayer);

    /// <summary>Keeps the current music playing when it is requested again, even if another one was requested in between.</summary>
    private bool KeepsPlaying(string sound_name)
    {
        if (!IsSameSound(sound_name) || !mSoundPlayer.IsPlaying) return false;
        // Cancels the other one, which may still be loading.
        mSoundServer.NewRequest(mSoundPlayer);
        return true;
    }
}

/// <summary>Short sounds on a fixed number of players, used in turn, so a new sound replaces the oldest.</summary>
public abstract class SoundLayerRoundRobin : ISoundLayer
{
    private const double SecondsUntilRepeated = .03;

    private readonly SoundServer mSoundServer;

    /// <summary>When each sound was played last.</summary>
    private readonly Dictionary<string, double> playedAt = [];

    /// <param name="track_number">How many sounds can be heard at the same time.</param>
    protected SoundLayerRoundRobin(SoundServer server, int track_number)
    {
        mSoundServer = server;
        for (int i = 0; i < track_number; i++) mSoundPlayers.Enqueue(server.CreateSoundPlayer());
    }

    public Queue<SoundPlayer> mSoundPlayers { get; } = [];

    public void Play(string sound_name)
    {
        if (TryBegin(sound_name) && Next() is { } player) mSoundServer.Play(player, sound_name, is_loop: false);
    }

    public void Play(SoundClip sound)
    {
        if (TryBegin(sound.Name) && Next() is { } player) mSoundServer.Play(player, sound, is_loop: false);
    }

    /// <summary>
    /// Returns false if the same sound has only just begun. Several figures may ask for it at once, for example when the whole team is healed.
    /// Played five times, it would be five times as loud and cut off all others.
    /// </summary>
    private bool TryBegin(string sound)
    {
        double now = GameClock.Current.RealTime;
        bool hasJustBegun = playedAt.TryGetValue(sound, out double last) && now - last < SecondsUntilRepeated;
        if (!hasJustBegun) playedAt[sound] = now;
        return !hasJustBegun;
    }

    public void Stop()
    {
        foreach (var player in mSoundPlayers) mSoundServer.Stop(player);
    }

    public void SetVolume(float volume)
    {
        foreach (var player in mSoundPlayers) player.Volume = volume;
    }

    public void Destroy()
    {
        foreach (var player in mSoundPlayers) mSoundServer.DestroySoundPlayer(player);
    }

    /// <summary>The player that was used longest ago.</summary>
    private SoundPlayer? Next()
    {
        if (!mSoundPlayers.TryDequeue(out var player)) return null;
        mSoundPlayers.Enqueue(player);
        return player;
    }
}

/// <summary>The sounds of what happens in the game, such as in fights and summons.</summary>
public sealed class SoundLayerEffect(SoundServer server, int track_number) : SoundLayerRoundRobin(server, track_number);

/// <summary>The sounds of buttons and screens.</summary>
public sealed class SoundLayerUI(SoundServer server, int track_number) : SoundLayerRoundRobin(server, track_number);
