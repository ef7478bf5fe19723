using SkiaSharp;
using Toybox.Content.Icons;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Renders the photos of heroes and things for pictures of the interface, in an offscreen window.</summary>
internal sealed class OffscreenPhotos : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameWindow window;
    private readonly Dictionary<string, SKImage?> cache = [];
    private bool needsWindow;

    private OffscreenPhotos(int height)
    {
        host.Run(static () => Photographs.Register(PhotoBook.Current));
        window = GameWindow.Offscreen(height: height);
    }

    /// <summary>The image source for the game whose interface is drawn. The game doesn't dispose it.</summary>
    public IImageSource ImageSource()
    {
        needsWindow = false;
        return new SharedImageSource(this);
    }

    /// <summary>Whether the game shows anything in 3D. For 3D views inside the interface, this is known only after they were drawn.</summary>
    public bool NeedsWindow(HeadlessHost game) => needsWindow || game.Run(static () => Camera.Main != null);

    /// <summary>Returns null on a computer that can't open a window; the photos are then missing in the pictures.</summary>
    public static OffscreenPhotos? Open(int height = 1280)
    {
        try
        {
            return new(height);
        }
        catch (NoWindowException e)
        {
            Console.WriteLine($"Without photos: {e.Message}");
            return null;
        }
    }

    /// <summary>Renders the 3D world of a game together with its interface.</summary>
    public SKImage World(HeadlessHost game, float scale)
    {
        // From now on the game takes its photos from the window, so its later pictures need it too.
        needsWindow = true;
        window.Layer = game.Run(static () => new StageLayer());
        // Each frame requests photos that the next one shows.
        for (int i = 0; i < 4; i++)
        {
            window.Frame(game, 0);
            window.RenderAllPhotos(game);
        }
        using var shot = window.Screenshot();
        window.Layer = null;
        using var small = shot.Resize(new SKImageInfo((int)(shot.Width * scale), (int)(shot.Height * scale)),
            new SKSamplingOptions(SKCubicResampler.Mitchell));
        return SKImage.FromBitmap(small);
    }

    private bool Has(string name) => host.Run(() => PhotoBook.Current.Find(name)) != null;

    private SKImage? Find(string name)
    {
        if (cache.TryGetValue(name, out var known)) return known;
        using var photo = window.RenderPhoto(host, name);
        return cache[name] = photo == null ? null : SKImage.FromBitmap(photo);
    }

    public void Dispose()
    {
        foreach (var photo in cache.Values) photo?.Dispose();
        window.Dispose();
        host.Dispose();
    }

    private sealed class SharedImageSource(OffscreenPhotos photos) : IImageSource
    {
        public event Action<string>? Ready { add { } remove { } }
        public bool Has(string name) => photos.Has(name);
        public SKImage? Find(string name) => photos.Find(name);

        public LivePicture? Find(RenderView view)
        {
            photos.needsWindow = true;
            return null;
        }
    }
}
