using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

public static partial class Disk
{
    /// <summary>Returns when all that was written to the file is safe.</summary>
    /// <exception cref="IOException">The disk has refused some of it.</exception>
    public static void Flush(SafeFileHandle file)
    {
        // This .NET method reports failures only on Windows. On other systems the native function does.
        if (OperatingSystem.IsWindows()) RandomAccess.FlushToDisk(file);
        else if (Sync(file) != 0) throw new IOException(Marshal.GetLastPInvokeErrorMessage());
    }

    /// <summary>Calls fsync, or its replacement on macOS, and repeats it when a signal interrupts it.</summary>
    [LibraryImport("libSystem.Native", EntryPoint = "SystemNative_FSync", SetLastError = true)]
    private static partial int Sync(SafeFileHandle file);
}
