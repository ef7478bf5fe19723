using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// The whole interface lives in one layer, in which only what has changed is drawn again.
public sealed partial class UiStage
{
    private const int MaxDirtyRects = 8;
    private const int AskEvery = 240;
    private const float DimAlpha = .8f;

    private readonly List<DrawItem> items = [], before = [];
    private readonly List<SKRect> dirtyRects = [];
    private readonly List<SKRectI> painted = [];
    private IImageSource? pictures;
    private bool isChanged = true, hasLive, isAllDirty = true, isPrepared;
    private long round;
    private int quietFrames, lastLayer;
    private float scale = 1;

    internal void Repaint() => isChanged = true;

    /// <summary>The layer has lost its content.</summary>
    public void RepaintAll() => isAllDirty = isChanged = true;

    /// <summary>True if a full screen covers the 3D world completely, so that it needn't be drawn.</summary>
    public bool CoversWorld { get; private set; }

    /// <summary>True if a dark overlay covers the whole 3D world, so that no details are visible.</summary>
    public bool DimsWorld { get; private set; }

    /// <summary>
    /// Determines what the next call of <see cref="Paint(SKCanvas, bool)"/> will show, and starts drawing its new frames and icons in the
    /// background. Returns the number of these.
    /// </summary>
    public int Prepare(float scale)
    {
        isAllDirty |= scale != this.scale;
        if (!isChanged && !hasLive && !isAllDirty && GameClock.Current.UnscaledTime < moveAt) return 0;
        (isChanged, isPrepared) = (false, true);
        this.scale = Theme.Current.PixelScale = scale;
        ListenToPictures();
        Collect();
        return PreloadPictures();
    }

