using System.Runtime.InteropServices;

namespace Toybox.UiKit.Drawing;

/// <summary>
/// One piece of memory in which pictures come and go. Fresh memory is handed over by the system page by page, which can take longer
/// than drawing the picture. Any thread may give pixels back.
/// </summary>
internal sealed class PixelStore
{
    private const int Page = 4096, Alignment = 64;

    private readonly byte[] memory;
    private readonly SortedList<int, int> taken = [];

    public PixelStore(int bytes)
    {
        memory = GC.AllocateUninitializedArray<byte>(bytes, pinned: true);
        for (int i = 0; i < bytes; i += Page) memory[i] = 1;
    }

    public int Size => memory.Length;

    private nint Start => Marshal.UnsafeAddrOfPinnedArrayElement(memory, 0);

    /// <summary>The first gap that is large enough; 0 without one.</summary>
    public nint Take(int bytes)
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

    public void GiveBack(nint pixels)
    {
        lock (taken) taken.Remove((int)(pixels - Start));
    }
}
