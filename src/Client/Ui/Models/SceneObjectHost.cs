namespace Toybox.Client;

/// <summary>
/// Shows one 3D object in a graph, at the graph's place in the drawing order. One unit is one pixel,
/// and the object's origin is at the graph's centre. The object may extend beyond the graph's box.
/// </summary>
public sealed class SceneObjectHost
{
    /// <summary>Enough room for large models and effects, in pixels.</summary>
    public const float WideMargin = 320;

    private readonly RenderView view;
    private SceneObject? content;

    /// <param name="margin">How far the object may extend beyond the box. This whole area is rendered every frame.</param>
    public SceneObjectHost(UiGraph graph, float margin = WideMargin)
    {
        Graph = graph;
        if (graph.View is { } previousView && !previousView.Object.IsNullOrDestroyed()) previousView.Object.Destroy();
        HostObject = new SceneObject("SceneObjectHost");
        HostObject.KeepAcrossScenes();
        // Without a field of view, the projection is parallel.
        view = HostObject.Add(new RenderView { FieldOfView = 0 });
        graph.ViewMargin = margin;
        Fit();
        graph.Resized.Add(Fit);
        graph.View = view;
    }

    public UiGraph Graph { get; }

    /// <summary>The host's own object, the parent of the shown one.</summary>
    public SceneObject HostObject { get; }

    public bool IsDisposed => HostObject.IsDestroyed || Graph.IsDisposed;

    /// <summary>The shown object. Setting another one neither removes nor destroys the previous one.</summary>
    public SceneObject? Content
    {
        get => content.IsNullOrDestroyed() ? null : content;
        set
        {
            content = value;
            value?.SetParent(HostObject, keepLocalPose: true);
            // Without an object, nothing is rendered: an empty picture would cost as much as a full one.
            HostObject.Active = value != null;
            // The same view as before: setting it again makes the graph redraw itself.
            Graph.View = view;
        }
    }

    /// <summary>Disposes the graph, and destroys the shown object.</summary>
    public void Dispose()
    {
        if (!Graph.IsDisposed) Graph.Dispose();
        HostObject.Destroy();
    }

    private void Fit()
    {
        (view.Width, view.Height) = (Graph.width + 2 * Graph.ViewMargin, Graph.height + 2 * Graph.ViewMargin);
        view.Origin = new(view.Width / 2, view.Height / 2);
        // This camera looks along +z, so the sun shines from the opposite side. The outline is about two pixels wide at every size.
        view.Look = new SceneLook { Sun = new(.42f, .62f, -.80f), Ink = 1.1f / view.Height };
    }
}
