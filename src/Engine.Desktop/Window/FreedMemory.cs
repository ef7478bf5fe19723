using System.Runtime.InteropServices;

namespace Toybox.Desktop;

/// <summary>The runtime and the C library of Linux keep what has been freed, until they are told to give it back.</summary>
public static unsafe class FreedMemory
{
    private static readonly nint Trim = OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library)
        && NativeLibrary.TryGetExport(library, "malloc_trim", out nint trim) ? trim : 0;

    /// <summary>That of the runtime. All threads stand still for about two frames; no milder collection gives its room back.</summary>
    public static void Collect() => GC.Collect(2, GCCollectionMode.Aggressive, blocking: true, compacting: true);

    /// <summary>That of drivers and the 2D library. Beside the game, since it takes some milliseconds.</summary>
    public static void GiveBack()
    {
        if (Trim != 0) Task.Run(static () => ((delegate* unmanaged<nuint, int>)Trim)(0));
    }
}
