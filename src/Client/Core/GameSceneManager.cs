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

    public Action? onFinish;
    public SceneLoad? asyncOperation;
    public bool isLoading;

    public void Init() { }

    public void OpenScene(string key, Action? onFinish)
    {
        this.onFinish = onFinish;
        isLoading = true;
        UIMgr.Ins.OpenView<LoadingView>().onFinish = () => OnLoadFinish().Forget();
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
        await GameTask.Delay(100);
        try
        {
            await asyncOperation!.Activate();
        }
        finally
        {
            LoadingView.inst?.DoClose();
        }
        var finished = onFinish;
        onFinish = null;
        finished?.Invoke();
    }
}
