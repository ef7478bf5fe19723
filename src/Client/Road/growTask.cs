using Toybox.Client;

namespace Main;

/// <summary>A row with one of the three tasks of a rank on the growth road.</summary>
public partial class growTask
{
    /// <summary>The task's row in the table.</summary>
    public TaskInfo cfg = new();

    /// <summary>The points that the task gives towards the rank.</summary>
    public int m_score;

    /// <summary>The rewards, with the points as the last one.</summary>
    public List<rewardItem> rList = [];

    public override void onStart()
    {
        m_enterBtn.onClick.Add(enterBtnOnClick);
        m_claimBtn.onClick.Add(claimBtnOnClick);
    }

    /// <summary>Shows a task of the current rank.</summary>
    public void init(HttpTaskInfo taskInfo, int score)
    {
        Show(taskInfo.id, score);
        string unclaimedPage = taskInfo.taskCompleted ? "ready" : "open";
        m_status.SelectedPage = taskInfo.rewarded ? "claimed" : unclaimedPage;
        m_taskProText.text = $"{taskInfo.progress}/{cfg.target_pre1}";
        // A bar can't have the maximum 0.
        m_progress.max = Math.Max(1, cfg.target_pre1);
        m_progress.value = taskInfo.progress;
    }

    /// <summary>Shows a task of another rank.</summary>
    public void init(int taskId, bool rewarded, int score)
    {
        Show(taskId, score);
        m_status.SelectedPage = rewarded ? "claimed" : "locked";
    }

    /// <summary>Opens the feature in which the task is done.</summary>
    public void enterBtnOnClick() => UIMgr.Ins.jumpSystem(cfg.function);

    public Task claimBtnOnClick() => NetworkMgr.inst.ClaimGrowTask(cfg.id);

    private void Show(int taskId, int score)
    {
        cfg = CfgMgr.inst.taskCfg[taskId];
        visible = cfg.id > 0;
        m_score = score;
        m_title.text = cfg.text;
        var points = new rewardItem((int)rewardItem.RewardType.道具1, E_ITEM_EASY.growScore, score, _value: 0);
        rList = [.. cfg.Reward ?? [], points];
        m_itemList.Show<TaskItemCell, rewardItem>(rList, static (cell, reward) => cell.m_item.init(reward));
    }
}
