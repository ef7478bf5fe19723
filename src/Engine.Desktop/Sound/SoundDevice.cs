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
    // Only this much music is kept at a time: the rest is quickly rendered again.
    private const int KeptMusic = 2;
    private const double Music = 10;

    private readonly SoundMixer mixer;
    private readonly List<SoundClip> music = [];
    private GCHandle self;
    private SDL_AudioStream* stream;

    public SoundDevice(SoundMixer mixer)
    {
        this.mixer = mixer;
        mixer.Renderer = Render;
        Alsa.Silence();
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) return;
        self = GCHandle.Alloc(this);
        var form = new SDL_AudioSpec { freq = SoundClip.Rate, channels = 2, format = SDL_AUDIO_F32 };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &form, &Fill, GCHandle.ToIntPtr(self));
        mixer.HasDevice = stream != null && SDL_ResumeAudioStreamDevice(stream);
    }

    public void Dispose()
    {
        (mixer.Renderer, mixer.HasDevice) = (null, false);
        if (!self.IsAllocated) return;
        SDL_DestroyAudioStream(stream);
        self.Free();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private Task Render(SoundClip clip)
    {
        if (clip.Length < Music) return Task.Run(clip.Render);
        music.Remove(clip);
        music.Add(clip);
        if (music.Count > KeptMusic)
        {
            music[0].Release();
            music.RemoveAt(0);
        }
        return Task.Run(clip.Render);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(nint device, SDL_AudioStream* stream, int wanted, int total)
    {
        const int Most = 1024;
        float* part = stackalloc float[Most];
        for (int left = wanted / sizeof(float); left > 0; left -= Most)
        {
            var stereo = new Span<float>(part, Math.Min(left, Most));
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
        public static void Silence()
        {
            if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint library)
                && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out nint setHandler))
                ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)setHandler)(&Nothing);
        }

        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        private static void Nothing() { }
    }
}
