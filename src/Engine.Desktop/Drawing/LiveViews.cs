using SkiaSharp;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Takes the live views that the interface shows, in every frame. Of each only the covered part is drawn, and all of them side by side
/// on one sheet: for a software driver each picture of its own is a whole round of its threads.
/// </summary>
internal sealed class LiveViews(SceneDrawer drawer, IScreenCanvas canvas, Quality quality) : IDisposable
{
    private const int RowWidth = 768, Gap = 2, FramesKept = 2, SizeStep = 32;

    // A hero on his stage fits, with the burst of a new level.
    private static readonly SKSizeI Usual = new(768, 2048);

    private readonly Dictionary<RenderView, Shown> views = new(ReferenceEqualityComparer.Instance);
    private readonly List<(RenderView View, Shown Shown)> placed = [];
    private Picture? sheet;
    private SKImage? image;
    private SKSizeI needed, reserved;
    private int frame;

    public LivePicture? Find(RenderView view)
    {
        if (!views.TryGetValue(view, out var shown)) views[view] = shown = new();
        shown.AskedAt = frame;
        return image != null && shown.Place is { } place ? new(image, place) : null;
    }

    public void TakeAll(float scale)
    {
        frame++;
        Arrange(scale);
        if (placed.Count == 0) return;
        var sheet = BlankSheet(needed);
        foreach (var (view, shown) in placed) drawer.DrawInto(shown.List, view.Lens, view.Look, sheet, shown.Whole);
        sheet.Finish();
        image?.Dispose();
        image = canvas.Borrow(sheet, needed);
    }

    /// <summary>Gets the sheet before a screen needs it: without a graphics card its fresh memory costs more than a frame.</summary>
    public void Reserve(float scale)
    {
        if (placed.Count > 0 || quality != Quality.Software) return;
        reserved = new((int)(Usual.Width * scale), (int)(Usual.Height * scale));
        if (sheet == null) canvas.Borrow(BlankSheet(reserved), reserved).Dispose();
    }

    private Picture BlankSheet(SKSizeI used)
    {
        if (sheet == null || sheet.Width < used.Width || sheet.Height < used.Height)
        {
            var (width, height) = (Grown(sheet?.Width, used.Width), Grown(sheet?.Height, used.Height));
            Dispose();
            sheet = new(width, height, hasDepth: true, quality.Samples);
        }
        GL.Reset();
        sheet.Begin();
        GL.ClearPart(GL.ColorBufferBit | GL.DepthBufferBit, sheet.Height - used.Height - Gap, used.Width + Gap, used.Height + Gap);
        return sheet;

        // With room to spare, since an effect grows from frame to frame.
        static int Grown(int? has, int needed) => needed <= has ? has.Value : (Math.Max(needed, (has ?? 0) * 3 / 2) + SizeStep - 1) / SizeStep * SizeStep;
    }

    /// <summary>All of a view as it is now, in a picture that the caller disposes.</summary>
    public Picture TakeWhole(RenderView view)
    {
        var picture = new Picture((int)MathF.Round(view.Width), (int)MathF.Round(view.Height), hasDepth: true, quality.Samples);
        drawer.Draw(Collect(view, new()), view.Lens, view.Look, picture, inFog: false);
        return picture;
    }

    /// <summary>Lets go of a sheet that has become far too large. Comes before the views are taken.</summary>
    public void Tidy()
    {
        if (sheet != null && (Math.Max(needed.Width, reserved.Width) + SizeStep) * (Math.Max(needed.Height, reserved.Height) + SizeStep) * 2 < sheet.Width * sheet.Height) Dispose();
    }

    public void Dispose()
    {
        image?.Dispose();
        sheet?.Dispose();
        (image, sheet) = (null, null);
    }

    /// <summary>Finds what each view covers, and gives that a place in the rows of the sheet.</summary>
    private void Arrange(float scale)
    {
        placed.Clear();
        needed = default;
        SKPointI next = default;
        foreach (var (view, shown) in views)
        {
            shown.Place = null;
            if (view.IsGone() || frame - shown.AskedAt > FramesKept) views.Remove(view);
            else if (view.Object.IsActive) Place(view, shown);
        }

        void Place(RenderView view, Shown shown)
        {
            int width = Math.Max(1, (int)MathF.Round(view.Width * scale)), height = Math.Max(1, (int)MathF.Round(view.Height * scale));
            var part = Coverage.Of(Collect(view, shown.List), view.Lens, view.Look, width, height);
            view.Covered = new(part.Left / (float)width, part.Top / (float)height, part.Width / (float)width, part.Height / (float)height);
            if (part.Width <= 0 || part.Height <= 0) return;
            if (next.X > 0 && next.X + part.Width > RowWidth * scale) next = new(0, needed.Height + Gap);
            shown.Place = SKRectI.Create(next, part.Size);
            shown.Whole = SKRectI.Create(next.X - part.Left, next.Y - part.Top, width, height);
            needed = new(Math.Max(needed.Width, next.X + part.Width), Math.Max(needed.Height, next.Y + part.Height));
            next.X += part.Width + Gap;
            placed.Add((view, shown));
        }
    }

    private DrawList Collect(RenderView view, DrawList list)
    {
        (list.FigureDetail, list.SceneryDetail) = (quality.PortraitDetail, quality.PortraitDetail);
        list.Collect(view);
        return list;
    }

    private sealed class Shown
    {
        public readonly DrawList List = new();

        // On the sheet: the covered part, and where all of the view would lie.
        public SKRectI? Place;
        public SKRectI Whole;
        public int AskedAt;
    }
}
