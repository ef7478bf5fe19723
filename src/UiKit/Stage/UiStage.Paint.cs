using SkiaSharp;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit;

// Draws the interface. The window keeps the result of the last frame, so only the parts that have changed are drawn again. Each frame has
// three steps: collect what there is to draw, compare it with the last frame, and draw the differences.
public sealed partial class UiStage
{
    private const int MaxDirtyRects = 8;
    // While nothing changes, photographs (pictures of 3D models) are requested again after this many frames, so that they stay in memory.
    private const int FramesBetweenRequests = 240;
    // From this alpha on, a dark overlay hides the details of the 3D world.
    private const float MinDimAlpha = .8f;
    // How far smooth edges can reach beyond the box of an element, in screen pixels.
    private const float EdgePixels = 1.5f;

    /// <summary>What there is to draw, in drawing order: now, and in the last frame.</summary>
    private readonly List<DrawItem> items = [], previousItems = [];
    /// <summary>The changed parts, in canvas pixels.</summary>
    private readonly List<SKRect> dirtyRects = [];
    /// <summary>The redrawn parts, in screen pixels.</summary>
    private readonly List<SKRectI> paintedRects = [];
    private IImageSource? pictures;
    private bool isChanged = true, hasLiveElements, isAllDirty = true, isPrepared;
    /// <summary>The number of the current frame; frames without changes don't count.</summary>
    private long round;
    private int unchangedFrames;
    /// <summary>The index of the layer that ended last.</summary>
    private int lastLayer;
    /// <summary>Screen pixels per canvas pixel.</summary>
    private float scale = 1;

    internal void Repaint() => isChanged = true;

