using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Toybox.Server;

public static partial class Disk
{
    private const int FullSync = 51, Interrupted = 4;

    /// <summary>Returns when all that was written to the file is safe.</summary>
    /// <exception cref="IOException">The disk has refused some of it.</exception>
    public static void Flush(SafeFileHandle file)
    {
        if (OperatingSystem.IsWindows())
        {
            RandomAccess.FlushToDisk(file);
            return;
        }
        // On the other systems .NET's own method hides failures.
        while (Sync(file) != 0)
        {
            int error = Marshal.GetLastPInvokeError();
            if (error != Interrupted) throw new IOException(Marshal.GetPInvokeErrorMessage(error));
        }
    }

    /// <summary>On macOS only a full one reaches the disk itself, and not every disk knows it.</summary>
    private static int Sync(SafeFileHandle file) => OperatingSystem.IsMacOS() && fcntl(file, FullSync) == 0 ? 0 : fsync(file);

    [LibraryImport("libc", SetLastError = true)]
    private static partial int fsync(SafeFileHandle file);

    [LibraryImport("libc", SetLastError = true)]
    private static partial int fcntl(SafeFileHandle file, int command);
}
