namespace Toybox.Client;

/// <summary>Effects in the graphs of widgets. What arrives after its widget has gone is taken away again.</summary>
public static class Effects
{
    /// <summary>Plays an effect in a graph, through the wrapper of the last time if there is one.</summary>
    public static async Task<SceneObjectHost?> Play(string effect, UiGraph graph, SceneObjectHost? wrapper, float scale = 1, int ms = 0,
        float margin = SceneObjectHost.WideMargin)
    {
        // Content may not have drawn it yet.
        if (graph.IsDisposed || !AssetCatalog.Current.HasTemplate(effect)) return wrapper;
        if (wrapper is { IsDisposed: false }) Clear(wrapper);
        else wrapper = new(graph, margin);
        return await UIMgr.Ins.CreateVFX(effect, wrapper, new(scale), ms);
    }

    public static void Clear(SceneObjectHost? wrapper)
    {
        if (wrapper is not { IsDisposed: false, Content: { } shown }) return;
        wrapper.Content = null;
        shown.Destroy();
    }
}
