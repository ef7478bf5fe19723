using System.Runtime.InteropServices;

namespace Toybox.Desktop;

/// <summary>
/// Returns freed memory to the system. The .NET runtime and the C library of Linux keep it until told otherwise. This is done rarely,
/// because allocating memory again can take some milliseconds per megabyte.
/// </summary>
public static unsafe class ProcessMemory
{
    private const int Megabyte = 1 << 20;
    private const long GrowthBeforeTrim = 40 * Megabyte;

    // Options of the C function mallopt: the free memory at the end of the heap from which on it is returned, and the size from which on a
    // block is allocated outside the heap, and returned as soon as it is freed.
    private const int TrimThreshold = -1, MapThreshold = -3;

    // Addresses of the C functions; 0 on other systems than Linux.
    private static readonly nint MallocTrim = Find("malloc_trim"), MallocOption = Find("mallopt");

    private static long bytesAfterTrim;

    /// <summary>
    /// Makes the C library keep large freed blocks. By default it returns them to the system immediately, although the next frame needs
    /// them again: a fade allocates a layer of the screen's size in every frame.
    /// </summary>
    public static void KeepFreedBlocks()
    {
        if (MallocOption == 0) return;
        var setOption = (delegate* unmanaged<int, int, int>)MallocOption;
        setOption(TrimThreshold, 16 * Megabyte);
        setOption(MapThreshold, 4 * Megabyte);
    }

    /// <summary>Collects garbage and returns its memory to the system. All threads are stopped for about a frame.</summary>
    public static void CollectGarbage() => GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: true, compacting: true);

    /// <summary>Returns what the driver and the 2D library have freed, on another thread, since it takes some milliseconds.</summary>
    public static void Trim()
    {
        if (MallocTrim == 0) return;
        Task.Run(static () =>
        {
            const int BytesToKeep = 0;
            ((delegate* unmanaged<nuint, int>)MallocTrim)(BytesToKeep);
            bytesAfterTrim = Environment.WorkingSet;
        });
    }

    /// <summary>Does the same, but only if the program has grown much since the last time.</summary>
    public static void TrimIfGrown()
    {
        if (Environment.WorkingSet > bytesAfterTrim + GrowthBeforeTrim) Trim();
    }

    private static nint Find(string function)
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libc.so.6", out nint library)) return 0;
        return NativeLibrary.TryGetExport(library, function, out nint address) ? address : 0;
    }
}