    /// <summary>
    /// Updates the layer and returns the parts that were redrawn, in pixels of the layer. The canvas must be scaled to canvas pixels and,
    /// unless it is new, still contain the result of the last call.
    /// </summary>
    public IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew = false)
    {
        painted.Clear();
        var start = canvas.TotalMatrix;
        isAllDirty |= isNew;
        if (!isPrepared) Prepare(start.ScaleX);
        if (!isPrepared)
        {
            paintedAt = GameClock.Current.UnscaledTime;
            if (++quietFrames % AskEvery == 0) AskForPictures();
            return painted;
        }
        isPrepared = false;
        paintedAt = now;
        FindChanges();
        int saved = canvas.Save();
        foreach (var part in dirtyRects) Paint(canvas, start, part);
        canvas.RestoreToCount(saved);
        return painted;
    }

    /// <summary>The interface as it is now, one pixel for each of the canvas unless scaled.</summary>
    public SKImage Picture(float scale = 1)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(Root.width * scale), (int)(Root.height * scale)));
        surface.Canvas.Scale(scale);
        double framePaintedAt = paintedAt;
        Paint(surface.Canvas, true);
        paintedAt = framePaintedAt;
        RepaintAll();
        return surface.Snapshot();
    }

    // ---- what there is to draw ----

    private void Collect()
    {
        before.Clear();
        before.AddRange(items);
        items.Clear();
        hasLive = CoversWorld = DimsWorld = false;
        round++;
        now = GameClock.Current.UnscaledTime;
        moveAt = double.PositiveInfinity;
        Collect(Root, SKMatrix.Identity, new(0, 0, Root.width, Root.height), new(false, 0));
    }

    /// <summary>
    /// The values that an element inherits from its parents. The effects (grey, transparency, holes) are combined in a hash; 0 = none.
    /// </summary>
    private readonly record struct Inherited(bool Greyed, int Effects);

    private void Collect(UiObject element, in SKMatrix parent, in SKRect clip, Inherited inherited)
    {
        if (!element.IsShown) return;
        float alpha = element.alpha;
        for (var group = element.Group; group != null; group = group.Group) alpha *= group.alpha;
        if (alpha <= 0) return;
        if (element.greyed) inherited = new(true, inherited.Effects * 31 + 7);
        var local = element.LocalMatrix;
        ApplyAnimations(element, inherited.Greyed, ref local, ref alpha);
        if (alpha <= 0) return;
        var matrix = parent.PreConcat(local);
        DimsWorld |= inherited.Effects == 0 && alpha >= DimAlpha
            && element is UiFrame { Style: "backdrop.dialog" } or UiGraph { Shape: GraphShape.Rect, Color.Alpha: 255, ColorBelow: null }
            && FillsCanvas(element, matrix);
        var component = element as UiComponent;
        int layer = BeginLayer(element, component, matrix, clip, alpha, ref inherited);
        if (component is null or UiLoader) Add(element, matrix, clip, inherited);
        if (component != null) CollectChildren(component, matrix, clip, inherited);
        if (layer >= 0) EndLayer(layer);
    }

    /// <summary>Elements that are transparent, have a hole or fade at an edge need a layer. Returns its index, or -1.</summary>
    private int BeginLayer(UiObject element, UiComponent? component, in SKMatrix matrix, in SKRect clip, float alpha, ref Inherited inherited)
    {
        bool hasHole = component?.Hole != null;
        bool fades = component?.scrollPane is { FadeLength: > 0 };
        if (alpha >= 1 && !hasHole && !fades) return -1;
        var shape = hasHole ? matrix.MapRect(component!.Hole!.CanvasShape) : default;
        var scrolled = fades ? component!.scrollPane!.Offset : default;
        inherited = inherited with { Effects = HashCode.Combine(inherited.Effects, alpha, shape, scrolled) };
        // The parts of a dialog fade in together, so they share one layer, which costs only a fraction of one layer each.
        bool isShared = element.alpha == 1 && !hasHole && !fades;
        if (isShared && EndsWithSharedLayer(element.Parent, alpha)) return lastLayer;
        items.Add(new() { Element = element, Matrix = matrix, Clip = clip, Alpha = alpha, IsLayer = true, IsShared = isShared });
        return items.Count - 1;
    }

    private void EndLayer(int layer)
    {
        var box = SKRect.Empty;
        for (int i = layer + 1; i < items.Count; i++)
            if (!items[i].Box.IsEmpty) box = box.IsEmpty ? items[i].Box : SKRect.Union(box, items[i].Box);
        if (items.Count == layer + 1) items.RemoveAt(layer);
        else (items[layer], lastLayer) = (items[layer] with { End = items.Count, Box = box }, layer);
    }

    private bool EndsWithSharedLayer(UiComponent? parent, float alpha) =>
        lastLayer < items.Count && items[lastLayer] is { IsShared: true } last && last.End == items.Count && last.Alpha == alpha
            && last.Element.Parent == parent && parent != Root;

    private void CollectChildren(UiComponent component, in SKMatrix matrix, in SKRect clip, Inherited inherited)
    {
        if (component.Background is { } ground) Collect(ground, matrix, clip, inherited);
        if (component.ChildCount == 0) return;
        var inner = clip;
        if (component.ClipsContent)
        {
            float more = component.scrollPane != null ? ScrollPane.Overhang : 0;
            inner = SKRect.Intersect(clip, matrix.MapRect(new(-more, -more, component.width + more, component.height + more)));
            if (inner.Width <= 0 || inner.Height <= 0) return;
        }
        if (component.NeedsArrange) component.Arrange();
        var (offset, shift, frame) = (component.ContentOffset, component.ContentShift, component.Frame);
        var still = matrix.PreConcat(SKMatrix.CreateTranslation(offset.X, offset.Y));
        var moved = shift == default ? still : still.PreConcat(SKMatrix.CreateTranslation(shift.X, shift.Y));
        for (int i = 0; i < component.ChildCount; i++)
        {
            var child = component.ChildAt(i);
            if (component == Root) BeforeView(child, i, clip);
            if (child != component.Hole) Collect(child, child == frame ? still : moved, inner, inherited);
        }
        if (component == Root) CollectClosingPictures(Root.ChildCount, int.MaxValue, clip);
    }

    private void BeforeView(UiObject view, int place, in SKRect clip)
    {
        CollectClosingPictures(place, place, clip);
        if (view is not UiComponent { HidesViewsBelow: true, IsShown: true, alpha: 1 } solo) return;
        // Hides the views below only after this view's backdrop has faded in.
        if (now < solo.EnteredStageAt + FadeSeconds) ScheduleMotion(solo.EnteredStageAt + FadeSeconds);
        else KeepOnlyBackdrops();
    }

    private void KeepOnlyBackdrops()
    {
        items.RemoveAll(static item => item.IsLayer || item.Effects != 0 || item.Element is not UiFrame { IsBackdrop: true });
        hasLive = false;
    }

    private void Add(UiObject element, in SKMatrix matrix, in SKRect clip, Inherited inherited)
    {
        if (element is UiGroup) return;
        var reach = element.Reach;
        var size = element.RawBox;
        var box = matrix.MapRect(new(-reach.Left, -reach.Top, size.Width + reach.Right, size.Height + reach.Bottom));
        // Antialiased edges need up to one more pixel.
        box.Inflate(1.5f / scale, 1.5f / scale);
        if (!box.IntersectsWith(clip)) return;
        if (element is UiFrame { IsBackdrop: true } && inherited.Effects == 0 && FillsCanvas(element, matrix))
        {
            // Changes behind a full screen must not cause it to be redrawn.
            items.Clear();
            (CoversWorld, hasLive) = (true, false);
        }
        hasLive |= element.IsLive;
        if (element is UiGraph { IsLive: true, Shape: GraphShape.None } live)
            box = SKRect.Inflate(matrix.MapRect(live.CoveredPlace()), 1.5f / scale, 1.5f / scale);
        items.Add(new()
        {
            Element = element, Matrix = matrix, Clip = clip, Box = SKRect.Intersect(box, clip),
            Greyed = inherited.Greyed, Effects = inherited.Effects
        });
    }

    private bool FillsCanvas(UiObject element, in SKMatrix matrix) =>
        matrix.MapRect(new(0, 0, element.RawBox.Width, element.RawBox.Height)).Contains(new SKRect(0, 0, Root.width, Root.height));

    // ---- what has changed ----

    private void FindChanges()
    {
        dirtyRects.Clear();
        if (isAllDirty)
        {
            isAllDirty = false;
            dirtyRects.Add(new(0, 0, Root.width, Root.height));
        }
        int order = -1;
        for (int i = 0; i < items.Count; i++)
        {
            var item = items[i];
            if (item.IsLayer) continue;
            ref var last = ref item.Element.Painted;
            bool isNew = last.Round != round - 1;
            bool isSame = !isNew && last.Order > order && last.Version == item.Element.DrawVersion && last.Effects == item.Effects
                && last.Matrix == item.Matrix && last.Clip == item.Clip && last.Box == item.Box && !item.Element.IsLive && !last.WasLive;
            if (!isNew) order = Math.Max(order, last.Order);
            if (!isSame)
            {
                if (!isNew) AddDirtyRect(last.Box);
                AddDirtyRect(item.Box);
            }
            last = new()
            {
                Matrix = item.Matrix, Clip = item.Clip, Box = item.Box, Version = item.Element.DrawVersion, Effects = item.Effects,
                Order = i, Round = round, WasLive = item.Element.IsLive
            };
        }
        foreach (var item in before)
            if (!item.IsLayer && item.Element.Painted.Round != round) AddDirtyRect(item.Box);
    }

    /// <summary>Limits the number of parts. If there are too many, the two that waste the least area are joined.</summary>
    private void AddDirtyRect(SKRect part)
    {
        if (part.Width <= 0 || part.Height <= 0) return;
        for (int i = dirtyRects.Count - 1; i >= 0; i--)
        {
            if (dirtyRects[i].Contains(part)) return;
            if (ExtraArea(dirtyRects[i], part) > 0) continue;
            part = SKRect.Union(dirtyRects[i], part);
            dirtyRects.RemoveAt(i);
            i = dirtyRects.Count;
        }
        dirtyRects.Add(part);
        if (dirtyRects.Count <= MaxDirtyRects) return;
        var (first, second, least) = (0, 1, float.MaxValue);
        for (int i = 0; i < dirtyRects.Count; i++)
            for (int j = i + 1; j < dirtyRects.Count; j++)
                if (ExtraArea(dirtyRects[i], dirtyRects[j]) is var waste && waste < least) (first, second, least) = (i, j, waste);
        part = SKRect.Union(dirtyRects[first], dirtyRects[second]);
        dirtyRects.RemoveAt(second);
        dirtyRects.RemoveAt(first);
        AddDirtyRect(part);
    }

    /// <summary>How much more is drawn when two parts become one.</summary>
    private static float ExtraArea(SKRect a, SKRect b)
    {
        var both = SKRect.Union(a, b);
        return both.Width * both.Height - a.Width * a.Height - b.Width * b.Height;
    }

    // ---- drawing ----

    private void Paint(SKCanvas canvas, in SKMatrix start, SKRect part)
    {
        // Whole pixels, so that no edge is blended twice.
        var pixels = SKRectI.Ceiling(new(part.Left * scale, part.Top * scale, part.Right * scale, part.Bottom * scale), true);
        pixels.Intersect(new(0, 0, (int)MathF.Ceiling(Root.width * scale), (int)MathF.Ceiling(Root.height * scale)));
        painted.Add(pixels);
        part = new(pixels.Left / scale, pixels.Top / scale, pixels.Right / scale, pixels.Bottom / scale);
        int saved = canvas.Save();
        canvas.SetMatrix(start);
        canvas.ClipRect(part);
        canvas.Clear(SKColors.Transparent);
        Paint(canvas, start, part, Math.Max(0, GroundOf(part, items.Count)), items.Count);
        canvas.RestoreToCount(saved);
    }

    /// <summary>The last solid panel under a part, which hides everything below it; -1 without one, or within a layer.</summary>
    private int GroundOf(in SKRect part, int end)
    {
        int ground = -1, i = 0;
        for (; i < end; i++)
        {
            var item = items[i];
            if (item.IsLayer) i = item.End - 1;
            else if (item.Element is UiFrame { SolidInset: >= 0 } frame && item.Clip.Contains(part) && item.Matrix is { SkewX: 0, SkewY: 0 }
                && item.Matrix.MapRect(SKRect.Inflate(new(0, 0, frame.width, frame.height), -frame.SolidInset, -frame.SolidInset))
                    .Contains(part)) ground = i;
        }
        return i == end ? ground : -1;
    }

    private void Paint(SKCanvas canvas, in SKMatrix start, in SKRect part, int from, int end)
    {
        for (int i = from; i < end; i++)
        {
            var item = items[i];
            if (!item.Box.IntersectsWith(part))
            {
                if (item.IsLayer) i = item.End - 1;
                continue;
            }
            int saved = canvas.Save();
            canvas.SetMatrix(start);
            if (item.IsLayer)
            {
                PaintLayer(canvas, start, part, item, i);
                i = item.End - 1;
            }
            else
            {
                if (!item.Clip.Contains(part)) canvas.ClipRect(item.Clip);
                canvas.SetMatrix(start.PreConcat(item.Matrix));
                item.Element.Draw(new DrawContext(canvas, item.Greyed));
            }
            canvas.RestoreToCount(saved);
        }
    }

    private void PaintLayer(SKCanvas canvas, in SKMatrix start, in SKRect part, in DrawItem layer, int index)
    {
        var component = layer.Element as UiComponent;
        if (component?.Hole is { } hole)
        {
            canvas.SetMatrix(start.PreConcat(layer.Matrix));
            using var outline = hole.Outline();
            canvas.ClipPath(outline, SKClipOperation.Difference, true);
            canvas.SetMatrix(start);
        }
        else if (component?.scrollPane == null && layer.End == index + 2 && TryPaintFaded(canvas, start, items[index + 1], layer.Alpha)) return;
        var pane = component?.scrollPane;
        var strips = pane is { FadeLength: > 0 } ? pane.FadingStrips() : [];
        bool isDirect = layer.Alpha >= 1;
        foreach (var strip in strips) isDirect &= GroundOf(layer.Matrix.MapRect(strip.Box), index) >= 0;
        if (isDirect)
        {
            Paint(canvas, start, part, index + 1, layer.End);
            foreach (var strip in strips) PaintGround(canvas, start, part, pane!, layer.Matrix.MapRect(strip.Box), strip, index);
            return;
        }
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)MathF.Round(layer.Alpha * 255)) };
        canvas.SaveLayer(SKRect.Intersect(layer.Box, part), paint);
        Paint(canvas, start, part, index + 1, layer.End);
        canvas.SetMatrix(start.PreConcat(layer.Matrix));
        foreach (var strip in strips) strip.Fade(canvas);
    }

    private static bool TryPaintFaded(SKCanvas canvas, in SKMatrix start, in DrawItem item, float alpha)
    {
        int saved = canvas.Save();
        canvas.ClipRect(item.Clip);
        canvas.SetMatrix(start.PreConcat(item.Matrix));
        bool isDrawn = item.Element.TryDrawFaded(new DrawContext(canvas, item.Greyed), alpha);
        canvas.RestoreToCount(saved);
        return isDrawn;
    }

    private record struct DrawItem
    {
        public UiObject Element;
        public SKMatrix Matrix;
        public SKRect Clip, Box;
        public float Alpha;
        public int End, Effects;
        public bool IsLayer, IsShared, Greyed;
    }
}
