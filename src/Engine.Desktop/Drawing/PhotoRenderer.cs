using System.Diagnostics;
using SkiaSharp;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Renders the photos of models that the interface asks for, and caches them. Requests wait in a queue, from which each frame
/// takes a few. When the cache is full, photos that nobody has asked for lately are removed.
/// </summary>
internal sealed class PhotoRenderer(SceneRenderer renderer, IScreenCanvas canvas, Quality quality) : IImageSource, IDisposable
{
    private const long MaxCachedPixels = 4_000_000;
    private const int FramesPhotosAreKept = 300, FramesTargetsAreKept = 30;

    // While the frames are busy, photos wait for this many frames at most.
    private const int MaxFramesWaited = 3;

    // The number of models that are built on other threads at the same time.
    private const int MaxModelsInQueue = 4;

    // No further photo is begun in a frame after this time.
    private static readonly TimeSpan TimePerFrame = TimeSpan.FromMilliseconds(4);

    private readonly Dictionary<string, CachedPhoto> cache = [];

    // Photos are first rendered into these, at twice their size.
    private readonly Dictionary<(int Width, int Height), RenderTarget> targets = [];

    // A photo first waits as a request, then in the render queue while its model is built.
    private readonly Queue<(string Name, Photo Photo)> requests = new();
    private readonly Queue<(string Name, Photo Photo, Task<PhotoPart[]> Model)> renderQueue = new();
    private readonly DrawList list = new();
    private readonly ShaderProgram copy = new("screen", attributes: [], "COPY");

    // A vertex array without vertices, which GL.DrawFullScreen needs.
    private readonly int emptyArray = GL.NewVertexArray();
    private long cachedPixels;

    // The number of the current frame, the frame in which a photo was last rendered, and how many frames the photos have waited.
    private int frame, lastRendered, framesWaited;

    public event Action<string>? Ready;

    public LiveViews Views { get; } = new(renderer, canvas, quality);

    public bool Has(string name) => cache.ContainsKey(name) || PhotoBook.Current.Find(name) != null;

    /// <summary>The image of a photo. If there is none yet, the call requests the photo and returns null.</summary>
    public SKImage? Find(string name)
    {
        if (cache.TryGetValue(name, out var cached))
        {
            cached.LastUsed = frame;
            return cached.Image;
        }
        if (name.Length == 0 || PhotoBook.Current.Find(name) is not { } photo) return null;
        // An entry without an image, so that the photo isn't requested twice.
        cache[name] = new CachedPhoto { LastUsed = frame };
        requests.Enqueue((name, photo));
        return null;
    }

    public LivePicture? Find(RenderView view) => Views.Find(view);

    /// <summary>Renders some of the requested photos. Called once in each frame, before the interface is drawn.</summary>
    /// <param name="isBusy">Whether the frame already has much to do. The photos then wait, but not for long.</param>
    public void RenderSome(bool isBusy)
    {
        frame++;
        framesWaited = isBusy && framesWaited < MaxFramesWaited ? framesWaited + 1 : 0;
        if (framesWaited == 0) RenderBuiltModels();
        if (cachedPixels > MaxCachedPixels) RemoveUnusedPhotos();
        if (frame - lastRendered > FramesTargetsAreKept) FreeTargets();
    }

    private void RenderBuiltModels()
    {
        long started = Stopwatch.GetTimestamp();
        while (NextModel() is { IsCompleted: true } && Stopwatch.GetElapsedTime(started) < TimePerFrame) RenderNext();
    }

    /// <summary>Compiles the shader before it is needed.</summary>
    public void WarmUp() => copy.Use();

    /// <summary>Renders all requested photos, however long that takes.</summary>
    public void RenderAll()
    {
        while (NextModel() != null) RenderNext();
    }

    /// <summary>The model at the head of the render queue, which is filled up from the requests.</summary>
    private Task? NextModel()
    {
        while (renderQueue.Count < MaxModelsInQueue && requests.TryDequeue(out var next))
            renderQueue.Enqueue((next.Name, next.Photo, Task.Run(() => BuildModel(next.Photo))));
        return renderQueue.TryPeek(out var first) ? first.Model : null;
    }

    private void RenderNext()
    {
        var (name, photo, model) = renderQueue.Dequeue();
        var cached = cache.GetValueOrDefault(name);
        // While the photo waited, its entry may have been removed from the cache, or requested and rendered a second time.
        if (cached == null || cached.Image != null) return;
        bool isRendered = Guard.Run("photo of " + name, () => Render(photo, model.GetAwaiter().GetResult(), cached));
        if (isRendered) Ready?.Invoke(name);
    }

