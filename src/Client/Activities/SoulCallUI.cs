using Toybox.Client;

namespace Main;

/// <summary>The summoning race (灵魂召唤, "soul call") in a server's first week: a page with its tasks, and one with its leaderboard.</summary>
public partial class SoulCallUI
{
    /// <summary>The tasks in the order of the list.</summary>
    public List<SummonTaskNode> taskNodes = [];

    private readonly Race race = new(Board.SummonRace);

    /// <summary>Whether the player has already opened the page with the leaderboard since the game started.</summary>
    public static bool isEnterRankView => Race.WasSeen(Board.SummonRace);

    public override void onStart()
    {
        m_checkReward.onClick.Add(OnRewardCheckClick);
        m_status.Changed.Add(OnPageChange);
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this, onClose: DoClose);
        race.Follow(this, ShowBoard);
        OnPageChange();
    }

    public override void OnUpdate() => Race.ShowCountdown(m_remainingTitle, m_remainingTime);

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);

    public void OnRewardCheckClick() => race.OpenPrizes();

    private void OnPageChange()
    {
        if (m_status.SelectedPage == "board") race.MarkSeen();
        ShowTasks();
        m_list.scrollPane!.ScrollToTop();
        m_rankList.scrollPane!.ScrollToTop();
        Race.ShowEntrance(m_rankList);
        for (int i = 0; i < m_list.ChildCount; i++)
        {
            var row = (SoulCallNode)m_list.ChildAt(i);
            row.Appear(row.m_show, i * Race.RowSeconds);
        }
    }

    private void ShowTasks()
    {
        var service = NetworkTask.inst;
        taskNodes = SortList(service.summonNodes);
        m_list.Show<SoulCallNode, SummonTaskNode>(taskNodes, (row, task) =>
        {
            row.onRewarded = OnTaskRewarded;
            row.Init(task);
        });
        m_task.m_red.visible = service.IsSummonRed();
        m_rank.m_red.visible = !isEnterRankView;
    }

    /// <summary>Sorts the tasks like all other task lists. Tasks that the server hasn't sent are left out.</summary>
    private static List<SummonTaskNode> SortList(List<SummonTaskNode> nodes)
    {
        var sortedTasks = NetworkTask.Sorted(NetworkTask.inst.summonTasks);
        return [.. sortedTasks.SelectMany(task => nodes.Where(node => node.httpTaskInfo == task))];
    }

    private void OnTaskRewarded(SoulCallNode row)
    {
        // The claimed task moves to its new place in the list. The row, which is hidden now, then shows another task.
        ShowTasks();
        row.Appear(row.m_show, delay: 0);
    }

    private void ShowBoard()
    {
        race.ShowPlaces(m_rankList);
        var ownRow = m_selfNode;
        var ownParts = new RunnerParts(ownRow.m_rankId, ownRow.m_head, ownRow.m_name, ownRow.m_power, ownRow.m_count);
        race.SetSelfRankInfo(ownParts, m_rankIndex, m_rewards, m_onRank, ownRow.m_onRank);
    }
}

/// <summary>The row of a task of the summoning race.</summary>
public partial class SoulCallNode
{
    public SummonTaskNode? taskNode;

    /// <summary>Called when the reward has been claimed and the row has disappeared.</summary>
    public Action<SoulCallNode>? onRewarded;

    private bool isClaiming;

    public override void onStart() => m_btn.onClick.Add(Claim);

    public void Init(SummonTaskNode task)
    {
        taskNode = task;
        UpdateInfo();
    }

    public void UpdateInfo()
    {
        var row = taskNode!.taskInfo;
        var task = taskNode.httpTaskInfo!;
        if (row.Reward == null) Log.Error($"任务:未找到Id：{task.id}的奖励");
        m_itemList.Show<TaskItemCell, rewardItem>(row.Reward ?? [], static (cell, reward) => cell.m_item.init(reward));
        m_title.text = row.text;
        m_progress.max = row.target_pre1;
        m_progress.value = Math.Min(task.progress, row.target_pre1);
        m_count.text = $"{m_progress.value}/{row.target_pre1}";
        bool isClaimable = NetworkTask.IsClaimable(task);
        if (task.rewarded) m_status.SelectedPage = "Received";
        else m_status.SelectedPage = isClaimable ? "UnClaimed" : "Incomplete";
        m_btn.m_color.SelectedPage = isClaimable ? "yellow" : "blue";
        m_btn.title = isClaimable ? "领取" : "未达成";
        m_btn.greyed = !isClaimable;
        m_btn.m_red.visible = isClaimable;
    }

    private async Task Claim()
    {
        if (isClaiming || m_status.SelectedPage != "UnClaimed") return;
        isClaiming = true;
        // Shows the rewards as floating messages, without a window.
        bool isClaimed = await NetworkTask.inst.ReceiveFloating(taskNode!.taskInfo.id);
        isClaiming = false;
        if (!isClaimed || IsDisposed) return;
        UpdateInfo();
        m_hide.Play(() => onRewarded?.Invoke(this));
    }
}

/// <summary>A row of the leaderboard.</summary>
public partial class SoulCallRankNode : IRacePlace
{
    public RunnerParts Runner => new(m_rankId, m_head, m_name, m_power, m_callCount);
    public (Controller Status, PlaceMedal Medal, UiText Condition, Transition Entrance) Parts => (m_status, m_medal, m_condition, m_show);
}
