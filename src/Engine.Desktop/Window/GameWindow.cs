using SkiaSharp;
using Toybox.Desktop.Drawing;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>
/// The game's window: runs the game frame by frame, draws the 3D world and the interface, and passes on the player's input. An invisible
/// window (<see cref="Offscreen"/>) renders pictures for tests and sheets, even without a display.
/// </summary>
public sealed partial class GameWindow : IDisposable
{
    private const double SecondsBetweenFreeing = 10;

    // The login screen no longer moves by then, so a slow frame isn't noticed.
    private const int FramesBeforeWarmUp = 30;

    // The number of new elements in one frame: from the first value on, photos have to wait; from the second on, a screen is opening.
    private const int NewWhenBusy = 4, NewWhenOpening = 8;

    // OpenGL's number for the window itself, instead of a texture.
    private const int WindowFramebuffer = 0;

    private static readonly TimeSpan UnusedForLong = TimeSpan.FromSeconds(15), JustUnused = TimeSpan.FromSeconds(.5);

    // DrawLayers computes the index: 1 for the world plus 2 for the interface.
    private static readonly string[][] CompositorSwitches = [["COMPOSE"], ["COMPOSE", "WORLD"], ["COMPOSE", "SCREEN"],
        ["COMPOSE", "WORLD", "SCREEN"]];

    private readonly SdlWindow window;
    private readonly bool isVisible;
    private readonly IScreenCanvas canvas;
    private readonly SceneRenderer renderer;
    private readonly PhotoRenderer photos;
    private readonly Quality quality;
    private readonly DrawList list = new();
    private readonly ShaderProgram[] compositors = Array.ConvertAll(CompositorSwitches,
        static switches => new ShaderProgram("screen", attributes: [], switches));

    // A vertex array without vertices, which GL.DrawFullScreen needs.
    private readonly int emptyArray;
    private readonly WindowInput input;

    // The picture of the 3D world: the coarse one while the interface dims the world, otherwise the full one.
    private RenderTarget? world, fullWorld, coarseWorld;

    // Whether the world can be seen, and whether this frame shows the world's last picture again.
    private bool hasWorld, skipsWorld;

    // The part of the window that shows the game, in pixels.
    private SKRectI frame;

    // Pixels of the window per canvas pixel.
    private float scale = 1;

    // The picture behind the game, which is visible as bars; null if the game fills the window.
    private RenderTarget? bars;

    // The window's size for which these three were computed, and whether they have changed since the last frame.
    private (int Width, int Height) fittedSize;
    private bool isRefitted;

    private double secondsSinceFreed;

    // The camera and the number of loaded scenes when the world was last drawn.
    private (Camera? Camera, int Count) drawnScenes;
    private GameHost? game;
    private SoundDevice? sound;
    private IScreenLayer? warmedUpLayer;

    /// <param name="askedQuality">Null for the quality that suits the computer.</param>
    private GameWindow(SdlWindow window, bool isVisible, Quality? askedQuality)
    {
        (this.window, this.isVisible) = (window, isVisible);
        ProcessMemory.KeepFreedBlocks();
        GL.Load(SdlWindow.FindGl);
        string driver = GL.GetString(GL.Renderer);
        bool hasNoCard = driver.Contains("llvmpipe") || driver.Contains("softpipe") || driver.Contains("SwiftShader");
        IsSoftware = askedQuality != Quality.Gpu && hasNoCard;
        quality = askedQuality ?? (IsSoftware ? Quality.Software : Quality.Gpu);
        emptyArray = GL.NewVertexArray();
        canvas = IsSoftware ? new CpuCanvas() : new GpuCanvas(SdlWindow.FindGl);
        renderer = new(isSoftware: quality == Quality.Software);
        photos = new(renderer, canvas, quality);
        input = new(window);
    }

    /// <summary>True if the game is drawn by the CPU because there is no graphics card, and the caller didn't ask for a card's quality.</summary>
    public bool IsSoftware { get; }

    /// <summary>The interface; without one only the world is seen.</summary>
    public IScreenLayer? Layer { get; set; }

    /// <summary>Set when the player closes the window; the game may set it too.</summary>
    public bool IsClosing { get; set; }

    /// <summary>Draws only the world, over the whole window, whatever its shape.</summary>
    public bool OnlyWorld { get; init; }

    /// <summary>The number of meshes currently on the graphics card.</summary>
    public int MeshCount => renderer.Meshes.Count;

    /// <summary>Writes every error of OpenGL to the game's log. Asking for errors makes some drivers wait, so it is off for players.</summary>
    public bool ReportsGlErrors { get; set; }

    /// <summary>The number of frames that were shown. Frames without changes don't count.</summary>
    public long FramesShown { get; private set; }

