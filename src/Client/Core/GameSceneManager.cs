using Main;

namespace Toybox.Client;

/// <summary>
/// Changes to another scene behind a progress screen. The game's own scenes don't
/// need this: <see cref="StartMgr"/> switches between the town, the globe and the battlefields.
/// </summary>
public sealed class GameSceneManager : SceneComponent
{
    /// <summary>The game's only instance of this component, created at the first access.</summary>
    private sealed class Instance
    {
        public readonly GameSceneManager Component = PersistentObject.Make<GameSceneManager>();
    }

    public static GameSceneManager inst => GameContext.Current.Get<Instance>().Component;

    /// <summary>How long the full progress bar stays visible, in milliseconds.</summary>
    private const int FullBarMs = 100;

    /// <summary>Called when the new scene is shown.</summary>
    public Action? onFinish;

    /// <summary>The scene that is being loaded, or was loaded last.</summary>
    public SceneLoad? asyncOperation;

    public bool isLoading;

    /// <summary>Does nothing. The instance is created by the access to <see cref="inst"/>.</summary>
    public void Init() { }

    public void OpenScene(string key, Action? onFinish)
    {
        this.onFinish = onFinish;
        isLoading = true;
        UIMgr.Ins.OpenView<LoadingView>().onFinish = () => OnLoadFinish().Forget();
        // The scene is only built here. OnLoadFinish shows it.
        asyncOperation = SceneWorld.Current.Load(key, activate: false);
    }

    protected override void OnFixedStep()
    {
        if (!isLoading) return;
        // A scene that fails to load never reaches 100%.
        if (asyncOperation!.Task.IsFaulted) OnLoadFinish().Forget();
        else LoadingView.inst?.onProgress?.Invoke(asyncOperation.Progress);
    }

    /// <summary>
    /// Called when the progress bar is full, or when the loading has failed. Closes the progress
    /// screen even when the scene can't be shown, so that the player can do something else.
    /// </summary>
    public async Task OnLoadFinish()
    {
        isLoading = false;
        await GameTask.Delay(FullBarMs);
        try
        {
            // Throws the error if the loading has failed.
            await asyncOperation!.Activate();
        }
        finally
        {
            LoadingView.inst?.DoClose();
        }
        // Removed before the call, because the callback may open the next scene.
        var callback = onFinish;
        onFinish = null;
        callback?.Invoke();
    }
}
