namespace Toybox.Client;

/// <summary>Prepares the assets when the game starts, and keeps the server's time.</summary>
public sealed class GameManager : SceneComponent
{
    /// <summary>The game's only instance of this component, created at the first access.</summary>
    private sealed class Instance
    {
        public readonly GameManager Component = PersistentObject.Make<GameManager>();
        public bool IsTest;
    }

    public static GameManager inst => GameContext.Current.Get<Instance>().Component;

    /// <summary>The test bench for battles: the game runs without a login, and no fight ends.</summary>
    public static bool isTest
    {
        get => GameContext.Current.Get<Instance>().IsTest;
        set => GameContext.Current.Get<Instance>().IsTest = value;
    }

    /// <summary>Requests the server time once a second.</summary>
    public void StartSyncTime() => NetworkMgr.inst.StartSyncTime();

    /// <summary>Asks once a second when the server opened, until it has answered.</summary>
    public void GetServerOpenTime() => NetworkMgr.inst.GetServerOpenTime();

    public async Task init()
    {
        ResourceManager.inst.init();
        await loadGamingResources();
    }

    /// <summary>Loads the groups of assets that the whole game uses.</summary>
    public async Task loadGamingResources()
    {
        var assets = ResourceManager.inst;
        // Only templates of objects are preloaded. The other three groups come with the game and are read when they are needed.
        await GameTask.WhenAll(
            assets.LoadLabelAssets("Prefabs"), assets.LoadLabelAssets("Effects"), assets.LoadLabelAssets("Roles"),
            assets.DownloadAssets("Sound"), assets.DownloadAssets("Json"), assets.DownloadAssets("BattleScene"));
        // Every tap plays this sound, so it must be loaded before the first tap.
        await AssetCatalog.Current.LoadSound("ui_btn");
    }
}

/// <summary>Creates components on objects that survive scene changes.</summary>
internal static class PersistentObject
{
    public static T Make<T>() where T : SceneComponent, new()
    {
        var owner = new SceneObject(typeof(T).Name);
        owner.KeepAcrossScenes();
        return owner.Add<T>();
    }
}