    private void Render(Photo photo, PhotoPart[] parts, CachedPhoto cached)
    {
        lastRendered = frame;
        list.Clear();
        // The new renderers only provide the default material.
        foreach (var part in parts) list.Solids.Add(new(new MeshRenderer(), part.Mesh, part.Place, part.Joints, Distance: 0));

        // Rendered at twice its size and scaled down: four pixels become one, which smooths the edges.
        var size = (Width: photo.Width * 2, Height: photo.Height * 2);
        if (!targets.TryGetValue(size, out var large)) targets[size] = large = new(size.Width, size.Height, hasDepth: true);
        renderer.Draw(list, LensOf(photo), photo.Look, large, inFog: false);

        var small = new RenderTarget(photo.Width, photo.Height, hasDepth: false);
        small.Begin();
        GL.Disable(GL.DepthTest);
        GL.Disable(GL.Blend);
        copy.Use();
        GL.BindTexture(unit: 0, large.Texture);
        GL.DrawFullScreen(emptyArray);

        cached.Image = canvas.ToImage(small);
        cachedPixels += photo.Width * photo.Height;
        // The models were only built for this photo.
        foreach (var part in parts) renderer.Meshes.Remove(part.Mesh);
    }

    private static Lens LensOf(Photo photo) =>
        Lens.Perspective(photo.Eye, photo.Target, photo.FieldOfView, photo.Width / (float)photo.Height, near: .5f, far: 60);

    private static PhotoPart[] BuildModel(Photo photo)
    {
        var parts = photo.Model();
        var fit = photo.Fill > 0 ? Fit(parts, photo, LensOf(photo)) : Matrix4x4.Identity;
        return [.. parts.Select(part => part with { Place = part.Place * fit })];
    }

    /// <summary>Moves the model to the middle of the photo and scales it to fill its share.</summary>
    private static Matrix4x4 Fit(IReadOnlyList<PhotoPart> parts, Photo photo, Lens lens)
    {
        var forward = Vector3.Normalize(photo.Target - photo.Eye);
        // The corners of the model as the lens sees it: x to the right, y up, z away from the eye.
        Vector3 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (var part in parts)
            foreach (var vertex in part.Mesh.Vertices)
            {
                int joint = (int)MathF.Round(vertex.Joint);
                var posed = part.Joints == null ? vertex.Position : Vector3.Transform(vertex.Position, part.Joints[joint]);
                var at = Vector3.Transform(posed, part.Place);
                var seen = new Vector3(Vector3.Dot(at, lens.Right), Vector3.Dot(at, lens.Up), Vector3.Dot(at, forward));
                low = Vector3.Min(low, seen);
                high = Vector3.Max(high, seen);
            }
        Vector3 middle = (low + high) / 2, size = high - low;
        float halfAngle = photo.FieldOfView / 2 * MathF.PI / 180;
        float visibleHeight = 2 * Vector3.Distance(photo.Eye, photo.Target) * MathF.Tan(halfAngle);
        // The height that the photo must have to show the whole model, also if the model is wider than high.
        float neededHeight = Math.Max(size.Y, size.X * photo.Height / photo.Width);
        float scale = visibleHeight * photo.Fill / Math.Max(1e-4f, neededHeight);
        return Matrix4x4.CreateTranslation(-(lens.Right * middle.X + lens.Up * middle.Y + forward * middle.Z))
            * Matrix4x4.CreateScale(scale) * Matrix4x4.CreateTranslation(photo.Target);
    }

    private void RemoveUnusedPhotos()
    {
        var unused = cache.Where(entry => frame - entry.Value.LastUsed > FramesPhotosAreKept).OrderBy(entry => entry.Value.LastUsed);
        foreach (var (name, old) in unused.ToArray())
        {
            // Some space is left, so that the next photo doesn't fill the cache again.
            if (cachedPixels < MaxCachedPixels * 3 / 4) return;
            if (old.Image != null) cachedPixels -= old.Image.Width * old.Image.Height;
            old.Dispose();
            cache.Remove(name);
        }
    }

    /// <summary>Removes all photos. The interface then requests those that it shows.</summary>
    public void Forget()
    {
        foreach (var cached in cache.Values) cached.Dispose();
        cache.Clear();
        cachedPixels = 0;
    }

    /// <summary>Frees what is only needed while photos are rendered.</summary>
    public void FreeUnused()
    {
        FreeTargets();
        Views.FreeUnused();
    }

    // The target for a whole figure takes over 10 MB.
    private void FreeTargets()
    {
        foreach (var target in targets.Values) target.Dispose();
        targets.Clear();
    }

    public void Dispose()
    {
        foreach (var cached in cache.Values) cached.Dispose();
        Views.Dispose();
        FreeUnused();
        copy.Dispose();
        GL.DeleteVertexArray(emptyArray);
    }

    /// <summary>The image is null until the photo was rendered.</summary>
    private sealed class CachedPhoto : IDisposable
    {
        public SKImage? Image;

        /// <summary>The frame in which the photo was last asked for.</summary>
        public int LastUsed;

        public void Dispose()
        {
            Image?.Dispose();
            Image = null;
        }
    }
}
