using SkiaSharp;
using Toybox.Content.Icons;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>Takes the photographs of heroes and things for pictures that are drawn without a window on the screen.</summary>
internal sealed class DarkRoom : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameWindow window;
    private readonly Dictionary<string, SKImage?> taken = [];
    private bool needsWindow;

    private DarkRoom(int height)
    {
        host.Run(static () => Photographs.Register(PhotoBook.Current));
        window = GameWindow.Offscreen(height: height);
    }

    /// <summary>For the game whose interface is drawn. It doesn't own them.</summary>
    public IImageSource Prints()
    {
        needsWindow = false;
        return new Lent(this);
    }

    /// <summary>Whether the game shows something in 3D. Of pictures inside the interface it's known once they have been drawn.</summary>
    public bool NeedsWindow(HeadlessHost game) => needsWindow || game.Run(static () => Camera.Main != null);

    /// <summary>Nothing on a computer that can't open a window; the pictures then lack their photographs.</summary>
    public static DarkRoom? Open(int height = 1280)
    {
        try
        {
            return new(height);
        }
        catch (NoWindowException e)
        {
            Console.WriteLine($"Without photographs: {e.Message}");
            return null;
        }
    }

    /// <summary>A game with its 3D world behind the interface.</summary>
    public SKImage World(HeadlessHost game, float scale)
    {
        // From now on the game takes its photographs from the window, so its later pictures need it too.
        needsWindow = true;
        window.Layer = game.Run(static () => new StageLayer());
        // A frame asks for the photographs that the next one shows.
        for (int i = 0; i < 4; i++)
        {
            window.Frame(game, 0);
            window.RenderAllPhotos(game);
        }
        using var shot = window.Screenshot();
        window.Layer = null;
        using var small = shot.Resize(new SKImageInfo((int)(shot.Width * scale), (int)(shot.Height * scale)), new SKSamplingOptions(SKCubicResampler.Mitchell));
        return SKImage.FromBitmap(small);
    }

    private bool Has(string name) => host.Run(() => PhotoBook.Current.Find(name)) != null;

    private SKImage? Find(string name)
    {
        if (taken.TryGetValue(name, out var known)) return known;
        using var photo = window.RenderPhoto(host, name);
        return taken[name] = photo == null ? null : SKImage.FromBitmap(photo);
    }

    public void Dispose()
    {
        foreach (var photo in taken.Values) photo?.Dispose();
        window.Dispose();
        host.Dispose();
    }

    private sealed class Lent(DarkRoom room) : IImageSource
    {
        public event Action<string>? Ready { add { } remove { } }
        public bool Has(string name) => room.Has(name);
        public SKImage? Find(string name) => room.Find(name);

        public LivePicture? Find(RenderView view)
        {
            room.needsWindow = true;
            return null;
        }
    }
}
