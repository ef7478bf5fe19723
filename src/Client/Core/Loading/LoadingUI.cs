using Toybox.Client;

namespace Main;

/// <summary>The loading screen, from the start of the game to the hub, and later on the way into a battle.</summary>
public partial class LoadingUI
{
    private const int OrderAboveAllScreens = 100_000;
    private const double BarSeconds = .75;

    /// <summary>Asked in every frame for the progress, from 0 to 1.</summary>
    public Func<float>? onProgress;

    /// <summary>Called by the loader when it is done. This screen closes itself then.</summary>
    public ActionHandler? onComplete;

    public bool isLoading;

    /// <summary>The progress to which the bar is moving.</summary>
    public float targetProgress;

    /// <summary>Completed when the player taps "retry".</summary>
    private TaskCompletionSource? retry;

    public override void onStart()
    {
        base.onStart();
        m_start.onClick.Add(OnStartClick);
        m_retry.onClick.Add(Retry);
        m_quit.onClick.Add(() => GameContext.Current.Get<ProgramControl>().Quit());
        (m_ageTip.FindChild("icon") as UiButton)?.onClick.Set(ageBtnOnClick);
    }

    public override void onOpened()
    {
        DrawOrder = OrderAboveAllScreens;
        m_proBar.value = targetProgress = 0;
        m_proBar.max = 1;
        m_status.SelectedPage = "loading";
        // After the start, this screen covers the change from one scene to another.
        bool isAfterStart = LoadingManager.inst.IsComplete;
        m_way.SelectedPage = isAfterStart ? "travel" : "start";
        if (isAfterStart && NetworkMgr.inst.m_httpRoleInfo is { Count: > 0 } heroes) ShowPortrait(heroes[Dice.Global.Range(0, heroes.Count)]);
    }

    private void ShowPortrait(HttpRoleInfo hero) =>
        m_hero.Url = UsefulStuff.toKitUrl(CfgMgr.inst.roleCfg.getItem(hero.heroId).pic + "_draw");

    public void CreateLoadProgress(Func<float> onProgress, ActionHandler onComplete)
    {
        (this.onProgress, this.onComplete) = (onProgress, onComplete);
        isLoading = true;
        onComplete.On(this, close);
    }

    public override void OnUpdate()
    {
        base.OnUpdate();
        string name = LoadingManager.inst.loadingName;
        m_title.text = name.Length == 0 ? "" : "正在加载..." + name;
        if (!isLoading) return;
        float progress = onProgress!();
        if (progress == targetProgress) return;
        targetProgress = progress;
        m_proBar.AnimateValue(progress, BarSeconds);
    }

    public override void onClosed()
    {
        base.onClosed();
        onComplete?.Clear(this, close);
        onComplete = null;
        isLoading = false;
    }

    public void OnStartClick()
    {
        // The last loading step waits for this, see LoadingManager.OnCheckSelectServer.
        LoadingManager.inst.isSelectServer = true;
        m_status.SelectedPage = "loading";
        TrakMgr.inst.traceEvent("start_game");
    }

    /// <summary>Shows an error until the player wants to retry.</summary>
    public async Task ShowFailure(string message)
    {
        visible = true;
        string previousPage = m_status.SelectedPage;
        m_failure.text = message;
        m_status.SelectedPage = "failed";
        retry = new();
        await retry.Task;
        m_status.SelectedPage = previousPage;
    }

    /// <summary>Shows which age the game is suitable for, with a fixed text, because the table of help texts may not be loaded yet.</summary>
    public void ageBtnOnClick() => UIMgr.Ins.openDialog<NoticeUI>().DrawOrder = OrderAboveAllScreens + 1;

    private void Retry() => retry?.TrySetResult();
}
