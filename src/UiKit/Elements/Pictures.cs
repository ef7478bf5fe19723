using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

public enum PictureFill { Fit, Stretch, Cover, None }

/// <summary>Draws icons, portraits and cards by name, wherever they come from.</summary>
public static class Pictures
{
    /// <summary>The name within an address: kit://Main/gold is "gold".</summary>
    public static string NameOf(string address) => address[(address.LastIndexOf('/') + 1)..];

    public static bool Has(string address) => NameOf(address) is { Length: > 0 } name && (Icons.Has(name) || IsPhotograph(name));

    private static bool IsPhotograph(string name) => IImageSource.Current?.Has(name) ?? PhotoBook.Current.Find(name) != null;

    /// <summary>
    /// Returns false for an unknown name, and logs it once. Call it when the name is set, so that a game without a window finds the mistake
    /// too.
    /// </summary>
    public static bool Check(string address)
    {
        bool hasContent = IImageSource.Current != null || !PhotoBook.Current.IsEmpty;
        if (!hasContent || NameOf(address).Length == 0 || Has(address)) return true;
        if (GameContext.Current.Get<Reported>().Add(NameOf(address))) Log.Error($"There is no picture \"{NameOf(address)}\".");
        return false;
    }

    private sealed class Reported : HashSet<string>;

    /// <summary>False while a photograph is still being taken.</summary>
    public static bool Draw(SKCanvas canvas, string address, SKRect box, PictureFill fill = PictureFill.Fit, SKColor? tint = null, bool grey = false)
    {
        string name = NameOf(address);
        if (Icons.Has(name))
        {
            if (fill != PictureFill.Stretch)
            {
                float side = fill == PictureFill.Cover ? Math.Max(box.Width, box.Height) : Math.Min(box.Width, box.Height);
                box = SKRect.Create(box.MidX - side / 2, box.MidY - side / 2, side, side);
            }
            Icons.Draw(canvas, name, box, tint, grey);
            return true;
        }
        if (IImageSource.Current?.Find(name) is not { } image) return false;
        Draw(canvas, image, box, fill, tint, grey);
        return true;
    }

    public static void Draw(SKCanvas canvas, SKImage image, SKRect box, PictureFill fill, SKColor? tint = null, bool grey = false)
    {
        var place = fill switch
        {
            PictureFill.Fit => box.AspectFit(new(image.Width, image.Height)),
            PictureFill.Cover => box.AspectFill(new(image.Width, image.Height)),
            PictureFill.None => SKRect.Create(box.Left, box.Top, image.Width, image.Height),
            _ => box,
        };
        using var paint = grey || tint != null
            ? new SKPaint { ColorFilter = grey ? Greyscale.Filter : SKColorFilter.CreateBlendMode(tint!.Value, SKBlendMode.Modulate) }
            : null;
        if (fill == PictureFill.Cover)
        {
            canvas.Save();
            canvas.ClipRect(box);
        }
        float scale = Theme.Current.PixelScale, shown = canvas.TotalMatrix.MapRadius(1);
        // Without a graphics card, scaling costs ten times as much as laying a picture down as it is.
        if (image.IsTextureBacked || shown > scale * 1.01f) canvas.DrawImage(image, place, SamplingAt(shown), paint);
        else PictureCache.Current.Get(new(image, place.Width, place.Height, scale, ""), () => SKRect.Create(place.Size),
            to => to.DrawImage(image, SKRect.Create(place.Size), SamplingAt(scale))).Draw(canvas, place, paint);
        if (fill == PictureFill.Cover) canvas.Restore();

        // Photographs are usually shown much smaller than they were rendered. Without mipmaps their edges would look jagged.
        SKSamplingOptions SamplingAt(float pixels) =>
            new(SKFilterMode.Linear, place.Width * pixels < image.Width * .75f ? SKMipmapMode.Linear : SKMipmapMode.None);
    }

    internal static void DrawInline(SKCanvas canvas, string address, SKRect box)
    {
        if (!Draw(canvas, address, box)) Check(address);
    }
}
