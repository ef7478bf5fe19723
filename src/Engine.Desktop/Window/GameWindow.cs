using SkiaSharp;
using Toybox.Desktop.Drawing;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>
/// The window of the game: runs a game frame by frame, draws its world and its interface, and brings it what the player
/// does. One that nobody sees (<see cref="Unseen"/>) makes pictures for tests and sheets, with no display at all.
/// </summary>
public sealed partial class GameWindow : IDisposable
{
    private const double SecondsBetweenTidying = 10;

    // By then the login screen is there, and the player reads it.
    private const int PicturesBeforeRehearsal = 30;

    private const int ManyNew = 4, NewInAScreen = 8;

    private static readonly TimeSpan LongGone = TimeSpan.FromSeconds(15), JustGone = TimeSpan.FromSeconds(.5);
    private static readonly string[][] ComposerSwitches = [["COMPOSE"], ["COMPOSE", "WORLD"], ["COMPOSE", "SCREEN"], ["COMPOSE", "WORLD", "SCREEN"]];

    private readonly SdlWindow window;
    private readonly bool isSeen;
    private readonly IScreenCanvas canvas;
    private readonly SceneDrawer drawer;
    private readonly PictureTaker pictures;
    private readonly Quality quality;
    private readonly DrawList list = new();
    private readonly ShaderProgram[] composers = Array.ConvertAll(ComposerSwitches, static switches => new ShaderProgram("screen", [], switches));
    private readonly int emptyArray;
    private readonly WindowInput input;
    private Picture? world, fineWorld, dimWorld, bars;
    private bool hasWorld, worldRests, isRefitted;
    private (int Width, int Height) fitted;
    private SKRectI frame;
    private float scale = 1;
    private double sinceTidied;
    private (Camera? Camera, int Count) drawnScenes;
    private GameHost? game;
    private SoundDevice? sound;
    private IScreenLayer? rehearsed;

    private GameWindow(SdlWindow window, bool isSeen, Quality? asked)
    {
        (this.window, this.isSeen) = (window, isSeen);
        FreedMemory.KeepForReuse();
        GL.Load(SdlWindow.FindGl);
        string renderer = GL.GetString(GL.Renderer);
        IsSoftware = renderer.Contains("llvmpipe") || renderer.Contains("softpipe") || renderer.Contains("SwiftShader");
        quality = asked ?? (IsSoftware ? Quality.Software : Quality.Card);
        emptyArray = GL.NewVertexArray();
        canvas = IsSoftware && quality != Quality.Card ? new ProcessorCanvas() : new CardCanvas(SdlWindow.FindGl);
        drawer = new(quality == Quality.Software);
        pictures = new(drawer, canvas, quality);
        input = new(window);
    }

    /// <summary>Drawn by the processor, for want of a graphics card.</summary>
    public bool IsSoftware { get; }

    /// <summary>The interface; without one only the world is seen.</summary>
    public IScreenLayer? Layer { get; set; }

    /// <summary>Set when the player closes the window; the game may set it too.</summary>
    public bool IsClosing { get; set; }

    /// <summary>Draws only the world, over the whole window, whatever its shape.</summary>
    public bool OnlyWorld { get; init; }

    /// <summary>Meshes that lie on the graphics card now.</summary>
    public int MeshesHeld => drawer.Meshes.Count;

    /// <summary>Logs every error of OpenGL as one of the game. Asking for them makes some drivers wait, so players go without.</summary>
    public bool ReportsGlErrors { get; set; }

    /// <summary>How many pictures have been brought to the screen.</summary>
    public long PicturesShown { get; private set; }

    /// <summary>Opens as large as the monitor comfortably allows.</summary>
    /// <param name="asWithCard">Draws as with a graphics card, also where there is none.</param>
    /// <exception cref="NoWindowException">There is no display, or its driver can't draw the game.</exception>
    public static GameWindow Open(string title, (int Width, int Height)? size = null, bool asWithCard = false) =>
        new(new SdlWindow(title, size, isSeen: true), isSeen: true, asWithCard ? Quality.Card : null);

    /// <param name="fine">Draws everything in its best quality instead of quickly.</param>
    public static GameWindow Unseen(int width = 720, int height = 1280, bool fine = false, bool onlyWorld = false, bool asWithCard = false) =>
        new(new SdlWindow("", (width, height), isSeen: false), isSeen: false, fine ? Quality.Print : asWithCard ? Quality.Card : null) { OnlyWorld = onlyWorld, ReportsGlErrors = true };

