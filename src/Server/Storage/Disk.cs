using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

/// <summary>Waits until written data has really reached the disk, so that it survives a power cut.</summary>
public static partial class Disk
{
    /// <summary>Returns when everything that was written to the file is safe on the disk.</summary>
    /// <exception cref="IOException">Some of it couldn't be written.</exception>
    public static void Flush(SafeFileHandle file)
    {
        // This .NET method reports failures only on Windows. On other systems the native function does.
        if (OperatingSystem.IsWindows()) RandomAccess.FlushToDisk(file);
        else if (Sync(file) != 0) throw new IOException(Marshal.GetLastPInvokeErrorMessage());
    }

    /// <summary>
    /// The native function behind .NET's own method. It calls fsync, or its replacement on macOS, and repeats that when a signal interrupts
    /// it. Returns 0 on success.
    /// </summary>
    [LibraryImport("libSystem.Native", EntryPoint = "SystemNative_FSync", SetLastError = true)]
    private static partial int Sync(SafeFileHandle file);
}
