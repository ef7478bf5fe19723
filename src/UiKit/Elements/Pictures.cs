using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

/// <summary>How a picture is scaled to its box.</summary>
public enum PictureFill
{
    /// <summary>As large as possible without being cut.</summary>
    Fit,
    /// <summary>Fills the box exactly, even if that distorts the picture.</summary>
    Stretch,
    /// <summary>Fills the box without distortion; what is outside is cut.</summary>
    Cover,
    /// <summary>Keeps its own size. Flat icons are drawn as with <see cref="Fit"/>.</summary>
    None,
}

/// <summary>Draws pictures by name: flat icons, and photographs, which are pictures that the game renders from 3D models.</summary>
public static class Pictures
{
    /// <summary>How far a picture may reach beyond its box. Stars and badges do, because their outline lies around them.</summary>
    internal static readonly Padding Reach = new(6, 6, 6, 6);

    /// <summary>The name within an address: kit://Main/gold is "gold".</summary>
    public static string NameOf(string address) => address[(address.LastIndexOf('/') + 1)..];

    public static bool Has(string address)
    {
        string name = NameOf(address);
        return name.Length > 0 && (Icons.Has(name) || IsPhotograph(name));
    }

    // A game without a window has no images, but it knows which ones the window would render.
    private static bool IsPhotograph(string name) => IImageSource.Current?.Has(name) ?? PhotoBook.Current.Find(name) != null;

    /// <summary>
    /// Returns false for an unknown name, and logs it once. Call it when the name is set, so that a game without a window finds the mistake
    /// too.
    /// </summary>
    public static bool Check(string address)
    {
        // Tests of the toolkit run without the game's pictures.
        bool hasContent = IImageSource.Current != null || !PhotoBook.Current.IsEmpty;
        if (!hasContent || NameOf(address).Length == 0 || Has(address)) return true;
        if (GameContext.Current.Get<ReportedNames>().Add(NameOf(address))) Log.Error($"There is no picture \"{NameOf(address)}\".");
        return false;
    }

    private sealed class ReportedNames : HashSet<string>;

    /// <summary>Returns false if nothing was drawn, because the photograph isn't ready yet or the name is unknown.</summary>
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
        // Unlike an icon, a grey image gets no tint.
        using var paint = grey || tint != null
            ? new SKPaint { ColorFilter = grey ? Greyscale.Filter : SKColorFilter.CreateBlendMode(tint!.Value, SKBlendMode.Modulate) }
            : null;
        if (fill == PictureFill.Cover)
        {
            canvas.Save();
            canvas.ClipRect(box);
        }
        // Screen pixels per canvas pixel: usually, and at this place, which is larger if an element around the picture is enlarged.
        float usualScale = Theme.Current.PixelScale, currentScale = canvas.TotalMatrix.MapRadius(1);
        bool isEnlarged = currentScale > usualScale * 1.01f;
        if (image.IsTextureBacked || isEnlarged) canvas.DrawImage(image, place, SamplingAt(currentScale), paint);
        // Without a graphics card, drawing a scaled picture costs ten times as much as drawing an unscaled one. So the scaled one is cached.
        else PictureCache.Current.Get(new(image, place.Width, place.Height, usualScale, Param: ""), () => SKRect.Create(place.Size),
            target => target.DrawImage(image, SKRect.Create(place.Size), SamplingAt(usualScale))).Draw(canvas, place, paint);
        if (fill == PictureFill.Cover) canvas.Restore();

        // Photographs are usually shown much smaller than they were rendered. Without mipmaps their edges would look jagged.
        SKSamplingOptions SamplingAt(float pixelScale) =>
            new(SKFilterMode.Linear, place.Width * pixelScale < image.Width * .75f ? SKMipmapMode.Linear : SKMipmapMode.None);
    }

    /// <summary>Draws a picture within a text.</summary>
    internal static void DrawInline(SKCanvas canvas, string address, SKRect box)
    {
        if (!Draw(canvas, address, box)) Check(address);
    }
}
