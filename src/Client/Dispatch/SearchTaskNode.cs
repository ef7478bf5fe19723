using Toybox.Client;

namespace Main;

/// <summary>The row of a dispatch task ("search"): it can be started, is running, or can be claimed.</summary>
public partial class SearchTaskNode
{
    public SearchTaskInfo taskInfo = new();

    /// <summary>Called when the task was started, claimed, or finished for diamonds, and the row has disappeared from its old place.</summary>
    public Action<SearchTaskNode>? onReceive, onRewarded, onSpeeded;

    /// <summary>The price in diamonds for finishing the task immediately.</summary>
    public int payCoinCount;

    private long DurationMs => taskInfo.time * DispatchRules.HourMs;
    private long RemainingMs => taskInfo.finished ? 0 : Math.Clamp(taskInfo.finishTime - ServerCalendar.inst.Now, 0, DurationMs);

    public override void onStart()
    {
        m_receiveBtn.onClick.Add(ReceiveBtnClick);
        m_acceptBtn.onClick.Add(AcceptBtnClick);
        m_speedBtn.onClick.Add(OnSpeedBtnClick);
        m_speedBtn.m_payIcon.Url = "item_gem";
        m_qualityList.FillRow = OnItemRender;
    }

    public override void OnUpdate()
    {
        if (taskInfo.received && !m_hide.IsPlaying) RefreshStatus();
    }

    public void Init(SearchTaskInfo task)
    {
        taskInfo = task;
        var reward = ItemLook.Of(new rewardItem(task.reward));
        m_title.text = task.name;
        m_needCount.text = $"{task.cost}";
        var conditions = DispatchRules.ConditionsOf(task).Select(Describe);
        m_needCondition.text = string.Join(" · ", conditions.Prepend($"{task.time}小时"));
        m_quality.selectedIndex = task.quality;
        m_qualityList.numItems = task.quality;
        m_item.init(reward);
        m_itemName.text = reward.Name;
        RefreshStatus();
    }

    /// <summary>Called when the row returns to the pool.</summary>
    public void Clear()
    {
        onReceive = onRewarded = onSpeeded = null;
        m_show.Stop();
        m_hide.Stop();
    }

    /// <summary>Shows the row with an animation, after a delay in seconds.</summary>
    public void Appear(double delay)
    {
        touchable = true;
        RefreshStatus();
        m_box.alpha = 0;
        m_show.Play(times: 1, delay);
    }

    /// <summary>Hides the row with an animation, and then calls <paramref name="then"/>.</summary>
    public void Disappear(Action<SearchTaskNode>? then)
    {
        touchable = false;
        m_show.Stop();
        m_hide.Play(() => then?.Invoke(this));
    }

    public void RefreshStatus()
    {
        // "Received" means that the player has started the task. The pages "NoClaimed", "InProgress" and "Unclaimed" are for a task that hasn't been
        // started, is running, and whose reward can be claimed.
        if (!taskInfo.received)
        {
            m_status.SelectedPage = "NoClaimed";
            return;
        }
        m_status.SelectedPage = RemainingMs > 0 ? "InProgress" : "Unclaimed";
        RefreshTime();
    }

    public void RefreshTime()
    {
        m_taskRemainingTime.text = UsefulStuff.formatHMS((int)(RemainingMs / 1000));
        m_taskProgress.max = DurationMs / 1000;
        m_taskProgress.value = (DurationMs - RemainingMs) / 1000;
        payCoinCount = DispatchRules.QuickFinishCost(RemainingMs);
        m_speedBtn.title = $"{payCoinCount}";
    }

    /// <summary>Called when the heroes have been sent.</summary>
    public void OnTaskReceive()
    {
        if (!IsDisposed && taskInfo.received) Disappear(onReceive);
    }

    private string Describe(SearchCondition condition) => condition switch
    {
        SearchCondition.Star => $"{taskInfo.star}星",
        SearchCondition.Camp => $"{(RoleCamp)taskInfo.camp}",
        _ => $"{(RoleType)taskInfo.job}",
    };

    /// <summary>Lets a star shimmer in the colour of the task's quality.</summary>
    private void OnItemRender(int index, UiObject item)
    {
        const int endlessly = -1;
        var star = (SearchQuality)item;
        // By quality, which counts from 1.
        Transition[] shimmers = [star.m_green, star.m_blue, star.m_purple, star.m_orange, star.m_red, star.m_gold];
        foreach (var shimmer in shimmers) shimmer.Stop();
        shimmers.ElementAtOrDefault(taskInfo.quality - 1)?.Play(times: endlessly);
    }

    /// <summary>Starts the task: the player first chooses the heroes.</summary>
    private void AcceptBtnClick() => SearchAddUI.Open(taskInfo, chosen: null, OnTaskReceive);

    /// <summary>Claims the reward.</summary>
    private async Task ReceiveBtnClick()
    {
        var task = taskInfo;
        if (await NetworkSearch.inst.OnReceivedRewards([task.id]) && StillShows(task)) Disappear(onRewarded);
    }

    private void OnSpeedBtnClick()
    {
        var task = taskInfo;
        if (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < payCoinCount) MessageUI.Ins.AddMessage("您的钻石不足，无法立即完成");
        else UIMgr.Ins.openBBWindow("是否立即完成这次探索？", E_ITEM_EASY.gem, payCoinCount,
            rightCb: () => FinishForDiamonds(task).Forget("finishing a dispatch task for diamonds"));
    }

    private async Task FinishForDiamonds(SearchTaskInfo task)
    {
        if (await NetworkSearch.inst.OnQuickFinish(task.id) && StillShows(task)) Disappear(onSpeeded);
    }

    /// <summary>Whether this row still shows the task after a request. The list may have been filled again meanwhile.</summary>
    private bool StillShows(SearchTaskInfo task) => !IsDisposed && Parent != null && taskInfo == task;
}
