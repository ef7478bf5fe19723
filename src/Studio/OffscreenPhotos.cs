using SkiaSharp;
using Toybox.Content.Icons;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// Adds everything in 3D to the pictures of ./dev shots. The 2D interface is drawn without a window. This class opens an invisible one, in which it
/// renders the photos of heroes and items that the interface shows, and the 3D world behind the interface.
/// </summary>
internal sealed class OffscreenPhotos : IDisposable
{
    /// <summary>A small game of its own, which only has the models for the photos.</summary>
    private readonly HeadlessHost host = new();
    private readonly GameWindow window;
    private readonly Dictionary<string, SKImage?> photos = [];

    /// <summary>Whether the present game has shown a 3D view inside its interface, or was drawn in the window before.</summary>
    private bool hasShown3D;

    private OffscreenPhotos(int height)
    {
        host.Run(static () => Photographs.Register(PhotoBook.Current));
        window = GameWindow.Offscreen(height: height);
    }

    /// <summary>The photos for a new game whose interface is drawn. The game doesn't dispose them.</summary>
    public IImageSource ForNewGame()
    {
        hasShown3D = false;
        return new SharedImageSource(this);
    }

    /// <summary>
    /// Whether the game shows anything in 3D, so that its picture must be taken in the window. For 3D views inside the interface, this is known only
    /// after they were drawn.
    /// </summary>
    public bool NeedsWindow(HeadlessHost game) => hasShown3D || game.Run(static () => Camera.Main != null);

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

    /// <summary>A picture of a game's 3D world together with its interface.</summary>
    public SKImage PictureWithWorld(HeadlessHost game, float scale)
    {
        // From now on the game takes its photos from the window, so its later pictures need it too.
        hasShown3D = true;
        window.Layer = game.Run(static () => new StageLayer());
        // Each frame requests photos that the next one shows. These may bring up others.
        for (int i = 0; i < 4; i++)
        {
            window.Frame(game, seconds: 0);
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
        if (photos.TryGetValue(name, out var known)) return known;
        using var photo = window.RenderPhoto(host, name);
        return photos[name] = photo == null ? null : SKImage.FromBitmap(photo);
    }

    public void Dispose()
    {
        foreach (var photo in photos.Values) photo?.Dispose();
        window.Dispose();
        host.Dispose();
    }

    /// <summary>What the game sees. It isn't disposable, so that the photos stay for the next game.</summary>
    private sealed class SharedImageSource(OffscreenPhotos owner) : IImageSource
    {
        /// <summary>Never happens, because photos are rendered as soon as they are needed.</summary>
        public event Action<string>? Ready { add { } remove { } }
        public bool Has(string name) => owner.Has(name);
        public SKImage? Find(string name) => owner.Find(name);

        /// <summary>The picture is then taken again in the window, which draws such views itself.</summary>
        public LivePicture? Find(RenderView view)
        {
            owner.hasShown3D = true;
            return null;
        }
    }
}
