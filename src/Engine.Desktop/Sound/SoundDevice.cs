using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Toybox.Desktop;

/// <summary>
/// Lets the game be heard: the sound device fetches the mixed sound, and clips are rendered on threads of their own.
/// Without a device everything goes on in silence.
/// </summary>
public sealed unsafe class SoundDevice : IDisposable
{
    // Only this much music is kept at a time: the rest is quickly rendered again.
    private const int KeptMusic = 3;
    private const double Music = 10;

    // The device calls a static function, and a process has only one device.
    private static volatile SoundMixer? heard;

    private readonly SoundMixer mixer;
    private readonly List<SoundClip> music = [];
    private AudioStream stream;

    public SoundDevice(SoundMixer mixer)
    {
        this.mixer = mixer;
        mixer.Renderer = Render;
        if (heard != null) return;
        Alsa.Silence();
        Raylib.InitAudioDevice();
        IsReady = Raylib.IsAudioDeviceReady();
        if (!IsReady) return;
        heard = mixer;
        mixer.HasDevice = true;
        stream = Raylib.LoadAudioStream(SoundClip.Rate, 32, 2);
        Raylib.SetAudioStreamCallback(stream, &Fill);
        Raylib.PlayAudioStream(stream);
    }

    public bool IsReady { get; private set; }

    public void Dispose()
    {
        mixer.Renderer = null;
        if (!IsReady) return;
        IsReady = false;
        Raylib.StopAudioStream(stream);
        Raylib.UnloadAudioStream(stream);
        Raylib.CloseAudioDevice();
        mixer.HasDevice = false;
        heard = null;
    }

    /// <summary>Has clips rendered before they are asked for, one after the other.</summary>
    public static void Prepare(IEnumerable<SoundClip> clips)
    {
        var waiting = clips.ToArray();
        new Thread(() =>
        {
            foreach (var clip in waiting) Guard.Run("sound " + clip.Name, () => clip.Render());
        }) { IsBackground = true, Priority = ThreadPriority.BelowNormal, Name = "sounds" }.Start();
    }

    private void Render(SoundClip clip)
    {
        if (clip.Length >= Music)
        {
            music.Remove(clip);
            music.Add(clip);
            if (music.Count > KeptMusic)
            {
                music[0].Release();
                music.RemoveAt(0);
            }
        }
        ThreadPool.QueueUserWorkItem(_ => Guard.Run("sound " + clip.Name, () => clip.Render()));
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(void* buffer, uint frames)
    {
        var stereo = new Span<float>(buffer, (int)frames * 2);
        try
        {
            if (heard is { } mixer) mixer.Mix(stereo);
            else stereo.Clear();
        }
        catch (Exception)
        {
            // An exception may not leave a function that the device calls; silence is the lesser evil.
            stereo.Clear();
        }
    }

    /// <summary>On a machine without a sound card the system's sound library writes some fifty lines to the terminal.</summary>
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
