using Main;

namespace Toybox.Client;

/// <summary>
/// Runs the loading steps from the program's start to the hub, behind the
/// loading screen. A failed step shows its error, and the player can retry it.
/// </summary>
public sealed partial class LoadingManager
{
    /// <summary>
    /// The value of <see cref="proValue"/> before any step is finished. With it, the bar begins as if two
    /// steps were done, so that it is never empty. It shows the real progress as soon as the first short step is done.
    /// </summary>
    private const float InitialProgress = 1;

    /// <summary>How much of the current step is done, from 0 to 1.</summary>
    private float stepProgress;

    public static LoadingManager inst => GameContext.Current.Get<LoadingManager>();

    /// <summary>The steps in their order. Each is called when its turn comes.</summary>
    public List<Func<Task>> loadFiber = [];

    /// <summary>Index of the last finished step.</summary>
    public float proValue;

    /// <summary>Called when all steps are done: closes the loading screen and opens the hub.</summary>
    public ActionHandler? onComplete;

    /// <summary>Whether the player has come to the hub.</summary>
    public bool IsComplete { get; private set; }

    public LoadingUI? loadingUI;

    /// <summary>Whether the player has tapped start, or the game starts without that tap. The last loading step waits for it.</summary>
    public bool isSelectServer;

    /// <summary>Whether the test bench for battles is loaded in place of the hub.</summary>
    public bool isTest;

    /// <summary>Whether the player has logged in.</summary>
    public bool isLoginin => NetworkMgr.inst.isLoginin;

    /// <summary>The login that the program has passed in, if any.</summary>
    public PlayerLogin? player;

    /// <summary>The battlefield of the test bench.</summary>
    public Scene? battleIstance;

    /// <summary>What was loaded last, for the loading screen.</summary>
    public string loadingName
    {
        get => JsonManager.loadingName;
        set => JsonManager.loadingName = value;
    }

    public void loadStart(bool isTest)
    {
        this.isTest = isTest;
        onComplete = ActionHandler.Create();
        loadingUI = UIMgr.Ins.OpenView<LoadingUI>();
        // Here the loading screen adds its own handler to onComplete. It must be the
        // first one, so that the loading screen is closed before the hub opens.
        loadingUI.CreateLoadProgress(OnGetProgress, onComplete);
        onComplete.On(this, OnStartLoadComplete);
        loadFiber = isTest
            ? [OnLoadGameBaseInfo, OnLoadCDNResources, loadBattleScene]
            : [OnLoadGameBaseInfo, OnLoadCDNResources, OnUserLoginin, OnInitGlobalInfo, OnLoadUserInfo, OnSceneCreate];
        proValue = InitialProgress;
        RunSteps().Forget();
    }

    /// <summary>The progress from 0 to 1: the finished steps plus the part of the current one.</summary>
    public float OnGetProgress() => (proValue + 1 + stepProgress) / loadFiber.Count;

    /// <summary>Called after each step. Ends the loading if it was the last.</summary>
    public void CheckLoadComplete()
    {
        if (proValue >= loadFiber.Count - 1) Complete().Forget();
    }

    private async Task Complete()
    {
        // Gives the bar time to fill up.
        await GameTask.Delay(1000);
        onComplete?.Invoke();
    }

    public void OnStartLoadComplete()
    {
        TrakMgr.inst.traceEvent("loading_end");
        onComplete!.Clear(this, OnStartLoadComplete);
        IsComplete = true;
        loadingName = "";
        SoundManager.inst.Play(_eSoundLayer.Background, "main_bgm");
        if (!isTest) UIMgr.Ins.OpenView<StartUI>();
        TrakMgr.inst.traceEvent("main_ui");
    }

    private async Task RunSteps()
    {
        for (int i = 0; i < loadFiber.Count; i++)
        {
            while (await FailureOf(loadFiber[i]) is { } failure)
            {
                Log.Warning($"Loading step {loadFiber[i].Method.Name} has failed: {failure}");
                // Ends when the player wants to retry.
                await loadingUI!.ShowFailure(StartException.MessageOf(failure));
            }
            stepProgress = 0;
            proValue = i;
            CheckLoadComplete();
        }
    }

    /// <summary>Runs a step. Returns the error if it fails, otherwise null.</summary>
    private static async Task<Exception?> FailureOf(Func<Task> step)
    {
        try
        {
            await step();
            return null;
        }
        catch (Exception e)
        {
            return e;
        }
    }

    /// <summary>Shows how much of the current step is done, from 0 to 1. A retried step doesn't move the bar back.</summary>
    private void ShowStepProgress(float done) => stepProgress = Math.Max(stepProgress, Math.Clamp(done, 0, .99f));
}
