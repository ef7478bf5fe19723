using SkiaSharp;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Renders the live 3D views of the interface in every frame. Only the visible part of each view is rendered, and all parts go into one
/// texture atlas, because separate textures are slow on a software driver.
/// </summary>
internal sealed class LiveViews(SceneRenderer renderer, IScreenCanvas canvas, Quality quality) : IDisposable
{
    // The views stand in rows of this width in the atlas, in canvas pixels.
    private const int RowWidth = 768;

    // In pixels: the space between two views, and the step in which the atlas grows.
    private const int Gap = 2, SizeStep = 32;

    // A view that the interface hasn't drawn for longer is no longer rendered.
    private const int FramesKept = 2;

    // In canvas pixels; large enough for a hero on the hero screen with the level-up effect.
    private static readonly SKSizeI UsualSize = new(768, 2048);

    private readonly Dictionary<RenderView, CachedView> views = new(ReferenceEqualityComparer.Instance);

    // The views that are visible in this frame, with their positions in the atlas.
    private readonly List<(RenderView View, CachedView Cached)> packed = [];
    private RenderTarget? atlas;
    private SKImage? atlasImage;

    // The size of the atlas that this frame needs, and the size that was allocated before any view needed it.
    private SKSizeI needed, reserved;

    // The number of the current frame.
    private int frame;

    /// <summary>The latest image of a view; null if there is none yet. The call also makes sure that the next frame renders the view.</summary>
    public LivePicture? Find(RenderView view)
    {
        if (!views.TryGetValue(view, out var cached)) views[view] = cached = new();
        cached.LastUsed = frame;
        return atlasImage != null && cached.AtlasPart is { } part ? new(atlasImage, part) : null;
    }

    /// <summary>Renders all views that the interface has drawn in the last frames.</summary>
    /// <param name="scale">Pixels of the window per canvas pixel.</param>
    public void RenderAll(float scale)
    {
        frame++;
        PackAtlas(scale);
        if (packed.Count == 0) return;
        var target = ClearedAtlas(needed);
        foreach (var (view, cached) in packed) renderer.DrawInto(cached.DrawList, view.Lens, view.Look, target, cached.FullArea);
        target.Resolve();
        atlasImage?.Dispose();
        atlasImage = canvas.ToTemporaryImage(target, needed);
    }

    /// <summary>Allocates the atlas before a screen needs it: without a graphics card that takes longer than a frame.</summary>
    public void ReserveAtlas(float scale)
    {
        if (packed.Count > 0 || quality != Quality.Software) return;
        reserved = new((int)(UsualSize.Width * scale), (int)(UsualSize.Height * scale));
        // The canvas also allocates memory when it first makes an image.
        if (atlas == null) canvas.ToTemporaryImage(ClearedAtlas(reserved), reserved).Dispose();
    }

    private RenderTarget ClearedAtlas(SKSizeI used)
    {
        if (atlas == null || atlas.Width < used.Width || atlas.Height < used.Height)
        {
            var (width, height) = (Grown(atlas?.Width, used.Width), Grown(atlas?.Height, used.Height));
            Dispose();
            atlas = new(width, height, hasDepth: true, quality.Samples);
        }
        GL.Reset();
        atlas.Begin();
        // Only the upper left part that is used. OpenGL counts the rows from the bottom.
        GL.ClearPart(GL.ColorBufferBit | GL.DepthBufferBit, atlas.Height - used.Height - Gap, used.Width + Gap, used.Height + Gap);
        return atlas;

        // Slightly larger than needed, because effects grow from frame to frame.
        static int Grown(int? current, int needed)
        {
            if (needed <= current) return current.Value;
            int wanted = Math.Max(needed, (current ?? 0) * 3 / 2);
            int steps = (wanted + SizeStep - 1) / SizeStep;
            return steps * SizeStep;
        }
    }

    /// <summary>Renders a complete view in its current state. The caller disposes the result.</summary>
    public RenderTarget RenderWhole(RenderView view)
    {
        var whole = new RenderTarget((int)MathF.Round(view.Width), (int)MathF.Round(view.Height), hasDepth: true, quality.Samples);
        renderer.Draw(Collect(view, new DrawList()), view.Lens, view.Look, whole, inFog: false);
        return whole;
    }

    /// <summary>Frees an atlas that has become far too large. Call it before the views are rendered, because their images are lost.</summary>
    public void FreeUnused()
    {
        if (atlas == null) return;
        int width = Math.Max(needed.Width, reserved.Width) + SizeStep, height = Math.Max(needed.Height, reserved.Height) + SizeStep;
        if (width * height * 2 < atlas.Width * atlas.Height) Dispose();
    }

    public void Dispose()
    {
        atlasImage?.Dispose();
        atlas?.Dispose();
        (atlasImage, atlas) = (null, null);
    }

    /// <summary>Finds the visible part of each view and assigns it a position in the atlas.</summary>
    private void PackAtlas(float scale)
    {
        packed.Clear();
        needed = default;
        SKPointI next = default;
        // Removing entries while a dictionary is enumerated is allowed.
        foreach (var (view, cached) in views)
        {
            cached.AtlasPart = null;
            if (view.IsNullOrDestroyed() || frame - cached.LastUsed > FramesKept) views.Remove(view);
            else if (view.Object.IsActive) Pack(view, cached);
        }

        void Pack(RenderView view, CachedView cached)
        {
            int width = Math.Max(1, (int)MathF.Round(view.Width * scale)), height = Math.Max(1, (int)MathF.Round(view.Height * scale));
            var part = Coverage.Of(Collect(view, cached.DrawList), view.Lens, view.Look, width, height);
            view.Covered = new(part.Left / (float)width, part.Top / (float)height, part.Width / (float)width, part.Height / (float)height);
            if (part.Width <= 0 || part.Height <= 0) return;
            bool isRowFull = next.X > 0 && next.X + part.Width > RowWidth * scale;
            if (isRowFull) next = new(0, needed.Height + Gap);
            cached.AtlasPart = SKRectI.Create(next, part.Size);
            cached.FullArea = SKRectI.Create(next.X - part.Left, next.Y - part.Top, width, height);
            needed = new(Math.Max(needed.Width, next.X + part.Width), Math.Max(needed.Height, next.Y + part.Height));
            next.X += part.Width + Gap;
            packed.Add((view, cached));
        }
    }

    private DrawList Collect(RenderView view, DrawList list)
    {
        (list.FigureDetail, list.SceneryDetail) = (quality.PortraitDetail, quality.PortraitDetail);
        list.Collect(view);
        return list;
    }

    private sealed class CachedView
    {
        public readonly DrawList DrawList = new();

        /// <summary>The position of the visible part in the atlas; null when nothing is visible.</summary>
        public SKRectI? AtlasPart;

        /// <summary>The position that the whole view would have in the atlas.</summary>
        public SKRectI FullArea;

        /// <summary>The frame in which the view was last drawn.</summary>
        public int LastUsed;
    }
}
