using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

public static partial class Disk
{
    /// <summary>Returns when all that was written to the file is safe.</summary>
    /// <exception cref="IOException">The disk has refused some of it.</exception>
    public static void Flush(SafeFileHandle file)
    {
        // Only on Windows does this method of .NET report failures. On the other systems its native half does.
        if (OperatingSystem.IsWindows()) RandomAccess.FlushToDisk(file);
        else if (Sync(file) != 0) throw new IOException(Marshal.GetLastPInvokeErrorMessage());
    }

    /// <summary>fsync, or what takes its place on macOS; a signal doesn't end it.</summary>
    [LibraryImport("libSystem.Native", EntryPoint = "SystemNative_FSync", SetLastError = true)]
    private static partial int Sync(SafeFileHandle file);
}
