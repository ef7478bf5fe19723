using Toybox.Client;

namespace Main;

/// <summary>One dispatch task: it can be started, is running, or can be claimed.</summary>
public partial class SearchTaskNode
{
    public SearchTaskInfo taskInfo = new();
    public Action<SearchTaskNode>? onReceive, onRewarded, onSpeeded;

    /// <summary>The price in diamonds for finishing the task immediately.</summary>
    public int payCoinCount;

    private long Duration => taskInfo.time * DispatchRules.HourMs;
    private long Remaining => taskInfo.finished ? 0 : Math.Clamp(taskInfo.finishTime - ServerCalendar.inst.Now, 0, Duration);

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
        m_needCondition.text = string.Join(" · ", DispatchRules.ConditionsOf(task).Select(Describe).Prepend($"{task.time}小时"));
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

    public void Appear(double delay)
    {
        touchable = true;
        RefreshStatus();
        m_box.alpha = 0;
        m_show.Play(1, delay);
    }

    public void Vanish(Action<SearchTaskNode>? then)
    {
        touchable = false;
        m_show.Stop();
        m_hide.Play(() => then?.Invoke(this));
    }

    public void RefreshStatus()
    {
        m_status.SelectedPage = !taskInfo.received ? "NoClaimed" : Remaining > 0 ? "InProgress" : "Unclaimed";
        if (taskInfo.received) RefreshTime();
    }

    public void RefreshTime()
    {
        m_taskRemainingTime.text = UsefulStuff.formatHMS((int)(Remaining / 1000));
        m_taskProgress.max = Duration / 1000;
        m_taskProgress.value = (Duration - Remaining) / 1000;
        payCoinCount = DispatchRules.QuickFinishCost(Remaining);
        m_speedBtn.title = $"{payCoinCount}";
    }

    /// <summary>Called when the heroes have been sent.</summary>
    public void OnTaskReceive()
    {
        if (!IsDisposed && taskInfo.received) Vanish(onReceive);
    }

    private string Describe(SearchCondition condition) => condition switch
    {
        SearchCondition.Star => $"{taskInfo.star}星",
        SearchCondition.Camp => $"{(RoleCamp)taskInfo.camp}",
        _ => $"{(RoleType)taskInfo.job}",
    };

    private void OnItemRender(int index, UiObject item)
    {
        var star = (SearchQuality)item;
        Transition[] shimmers = [star.m_green, star.m_blue, star.m_purple, star.m_orange, star.m_red, star.m_gold];
        foreach (var shimmer in shimmers) shimmer.Stop();
        shimmers.ElementAtOrDefault(taskInfo.quality - 1)?.Play(-1, 0);
    }

    private void AcceptBtnClick() => SearchAddUI.Open(taskInfo, null, OnTaskReceive);

    private async Task ReceiveBtnClick()
    {
        var task = taskInfo;
        if (await NetworkSearch.inst.OnReceivedRewards([task.id]) && Shows(task)) Vanish(onRewarded);
    }

    private void OnSpeedBtnClick()
    {
        var task = taskInfo;
        if (NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem) < payCoinCount) MessageUI.Ins.AddMessage("您的钻石不足,无法立即完成");
        else UIMgr.Ins.openBBWindow("是否立即完成这次探索？", E_ITEM_EASY.gem, payCoinCount, rightCb: () => Finish(task).Forget("a task done at once"));
    }

    private async Task Finish(SearchTaskInfo task)
    {
        if (await NetworkSearch.inst.OnQuickFinish(task.id) && Shows(task)) Vanish(onSpeeded);
    }

    /// <summary>The list may have been rebuilt during the request.</summary>
    private bool Shows(SearchTaskInfo task) => !IsDisposed && Parent != null && taskInfo == task;
}
