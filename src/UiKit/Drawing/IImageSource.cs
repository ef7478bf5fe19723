using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The part of a live view's image that is in use (<see cref="RenderView.Covered"/>).</summary>
public readonly record struct LivePicture(SKImage Image, SKRectI Part);

/// <summary>
/// Images of the game world for the interface, by name: icons, portraits, cards, and live views of models. A headless game has no source.
/// Request the image again for each drawing, because unused images are released.
/// </summary>
public interface IImageSource
{
    public static IImageSource? Current => GameContext.Current.Find<IImageSource>();

    bool Has(string name);

    /// <summary>Null while the image is still being rendered; <see cref="Ready"/> is then raised when it can be drawn.</summary>
    SKImage? Find(string name);

    /// <summary>The latest image of a live view. The view stays alive only while it is requested, so draw it again in each frame.</summary>
    LivePicture? Find(RenderView view);

    event Action<string>? Ready;
}
