using System.Runtime.InteropServices;

namespace Toybox.Desktop;

/// <summary>The C library of Linux keeps what drivers and the 2D library have freed, until it is told to give it back.</summary>
internal static unsafe class FreedMemory
{
    private static readonly nint Trim = OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library)
        && NativeLibrary.TryGetExport(library, "malloc_trim", out nint trim) ? trim : 0;

    /// <summary>Beside the game, since it takes some milliseconds.</summary>
    public static void GiveBack()
    {
        if (Trim != 0) Task.Run(static () => ((delegate* unmanaged<nuint, int>)Trim)(0));
    }
}
