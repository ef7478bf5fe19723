namespace Toybox.Client;

/// <summary>A large preview of one model, rendered by a separate camera and shown in a graph. The graph destroys the camera with itself.</summary>
public sealed class RenderImage
{
    private const string CameraTemplate = "RenderTexture/RenderImageCamera";

    private readonly UiGraph holder;
    private readonly SceneObject camera;
    private int latestRequest;

    public RenderImage(UiGraph holder)
    {
        this.holder = holder;
        camera = AssetCatalog.Current.Make(CameraTemplate);
        camera.KeepAcrossScenes();
        // Far above the scene, so that the other cameras don't see the model.
        camera.Position = new(0, 1000, 0);
        modelRoot = camera.Find("RenderImage/model_root")!;
        var view = camera.Get<RenderView>()!;
        void Fit() => (view.Width, view.Height) = (MathF.Truncate(holder.width), MathF.Truncate(holder.height));
        Fit();
        // Screens are resized to the canvas after they have been opened.
        holder.Resized.Add(Fit);
        holder.View = view;
        // The preview is paused while it isn't visible.
        camera.Active = holder.IsOnStage;
        holder.EnteredStage.Add(Show);
        holder.LeftStage.Add(Hide);
    }

    public SceneObject modelRoot { get; }
    public SceneObject? model { get; private set; }
    public bool IsGone => camera.IsDestroyed || holder.IsDisposed;

    /// <summary>Converts points in the model root's space to positions in the graph's parent, as the camera and the graph are now.</summary>
    public Func<Vector3, Vector2> Projection()
    {
        var lens = holder.View!.Lens;
        var rootToWorld = modelRoot.World;
        var (graphSize, graphPosition) = (holder.Size, holder.Position);
        return point =>
        {
            // The lens gives coordinates from -1 to 1, with y upwards.
            var onLens = lens.Project(Vector3.Transform(point, rootToWorld));
            return graphPosition + graphSize * new Vector2(1 + onLens.X, 1 - onLens.Y) / 2;
        };
    }

    /// <summary>Shows another model. Returns false when a later call has replaced this one, or when the screen has closed.</summary>
    public async Task<bool> LoadModel(string url, Vector3 offset)
    {
        int request = ++latestRequest;
        var loaded = await AssetCatalog.Current.LoadObject(url);
        if (request != latestRequest || IsGone)
        {
            loaded.Destroy();
            return false;
        }
        model?.Destroy();
        model = loaded;
        model.SetParent(modelRoot, keepLocalPose: true);
        model.Position = offset;
        return true;
    }

    private void Show()
    {
        if (!IsGone) camera.Active = true;
    }

    private void Hide()
    {
        if (!IsGone) camera.Active = false;
    }
}
