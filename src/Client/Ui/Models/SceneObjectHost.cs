namespace Toybox.Client;

/// <summary>
/// Hosts one 3D object in a graph, at its place among the other elements. One unit is one pixel; the object's own middle
/// lies in the middle of the graph. It may reach beyond the graph's box.
/// </summary>
public sealed class SceneObjectHost
{
    public const float WideMargin = 320;

    private readonly RenderView view;
    private SceneObject? content;

    /// <param name="margin">How far it may reach beyond the box. All of that is rendered in every frame.</param>
    public SceneObjectHost(UiGraph graph, float margin = WideMargin)
    {
        Graph = graph;
        if (graph.View is { } before && !before.Object.IsGone()) before.Object.Destroy();
        HostObject = new SceneObject("SceneObjectHost");
        HostObject.KeepAcrossScenes();
        view = HostObject.Add(new RenderView { FieldOfView = 0 });
        graph.ViewMargin = margin;
        Fit();
        graph.Resized.Add(Fit);
        graph.View = view;
    }

    public UiGraph Graph { get; }

    /// <summary>The host's own object. What is shown hangs below it.</summary>
    public SceneObject HostObject { get; }

    public bool IsDisposed => HostObject.IsDestroyed || Graph.IsDisposed;

    /// <summary>What is shown. The one before is left to whoever put it there.</summary>
    public SceneObject? Content
    {
        get => content.IsGone() ? null : content;
        set
        {
            content = value;
            value?.SetParent(HostObject, keepLocalPose: true);
            // An empty picture costs as much as a full one.
            HostObject.Active = value != null;
            Graph.View = view;
        }
    }

    /// <summary>Ends the graph, and the object that is shown in it.</summary>
    public void Dispose()
    {
        if (!Graph.IsDisposed) Graph.Dispose();
        HostObject.Destroy();
    }

    private void Fit()
    {
        (view.Width, view.Height) = (Graph.width + 2 * Graph.ViewMargin, Graph.height + 2 * Graph.ViewMargin);
        view.Origin = new(view.Width / 2, view.Height / 2);
        // The eye looks along +z here, so the sun shines from the other side. The ink line is about two pixels wide at every size.
        view.Look = new SceneLook { Sun = new(.42f, .62f, -.80f), Ink = 1.1f / view.Height };
    }
}
