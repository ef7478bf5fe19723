using System.Runtime.InteropServices;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// One block of memory from which pictures rent their pixels. The system hands out new memory page by page, which can take longer than
/// drawing the picture. Any thread may return pixels.
/// </summary>
internal sealed class PixelPool
{
    private const int PageSize = 4096, Alignment = 64;

    private readonly byte[] memory;
    /// <summary>The lengths of the rented parts, by their start.</summary>
    private readonly SortedList<int, int> rented = [];

    public PixelPool(int bytes)
    {
        memory = GC.AllocateUninitializedArray<byte>(bytes, pinned: true);
        // The system only provides a page when something is written to it, so this makes it provide all of them now.
        for (int i = 0; i < bytes; i += PageSize) memory[i] = 1;
    }

    public int Size => memory.Length;

    private nint Start => Marshal.UnsafeAddrOfPinnedArrayElement(memory, 0);

    /// <summary>Returns the address of the first gap that is large enough; 0 if there is none.</summary>
    public nint Rent(int bytes)
    {
        lock (rented)
        {
            int gapStart = 0;
            foreach (var (start, length) in rented)
            {
                if (start - gapStart >= bytes) break;
                gapStart = start + length;
            }
            if (memory.Length - gapStart < bytes) return 0;
            // Rounded up, so that the next part is aligned too.
            int alignedBytes = (bytes + Alignment - 1) / Alignment * Alignment;
            rented.Add(gapStart, alignedBytes);
            return Start + gapStart;
        }
    }

    public void Return(nint pixels)
    {
        lock (rented) rented.Remove((int)(pixels - Start));
    }
}
