using Main;

namespace Toybox.Client;

/// <summary>
/// Runs the loading steps from the program's start to the hub, behind the
/// loading screen. A failed step shows its error, and the player can retry it.
/// </summary>
public sealed partial class LoadingManager
{
    // The initial progress value, before any step is finished.
    private const float Start = 1;

    private float part;

    public static LoadingManager inst => GameContext.Current.Get<LoadingManager>();

    /// <summary>The steps in their order. Each is called when its turn comes.</summary>
    public List<Func<Task>> loadFiber = [];

    /// <summary>Index of the last finished step.</summary>
    public float proValue;

    public ActionHandler? onComplete;

    /// <summary>The player has come to the hub.</summary>
    public bool IsComplete { get; private set; }

    public LoadingUI? loadingUI;

    /// <summary>The player has tapped start.</summary>
    public bool isSelectServer;

    public bool isTest;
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
        // The screen closes itself first, then the hub opens.
        loadingUI.CreateLoadProgress(OnGetProgress, onComplete);
        onComplete.On(this, OnStartLoadComplete);
        loadFiber = isTest
            ? [OnLoadGameBaseInfo, OnLoadCDNResources, loadBattleScene]
            : [OnLoadGameBaseInfo, OnLoadCDNResources, OnUserLoginin, OnInitGlobalInfo, OnLoadUserInfo, OnSceneCreate];
        proValue = Start;
        Drive().Forget();
    }

    /// <summary>The progress from 0 to 1: the finished steps plus the part of the current one.</summary>
    public float OnGetProgress() => (proValue + 1 + part) / loadFiber.Count;

    public void CheckLoadComplete()
    {
        if (proValue >= loadFiber.Count - 1) Complete().Forget();
    }

    private async Task Complete()
    {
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

    private async Task Drive()
    {
        for (int i = 0; i < loadFiber.Count; i++)
        {
            while (await Failure(loadFiber[i]) is { } failure)
            {
                Log.Warning($"Loading step {loadFiber[i].Method.Name} has failed: {failure}");
                await loadingUI!.ShowFailure(StartException.MessageOf(failure));
            }
            part = 0;
            proValue = i;
            CheckLoadComplete();
        }
    }

    private static async Task<Exception?> Failure(Func<Task> step)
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

    /// <summary>Shows how much of the current step is done. The bar never goes back.</summary>
    private void ShowPart(float done) => part = Math.Max(part, Math.Clamp(done, 0, .99f));
}