    /// <summary>Opens a window; without a size, it is as large as fits well on the monitor.</summary>
    /// <param name="asWithCard">Draws as with a graphics card, even if there is none.</param>
    /// <exception cref="NoWindowException">There is no display, or its driver can't draw the game.</exception>
    public static GameWindow Open(string title, (int Width, int Height)? size = null, bool asWithCard = false) =>
        new(new SdlWindow(title, size, isVisible: true), isVisible: true, asWithCard ? Quality.Gpu : null);

    /// <param name="fine">Draws everything in its best quality instead of quickly.</param>
    public static GameWindow Offscreen(int width = 720, int height = 1280, bool fine = false, bool onlyWorld = false, bool asWithCard = false)
    {
        var quality = fine ? Quality.Best : asWithCard ? Quality.Gpu : null;
        return new(new SdlWindow("", (width, height), isVisible: false), isVisible: false, quality) { OnlyWorld = onlyWorld, ReportsGlErrors = true };
    }

    /// <summary>The player has minimized the window. A window that only takes pictures is never visible, and not hidden either.</summary>
    private bool IsHidden => isVisible && window.IsMinimized;

    /// <summary>One frame: handles the input, advances the game, and draws it.</summary>
    public void Frame(GameHost host, double seconds)
    {
        Play(host, seconds);
        Show(host);
    }

    private void Play(GameHost host, double seconds)
    {
        Attach(host);
        using (host.Enter())
        {
            // The sound and the icon take a while, and can wait until the first frame is shown.
            if (isVisible && sound == null && FramesShown > 0)
            {
                sound = new(SoundMixer.Current);
                window.SetIcon(WindowIcon.Draw);
            }
            FitCanvas();
            // A tap may have closed the window too, so this must only be set to true.
            if (input.Deliver(Layer, frame, scale)) IsClosing = true;
            // The input may include a new window size, and this frame must already use it.
            FitCanvas();
        }
        host.Frame(seconds);
        secondsSinceFreed += seconds;
        if (secondsSinceFreed >= SecondsBetweenFreeing) FreeUnused(UnusedForLong);
    }

    /// <summary>Draws the current state without advancing the game.</summary>
    public void Show(GameHost host)
    {
        if (IsHidden) return;
        using var entered = host.Enter();
        bool hasChanged = Draw();
        bool mustRestore = input.TakeExposed();
        if (hasChanged || mustRestore)
        {
            Compose(into: null);
            window.Swap();
            FramesShown++;
        }
        if (isVisible && FramesShown > FramesBeforeWarmUp) WarmUp();
        int error = ReportsGlErrors ? GL.GetError() : 0;
        if (error != 0) Log.Error($"OpenGL reports the error 0x{error:X4}.");
    }

    private void WarmUp()
    {
        if (warmedUpLayer != Layer)
        {
            warmedUpLayer = Layer;
            Layer?.WarmUp(scale);
            foreach (var program in compositors) program.Use();
            renderer.WarmUp();
            photos.WarmUp();
        }
        canvas.WarmUp();
        photos.Views.ReserveAtlas(scale);
    }

    /// <summary>Immediately frees what was only needed for screens that have just closed. Otherwise that happens after a while.</summary>
    public void FreeUnusedPictures()
    {
        FreeUnused(JustUnused);
        ProcessMemory.Trim();
    }

    private void FreeUnused(TimeSpan unused)
    {
        secondsSinceFreed = 0;
        window.Activate();
        canvas.FreeUnused(unused);
        photos.FreeUnused();
        ProcessMemory.TrimIfGrown();
    }

    /// <summary>
    /// Draws everything again that the card has drawn once and shows for long. NVIDIA's driver for Linux can lose it while the computer sleeps.
    /// </summary>
    internal void DrawAnew()
    {
        window.Activate();
        canvas.Forget();
        photos.Forget();
        renderer.ForgetShadows();
        // So that the bars are drawn again too.
        fittedSize = default;
    }

    /// <summary>The driver draws on threads of its own; this waits until the last frame is finished.</summary>
    public void WaitForDrawing() => GL.Finish();

    /// <summary>The last frame as a picture.</summary>
    public unsafe SKBitmap Screenshot()
    {
        var (width, height) = window.PixelSize;
        var shot = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using var whole = new RenderTarget(width, height, hasDepth: false);
        using (game!.Enter()) Compose(whole);
        Flip(whole.ReadPixels(), width, height, (byte*)shot.GetPixels());
        return shot;
    }

    /// <summary>Renders all photos that the interface waits for, however long that takes.</summary>
    public void RenderAllPhotos(GameHost host)
    {
        Attach(host);
        host.Run(photos.RenderAll);
    }

