using Toybox.Client;

namespace Main;

/// <summary>One of the three tasks of a rank.</summary>
public partial class growTask
{
    public TaskInfo cfg = new();
    public int m_score;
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
        m_status.SelectedPage = taskInfo.rewarded ? "claimed" : taskInfo.taskCompleted ? "ready" : "open";
        m_taskProText.text = $"{taskInfo.progress}/{cfg.target_pre1}";
        m_progress.max = Math.Max(1, cfg.target_pre1);
        m_progress.value = taskInfo.progress;
    }

    /// <summary>Shows a task of another rank.</summary>
    public void init(int taskId, bool rewarded, int score)
    {
        Show(taskId, score);
        m_status.SelectedPage = rewarded ? "claimed" : "locked";
    }

    public void enterBtnOnClick() => UIMgr.Ins.jumpSystem(cfg.function);

    public Task claimBtnOnClick() => NetworkMgr.inst.ClaimGrowTask(cfg.id);

    private void Show(int taskId, int score)
    {
        cfg = CfgMgr.inst.taskCfg[taskId];
        visible = cfg.id > 0;
        m_score = score;
        m_title.text = cfg.text;
        rList = [.. cfg.Reward ?? [], new(1, E_ITEM_EASY.growScore, score, 0)];
        m_itemList.Show<TaskItemCell, rewardItem>(rList, static (cell, reward) => cell.m_item.init(reward));
    }
}
