using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>A window's connection to a Wayland desktop. On other desktops it does nothing.</summary>
internal sealed unsafe class WaylandConnection : IDisposable
{
    private static readonly TimeSpan TimeToClose = TimeSpan.FromSeconds(5);

    private readonly int socket;

    // The address of the C function; 0 on other desktops.
    private readonly nint poll;

    private readonly Timer? watch;
    private bool wasBroken;

    public WaylandConnection(SDL_Window* window)
    {
        nint display = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0);
        if (display == 0 || !NativeLibrary.TryLoad("libwayland-client.so.0", out nint wayland)
            || !NativeLibrary.TryLoad("libc.so.6", out nint c)) return;
        socket = ((delegate* unmanaged<nint, int>)NativeLibrary.GetExport(wayland, "wl_display_get_fd"))(display);
        poll = NativeLibrary.GetExport(c, "poll");
        watch = new(_ => EndStuckProgram(), state: null, TimeToClose, TimeToClose);
    }

    /// <summary>The desktop has ended.</summary>
    public bool IsBroken
    {
        get
        {
            if (poll == 0) return false;
            const int Count = 1, Milliseconds = 0;
            // The second number says what to look for. If it is zero, only a broken connection is reported.
            int* question = stackalloc[] { socket, 0 };
            return ((delegate* unmanaged<int*, nuint, int, int>)poll)(question, Count, Milliseconds) > 0;
        }
    }

    public void Dispose() => watch?.Dispose();

    // A desktop can also end while SDL already waits for the moment to show a picture. If SDL's thread for the cursor notices that first, the wait
    // never ends. Nothing is lost then: the world is stored with each call.
    private void EndStuckProgram()
    {
        if (wasBroken) Process.GetCurrentProcess().Kill();
        wasBroken = IsBroken;
    }
}
