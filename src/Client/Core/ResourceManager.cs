namespace Toybox.Client;

/// <summary>
/// Preloads groups of templates, makes objects of them, and loads the first scenes. A group
/// has a label, which says what the templates are for. A template is a scene object that can be copied.
/// </summary>
public sealed class ResourceManager
{
    public static ResourceManager inst => GameContext.Current.Get<ResourceManager>();

    /// <summary>The preloaded templates, by name. Objects can also be created without preloading.</summary>
    public Dictionary<string, SceneTemplate> assetDictionary = [];

    /// <summary>Called after <see cref="assetsLoadCompleted"/>.</summary>
    public Action? loadingFinish;

    public void init() => assetDictionary = [];

    // The unnamed callbacks are never called: await the task instead.
    public Task LoadLabelAssets(string label, Action? _ = null)
    {
        Log.Info(label);
        return AssetCatalog.Current.LoadLabel(label, assetLoadCompleted);
    }

    /// <summary>Only writes the label to the log, because all assets come with the game.</summary>
    public Task DownloadAssets(string label)
    {
        Log.Info(label);
        return AssetCatalog.Current.DownloadLabel(label);
    }

    /// <summary>Loads a scene, which takes the place of all others.</summary>
    public Task LoadLabelScene(string label, Action? _ = null) => SceneWorld.Current.Load(label, additive: false).Task;

    public Task<SceneObject> instantiateObject(string key) => AssetCatalog.Current.LoadObject(key);

    /// <summary>Keeps a template that was loaded, and shows its name on the loading screen.</summary>
    public void assetLoadCompleted(SceneTemplate template)
    {
        if (!assetDictionary.TryAdd(template.Name, template)) return;
        Log.Info("资源加载成功：" + template.Name);
        LoadingManager.inst.loadingName = template.Name;
    }

    /// <summary>Nothing calls it. The same for a whole group, without the loading screen.</summary>
    public void assetsLoadCompleted(IEnumerable<SceneTemplate>? loaded)
    {
        if (loaded == null) return;
        foreach (var template in loaded) assetDictionary.TryAdd(template.Name, template);
        loadingFinish?.Invoke();
    }
}
