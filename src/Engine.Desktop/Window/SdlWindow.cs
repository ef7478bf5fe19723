using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Toybox.Desktop;

/// <summary>The window can't be opened; the message is one sentence for the player.</summary>
public sealed class NoWindowException(string message) : Exception(message);

/// <summary>A window of the operating system, visible or invisible, into which OpenGL draws.</summary>
internal sealed unsafe partial class SdlWindow : IDisposable
{
    // The window's class. A task bar uses it to distinguish the game from other .NET programs.
    private const string AppId = "toybox-pantheon";

    // The smallest window, in the units in which the system measures windows. On a display with a high density, a unit is several pixels.
    private const int MinWidth = 270, MinHeight = 480;

    private readonly SDL_Window* window;
    private readonly SDL_GLContextState* context;
    private readonly WaylandConnection wayland;
    private bool hadFocus;

    /// <summary>Whether the text input was started for a password.</summary>
    private bool isForPassword;

    /// <param name="size">In the same units; null lets the window become as large as the monitor comfortably allows.</param>
    public SdlWindow(string title, (int Width, int Height)? size, bool isVisible)
    {
        if (!Start(isVisible))
            throw new NoWindowException(isVisible
                ? $"There is no display for the window: {SDL_GetError()}."
                : $"Pictures can't be drawn on this computer: {SDL_GetError()}.");
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        // The 3D world is drawn into a texture with its own depth buffer, so the window needs none.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 0);
        var (width, height) = size ?? ComfortableSize();
        var flags = SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY
            | (isVisible ? SDL_WindowFlags.SDL_WINDOW_RESIZABLE : SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        window = SDL_CreateWindow(title, width, height, flags);
        context = window == null ? null : SDL_GL_CreateContext(window);
        if (context == null)
        {
            string problem = SDL_GetError() ?? "";
            if (window != null) SDL_DestroyWindow(window);
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            throw new NoWindowException($"The graphics driver offers no OpenGL 3.3: {problem}.");
        }
        if (isVisible) SDL_SetWindowMinimumSize(window, MinWidth, MinHeight);
        if (isVisible) SetX11Name();
        wayland = new(window);
        // 1 waits for the monitor before each picture, 0 doesn't wait.
        SDL_GL_SetSwapInterval(isVisible ? 1 : 0);
    }

    public (int Width, int Height) PixelSize
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(window, &width, &height);
            return (Math.Max(1, width), Math.Max(1, height));
        }
    }

    /// <summary>The number of pixels per unit of mouse coordinates.</summary>
    public float PixelDensity => Math.Max(.1f, SDL_GetWindowPixelDensity(window));

    /// <summary>Minimized, or completely hidden by other windows.</summary>
    public bool IsMinimized => (SDL_GetWindowFlags(window) & (SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_OCCLUDED)) != 0;

    /// <summary>Some desktops never report whether a window has the focus; it then counts as having it.</summary>
    public bool HasLostFocus
    {
        get
        {
            bool hasFocus = (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS) != 0;
            hadFocus |= hasFocus;
            return hadFocus && !hasFocus;
        }
    }

    /// <summary>Whether typed text arrives as text, after the input method. Otherwise only keys arrive.</summary>
    public bool IsTextInputOn => SDL_TextInputActive(window);

    /// <param name="draw">Draws into a square of 100 by 100.</param>
    public void SetIcon(Action<SKCanvas> draw)
    {
        const int Size = 128;
        using var drawn = SKSurface.Create(new SKImageInfo(Size, Size));
        drawn.Canvas.Scale(Size / 100f);
        draw(drawn.Canvas);
        var icon = SDL_CreateSurface(Size, Size, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888);
        drawn.ReadPixels(new(Size, Size, SKColorType.Bgra8888, SKAlphaType.Unpremul), icon->pixels, icon->pitch, 0, 0);
        SDL_SetWindowIcon(window, icon);
        SDL_DestroySurface(icon);
    }

    public static nint FindGl(string name) => SDL_GL_GetProcAddress(name);

    public void Activate() => SDL_GL_MakeCurrent(window, context);

    public void Swap()
    {
        // If a Wayland desktop has ended while a picture was drawn, SDL would wait forever for the moment to show it.
        if (!wayland.IsBroken) SDL_GL_SwapWindow(window);
    }

    /// <summary>
    /// Starts the operating system's input method, for example for Chinese, while the player types. Its list of words opens next to this area.
    /// </summary>
    /// <param name="isPassword">
    /// Does without the input method. Wayland desktops and Windows can be asked to. X11 can't, so there the text input stays off.
    /// </param>
    public void StartTextInput(int x, int y, int width, int height, bool isPassword)
    {
        var area = new SDL_Rect { x = x, y = y, w = width, h = height };
        SDL_SetTextInputArea(window, &area, cursor: 0);
        if (!IsTextInputOn || isForPassword != isPassword) RestartTextInput(isPassword);
        // Every time, because SDL gives the window its input method back when it gets the focus.
        if (isPassword && OperatingSystem.IsWindows())
            ImmAssociateContext(SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0), inputMethod: 0);
    }

    private void RestartTextInput(bool isPassword)
    {
        StopTextInput();
        // On X11, this variable names the input method. Without one, X11 itself joins accents to letters, which needs the text input.
        bool hasX11Method = SDL_GetCurrentVideoDriver() == "x11" && Environment.GetEnvironmentVariable("XMODIFIERS")?.Contains("@im=") == true;
        if (isPassword && hasX11Method) return;
        isForPassword = isPassword;
        var type = isPassword ? SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_PASSWORD_HIDDEN : SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT;
        var properties = SDL_CreateProperties();
        SDL_SetNumberProperty(properties, SDL_PROP_TEXTINPUT_TYPE_NUMBER, (long)type);
        SDL_StartTextInputWithProperties(window, properties);
        SDL_DestroyProperties(properties);
    }

    public void StopTextInput()
    {
        if (IsTextInputOn) SDL_StopTextInput(window);
    }

    public void Dispose()
    {
        wayland.Dispose();
        SDL_GL_DestroyContext(context);
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }

    /// <summary>Gives a window of Windows an input method, or none if it is 0.</summary>
    [LibraryImport("imm32")]
    private static partial nint ImmAssociateContext(nint window, nint inputMethod);

    // An X11 window has a program name in addition to its class, and SDL sets it to the name of the .NET runtime.
    private void SetX11Name()
    {
        var properties = SDL_GetWindowProperties(window);
        nint display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0 || !NativeLibrary.TryLoad("libX11.so.6", out nint x11)) return;
        var setClassHint = (delegate* unmanaged<nint, nint, nint*, int>)NativeLibrary.GetExport(x11, "XSetClassHint");
        nint name = Marshal.StringToHGlobalAnsi(AppId);
        // The program's name and the window's class.
        nint* hint = stackalloc[] { name, name };
        setClassHint(display, (nint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0), hint);
        Marshal.FreeHGlobal(name);
    }

    private static bool Start(bool isVisible)
    {
        SDL_SetHint(SDL_HINT_APP_NAME, "玩具万神殿");
        SDL_SetHint(SDL_HINT_APP_ID, AppId);
        // The game stays open for days. By itself SDL would keep the screen from going dark and from being locked all that time.
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
        // By itself SDL asks for more speed, and KDE on X11 then switches off the effects of the whole desktop while the game is open.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        // Otherwise the first click after using another window would only bring the game to the front, and its button would seem dead.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        if (isVisible && OperatingSystem.IsLinux()) SkipMissingMessageBus();
        // An invisible window first tries SDL's driver that needs no display, even if an environment variable names another one for all programs.
        if (!isVisible)
        {
            SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "offscreen", SDL_HintPriority.SDL_HINT_OVERRIDE);
            bool works = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            SDL_ResetHint(SDL_HINT_VIDEO_DRIVER);
            if (works) return true;
        }
        return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }

    // Without a message bus on the desktop, opening the window would wait for a program that tries to start one.
    private static void SkipMissingMessageBus()
    {
        const string Address = "DBUS_SESSION_BUS_ADDRESS";
        string? runtimeFolder = Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR");
        bool hasBus = Environment.GetEnvironmentVariable(Address) != null
            || runtimeFolder != null && File.Exists(Path.Combine(runtimeFolder, "bus"));
        // No transport has this name, so connecting fails at once.
        if (!hasBus) SDL_setenv_unsafe(Address, "disabled:", overwrite: 0);
    }

    // The aspect ratio 9:16 shows the whole canvas as large as possible. Some space is left for the title bar and the task bar.
    private static (int, int) ComfortableSize()
    {
        SDL_Rect room;
        if (!SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &room)) return (540, 960);
        int height = Math.Min((int)(room.h * .92f), (int)(room.w * .96f * 16 / 9));
        return (Math.Max(MinWidth, height * 9 / 16), Math.Max(MinHeight, height));
    }
}
