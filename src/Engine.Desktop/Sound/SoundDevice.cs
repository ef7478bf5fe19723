using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>
/// Plays the game's sound: the sound device gets the mixer's output, and clips are rendered on another thread. Without a device, the game
/// is silent but otherwise works the same.
/// </summary>
public sealed unsafe class SoundDevice : IDisposable
{
    // Clips from this length on count as music. Music needs much memory, so only the last two pieces are kept; the others are quickly
    // rendered again.
    private const double MusicSeconds = 10;
    private const int MaxMusicKept = 2;

    // How much sound the device keeps in reserve: about 45 ms. Collecting garbage before a fight stops the mixer for about 30 ms, and the default
    // reserve only lasts for 20 ms.
    private const string FramesInReserve = "2048";

    // How long the game waits until a device is opened or closed.
    private static readonly TimeSpan TimeToAnswer = TimeSpan.FromSeconds(1);

    // The last opening or closing of a device. It is shared, because a restarted game opens a new device after the old one.
    private static Task lastStep = Task.CompletedTask;

    private readonly SoundMixer mixer;

    // The pieces of music in memory; the last one was used last.
    private readonly List<SoundClip> music = [];

    // Lets the callback of the device find this object.
    private GCHandle self;
    private SDL_AudioStream* stream;

    public SoundDevice(SoundMixer mixer)
    {
        this.mixer = mixer;
        // Also needed without a device, because the music stand in the town moves to the music.
        mixer.Renderer = Render;
        Alsa.SwitchOffMessages();
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, FramesInReserve);
        RunInOrder(Open);
    }

    public void Dispose()
    {
        (mixer.Renderer, mixer.HasDevice) = (null, false);
        RunInOrder(Close);
    }

    /// <summary>
    /// Opens or closes a device, after the previous step. On Linux, SDL waits for an answer of the sound server, which never comes if that has
    /// crashed or hangs. The game must start and end even then, so another thread does the waiting there.
    /// </summary>
    private static void RunInOrder(Action step)
    {
        if (!OperatingSystem.IsLinux())
        {
            step();
            return;
        }
        lastStep = lastStep.ContinueWith(_ => step(), TaskScheduler.Default);
        lastStep.Wait(TimeToAnswer);
    }

    private void Open()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) return;
        self = GCHandle.Alloc(this);
        var format = new SDL_AudioSpec { freq = SoundClip.Rate, channels = 2, format = SDL_AUDIO_F32 };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(self));
        mixer.HasDevice = stream != null && SDL_ResumeAudioStreamDevice(stream);
    }

    private void Close()
    {
        if (!self.IsAllocated) return;
        SDL_DestroyAudioStream(stream);
        self.Free();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private Task Render(SoundClip clip)
    {
        if (clip.Length < MusicSeconds) return Task.Run(clip.Render);
        // Moved to the end, as the piece that was used last.
        music.Remove(clip);
        music.Add(clip);
        if (music.Count > MaxMusicKept)
        {
            music[0].Release();
            music.RemoveAt(0);
        }
        return Task.Run(clip.Render);
    }

    // SDL calls this on a thread of its own whenever the device needs more sound.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(nint device, SDL_AudioStream* stream, int neededBytes, int totalBytes)
    {
        const int PartLength = 1024;
        float* part = stackalloc float[PartLength];
        for (int left = neededBytes / sizeof(float); left > 0; left -= PartLength)
        {
            var stereo = new Span<float>(part, Math.Min(left, PartLength));
            try
            {
                ((SoundDevice)GCHandle.FromIntPtr(device).Target!).mixer.Mix(stereo);
            }
            catch (Exception)
            {
                // An exception must not leave a callback of the device, so the buffer is filled with silence instead.
                stereo.Clear();
            }
            SDL_PutAudioStreamData(stream, (nint)part, stereo.Length * sizeof(float));
        }
    }

    /// <summary>Without a sound card, the system's sound library prints about fifty lines to the terminal. This switches them off.</summary>
    private static class Alsa
    {
        public static void SwitchOffMessages()
        {
            if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out nint library)) return;
            if (!NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out nint address)) return;
            var setHandler = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)address;
            setHandler(&IgnoreMessage);
        }

        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        private static void IgnoreMessage() { }
    }
}
