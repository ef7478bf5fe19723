using Toybox.Client;

namespace Main;

/// <summary>One of the tasks that wake a beast.</summary>
public partial class beastTask
{
    public HttpTaskInfo m_data = new();
    public int m_beastID;

    private TaskInfo Row => CfgMgr.inst.taskCfg[m_data.id];

    public override void onStart()
    {
        m_claimBtn.onClick.Add(claimBtnOnClick);
        m_enterBtn.onClick.Add(enterBtnOnClick);
    }

    public void init(int beastID, HttpTaskInfo data)
    {
        (m_beastID, m_data) = (beastID, data);
        m_taskDesc.text = Row.text;
        m_taskValue.text = $"({data.progress}/{Row.target_pre1})";
        m_taskState.SelectedPage = data.rewarded ? "claimed" : data.taskCompleted ? "ready" : "open";
        m_reward.visible = Row.Reward is [_, ..];
        if (Row.Reward is [var first, ..]) m_reward.init(first);
    }

    public Task claimBtnOnClick() => NetworkMgr.inst.ClaimBeast(m_beastID, m_data.id);

    public void enterBtnOnClick() => UIMgr.Ins.jumpSystem(Row.function);
}
