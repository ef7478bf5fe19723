using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>The image of a live view, and the part of it that shows something (<see cref="RenderView.Covered"/>), in pixels.</summary>
public readonly record struct LivePicture(SKImage Image, SKRectI Part);

/// <summary>
/// Images that the window renders from 3D models for the interface: icons, portraits and cards by name, and live views of moving models. A game
/// without a window has no source. Request an image each time it is drawn, because unused images are released.
/// </summary>
public interface IImageSource
{
    public static IImageSource? Current => GameContext.Current.Find<IImageSource>();

    bool Has(string name);

    /// <summary>Null while the image is still being rendered; <see cref="Ready"/> is then raised when it can be drawn.</summary>
    SKImage? Find(string name);

    /// <summary>The latest image of a live view. The view stays alive only while it is requested, so draw it again in each frame.</summary>
    LivePicture? Find(RenderView view);

    /// <summary>Raised with the name of an image that was requested before and can now be drawn.</summary>
    event Action<string>? Ready;
}