    /// <summary>Call this when the window has lost the result of the last frame.</summary>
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
        if (!isChanged && !hasLiveElements && !isAllDirty && GameClock.Current.UnscaledTime < nextMotionAt) return 0;
        (isChanged, isPrepared) = (false, true);
        this.scale = Theme.Current.PixelScale = scale;
        ListenToPictures();
        Collect();
        return PreloadPictures();
    }

    /// <summary>
    /// Draws what has changed, and returns the redrawn parts in screen pixels. The canvas must be scaled to canvas pixels and, unless it is
    /// new, still contain the result of the last call.
    /// </summary>
    public IReadOnlyList<SKRectI> Paint(SKCanvas canvas, bool isNew = false)
    {
        paintedRects.Clear();
        var toPixels = canvas.TotalMatrix;
        isAllDirty |= isNew;
        if (!isPrepared) Prepare(toPixels.ScaleX);
        if (!isPrepared)
        {
            paintedAt = GameClock.Current.UnscaledTime;
            unchangedFrames++;
            if (unchangedFrames % FramesBetweenRequests == 0) KeepPhotographs();
            return paintedRects;
        }
        isPrepared = false;
        paintedAt = now;
        FindChanges();
        int saved = canvas.Save();
        foreach (var dirtyRect in dirtyRects) PaintRect(canvas, toPixels, dirtyRect);
        canvas.RestoreToCount(saved);
        return paintedRects;
    }

    /// <summary>Draws a picture of the interface as it is now.</summary>
    /// <param name="scale">Pixels of the picture per canvas pixel.</param>
    public SKImage Picture(float scale = 1)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(Root.width * scale), (int)(Root.height * scale)));
        surface.Canvas.Scale(scale);
        double windowPaintedAt = paintedAt;
        Paint(surface.Canvas, isNew: true);
        // Afterwards, the window continues as if nothing had been drawn in the meantime.
        paintedAt = windowPaintedAt;
        RepaintAll();
        return surface.Snapshot();
    }

    // ---- what there is to draw ----

    private void Collect()
    {
        previousItems.Clear();
        previousItems.AddRange(items);
        items.Clear();
        hasLiveElements = CoversWorld = DimsWorld = false;
        round++;
        now = GameClock.Current.UnscaledTime;
        nextMotionAt = double.PositiveInfinity;
        Collect(Root, SKMatrix.Identity, new(0, 0, Root.width, Root.height), default);
    }

    /// <summary>
    /// What an element inherits from its parents. Effects is a hash of everything that changes its look from outside, such as grey,
    /// transparency and holes; 0 = nothing.
    /// </summary>
    private readonly record struct Inherited(bool Greyed, int Effects);

    /// <summary>Adds an element and everything in it to the items.</summary>
    /// <param name="parent">Converts the parent's coordinates to those of the canvas.</param>
    /// <param name="clip">The part of the canvas in which the element can be visible.</param>
    private void Collect(UiObject element, in SKMatrix parent, in SKRect clip, Inherited inherited)
    {
        if (!element.IsShown) return;
        float alpha = element.alpha;
        for (var group = element.Group; group != null; group = group.Group) alpha *= group.alpha;
        if (alpha <= 0) return;
        // Any calculation that changes the hash would do.
        if (element.greyed) inherited = new(Greyed: true, inherited.Effects * 31 + 7);
        var local = element.LocalMatrix;
        ApplyAnimations(element, inherited.Greyed, ref local, ref alpha);
        if (alpha <= 0) return;
        var matrix = parent.PreConcat(local);
        // The theme's dark layer behind dialogs, or a rectangle of one opaque colour.
        bool isOverlay =
            element is UiFrame { Style: "backdrop.dialog" } or UiGraph { Shape: GraphShape.Rect, Color.Alpha: 255, ColorBelow: null };
        DimsWorld |= isOverlay && inherited.Effects == 0 && alpha >= MinDimAlpha && FillsCanvas(element, matrix);
        var component = element as UiComponent;
        int layer = BeginLayer(element, component, matrix, clip, alpha, ref inherited);
        // Other components draw nothing themselves.
        if (component is null or UiLoader) Add(element, matrix, clip, inherited);
        if (component != null) CollectChildren(component, matrix, clip, inherited);
        if (layer >= 0) EndLayer(layer);
    }

    /// <summary>
    /// Elements that are transparent, have a hole or fade at an edge need a layer: their content is drawn together first, and then changed as
    /// a whole. Returns the index of the layer in the items, or -1 without a layer.
    /// </summary>
    private int BeginLayer(UiObject element, UiComponent? component, in SKMatrix matrix, in SKRect clip, float alpha, ref Inherited inherited)
    {
        bool hasHole = component?.Hole != null;
        bool fades = component?.scrollPane is { FadeLength: > 0 };
        if (alpha >= 1 && !hasHole && !fades) return -1;
        var holeBox = hasHole ? matrix.MapRect(component!.Hole!.BoundsInParent) : default;
        var scrolled = fades ? component!.scrollPane!.Offset : default;
        inherited = inherited with { Effects = HashCode.Combine(inherited.Effects, alpha, holeBox, scrolled) };
        // The parts of a dialog fade in together: only their animation makes them transparent, and not their own alpha. They share one layer,
        // which costs only a fraction of one layer each.
        bool isShared = element.alpha == 1 && !hasHole && !fades;
        if (isShared && EndsWithSharedLayer(element.Parent, alpha)) return lastLayer;
        items.Add(new() { Element = element, Matrix = matrix, Clip = clip, Alpha = alpha, IsLayer = true, IsShared = isShared });
        return items.Count - 1;
    }

    private void EndLayer(int layer)
    {
        bool isEmpty = items.Count == layer + 1;
        if (isEmpty)
        {
            items.RemoveAt(layer);
            return;
        }
        var box = SKRect.Empty;
        for (int i = layer + 1; i < items.Count; i++)
            if (!items[i].Box.IsEmpty) box = box.IsEmpty ? items[i].Box : SKRect.Union(box, items[i].Box);
        items[layer] = items[layer] with { End = items.Count, Box = box };
        lastLayer = layer;
    }

    /// <summary>
    /// Whether the last item belongs to a shared layer that an element with this parent and alpha can join. Views never share a layer: they
    /// lie over each other, and each must shine through on its own.
    /// </summary>
    private bool EndsWithSharedLayer(UiComponent? parent, float alpha) =>
        lastLayer < items.Count && items[lastLayer] is { IsShared: true } last && last.End == items.Count && last.Alpha == alpha
            && last.Element.Parent == parent && parent != Root;

    private void CollectChildren(UiComponent component, in SKMatrix matrix, in SKRect clip, Inherited inherited)
    {
        if (component.Background is { } background) Collect(background, matrix, clip, inherited);
        if (component.ChildCount == 0) return;
        var childClip = clip;
        if (component.ClipsContent)
        {
            float margin = component.scrollPane != null ? ScrollPane.Overhang : 0;
            childClip = SKRect.Intersect(clip, matrix.MapRect(new(-margin, -margin, component.width + margin, component.height + margin)));
            if (childClip.Width <= 0 || childClip.Height <= 0) return;
        }
        if (component.NeedsArrange) component.Arrange();
        // Scrolling moves all children. A pressed button also moves its content, but not the frame, which draws itself pressed.
        var (scrolled, pressed, frame) = (component.ContentOffset, component.ContentShift, component.Frame);
        var frameMatrix = matrix.PreConcat(SKMatrix.CreateTranslation(scrolled.X, scrolled.Y));
        var contentMatrix = pressed == default ? frameMatrix : frameMatrix.PreConcat(SKMatrix.CreateTranslation(pressed.X, pressed.Y));
        for (int i = 0; i < component.ChildCount; i++)
        {
            var child = component.ChildAt(i);
            if (component == Root) PrepareView(child, i, clip);
            if (child != component.Hole) Collect(child, child == frame ? frameMatrix : contentMatrix, childClip, inherited);
        }
        if (component == Root) CollectClosingPictures(Root.ChildCount, int.MaxValue, clip);
    }

    /// <summary>Called before a view is collected, when the items contain everything below it.</summary>
    private void PrepareView(UiObject view, int index, in SKRect clip)
    {
        CollectClosingPictures(index, index, clip);
        if (view is not UiComponent { HidesViewsBelow: true, IsShown: true, alpha: 1 } hidingView) return;
        // Hides the views below only after this view's backdrop has faded in.
        double fadeEnd = hidingView.EnteredStageAt + FadeSeconds;
        if (now < fadeEnd) ScheduleMotion(fadeEnd);
        else KeepOnlyBackdrops();
    }

    /// <summary>The hiding view has no backdrop of its own, so those below it remain visible.</summary>
    private void KeepOnlyBackdrops()
    {
        items.RemoveAll(static item => item.IsLayer || item.Effects != 0 || item.Element is not UiFrame { IsBackdrop: true });
        hasLiveElements = false;
    }

    private void Add(UiObject element, in SKMatrix matrix, in SKRect clip, Inherited inherited)
    {
        if (element is UiGroup) return;
        var reach = element.Reach;
        var size = element.RawBox;
        var box = matrix.MapRect(new(-reach.Left, -reach.Top, size.Width + reach.Right, size.Height + reach.Bottom));
        box.Inflate(EdgePixels / scale, EdgePixels / scale);
        if (!box.IntersectsWith(clip)) return;
        if (element is UiFrame { IsBackdrop: true } && inherited.Effects == 0 && FillsCanvas(element, matrix))
        {
            // Nothing behind a full screen is visible, and changes there must not cause it to be redrawn. No layer can be open here, because
            // it would count as an effect.
            items.Clear();
            (CoversWorld, hasLiveElements) = (true, false);
        }
        hasLiveElements |= element.IsLive;
        // Only the part that the live view covers must be redrawn in every frame.
        if (element is UiGraph { IsLive: true, Shape: GraphShape.None } live)
            box = SKRect.Inflate(matrix.MapRect(live.LiveBox()), EdgePixels / scale, EdgePixels / scale);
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
        // The highest place in the last frame's order so far. An element with a lower one is now drawn above others that it was below.
        int highestOrder = -1;
        for (int i = 0; i < items.Count; i++)
        {
            var item = items[i];
            if (item.IsLayer) continue;
            ref var last = ref item.Element.LastPainted;
            bool isNew = last.Round != round - 1, keepsOrder = last.Order > highestOrder, isLive = item.Element.IsLive || last.WasLive;
            bool isUnchanged = !isNew && keepsOrder && !isLive && last.Version == item.Element.DrawVersion && last.Effects == item.Effects
                && last.Matrix == item.Matrix && last.Clip == item.Clip && last.Box == item.Box;
            if (!isNew) highestOrder = Math.Max(highestOrder, last.Order);
            if (!isUnchanged)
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
        // Elements that were visible in the last frame and aren't any more.
        foreach (var item in previousItems)
            if (!item.IsLayer && item.Element.LastPainted.Round != round) AddDirtyRect(item.Box);
    }

    /// <summary>Adds a part that must be redrawn. If there are too many, the two that waste the least area are joined.</summary>
    private void AddDirtyRect(SKRect rect)
    {
        if (rect.Width <= 0 || rect.Height <= 0) return;
        for (int i = dirtyRects.Count - 1; i >= 0; i--)
        {
            if (dirtyRects[i].Contains(rect)) return;
            if (WastedArea(dirtyRects[i], rect) > 0) continue;
            rect = SKRect.Union(dirtyRects[i], rect);
            dirtyRects.RemoveAt(i);
            // Compares the larger rectangle with all others again.
            i = dirtyRects.Count;
        }
        dirtyRects.Add(rect);
        if (dirtyRects.Count <= MaxDirtyRects) return;
        var (first, second, leastWaste) = (0, 1, float.MaxValue);
        for (int i = 0; i < dirtyRects.Count; i++)
            for (int j = i + 1; j < dirtyRects.Count; j++)
            {
                float waste = WastedArea(dirtyRects[i], dirtyRects[j]);
                if (waste < leastWaste) (first, second, leastWaste) = (i, j, waste);
            }
        rect = SKRect.Union(dirtyRects[first], dirtyRects[second]);
        dirtyRects.RemoveAt(second);
        dirtyRects.RemoveAt(first);
        AddDirtyRect(rect);
    }

    /// <summary>How much more area is drawn if two rectangles are replaced by one around both.</summary>
    private static float WastedArea(SKRect a, SKRect b)
    {
        var both = SKRect.Union(a, b);
        return both.Width * both.Height - a.Width * a.Height - b.Width * b.Height;
    }

    // ---- drawing; the matrix "toPixels" converts positions on the canvas to pixels of the target: the screen or a cached picture ----

    private void PaintRect(SKCanvas canvas, in SKMatrix toPixels, SKRect dirtyRect)
    {
        // Whole pixels, so that no edge is blended twice.
        var pixels = SKRectI.Ceiling(
            new(dirtyRect.Left * scale, dirtyRect.Top * scale, dirtyRect.Right * scale, dirtyRect.Bottom * scale), outwards: true);
        pixels.Intersect(new(0, 0, (int)MathF.Ceiling(Root.width * scale), (int)MathF.Ceiling(Root.height * scale)));
        paintedRects.Add(pixels);
        dirtyRect = new(pixels.Left / scale, pixels.Top / scale, pixels.Right / scale, pixels.Bottom / scale);
        int saved = canvas.Save();
        canvas.SetMatrix(toPixels);
        canvas.ClipRect(dirtyRect);
        canvas.Clear(SKColors.Transparent);
        int first = Math.Max(0, OpaqueItemUnder(dirtyRect, items.Count));
        PaintItems(canvas, toPixels, dirtyRect, first, items.Count);
        canvas.RestoreToCount(saved);
    }

    /// <summary>
    /// The index of the last opaque panel before the item "end" that fills this rectangle, so that nothing below the panel is visible there;
    /// -1 if there is none, or if "end" is inside a layer.
    /// </summary>
    private int OpaqueItemUnder(in SKRect rect, int end)
    {
        int found = -1, i = 0;
        for (; i < end; i++)
        {
            var item = items[i];
            if (item.IsLayer)
            {
                i = item.End - 1;
                continue;
            }
            bool isRotated = item.Matrix.SkewX != 0 || item.Matrix.SkewY != 0;
            if (isRotated || item.Element is not UiFrame { OpaqueInset: >= 0 } frame || !item.Clip.Contains(rect)) continue;
            var opaqueArea = SKRect.Inflate(new(0, 0, frame.width, frame.height), -frame.OpaqueInset, -frame.OpaqueInset);
            if (item.Matrix.MapRect(opaqueArea).Contains(rect)) found = i;
        }
        // If the last layer goes on beyond the end, "end" is inside it.
        return i == end ? found : -1;
    }

    /// <summary>Draws a range of the items, as far as they are visible in this part of the canvas.</summary>
    private void PaintItems(SKCanvas canvas, in SKMatrix toPixels, in SKRect part, int from, int end)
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
            canvas.SetMatrix(toPixels);
            if (item.IsLayer)
            {
                PaintLayer(canvas, toPixels, part, item, i);
                i = item.End - 1;
            }
            else
            {
                if (!item.Clip.Contains(part)) canvas.ClipRect(item.Clip);
                canvas.SetMatrix(toPixels.PreConcat(item.Matrix));
                item.Element.Draw(new DrawContext(canvas, item.Greyed));
            }
            canvas.RestoreToCount(saved);
        }
    }

    private void PaintLayer(SKCanvas canvas, in SKMatrix toPixels, in SKRect part, in DrawItem layer, int index)
    {
        var component = layer.Element as UiComponent;
        if (component?.Hole is { } hole)
        {
            canvas.SetMatrix(toPixels.PreConcat(layer.Matrix));
            using var outline = hole.Outline();
            canvas.ClipPath(outline, SKClipOperation.Difference, antialias: true);
            canvas.SetMatrix(toPixels);
        }
        else
        {
            bool hasSingleItem = layer.End == index + 2;
            if (hasSingleItem && component?.scrollPane == null && TryPaintFaded(canvas, toPixels, items[index + 1], layer.Alpha)) return;
        }
        var pane = component?.scrollPane;
        var strips = pane is { FadeLength: > 0 } ? pane.FadingStrips() : [];
        // Without transparency and on an opaque panel, no separate layer is necessary: see PaintGround.
        bool needsLayer = layer.Alpha < 1;
        foreach (var strip in strips) needsLayer |= OpaqueItemUnder(layer.Matrix.MapRect(strip.Box), index) < 0;
        if (!needsLayer)
        {
            PaintItems(canvas, toPixels, part, index + 1, layer.End);
            foreach (var strip in strips) PaintGround(canvas, toPixels, part, pane!, layer.Matrix.MapRect(strip.Box), strip, index);
            return;
        }
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)MathF.Round(layer.Alpha * 255)) };
        canvas.SaveLayer(SKRect.Intersect(layer.Box, part), paint);
        PaintItems(canvas, toPixels, part, index + 1, layer.End);
        canvas.SetMatrix(toPixels.PreConcat(layer.Matrix));
        foreach (var strip in strips) strip.Fade(canvas);
    }

    private static bool TryPaintFaded(SKCanvas canvas, in SKMatrix toPixels, in DrawItem item, float alpha)
    {
        int saved = canvas.Save();
        canvas.ClipRect(item.Clip);
        canvas.SetMatrix(toPixels.PreConcat(item.Matrix));
        bool isDrawn = item.Element.TryDrawFaded(new DrawContext(canvas, item.Greyed), alpha);
        canvas.RestoreToCount(saved);
        return isDrawn;
    }

    /// <summary>An element to draw, or the beginning of a layer, which contains the items after it up to its end.</summary>
    private record struct DrawItem
    {
        public UiObject Element;
        /// <summary>Converts the element's coordinates to those of the canvas.</summary>
        public SKMatrix Matrix;
        /// <summary>The part of the canvas in which it can be visible, and the part that it covers there.</summary>
        public SKRect Clip, Box;
        public int Effects;
        public bool Greyed;

        // Only for layers.
        public bool IsLayer;
        /// <summary>Whether neighbouring elements with the same alpha can join the layer.</summary>
        public bool IsShared;
        public float Alpha;
        /// <summary>The index after the layer's last item.</summary>
        public int End;
    }
}
