using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// Frames, icons and photographs are asked for before they are drawn, and as long as they are seen.
public sealed partial class UiStage
{
    /// <summary>
    /// Keeps all live views active, including those that show nothing yet. Requests the frames and icons of new elements all at once, so
    /// that they are drawn in parallel. Returns the number of new elements.
    /// </summary>
    private int PreloadPictures()
    {
        int ordered = 0;
        SKNoDrawCanvas? nowhere = null;
        foreach (var item in items)
        {
            if (item.IsLayer) continue;
            if (item.Element is UiGraph { IsLive: true, View: { } view }) pictures?.Find(view);
            if (item.Element is not (UiFrame or UiImage or UiLoader) || item.Element.Painted.Round == round - 1) continue;
            Order(item.Element, item.Greyed, nowhere ??= new(1, 1));
            ordered++;
        }
        nowhere?.Dispose();
        return ordered;
    }

    /// <summary>The same for a view that will only be shown later.</summary>
    public void PreloadPictures(UiComponent view)
    {
        if (!IsWatched) return;
        using var nowhere = new SKNoDrawCanvas(1, 1);
        Visit(view);

        void Visit(UiObject element)
        {
            if (!element.IsShown) return;
            if (element is UiFrame or UiImage or UiLoader) Order(element, element.greyed, nowhere);
            if (element is not UiComponent component) return;
            if (component.Background is { } ground) Visit(ground);
            for (int i = 0; i < component.ChildCount; i++) Visit(component.ChildAt(i));
        }
    }

    private void Order(UiObject element, bool isGreyed, SKNoDrawCanvas nowhere)
    {
        int saved = nowhere.Save();
        nowhere.Scale(scale);
        element.Draw(new DrawContext(nowhere, isGreyed));
        nowhere.RestoreToCount(saved);
    }

    private void ListenToPictures()
    {
        if (pictures == IImageSource.Current) return;
        if (pictures != null) pictures.Ready -= PictureReady;
        pictures = IImageSource.Current;
        if (pictures != null) pictures.Ready += PictureReady;
    }

    /// <summary>Photographs that aren't requested are removed from the cache, so visible ones must be requested again and again.</summary>
    private void AskForPictures()
    {
        foreach (var item in items)
            if (item.Element is UiImage or UiLoader && Pictures.NameOf(item.Element.icon) is var name && pictures?.Has(name) == true)
                pictures.Find(name);
    }

    private void PictureReady(string name)
    {
        foreach (var item in items)
            if (item.Element is UiRichText || item.Element is UiImage or UiLoader && Pictures.NameOf(item.Element.icon) == name)
                item.Element.Redraw();
    }
}
