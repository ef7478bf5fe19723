using Toybox.Client;

namespace Main;

/// <summary>The loading screen, on the way to the hub or into a battle.</summary>
public partial class LoadingUI
{
    private const int Above = 100_000;

    public Func<float>? onProgress;
    public ActionHandler? onComplete;
    public bool isLoading;
    public float targetProgress;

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
        DrawOrder = Above;
        m_proBar.value = targetProgress = 0;
        m_proBar.max = 1;
        m_status.SelectedPage = "loading";
        // After the start, this screen covers the change from one scene to another.
        m_way.SelectedPage = LoadingManager.inst.IsComplete ? "travel" : "start";
        if (LoadingManager.inst.IsComplete && NetworkMgr.inst.m_httpRoleInfo is { Count: > 0 } heroes)
            m_hero.Url = UsefulStuff.toKitUrl(CfgMgr.inst.roleCfg.getItem(heroes[Dice.Global.Range(0, heroes.Count)].heroId).pic + "_draw");
    }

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
        if (!isLoading || onProgress!() is var progress && progress == targetProgress) return;
        targetProgress = progress;
        m_proBar.AnimateValue(progress, .75);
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
        LoadingManager.inst.isSelectServer = true;
        m_status.SelectedPage = "loading";
        TrakMgr.inst.traceEvent("start_game");
    }

    /// <summary>Shows an error until the player wants to retry.</summary>
    public async Task ShowFailure(string what)
    {
        visible = true;
        string before = m_status.SelectedPage;
        m_failure.text = what;
        m_status.SelectedPage = "failed";
        retry = new();
        await retry.Task;
        m_status.SelectedPage = before;
    }

    public void ageBtnOnClick() => UIMgr.Ins.openDialog<NoticeUI>().DrawOrder = Above + 1;

    private void Retry() => retry?.TrySetResult();
}
