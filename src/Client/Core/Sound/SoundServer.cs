namespace Toybox.Client;

/// <summary>Owns the scene object that carries all sound players, and loads their sounds.</summary>
public sealed class SoundServer
{
    /// <summary>The number of the latest request of each player.</summary>
    private readonly Dictionary<SoundPlayer, int> requests = [];

    /// <summary>The scene object that carries the players.</summary>
    public SceneObject? mPlayer { get; private set; }
    public string mSoundFileRootPath { get; private set; } = "";

    public void Create(string sound_file_root_path)
    {
        Log.Info(" SoundPlayer +++++++++++++++++++++++++++");
        // The path isn't used for loading: sounds have asset keys.
        mSoundFileRootPath = sound_file_root_path;
        mPlayer = new SceneObject("SoundPlayer");
        mPlayer.KeepAcrossScenes();
        mPlayer.Add<SoundListener>();
    }

    public SoundPlayer CreateSoundPlayer() => mPlayer!.Add<SoundPlayer>();

    public Task<SoundClip> LoadSound(string sound_name) => AssetCatalog.Current.LoadSound(sound_name);

    public void Play(SoundPlayer? sound_player, string sound_name, bool is_loop)
    {
        if (sound_player.IsNullOrDestroyed()) return;
        sound_player.Loop = is_loop;
        LoadAndPlay(sound_player, sound_name, NewRequest(sound_player)).Forget($"sound \"{sound_name}\"");
    }

    public void Play(SoundPlayer? sound_player, SoundClip sound, bool is_loop)
    {
        if (sound_player.IsNullOrDestroyed()) return;
        NewRequest(sound_player);
        sound_player.Loop = is_loop;
        sound_player.Clip = sound;
        sound_player.Play();
    }

    public void Stop(SoundPlayer? sound_player)
    {
        if (sound_player.IsNullOrDestroyed()) return;
        NewRequest(sound_player);
        sound_player.Stop();
    }

    public void Pause(SoundPlayer? sound_player)
    {
        if (!sound_player.IsNullOrDestroyed()) sound_player.Pause();
    }

    public void DestroySoundPlayer(SoundPlayer? sound_player)
    {
        if (sound_player.IsNullOrDestroyed()) return;
        requests.Remove(sound_player);
        sound_player.Stop();
        sound_player.Remove();
    }

    /// <summary>Cancels what the player is still loading: only the latest request of a player counts.</summary>
    public int NewRequest(SoundPlayer sound_player) => requests[sound_player] = requests.GetValueOrDefault(sound_player) + 1;

    private async Task LoadAndPlay(SoundPlayer player, string sound_name, int request)
    {
        var clip = await LoadSound(sound_name);
        await SoundMixer.Current.Prepare(clip);
        // The player may have got another sound in the meantime.
        if (requests.GetValueOrDefault(player) != request || player.IsNullOrDestroyed()) return;
        player.Clip = clip;
        player.Play();
    }
}
