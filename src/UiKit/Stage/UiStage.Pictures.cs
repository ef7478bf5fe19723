using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// Requests the pictures of frames and icons before they are needed, and photographs (pictures of 3D models) for as long as they are visible.
public sealed partial class UiStage
{
    /// <summary>
    /// Requests the frames and icons of new elements all at once, so that they are drawn in parallel. Returns the number of new elements.
    /// Also keeps all live views active, including those that show nothing yet.
    /// </summary>
    private int PreloadPictures()
    {
        int newElements = 0;
        SKNoDrawCanvas? emptyCanvas = null;
        foreach (var item in items)
        {
            if (item.IsLayer) continue;
            if (item.Element is UiGraph { IsLive: true, View: { } view }) pictures?.Find(view);
            bool wasPainted = item.Element.LastPainted.Round == round - 1;
            if (wasPainted || item.Element is not (UiFrame or UiImage or UiLoader)) continue;
            RequestPictures(item.Element, item.Greyed, emptyCanvas ??= new(1, 1));
            newElements++;
        }
        emptyCanvas?.Dispose();
        return newElements;
    }

    /// <summary>Requests the frames and icons of a view that will be shown later.</summary>
    public void PreloadPictures(UiComponent view)
    {
        if (!IsWatched) return;
        using var emptyCanvas = new SKNoDrawCanvas(1, 1);
        Visit(view);

        void Visit(UiObject element)
        {
            if (!element.IsShown) return;
            if (element is UiFrame or UiImage or UiLoader) RequestPictures(element, element.greyed, emptyCanvas);
            if (element is not UiComponent component) return;
            if (component.Background is { } background) Visit(background);
            for (int i = 0; i < component.ChildCount; i++) Visit(component.ChildAt(i));
        }
    }

    /// <summary>An element requests its pictures when it is drawn. On this canvas, drawing has no other effect.</summary>
    private void RequestPictures(UiObject element, bool isGreyed, SKNoDrawCanvas emptyCanvas)
    {
        int saved = emptyCanvas.Save();
        emptyCanvas.Scale(scale);
        element.Draw(new DrawContext(emptyCanvas, isGreyed));
        emptyCanvas.RestoreToCount(saved);
    }

    private void ListenToPictures()
    {
        if (pictures == IImageSource.Current) return;
        if (pictures != null) pictures.Ready -= PictureReady;
        pictures = IImageSource.Current;
        if (pictures != null) pictures.Ready += PictureReady;
    }

    /// <summary>Photographs that aren't requested for a while are removed from the cache, so visible ones are requested again and again.</summary>
    private void KeepPhotographs()
    {
        foreach (var item in items)
        {
            if (item.Element is not (UiImage or UiLoader)) continue;
            string name = Pictures.NameOf(item.Element.icon);
            if (pictures?.Has(name) == true) pictures.Find(name);
        }
    }

    private void PictureReady(string name)
    {
        foreach (var item in items)
        {
            bool showsPicture = item.Element is UiImage or UiLoader && Pictures.NameOf(item.Element.icon) == name;
            // A text with markup may contain the picture.
            if (showsPicture || item.Element is UiRichText) item.Element.Redraw();
        }
    }
}
