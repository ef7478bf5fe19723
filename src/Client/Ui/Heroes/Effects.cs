namespace Toybox.Client;

/// <summary>Plays effects inside widgets. An effect that arrives after its widget has gone is removed.</summary>
public static class Effects
{
    /// <summary>Plays an effect in a graph. Reuses the host of the previous effect if there is one.</summary>
    /// <param name="ms">How long the effect is shown; 0 for no limit.</param>
    public static async Task<SceneObjectHost?> Play(string effect, UiGraph graph, SceneObjectHost? host, float scale = 1, int ms = 0,
        float margin = SceneObjectHost.WideMargin)
    {
        // An effect that doesn't exist is left out.
        if (graph.IsDisposed || !AssetCatalog.Current.HasTemplate(effect)) return host;
        if (host is { IsDisposed: false }) Clear(host);
        else host = new(graph, margin);
        return await UIMgr.Ins.CreateVFX(effect, host, new(scale), ms);
    }

    public static void Clear(SceneObjectHost? host)
    {
        if (host is not { IsDisposed: false, Content: { } shown }) return;
        host.Content = null;
        shown.Destroy();
    }
}
