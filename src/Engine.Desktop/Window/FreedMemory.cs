using System.Runtime.InteropServices;

namespace Toybox.Desktop;

/// <summary>
/// The runtime and the C library of Linux keep what has been freed, until they are told to give it back. That is done seldom:
/// getting it again takes up to some milliseconds for each megabyte.
/// </summary>
public static unsafe class FreedMemory
{
    private const long Growth = 40 << 20;
    private const int TrimThreshold = -1, MapThreshold = -3;

    private static readonly nint Trim = Find("malloc_trim"), SetOption = Find("mallopt");

    private static long afterLastTime;

    /// <summary>By itself the C library gives back every large piece at once, like the layer that each frame of a fade needs.</summary>
    public static void KeepForReuse()
    {
        if (SetOption == 0) return;
        ((delegate* unmanaged<int, int, int>)SetOption)(TrimThreshold, 16 << 20);
        ((delegate* unmanaged<int, int, int>)SetOption)(MapThreshold, 4 << 20);
    }

    /// <summary>That of the runtime, but for the room that new objects need at once. All threads stand still for about a frame.</summary>
    public static void Collect() => GC.Collect(2, GCCollectionMode.Forced, blocking: true, compacting: true);

    /// <summary>That of drivers and the 2D library. Beside the game, since it takes some milliseconds.</summary>
    public static void GiveBack()
    {
        if (Trim == 0) return;
        Task.Run(static () =>
        {
            ((delegate* unmanaged<nuint, int>)Trim)(0);
            afterLastTime = Environment.WorkingSet;
        });
    }

    public static void GiveBackIfGrown()
    {
        if (Environment.WorkingSet > afterLastTime + Growth) GiveBack();
    }

    private static nint Find(string function) =>
        OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library) && NativeLibrary.TryGetExport(library, function, out nint address) ? address : 0;
}
