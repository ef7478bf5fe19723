namespace Toybox.Client;

// Models and effects on screens, and UI elements that follow objects in the 3D world.
public sealed partial class UIMgr
{
    // The light is an empty object by now, because every view has its own light.
    private const string ShowClip = "UIShow", Light = "heroLight";
    // In a graph, one unit is one pixel, so models must be enlarged.
    private const float ModelScale = 100;

    /// <summary>One preview for each graph, until the graph is disposed.</summary>
    public readonly Dictionary<UiGraph, RenderImage> RenderImageDic = [];

    /// <summary>Shows a large model in the centre of a graph; the offset is ignored. Of several quick calls, only the last one counts.</summary>
    public async Task<RenderImage> CreateModel3D(string model, UiGraph root, Vector3 offset)
    {
        bool isNew = !RenderImageDic.TryGetValue(root, out var image) || image.IsGone;
        if (isNew)
        {
            foreach (var gone in RenderImageDic.Where(static entry => entry.Value.IsGone).ToArray()) RenderImageDic.Remove(gone.Key);
            image = RenderImageDic[root] = new RenderImage(root);
        }
        if (!await image!.LoadModel(model, Vector3.Zero)) return image;
        var go = image.model!;
        // Replaces the previous model within one frame. A gap between them would flash when the player taps through many heroes.
        go.Get<Animator>()?.Play(ShowClip);
        if (isNew) AssetCatalog.Current.Make(Light, go);
        return image;
    }

    /// <summary>Plays an effect at the centre of a preview's model; the position is ignored.</summary>
    /// <param name="time">How long the effect is shown, in milliseconds; 0 for no limit. The same applies to all methods below.</param>
    public async Task<SceneObject> CreateVFX3D(string model, Vector3 pos, Vector3 scale, RenderImage img, int time = 0)
    {
        var go = await AssetCatalog.Current.LoadObject(model);
        scaleChild(go, scale);
        if (img.IsGone || img.model.IsNullOrDestroyed())
        {
            go.Destroy();
            return go;
        }
        go.SetParent(img.model, keepLocalPose: true);
        go.Position = Vector3.Zero;
        if (time > 0) destroyAfter(go, time).Forget();
        return go;
    }

    /// <summary>Shows a model in a graph, among the other elements.</summary>
    /// <param name="zOrder">The model's distance from the camera. It doesn't change its size or the drawing order of elements.</param>
    public async Task<SceneObjectHost> CreateModel(string model, UiGraph root, int zOrder = 4000)
    {
        var host = new SceneObjectHost(root);
        await CreateModel(model, host, zOrder);
        if (!host.IsDisposed) AssetCatalog.Current.Make(Light, host.HostObject);
        return host;
    }

    /// <summary>Shows a model in an existing host. Its previous content isn't destroyed.</summary>
    public async Task<SceneObjectHost> CreateModel(string model, SceneObjectHost host, int zOrder = 4000)
    {
        if (await LoadInto(model, host, new(ModelScale), zOrder, isEffect: false) is not { } go) return host;
        // The clip starts in the next frame.
        await GameTask.Delay(1);
        if (!go.IsNullOrDestroyed()) go.Get<Animator>()?.Play(ShowClip);
        return host;
    }

    /// <summary>Plays an effect at a point of the canvas, measured from its lower left corner.</summary>
    public Task<SceneObjectHost> CreateVFX(string model, Vector2 pos, Vector3 scale, int time = 0, int zOrder = 4000) =>
        PlayOnTop(model, new(pos.X, GameScreen.Current.Height - pos.Y), scale, time, zOrder);

    /// <summary>Plays an effect over an element.</summary>
    public Task<SceneObjectHost> CreateVFX(string model, UiObject root, Vector3 scale, Vector2 offset, int time = 0, int zOrder = 4000) =>
        PlayOnTop(model, root.ToCanvas(Vector2.Zero) + offset, scale, time, zOrder);

    /// <summary>Plays an effect in a graph.</summary>
    public Task<SceneObjectHost> CreateVFX(string model, UiGraph root, Vector3 scale, int time = 0, int zOrder = 4000) =>
        CreateVFX(model, new SceneObjectHost(root), scale, time, zOrder);

    /// <summary>Plays an effect in a host, replacing its content.</summary>
    public async Task<SceneObjectHost> CreateVFX(string model, SceneObjectHost host, Vector3 scale, int time = 0, int zOrder = 4000)
    {
        if (await LoadInto(model, host, scale, zOrder, isEffect: true) is { } go && time > 0) destroyAfter(go, time).Forget();
        return host;
    }

    public async Task destroyAfter(SceneObject go, int delay)
    {
        await GameTask.Delay(delay);
        if (!go.IsNullOrDestroyed()) go.Destroy();
    }

    public async Task destroyAfter(SceneObjectHost host, int delay)
    {
        await GameTask.Delay(delay);
        host.Dispose();
    }

    /// <summary>Sets the scale of an object and of all its children, so nested parts are scaled twice.</summary>
    public void scaleChild(SceneObject go, Vector3 scale)
    {
        go.Scale = scale;
        foreach (var child in go.Children) scaleChild(child, scale);
    }

    /// <summary>Moves the centre of an element to where a camera sees an object.</summary>
    public void bindImgToGo(UiObject img, SceneObject go, Camera camera) => bindUiToObject(img, go, camera, Vector2.Zero);

    public void bindUiToObject(UiObject obj, SceneObject go, Camera camera, Vector2 offset)
    {
        // Measured from the lower left corner of the screen.
        var onScreen = camera.WorldToScreen(go.WorldPosition);
        var centre = new Vector2(onScreen.X, GameScreen.Current.Height - onScreen.Y);
        obj.SetPosition(centre.X - obj.width / 2 + offset.X, centre.Y - obj.height / 2 + offset.Y);
    }

    private async Task<SceneObjectHost> PlayOnTop(string model, Vector2 at, Vector3 scale, int time, int zOrder)
    {
        var graph = new UiGraph { touchable = false };
        graph.SetPosition(at.X, at.Y);
        UiRoot.Ins.AddChild(graph);
        var host = new SceneObjectHost(graph);
        try
        {
            await LoadInto(model, host, scale, zOrder, isEffect: true);
        }
        catch
        {
            host.Dispose();
            throw;
        }
        if (time > 0) destroyAfter(host, time).Forget();
        return host;
    }

    /// <summary>Loads an object as the host's content. Returns null when the host was disposed while the object was loading.</summary>
    private async Task<SceneObject?> LoadInto(string model, SceneObjectHost host, Vector3 scale, int zOrder, bool isEffect)
    {
        var go = await AssetCatalog.Current.LoadObject(model);
        if (host.IsDisposed)
        {
            go.Destroy();
            return null;
        }
        go.Position = new(0, 0, zOrder);
        if (isEffect)
        {
            scaleChild(go, scale);
            // Turns effects so that their front is visible and +x points to the right, as in the world.
            go.Angles = new(0, 180, 0);
            host.Content?.Destroy();
        }
        else go.Scale = scale;
        host.Content = go;
        return go;
    }
}
