using SkiaSharp;

namespace Toybox.UiKit.Drawing;

/// <summary>What is covered of a live view (<see cref="RenderView.Covered"/>): a part of an image.</summary>
public readonly record struct LivePicture(SKImage Image, SKRectI Part);

/// <summary>
/// Pictures of the toy world for the interface, by name: icons, portraits, cards, and live views of models. A headless
/// game has no source. Ask anew each time you draw, because pictures that nobody asks for are let go.
/// </summary>
public interface IImageSource
{
    public static IImageSource? Current => GameContext.Current.Find<IImageSource>();

    bool Has(string name);

    /// <summary>Null while the picture is still being taken; <see cref="Ready"/> then tells when to draw again.</summary>
    SKImage? Find(string name);

    /// <summary>The newest picture of a live view. Asking for it keeps it alive, so draw it anew in each frame.</summary>
    LivePicture? Find(RenderView view);

    event Action<string>? Ready;
}
