namespace Toybox.Client;

/// <summary>
/// Hosts one 3D object in a graph, at its place among the other elements. One unit is one pixel; the object's own middle
/// lies in the middle of the graph. It may reach beyond the graph's box.
/// </summary>
public sealed class GoWrapper
{
    public const float WideMargin = 320;

    private readonly RenderView view;
    private SceneObject? target;

    /// <param name="margin">How far it may reach beyond the box. All of that is rendered in every frame.</param>
    public GoWrapper(UiGraph graph, float margin = WideMargin)
    {
        this.graph = graph;
        if (graph.view is { } before && !before.Object.IsGone()) before.Object.Destroy();
        holder = new SceneObject("GoWrapper");
        holder.Survive();
        view = holder.Add(new RenderView { FieldOfView = 0 });
        graph.viewMargin = margin;
        Fit();
        graph.onSizeChanged.Add(Fit);
        graph.view = view;
    }

    public UiGraph graph { get; }

    /// <summary>The wrapper's own object, above what it shows.</summary>
    public SceneObject holder { get; }

    public bool isDisposed => holder.IsDestroyed || graph.isDisposed;

    /// <summary>What is shown. The one before is left to whoever put it there.</summary>
    public SceneObject? wrapTarget
    {
        get => target.IsGone() ? null : target;
        set
        {
            target = value;
            value?.SetParent(holder, keepLocalPose: true);
            // An empty picture costs as much as a full one.
            holder.Active = value != null;
            graph.view = view;
        }
    }

    /// <summary>Ends the graph and all that hangs in the wrapper.</summary>
    public void Dispose()
    {
        if (!graph.isDisposed) graph.Dispose();
        holder.Destroy();
    }

    private void Fit()
    {
        (view.Width, view.Height) = (graph.width + 2 * graph.viewMargin, graph.height + 2 * graph.viewMargin);
        view.Origin = new(view.Width / 2, view.Height / 2);
        // The viewer stands on the other side than in the world; the ink line is about two pixels wide at every size.
        view.Look = new SceneLook { Sun = new(.42f, .62f, -.80f), Ink = 1.1f / view.Height };
    }
}
