using Main;

namespace Toybox.Client;

/// <summary>Changes to another scene behind a progress screen.</summary>
public sealed class GameSceneManager : SceneComponent
{
    private sealed class Instance
    {
        public readonly GameSceneManager Component = PersistentObject.Make<GameSceneManager>();
    }

    public static GameSceneManager inst => GameContext.Current.Get<Instance>().Component;

    /// <summary>The time in which the progress bar fills up, in milliseconds.</summary>
    private const int BarMs = 100;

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

    /// <summary>Closes the progress screen even when the scene can't be shown, so that the player can do something else.</summary>
    public async Task OnLoadFinish()
    {
        isLoading = false;
        // The scene is ready, but the progress bar still has to fill up.
        await GameTask.Delay(BarMs);
        try
        {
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
