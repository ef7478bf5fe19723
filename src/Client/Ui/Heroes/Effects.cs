namespace Toybox.Client;

/// <summary>Effects in the graphs of widgets. What arrives after its widget has gone is taken away again.</summary>
public static class Effects
{
    /// <summary>Plays an effect in a graph, through the host of the last effect if there is one.</summary>
    public static async Task<SceneObjectHost?> Play(string effect, UiGraph graph, SceneObjectHost? host, float scale = 1, int ms = 0,
        float margin = SceneObjectHost.WideMargin)
    {
        // Content may not have drawn it yet.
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
