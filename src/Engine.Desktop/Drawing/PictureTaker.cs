using System.Diagnostics;
using SkiaSharp;
using Toybox.Desktop.Gl;
using Toybox.UiKit.Drawing;

namespace Toybox.Desktop.Drawing;

/// <summary>
/// Takes the photographs that the interface asks for, a few in each frame, and the live views. Pictures that nobody has
/// asked for in a while make room when there are many.
/// </summary>
internal sealed class PictureTaker(SceneDrawer drawer, IScreenCanvas canvas, Quality quality) : IImageSource, IDisposable
{
    private const long MostPixels = 4_000_000;
    private const int FramesKept = 300, FramesNegativesKept = 30, MostFramesWaited = 3;

    // So many models are built beside the game at a time.
    private const int MostSitters = 4;

    private static readonly TimeSpan TimeForPhotos = TimeSpan.FromMilliseconds(4);

    private readonly Dictionary<string, Taken> photos = [];
    private readonly Dictionary<(int Width, int Height), Picture> negatives = [];
    private readonly Queue<(string Name, Photo Photo)> wanted = new();
    private readonly Queue<(string Name, Photo Photo, Task<PhotoPart[]> Model)> sitters = new();
    private readonly DrawList list = new();
    private readonly ShaderProgram copy = new("screen", [], "COPY");
    private readonly int emptyArray = GL.NewVertexArray();
    private long pixels;
    private int frame, takenAt, framesWaited;

    public event Action<string>? Ready;

    public LiveViews Views { get; } = new(drawer, canvas, quality);

    public int Count => photos.Count;

    public bool Has(string name) => photos.ContainsKey(name) || PhotoBook.Current.Find(name) != null;

    public SKImage? Find(string name)
    {
        if (photos.TryGetValue(name, out var taken))
        {
            taken.AskedAt = frame;
            return taken.Image;
        }
        if (name.Length == 0 || PhotoBook.Current.Find(name) is not { } photo) return null;
        photos[name] = new() { AskedAt = frame };
        wanted.Enqueue((name, photo));
        return null;
    }

    public LivePicture? Find(RenderView view) => Views.Find(view);

    /// <summary>Takes some of the wanted photographs. Comes once in each frame, before the interface is drawn.</summary>
    /// <param name="isBusy">The frame has enough to do, so they wait; but not for long.</param>
    public void TakeSome(bool isBusy)
    {
        frame++;
        framesWaited = isBusy && framesWaited < MostFramesWaited ? framesWaited + 1 : 0;
        if (framesWaited == 0) TakeReadyPhotos();
        if (pixels > MostPixels) LetGo();
        if (frame - takenAt > FramesNegativesKept) FreeNegatives();
    }

    private void TakeReadyPhotos()
    {
        long started = Stopwatch.GetTimestamp();
        while (NextSitter() is { IsCompleted: true } && Stopwatch.GetElapsedTime(started) < TimeForPhotos) TakeNext();
    }

    public void Rehearse() => copy.Use();

    public void TakeAllPhotos()
    {
        while (NextSitter() != null) TakeNext();
    }

    private Task? NextSitter()
    {
        while (sitters.Count < MostSitters && wanted.TryDequeue(out var next)) sitters.Enqueue((next.Name, next.Photo, Task.Run(() => Seat(next.Photo))));
        return sitters.TryPeek(out var first) ? first.Model : null;
    }

    private void TakeNext()
    {
        var (name, photo, model) = sitters.Dequeue();
        if (photos.GetValueOrDefault(name) is not { Image: null } taken) return;
        if (Guard.Run("photograph of " + name, () => Take(photo, model.GetAwaiter().GetResult(), taken))) Ready?.Invoke(name);
    }

