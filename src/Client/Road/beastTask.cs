using Toybox.Client;

namespace Main;

/// <summary>A row with one of the tasks that wake a beast.</summary>
public partial class beastTask
{
    /// <summary>The player's progress, from the server.</summary>
    public HttpTaskInfo m_data = new();
    public int m_beastID;

    private TaskInfo TableRow => CfgMgr.inst.taskCfg[m_data.id];

    public override void onStart()
    {
        m_claimBtn.onClick.Add(claimBtnOnClick);
        m_enterBtn.onClick.Add(enterBtnOnClick);
    }

    public void init(int beastID, HttpTaskInfo data)
    {
        (m_beastID, m_data) = (beastID, data);
        m_taskDesc.text = TableRow.text;
        m_taskValue.text = $"({data.progress}/{TableRow.target_pre1})";
        string unclaimedPage = data.taskCompleted ? "ready" : "open";
        m_taskState.SelectedPage = data.rewarded ? "claimed" : unclaimedPage;
        // These tasks have at most one reward.
        var reward = TableRow.Reward?.FirstOrDefault();
        m_reward.visible = reward != null;
        if (reward != null) m_reward.init(reward);
    }

    public Task claimBtnOnClick() => NetworkMgr.inst.ClaimBeast(m_beastID, m_data.id);

    /// <summary>Opens the feature in which the task is done.</summary>
    public void enterBtnOnClick() => UIMgr.Ins.jumpSystem(TableRow.function);
}
