using Toybox.Client;

namespace Main;

/// <summary>
/// A row of the task screen: the rewards and the progress of a task, and
/// a button that claims the rewards or opens the screen where the task is done.
/// </summary>
public partial class TaskNode
{
    /// <summary>The player's progress, from the server.</summary>
    public HttpTaskInfo? httpTaskInfo;

    /// <summary>The task's row in the table.</summary>
    public TaskInfo taskInfo = new();

    public override void onStart() => m_btn.onClick.Add(OnClick);

    public void Init(HttpTaskInfo record)
    {
        bool isSameTask = record == httpTaskInfo;
        Watch(record);
        taskInfo = NetworkTask.RowOf(record);
        if (taskInfo.Reward == null) Log.Error($"任务:未找到Id：{record.id}的奖励");
        m_itemList.Show<TaskItemCell, rewardItem>(taskInfo.Reward ?? [], static (cell, reward) => cell.m_item.init(reward));
        m_title.text = taskInfo.text;
        m_progress.max = taskInfo.target_pre1;
        // The bar is animated only for new progress, not when the row gets another task.
        if (!isSameTask) m_progress.value = record.progress;
        ShowProgress(record.progress);
    }

    public override void Dispose()
    {
        Watch(null);
        base.Dispose();
    }

    /// <summary>Follows the progress of this task instead of the previous one; null to stop.</summary>
    private void Watch(HttpTaskInfo? record)
    {
        httpTaskInfo?.OnUpdate -= ShowProgress;
        httpTaskInfo = record;
        httpTaskInfo?.OnUpdate += ShowProgress;
    }

    private void ShowProgress(float progress)
    {
        var task = httpTaskInfo!;
        bool isClaimable = NetworkTask.IsClaimable(task);
        bool isLocked = !task.taskCompleted && !UsefulStuff.checkOpen((int)taskInfo.Feature);
        string unclaimedPage = isClaimable ? "UnClaimed" : "Incomplete", incompleteTitle = isLocked ? "未开启" : "前往";
        m_status.SelectedPage = task.rewarded ? "Received" : unclaimedPage;
        m_btn.m_color.SelectedPage = isClaimable ? "yellow" : "blue";
        m_btn.title = isClaimable ? "领取" : incompleteTitle;
        m_btn.greyed = isLocked;
        m_btn.m_red.visible = isClaimable;
        m_count.text = $"{Math.Min(task.progress, taskInfo.target_pre1)}/{taskInfo.target_pre1}";
        m_progress.AnimateTo(progress);
    }

    private async Task OnClick()
    {
        if (httpTaskInfo is not { rewarded: false } task) return;
        if (task.taskCompleted) TaskUI.AfterClaim(await NetworkTask.inst.ReceiveReward([task.id]));
        // If the feature is locked, tryOpen tells the player why.
        // For errands, "function" is the page from which they are opened; for all other tasks, it is the feature itself.
        else if (UsefulStuff.tryOpen((int)taskInfo.Feature)) UIMgr.Ins.jumpSystem(taskInfo.function);
    }
}
