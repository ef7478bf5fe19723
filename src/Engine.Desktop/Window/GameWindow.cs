using System.Diagnostics;
using SkiaSharp;
using Toybox.Desktop.Drawing;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop;

/// <summary>
/// The window of the game: runs a game frame by frame, draws its world and its interface, and brings it what the player
/// does. One that nobody sees (<see cref="Unseen"/>) makes pictures for tests and sheets, with no display at all.
/// </summary>
public sealed class GameWindow : IDisposable
{
    private readonly SdlWindow window;
    private readonly bool isSeen;
    private readonly ScreenCanvas canvas;
    private readonly SceneDrawer drawer;
    private readonly PictureTaker pictures;
    private readonly Quality quality;
    private readonly DrawList list = new();
    private readonly ShaderProgram[] composers;
    private readonly int emptyArray;
    private readonly WindowInput input;
    private Picture? world, bars;
    private bool hasWorld;
    private (int Width, int Height) fitted;
    private SKRectI frame;
    private float scale = 1;
    private GameHost? game;
    private SoundDevice? sound;

    private GameWindow(SdlWindow window, bool isSeen, bool fine)
    {
        (this.window, this.isSeen) = (window, isSeen);
        GL.Load(SdlWindow.FindGl);
        string renderer = GL.GetString(GL.Renderer);
        IsSoftware = renderer.Contains("llvmpipe") || renderer.Contains("softpipe") || renderer.Contains("SwiftShader");
        quality = fine ? Quality.Print : IsSoftware ? Quality.Software : Quality.Card;
        emptyArray = GL.NewVertexArray();
        canvas = new(SdlWindow.FindGl);
        drawer = new(IsSoftware && !fine);
        pictures = new(drawer, canvas, quality);
        input = new(window);
        string[][] parts = [["COMPOSE"], ["COMPOSE", "WORLD"], ["COMPOSE", "SCREEN"], ["COMPOSE", "WORLD", "SCREEN"]];
        composers = [.. parts.Select(on => new ShaderProgram("screen", [], on))];
    }

    /// <summary>Drawn by the processor, for want of a graphics card.</summary>
    public bool IsSoftware { get; }

    /// <summary>The interface; without one only the world is seen.</summary>
    public IScreenLayer? Layer { get; set; }

    /// <summary>Frames each second at most.</summary>
    public int FrameRate { get; set; } = 60;

    /// <summary>Set when the player closes the window; the game may set it too.</summary>
    public bool IsClosing { get; set; }

    /// <summary>Draws only the world, over the whole window, whatever its shape.</summary>
    public bool OnlyWorld { get; init; }

    /// <summary>Meshes that lie on the graphics card now.</summary>
    public int MeshesHeld => drawer.Meshes.Count;

    /// <summary>Opens as large as the monitor comfortably allows.</summary>
    /// <exception cref="NoWindowException">There is no display, or its driver can't draw the game.</exception>
    public static GameWindow Open(string title) => new(new SdlWindow(title, null, isSeen: true), isSeen: true, fine: false);

    /// <param name="fine">Draws everything in its best quality instead of quickly.</param>
    public static GameWindow Unseen(int width = 720, int height = 1280, bool fine = false, bool onlyWorld = false) =>
        new(new SdlWindow("", (width, height), isSeen: false), isSeen: false, fine) { OnlyWorld = onlyWorld };

    /// <summary>Runs the game until the window is closed.</summary>
    public void Run(GameHost host)
    {
        Attach(host);
        long last = Stopwatch.GetTimestamp();
        while (!IsClosing)
        {
            long started = Stopwatch.GetTimestamp();
            double passed = Stopwatch.GetElapsedTime(last, started).TotalSeconds;
            last = started;
            Frame(host, passed);
            var left = TimeSpan.FromSeconds(1.0 / (IsHidden ? 10 : FrameRate)) - Stopwatch.GetElapsedTime(started);
            if (left > TimeSpan.FromMilliseconds(1)) Thread.Sleep(left);
        }
    }

    private bool IsHidden => isSeen && window.IsMinimized;

    /// <summary>One frame: what the player did, the game, the picture.</summary>
    public void Frame(GameHost host, double seconds)
    {
        Attach(host);
        using (host.Enter())
        {
            // Some systems give a minimised window no size at all.
            if (!IsHidden) Fit();
            // A tap may have closed the window too, so this mustn't set what it was before.
            if (input.Deliver(Layer, frame, scale)) IsClosing = true;
        }
        host.Frame(seconds);
        if (IsHidden) return;
        using (host.Enter()) Draw();
        window.Swap();
        // Finding a sound device takes a while, and nothing is heard before something is seen.
        if (isSeen) sound ??= host.Run(static () => new SoundDevice(SoundMixer.Current));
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
        return pictures.PictureOf(name) is { } taken ? Develop(taken) : null;
    }

    /// <summary>A live view as it is now.</summary>
    public SKBitmap Photo(GameHost host, RenderView view)
    {
        Attach(host);
        using var entered = host.Enter();
        pictures.Find(view);
        pictures.TakeAll(1);
        return Develop(pictures.PictureOf(view)!);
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
        if (size == fitted) return;
        fitted = size;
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

    private void Draw()
    {
        window.Activate();
        drawer.Meshes.NextFrame();
        pictures.TakeAll(scale);
        DrawWorld();
        if (Layer is { } layer)
            canvas.Paint(frame.Width, frame.Height, (to, isNew) =>
            {
                to.Save();
                to.Scale(scale);
                bool changed = layer.Paint(to, isNew);
                to.Restore();
                return changed;
            });
        Compose(null);
    }

    private void DrawWorld()
    {
        hasWorld = Camera.Main != null && Layer is not { CoversWorld: true };
        if (Camera.Main is not { } camera || !hasWorld) return;
        int width = (int)(frame.Width * quality.WorldScale), height = (int)(frame.Height * quality.WorldScale);
        int samples = Detail.Current.Smooth ? Quality.SmoothSamples : 1;
        if (world == null || world.Width != width || world.Height != height || world.Samples != samples)
        {
            world?.Dispose();
            world = new(width, height, hasDepth: true, samples);
        }
        (list.FigureDetail, list.SceneryDetail) = (Detail.Current.Figures, Detail.Current.Scenery);
        var lens = camera.Lens;
        list.Collect(SceneWorld.Current.Roots, lens, camera.LayerMask);
        drawer.Draw(list, lens, camera.Look, world, inFog: true);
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
        Lay(hasWorld ? world!.Texture : null, Layer != null && canvas.Texture != 0 ? canvas.Texture : null);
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
        world?.Dispose();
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
        public SKImage? Find(RenderView view) => pictures.Find(view);
        public void Dispose() => pictures.Ready -= Tell;
        private void Tell(string name) => Ready?.Invoke(name);
    }
}