    /// <summary>Renders a photo of the photo book immediately; null when there is no photo of that name.</summary>
    public SKBitmap? RenderPhoto(GameHost host, string name)
    {
        Attach(host);
        using var entered = host.Enter();
        // The first call only requests the photo.
        photos.Find(name);
        photos.RenderAll();
        return photos.Find(name) is { } taken ? SKBitmap.FromImage(taken) : null;
    }

    /// <summary>A live view as it is now.</summary>
    public SKBitmap RenderPhoto(GameHost host, RenderView view)
    {
        Attach(host);
        using var entered = host.Enter();
        using var taken = photos.Views.RenderWhole(view);
        return ToBitmap(taken);
    }

    private static unsafe SKBitmap ToBitmap(RenderTarget taken)
    {
        var photo = new SKBitmap(new SKImageInfo(taken.Width, taken.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        Flip(taken.ReadPixels(), taken.Width, taken.Height, (byte*)photo.GetPixels());
        return photo;
    }

    /// <summary>
    /// Connects the window to a game, if that hasn't happened yet. When the game is restarted, a new one follows in the same window.
    /// </summary>
    private void Attach(GameHost host)
    {
        if (game == host) return;
        game = host;
        // So that the new game also gets the size of its canvas.
        fittedSize = default;
        using (host.Enter())
        {
            host.Context.Set<IImageSource>(new SharedImageSource(photos));
            (Detail.Current.Figures, Detail.Current.Scenery) = (quality.FigureDetail, quality.SceneryDetail);
        }
        // Play opens the device again, for the mixer of the new game.
        sound?.Dispose();
        sound = null;
    }

    /// <summary>
    /// Adapts the canvas to the window's shape. If the window is taller than the tallest canvas or wider than the widest one, bars fill the
    /// rest.
    /// </summary>
    private void FitCanvas()
    {
        var size = window.PixelSize;
        // Some systems report a size of zero for a minimised window.
        if (size == fittedSize || IsHidden) return;
        fittedSize = size;
        isRefitted = true;
        scale = size.Width / (float)Canvas.Width;
        if (!OnlyWorld) scale = Math.Min(scale, size.Height / (float)Canvas.LowestHeight);
        // Rounded down, because otherwise the last column of pixels is only partly covered and the world is visible there. The small number
        // removes errors of the multiplication.
        int wide = Math.Min(size.Width, (int)(Canvas.Width * scale + .01f));
        int high = OnlyWorld ? size.Height : Math.Min(size.Height, (int)MathF.Round(Canvas.HighestHeight * scale));
        frame = SKRectI.Create((size.Width - wide) / 2, (size.Height - high) / 2, wide, high);
        // The height is rounded up for the same reason.
        GameScreen.Current.Resize(Canvas.Width, MathF.Ceiling(high / scale - .01f));
        bars?.Dispose();
        bars = null;
        bool fillsWindow = wide == size.Width && high == size.Height;
        if (fillsWindow) return;
        bars = canvas.DrawOnce(size.Width, size.Height, to =>
        {
            to.Scale(scale);
            Theme.Current.Frame("backdrop.bars").Draw(to, new(0, 0, size.Width / scale, size.Height / scale));
        });
    }

    /// <summary>False when the picture is the same as the last one.</summary>
    private bool Draw()
    {
        window.Activate();
        renderer.Meshes.NextFrame();
        photos.Views.RenderAll(scale);
        int newElements = Layer?.Prepare(scale) ?? 0;
        photos.RenderSome(isBusy: newElements >= NewWhenBusy);
        // The world may have been visible until the last frame, and disappear now.
        bool changed = hasWorld || isRefitted;
        // The frame in which a screen opens already has much to do, so the world isn't drawn again in it; but never in two frames in a row.
        skipsWorld = newElements >= NewWhenOpening && world != null && !skipsWorld && !isRefitted && isVisible;
        isRefitted = false;
        // The world comes first, so that the driver can work on it while this thread draws the interface.
        DrawWorld();
        if (Layer is { } layer) changed |= canvas.Paint(frame.Width, frame.Height, (to, isNew) => Paint(layer, to, isNew || hasPaintedSky));
        hasPaintedSky = false;
        return changed || hasWorld;
    }

    private IReadOnlyList<SKRectI> Paint(IScreenLayer layer, SKCanvas to, bool isNew)
    {
        to.Save();
        to.Scale(scale);
        var painted = layer.Paint(to, isNew);
        to.Restore();
        return painted;
    }

    private void DrawWorld()
    {
        hasWorld = Camera.Main != null && Layer is not { CoversWorld: true };
        // A scene that was loaded behind a screen is drawn once anyway, so that its meshes are uploaded before it becomes visible.
        var scenes = SceneWorld.Current;
        bool isNewScene = drawnScenes != (Camera.Main, scenes.Scenes.Count);
        if (skipsWorld && drawnScenes.Camera == Camera.Main) return;
        drawnScenes = (Camera.Main, scenes.Scenes.Count);
        bool mustDraw = hasWorld || isNewScene && isVisible;
        if (!mustDraw || Camera.Main is not { } camera) return;
        var (width, height) = quality.WorldSize(frame.Width, frame.Height);
        world = quality == Quality.Software && Layer is { DimsWorld: true }
            ? Resized(ref coarseWorld, width / 2, height / 2, samples: 1)
            : Resized(ref fullWorld, width, height, samples: Detail.Current.Smooth ? Quality.SmoothSamples : 1);
        (list.FigureDetail, list.SceneryDetail) = (Detail.Current.Figures, Detail.Current.Scenery);
        var lens = camera.Lens;
        list.Collect(scenes.Roots, lens, camera.LayerMask);
        renderer.Draw(list, lens, camera.Look, world, inFog: true);
    }

    /// <summary>The given target, or a new one in its place if the size or the number of samples has changed.</summary>
    private static RenderTarget Resized(ref RenderTarget? picture, int width, int height, int samples)
    {
        if (picture != null && (picture.Width, picture.Height, picture.Samples) == (width, height, samples)) return picture;
        picture?.Dispose();
        return picture = new(width, height, hasDepth: true, samples);
    }

    /// <summary>Puts the finished picture together: the bars, the world, and the interface in front.</summary>
    /// <param name="into">Null for the window.</param>
    private void Compose(RenderTarget? into)
    {
        var (width, height) = window.PixelSize;
        if (into != null) into.Begin();
        else GL.BindFramebuffer(GL.Framebuffer, WindowFramebuffer);
        GL.Disable(GL.DepthTest);
        GL.Disable(GL.Blend);
        GL.Clear(GL.ColorBufferBit, a: 1);
        if (bars != null)
        {
            GL.Viewport(0, 0, width, height);
            DrawLayers(below: bars.Texture, above: null);
        }
        // OpenGL counts the rows from the bottom.
        GL.Viewport(frame.Left, height - frame.Bottom, frame.Width, frame.Height);
        DrawLayers(below: hasWorld ? world!.Texture : null, above: Layer != null ? canvas.Target?.Texture : null);
    }

    /// <summary>Draws one texture over another; each of them may be missing.</summary>
    /// <param name="below">Has the lowest row first, like everything that OpenGL has drawn.</param>
    /// <param name="above">The interface, which has the upper row first.</param>
    private void DrawLayers(int? below, int? above)
    {
        const int LowerUnit = 0, UpperUnit = 1;
        var program = compositors[(below != null ? 1 : 0) + (above != null ? 2 : 0)];
        program.Use();
        GL.Uniform(program["world"], LowerUnit);
        GL.Uniform(program["screen"], UpperUnit);
        if (below is { } lower) GL.BindTexture(LowerUnit, lower);
        if (above is { } upper) GL.BindTexture(UpperUnit, upper);
        GL.DrawFullScreen(emptyArray);
    }

    /// <summary>Copies pixels of 4 bytes, with the last row first.</summary>
    private static unsafe void Flip(byte[] pixels, int width, int height, byte* into)
    {
        int rowLength = width * 4;
        for (int y = 0; y < height; y++)
            pixels.AsSpan((height - 1 - y) * rowLength, rowLength).CopyTo(new Span<byte>(into + y * rowLength, rowLength));
    }

    public void Dispose()
    {
        sound?.Dispose();
        window.Activate();
        fullWorld?.Dispose();
        coarseWorld?.Dispose();
        bars?.Dispose();
        photos.Dispose();
        renderer.Dispose();
        foreach (var program in compositors) program.Dispose();
        GL.DeleteVertexArray(emptyArray);
        canvas.Dispose();
        window.Dispose();
    }

    // Gives the window's photos to one game. The photos remain when a new game replaces the one that requested them.
    private sealed class SharedImageSource : IImageSource, IDisposable
    {
        private readonly PhotoRenderer photos;

        public SharedImageSource(PhotoRenderer photos)
        {
            this.photos = photos;
            photos.Ready += RaiseReady;
        }

        public event Action<string>? Ready;

        public bool Has(string name) => photos.Has(name);
        public SKImage? Find(string name) => photos.Find(name);
        public LivePicture? Find(RenderView view) => photos.Find(view);
        public void Dispose() => photos.Ready -= RaiseReady;
        private void RaiseReady(string name) => Ready?.Invoke(name);
    }
}