    private void Take(Photo photo, PhotoPart[] parts, Taken taken)
    {
        takenAt = frame;
        list.Clear();
        foreach (var part in parts) list.Solids.Add(new(new MeshRenderer(), part.Mesh, part.Place, part.Joints, 0));
        int width = photo.Width * 2, height = photo.Height * 2;
        if (!negatives.TryGetValue((width, height), out var negative)) negatives[(width, height)] = negative = new(width, height, hasDepth: true);
        drawer.Draw(list, LensOf(photo), photo.Look, negative, inFog: false);
        var print = new Picture(photo.Width, photo.Height, hasDepth: false);
        // Drawn at half its size, four pixels become one: that is the smoothing.
        print.Begin();
        GL.Disable(GL.DepthTest);
        GL.Disable(GL.Blend);
        copy.Use();
        GL.BindTexture(0, negative.Texture);
        GL.BindVertexArray(emptyArray);
        GL.DrawArrays(3);
        taken.Image = canvas.Adopt(print);
        pixels += photo.Width * photo.Height;
        foreach (var part in parts) drawer.Meshes.Forget(part.Mesh);
    }

    private static Lens LensOf(Photo photo) => Lens.Perspective(photo.Eye, photo.Target, photo.FieldOfView, photo.Width / (float)photo.Height, .5f, 60);

    private static PhotoPart[] Seat(Photo photo)
    {
        var parts = photo.Model();
        var fit = photo.Fill > 0 ? Fit(parts, photo, LensOf(photo)) : Matrix4x4.Identity;
        return [.. parts.Select(part => part with { Place = part.Place * fit })];
    }

    /// <summary>Moves the model to the middle of the picture and scales it to fill its share.</summary>
    private static Matrix4x4 Fit(IReadOnlyList<PhotoPart> parts, Photo photo, Lens lens)
    {
        Vector3 forward = Vector3.Normalize(photo.Target - photo.Eye), low = new(float.MaxValue), high = new(float.MinValue);
        foreach (var part in parts)
            foreach (var vertex in part.Mesh.Vertices)
            {
                var at = Vector3.Transform(part.Joints == null ? vertex.Position : Vector3.Transform(vertex.Position, part.Joints[(int)(vertex.Joint + .5f)]), part.Place);
                var seen = new Vector3(Vector3.Dot(at, lens.Right), Vector3.Dot(at, lens.Up), Vector3.Dot(at, forward));
                low = Vector3.Min(low, seen);
                high = Vector3.Max(high, seen);
            }
        Vector3 middle = (low + high) / 2, size = high - low;
        float room = Vector3.Distance(photo.Eye, photo.Target) * MathF.Tan(photo.FieldOfView * MathF.PI / 360) * photo.Fill;
        float scale = 2 * room / Math.Max(1e-4f, Math.Max(size.Y, size.X * photo.Height / photo.Width));
        return Matrix4x4.CreateTranslation(-(lens.Right * middle.X + lens.Up * middle.Y + forward * middle.Z))
            * Matrix4x4.CreateScale(scale) * Matrix4x4.CreateTranslation(photo.Target);
    }

    private void LetGo()
    {
        foreach (var (name, old) in photos.Where(entry => frame - entry.Value.AskedAt > FramesKept).OrderBy(entry => entry.Value.AskedAt).ToArray())
        {
            if (pixels < MostPixels * 3 / 4) return;
            if (old.Image != null) pixels -= old.Image.Width * old.Image.Height;
            old.Dispose();
            photos.Remove(name);
        }
    }

    /// <summary>Frees what is only needed while photographs are taken.</summary>
    public void Tidy()
    {
        FreeNegatives();
        Views.Tidy();
    }

    // That of a whole figure is over 10 MB.
    private void FreeNegatives()
    {
        foreach (var negative in negatives.Values) negative.Dispose();
        negatives.Clear();
    }

    public void Dispose()
    {
        foreach (var taken in photos.Values) taken.Dispose();
        Views.Dispose();
        Tidy();
        copy.Dispose();
        GL.DeleteVertexArray(emptyArray);
    }

    private sealed class Taken : IDisposable
    {
        public SKImage? Image;
        public int AskedAt;

        public void Dispose()
        {
            Image?.Dispose();
            Image = null;
        }
    }
}