    private bool IsHidden => isSeen && window.IsMinimized;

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
            // These take a while, and can wait until something is seen.
            if (isSeen && sound == null && PicturesShown > 0)
            {
                sound = new(SoundMixer.Current);
                window.SetIcon(WindowIcon.Draw);
            }
            Fit();
            // A tap may have closed the window too, so this mustn't set what it was before.
            if (input.Deliver(Layer, frame, scale)) IsClosing = true;
            // A new size comes with the input, and this frame's picture must fit it already.
            Fit();
        }
        host.Frame(seconds);
        if ((sinceTidied += seconds) >= SecondsBetweenTidying) Tidy(LongGone);
    }

    /// <summary>Brings the picture up to date, without moving the game.</summary>
    public void Show(GameHost host)
    {
        if (IsHidden) return;
        using var entered = host.Enter();
        if (Draw() | input.TakeExposure())
        {
            Compose(null);
            window.Swap();
            PicturesShown++;
        }
        if (isSeen && PicturesShown > PicturesBeforeRehearsal) Rehearse();
        if (ReportsGlErrors && GL.GetError() is not 0 and var error) Log.Error($"OpenGL reports the error 0x{error:X4}.");
    }

    private void Rehearse()
    {
        if (rehearsed != Layer)
        {
            (rehearsed = Layer)?.Rehearse(scale);
            foreach (var program in composers) program.Use();
            drawer.Rehearse();
            pictures.Rehearse();
        }
        canvas.Rehearse();
        pictures.Views.Reserve(scale);
    }

    /// <summary>Frees what was only needed for screens that have just gone, without waiting for the next tidying.</summary>
    public void FreePictures()
    {
        Tidy(JustGone);
        FreedMemory.GiveBack();
    }

    private void Tidy(TimeSpan unused)
    {
        sinceTidied = 0;
        window.Activate();
        canvas.Tidy(unused);
        pictures.Tidy();
        FreedMemory.GiveBackIfGrown();
    }

    /// <summary>Drawing goes on beside the game; this waits until the last frame is done.</summary>
    public void WaitForPicture() => GL.Finish();

    /// <summary>The last frame as a picture.</summary>
    public unsafe SKBitmap Shot()
    {
        var (width, height) = window.PixelSize;
        var shot = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using var whole = new Picture(width, height, hasDepth: false);
        using (game!.Enter()) Compose(whole);
        Flip(whole.Read(), width, height, (byte*)shot.GetPixels());
        return shot;
    }

    /// <summary>Takes all photographs that the interface waits for, however long that lasts.</summary>
    public void TakeAllPhotos(GameHost host)
    {
        Attach(host);
        host.Run(pictures.TakeAllPhotos);
    }

    /// <summary>A photograph or view from the book, at once; null when nobody knows the name.</summary>
    public SKBitmap? Photo(GameHost host, string name)
    {
        Attach(host);
        using var entered = host.Enter();
        pictures.Find(name);
        pictures.TakeAllPhotos();
        return pictures.Find(name) is { } taken ? SKBitmap.FromImage(taken) : null;
    }

    /// <summary>A live view as it is now.</summary>
    public SKBitmap Photo(GameHost host, RenderView view)
    {
        Attach(host);
        using var entered = host.Enter();
        using var taken = pictures.Views.TakeWhole(view);
        return Develop(taken);
    }

    private static unsafe SKBitmap Develop(Picture taken)
    {
        var photo = new SKBitmap(new SKImageInfo(taken.Width, taken.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        Flip(taken.Read(), taken.Width, taken.Height, (byte*)photo.GetPixels());
        return photo;
    }

    private void Attach(GameHost host)
    {
        if (game == host) return;
        game = host;
        fitted = default;
        using (host.Enter())
        {
            host.Context.Set<IImageSource>(new Borrowed(pictures));
            (Detail.Current.Figures, Detail.Current.Scenery) = (quality.FigureDetail, quality.SceneryDetail);
        }
        sound?.Dispose();
        sound = null;
    }

    /// <summary>Lets the canvas follow the window's shape. Beyond the tallest and the widest canvas stay bars.</summary>
    private void Fit()
    {
        var size = window.PixelSize;
        // Some systems give a minimised window no size at all.
        if (size == fitted || IsHidden) return;
        fitted = size;
        isRefitted = true;
        scale = OnlyWorld ? size.Width / (float)Canvas.Width : Math.Min(size.Width / (float)Canvas.Width, size.Height / (float)Canvas.LowestHeight);
        int wide = Math.Min(size.Width, (int)MathF.Round(Canvas.Width * scale));
        int high = OnlyWorld ? size.Height : Math.Min(size.Height, (int)MathF.Round(Canvas.HighestHeight * scale));
        frame = SKRectI.Create((size.Width - wide) / 2, (size.Height - high) / 2, wide, high);
        // Upwards, or the last row of pixels is only half covered and the world shines through.
        GameScreen.Current.Resize(Canvas.Width, MathF.Ceiling(high / scale - .01f));
        bars?.Dispose();
        bars = wide == size.Width && high == size.Height ? null : canvas.Draw(size.Width, size.Height, to =>
        {
            to.Scale(scale);
            Theme.Current.Frame("backdrop.bars").Draw(to, new(0, 0, size.Width / scale, size.Height / scale));
        });
    }

    /// <summary>False when the picture is the same as the last one.</summary>
    private bool Draw()
    {
        window.Activate();
        drawer.Meshes.NextFrame();
        pictures.Views.TakeAll(scale);
        int newThings = Layer?.Prepare(scale) ?? 0;
        pictures.TakeSome(isBusy: newThings >= ManyNew);
        bool changed = hasWorld || isRefitted;
        // The frame in which a screen opens has enough to do, and all eyes are on that screen.
        worldRests = newThings >= NewInAScreen && world != null && !worldRests && !isRefitted && isSeen;
        isRefitted = false;
        // First, so that the driver works on it while the interface is painted.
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
        // A scene that was loaded behind a screen is drawn once all the same, so that its meshes and shadows are ready when it is seen.
        var scenes = SceneWorld.Current;
        bool isOther = drawnScenes != (Camera.Main, scenes.Scenes.Count);
        if (worldRests && drawnScenes.Camera == Camera.Main) return;
        drawnScenes = (Camera.Main, scenes.Scenes.Count);
        if (Camera.Main is not { } camera || !hasWorld && !(isOther && isSeen)) return;
        var (width, height) = quality.WorldSize(frame.Width, frame.Height);
        world = quality == Quality.Software && Layer is { DimsWorld: true }
            ? Sized(ref dimWorld, width / 2, height / 2, 1)
            : Sized(ref fineWorld, width, height, Detail.Current.Smooth ? Quality.SmoothSamples : 1);
        (list.FigureDetail, list.SceneryDetail) = (Detail.Current.Figures, Detail.Current.Scenery);
        var lens = camera.Lens;
        list.Collect(scenes.Roots, lens, camera.LayerMask);
        drawer.Draw(list, lens, camera.Look, world, inFog: true);
    }

    private static Picture Sized(ref Picture? picture, int width, int height, int samples)
    {
        if (picture != null && (picture.Width, picture.Height, picture.Samples) == (width, height, samples)) return picture;
        picture?.Dispose();
        return picture = new(width, height, hasDepth: true, samples);
    }

    private void Compose(Picture? into)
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
            Lay(bars.Texture, null);
        }
        GL.Viewport(frame.Left, height - frame.Bottom, frame.Width, frame.Height);
        Lay(hasWorld ? world!.Texture : null, Layer != null ? canvas.Painted?.Texture : null);
    }

    private void Lay(int? below, int? above)
    {
        var program = composers[(below != null ? 1 : 0) + (above != null ? 2 : 0)];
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
        fineWorld?.Dispose();
        dimWorld?.Dispose();
        bars?.Dispose();
        pictures.Dispose();
        drawer.Dispose();
        foreach (var program in composers) program.Dispose();
        GL.DeleteVertexArray(emptyArray);
        canvas.Dispose();
        window.Dispose();
    }

    // The pictures belong to the window and survive the game that asked for them.
    private sealed class Borrowed : IImageSource, IDisposable
    {
        private readonly PictureTaker pictures;

        public Borrowed(PictureTaker pictures)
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
