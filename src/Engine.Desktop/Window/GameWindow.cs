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

    private static readonly TimeSpan UnusedForLong = TimeSpan.FromSeconds(15), JustUnused = TimeSpan.FromSeconds(.5);
    private static readonly string[][] CompositorSwitches = [["COMPOSE"], ["COMPOSE", "WORLD"], ["COMPOSE", "SCREEN"],
        ["COMPOSE", "WORLD", "SCREEN"]];

    private readonly SdlWindow window;
    private readonly bool isVisible;
    private readonly IScreenCanvas canvas;
    private readonly SceneRenderer renderer;
    private readonly PhotoRenderer photos;
    private readonly Quality quality;
    private readonly DrawList list = new();
    private readonly ShaderProgram[] compositors = Array.ConvertAll(CompositorSwitches, static switches => new ShaderProgram("screen", [], switches));
    private readonly int emptyArray;
    private readonly WindowInput input;
    private RenderTarget? world, fullWorld, coarseWorld, bars;
    private bool hasWorld, skipsWorld, isRefitted;
    private (int Width, int Height) fittedSize;
    private SKRectI frame;
    private float scale = 1;
    private double sinceFreed;
    private (Camera? Camera, int Count) drawnScenes;
    private GameHost? game;
    private SoundDevice? sound;
    private IScreenLayer? warmedUp;

    private GameWindow(SdlWindow window, bool isVisible, Quality? asked)
    {
        (this.window, this.isVisible) = (window, isVisible);
        ProcessMemory.KeepFreedBlocks();
        GL.Load(SdlWindow.FindGl);
        string driver = GL.GetString(GL.Renderer);
        IsSoftware = asked != Quality.Gpu && (driver.Contains("llvmpipe") || driver.Contains("softpipe") || driver.Contains("SwiftShader"));
        quality = asked ?? (IsSoftware ? Quality.Software : Quality.Gpu);
        emptyArray = GL.NewVertexArray();
        canvas = IsSoftware ? new CpuCanvas() : new GpuCanvas(SdlWindow.FindGl);
        renderer = new(quality == Quality.Software);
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

    /// <summary>Logs every error of OpenGL as one of the game. Asking for them makes some drivers wait, so players go without.</summary>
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

    private bool IsHidden => isVisible && window.IsMinimized;

    /// <summary>One frame: what the player did, the game, the picture.</summary>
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
            // These take a while, and can wait until the first frame is shown.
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
        if ((sinceFreed += seconds) >= SecondsBetweenFreeing) FreeUnused(UnusedForLong);
    }

    /// <summary>Draws the current state without advancing the game.</summary>
    public void Show(GameHost host)
    {
        if (IsHidden) return;
        using var entered = host.Enter();
        if (Draw() | input.TakeExposed())
        {
            Compose(null);
            window.Swap();
            FramesShown++;
        }
        if (isVisible && FramesShown > FramesBeforeWarmUp) WarmUp();
        if (ReportsGlErrors && GL.GetError() is not 0 and var error) Log.Error($"OpenGL reports the error 0x{error:X4}.");
    }

    private void WarmUp()
    {
        if (warmedUp != Layer)
        {
            (warmedUp = Layer)?.WarmUp(scale);
            foreach (var program in compositors) program.Use();
            renderer.WarmUp();
            photos.WarmUp();
        }
        canvas.WarmUp();
        photos.Views.ReserveAtlas(scale);
    }

    /// <summary>Frees what was only needed for screens that have just closed. By itself that happens only after a while.</summary>
    public void FreeUnusedPictures()
    {
        FreeUnused(JustUnused);
        ProcessMemory.Trim();
    }

    private void FreeUnused(TimeSpan unused)
    {
        sinceFreed = 0;
        window.Activate();
        canvas.FreeUnused(unused);
        photos.FreeUnused();
        ProcessMemory.TrimIfGrown();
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

    private void Attach(GameHost host)
    {
        if (game == host) return;
        game = host;
        fittedSize = default;
        using (host.Enter())
        {
            host.Context.Set<IImageSource>(new SharedImageSource(photos));
            (Detail.Current.Figures, Detail.Current.Scenery) = (quality.FigureDetail, quality.SceneryDetail);
        }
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
        scale = OnlyWorld ? size.Width / (float)Canvas.Width : Math.Min(size.Width / (float)Canvas.Width, size.Height / (float)Canvas.LowestHeight);
        int wide = Math.Min(size.Width, (int)MathF.Round(Canvas.Width * scale));
        int high = OnlyWorld ? size.Height : Math.Min(size.Height, (int)MathF.Round(Canvas.HighestHeight * scale));
        frame = SKRectI.Create((size.Width - wide) / 2, (size.Height - high) / 2, wide, high);
        // Rounded up, because otherwise the last row of pixels is only partly covered and the world is visible there.
        GameScreen.Current.Resize(Canvas.Width, MathF.Ceiling(high / scale - .01f));
        bars?.Dispose();
        bars = wide == size.Width && high == size.Height ? null : canvas.DrawOnce(size.Width, size.Height, to =>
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
        bool changed = hasWorld || isRefitted;
        // The frame in which a screen opens already has much to do, so the world isn't drawn again in it.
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
        bool isOther = drawnScenes != (Camera.Main, scenes.Scenes.Count);
        if (skipsWorld && drawnScenes.Camera == Camera.Main) return;
        drawnScenes = (Camera.Main, scenes.Scenes.Count);
        if (Camera.Main is not { } camera || !hasWorld && !(isOther && isVisible)) return;
        var (width, height) = quality.WorldSize(frame.Width, frame.Height);
        world = quality == Quality.Software && Layer is { DimsWorld: true }
            ? Sized(ref coarseWorld, width / 2, height / 2, 1)
            : Sized(ref fullWorld, width, height, Detail.Current.Smooth ? Quality.SmoothSamples : 1);
        (list.FigureDetail, list.SceneryDetail) = (Detail.Current.Figures, Detail.Current.Scenery);
        var lens = camera.Lens;
        list.Collect(scenes.Roots, lens, camera.LayerMask);
        renderer.Draw(list, lens, camera.Look, world, inFog: true);
    }

    private static RenderTarget Sized(ref RenderTarget? picture, int width, int height, int samples)
    {
        if (picture != null && (picture.Width, picture.Height, picture.Samples) == (width, height, samples)) return picture;
        picture?.Dispose();
        return picture = new(width, height, hasDepth: true, samples);
    }

    private void Compose(RenderTarget? into)
    {
        var (width, height) = window.PixelSize;
        if (into != null) into.Begin();
        else GL.BindFramebuffer(GL.Framebuffer, 0);
        GL.Disable(GL.DepthTest);
        GL.Disable(GL.Blend);
        GL.Clear(GL.ColorBufferBit, a: 1);
        if (bars != null)
        {
            GL.Viewport(0, 0, width, height);
            DrawLayers(bars.Texture, null);
        }
        GL.Viewport(frame.Left, height - frame.Bottom, frame.Width, frame.Height);
        DrawLayers(hasWorld ? world!.Texture : null, Layer != null ? canvas.Target?.Texture : null);
    }

    private void DrawLayers(int? below, int? above)
    {
        var program = compositors[(below != null ? 1 : 0) + (above != null ? 2 : 0)];
        program.Use();
        GL.Uniform(program["world"], 0);
        GL.Uniform(program["screen"], 1);
        if (below is { } lower) GL.BindTexture(0, lower);
        if (above is { } upper) GL.BindTexture(1, upper);
        GL.BindVertexArray(emptyArray);
        GL.DrawArrays(3);
    }

    private static unsafe void Flip(byte[] pixels, int width, int height, byte* into)
    {
        for (int y = 0; y < height; y++)
            pixels.AsSpan((height - 1 - y) * width * 4, width * 4).CopyTo(new Span<byte>(into + y * width * 4, width * 4));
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

    // The photos belong to the window, so they remain when a new game replaces the one that requested them.
    private sealed class SharedImageSource : IImageSource, IDisposable
    {
        private readonly PhotoRenderer pictures;

        public SharedImageSource(PhotoRenderer pictures)
        {
            this.pictures = pictures;
            pictures.Ready += Tell;
        }

        public event Action<string>? Ready;

        public bool Has(string name) => pictures.Has(name);
        public SKImage? Find(string name) => pictures.Find(name);
        public LivePicture? Find(RenderView view) => pictures.Find(view);
        public void Dispose() => pictures.Ready -= Tell;
        private void Tell(string name) => Ready?.Invoke(name);
    }
}
