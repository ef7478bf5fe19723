using Toybox.Client;

namespace Main;

/// <summary>The rewards for the minutes played today (在线奖励). The layout has a row for each.</summary>
[Feature(E_SYSTEM_TYPE.Online)]
public partial class OnlineUI
{
    /// <summary>How much later each row appears than the one before it, in seconds.</summary>
    private const double DelayPerRow = .07;

    public List<HttpTaskInfo> onlineTasks = [];

    [RedDot(Dot.Online, E_SYSTEM_TYPE.Online)]
    public static bool IsRed() => NetworkTask.inst.IsOnlineRed();

    public override void onStart() => m_black.onClick.Add(DoClose);

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: DoClose);
        onlineTasks = [.. NetworkTask.inst.onlineTasks.OrderBy(static task => task.id)];
        for (int i = 0; i < m_list.ChildCount; i++)
        {
            var row = m_list.ChildAt(i);
            row.visible = i < onlineTasks.Count;
            if (!row.visible) continue;
            // The row is invisible until its animation begins, which lets it grow.
            var animation = row is OnlineNode node ? node.m_show : ((OnlineNode2)row).m_show;
            row.SetScale(0, 0);
            animation.Play(times: 1, delay: i * DelayPerRow);
            ((IOnlineRow)row).Init(onlineTasks[i]);
        }
    }

    public void DoClose() => PubUtils.closeDialog(this, close);
}

/// <summary>A row of either kind: with one reward or with several.</summary>
internal interface IOnlineRow
{
    void Init(HttpTaskInfo task);
}

/// <summary>A row with one reward.</summary>
public partial class OnlineNode : IOnlineRow
{
    public override void onStart() => onClick.Add(OnClick);

    public void Init(HttpTaskInfo task)
    {
        var row = NetworkTask.RowOf(task);
        m_minutes.text = $"{row.target_pre1}";
        if (row.Reward is [var reward, ..]) m_item.init(reward);
        m_ground.Init(task, m_status, [m_item]);
    }

    public async Task OnClick()
    {
        if (!await m_ground.Claim()) return;
        int claimed = NetworkTask.inst.onlineTasks.Count(static task => task.rewarded);
        TrakMgr.inst.traceEvent("reward_online", $"{claimed}");
    }
}

/// <summary>A row with several rewards.</summary>
public partial class OnlineNode2 : IOnlineRow
{
    public override void onStart() => onClick.Add(OnClick);

    public void Init(HttpTaskInfo task)
    {
        var row = NetworkTask.RowOf(task);
        m_minutes.text = $"{row.target_pre1}";
        List<ItemCell2> cells = [];
        m_itemList.Show<ItemCell2, rewardItem>(row.Reward ?? [], (cell, reward) =>
        {
            cell.init(reward);
            // There is no room for the items' names.
            cell.m_needName.SelectedPage = "no";
            cells.Add(cell);
        });
        m_ground.Init(task, m_status, cells);
    }

    public Task OnClick() => m_ground.Claim();
}

/// <summary>The background of a row of either kind. Shows the state of the row's task, and claims it.</summary>
public partial class OnlineGround
{
    private HttpTaskInfo? httpTask;

    /// <summary>The status controller of the row, which has the same pages as the one of this background.</summary>
    private Controller? rowStatus;
    private List<ItemCell2> cells = [];

    public override void onStart() => NetworkTask.inst.onRefreshRed.On(this, UpdateProgress);

    public void Init(HttpTaskInfo task, Controller rowStatus, List<ItemCell2> cells)
    {
        (httpTask, this.rowStatus, this.cells) = (task, rowStatus, cells);
        UpdateProgress();
    }

    public async Task<bool> Claim() => httpTask != null && NetworkTask.IsClaimable(httpTask) && await NetworkTask.inst.ReceiveFloating(httpTask.id);

    private void UpdateProgress()
    {
        if (httpTask is not { } task) return;
        bool isClaimable = NetworkTask.IsClaimable(task);
        long minutes = NetworkTask.RowOf(task).target_pre1;
        string unclaimedPage = isClaimable ? "Available" : "UnClaimed";
        m_status.SelectedPage = rowStatus!.SelectedPage = task.rewarded ? "Received" : unclaimedPage;
        m_left.text = $"还差{minutes - task.progress}分钟";
        m_progress.max = minutes;
        m_progress.value = task.progress;
        m_ring.Repeat(isClaimable);
        foreach (var cell in cells)
        {
            // "Empty" shows that the item has been taken.
            cell.m_IsEmpty.SelectedPage = task.rewarded ? "YES" : "NO";
            // A tap anywhere on a claimable row claims it.
            cell.showTip = !isClaimable;
        }
    }
}
