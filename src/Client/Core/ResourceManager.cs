namespace Toybox.Client;

/// <summary>Preloads groups of templates, makes objects of them, and loads the first scenes.</summary>
public sealed class ResourceManager
{
    public static ResourceManager inst => GameContext.Current.Get<ResourceManager>();

    /// <summary>The preloaded templates. Objects can also be created without preloading.</summary>
    public Dictionary<string, SceneTemplate> assetDictionary = [];

    public Action? loadingFinish;

    public void init() => assetDictionary = [];

    public Task LoadLabelAssets(string label, Action? _ = null)
    {
        Log.Info(label);
        return AssetCatalog.Current.LoadLabel(label, assetLoadCompleted);
    }

    public Task DownloadAssets(string label)
    {
        Log.Info(label);
        return AssetCatalog.Current.DownloadLabel(label);
    }

    /// <summary>The scene takes the place of all others.</summary>
    public Task LoadLabelScene(string label, Action? _ = null) => SceneWorld.Current.Load(label, additive: false).Task;

    public Task<SceneObject> instantiateObject(string key) => AssetCatalog.Current.LoadObject(key);

    public void assetLoadCompleted(SceneTemplate template)
    {
        if (!assetDictionary.TryAdd(template.Name, template)) return;
        Log.Info("资源加载成功：" + template.Name);
        LoadingManager.inst.loadingName = template.Name;
    }

    public void assetsLoadCompleted(IEnumerable<SceneTemplate>? loaded)
    {
        if (loaded == null) return;
        foreach (var template in loaded) assetDictionary.TryAdd(template.Name, template);
        loadingFinish?.Invoke();
    }
}
