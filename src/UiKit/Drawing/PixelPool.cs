using System.Runtime.InteropServices;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// One block of memory from which pictures rent their pixels. The system hands out new memory page by page, which can take longer than
/// drawing the picture. Any thread may return pixels.
/// </summary>
internal sealed class PixelPool
{
    private const int Page = 4096, Alignment = 64;

    private readonly byte[] memory;
    private readonly SortedList<int, int> taken = [];

    public PixelPool(int bytes)
    {
        memory = GC.AllocateUninitializedArray<byte>(bytes, pinned: true);
        for (int i = 0; i < bytes; i += Page) memory[i] = 1;
    }

    public int Size => memory.Length;

    private nint Start => Marshal.UnsafeAddrOfPinnedArrayElement(memory, 0);

    /// <summary>The first gap that is large enough; 0 without one.</summary>
    public nint Rent(int bytes)
    {
        lock (taken)
        {
            int from = 0;
            foreach (var (start, length) in taken)
            {
                if (start - from >= bytes) break;
                from = start + length;
            }
            if (memory.Length - from < bytes) return 0;
            taken.Add(from, (bytes + Alignment - 1) / Alignment * Alignment);
            return Start + from;
        }
    }

    public void Return(nint pixels)
    {
        lock (taken) taken.Remove((int)(pixels - Start));
    }
}
