using Toybox.Client;

namespace Main;

/// <summary>The medals that the player has earned today or this week, on a bar with five chests.</summary>
public partial class TaskTreasure
{
    /// <summary>The chests.</summary>
    public TreasureBox[] boxes = [];

    /// <summary>The server's record: the medals, and which chests are open.</summary>
    public ActiveTask? rewardBox;

    private bool IsDaily => rewardBox!.id == (int)NetworkTask.TaskBoxType.Daily;

    /// <summary>For each chest, the id of the row in the table "rewardbox" that lists its contents.</summary>
    private int[] boxRewards => CfgMgr.inst.Numbers(IsDaily ? E_GLOBALPAR.任务_日常活跃度宝箱 : E_GLOBALPAR.任务_周常活跃度宝箱);

    public override void onStart()
    {
        boxes = [m_treasure1, m_treasure2, m_treasure3, m_treasure4, m_treasure5];
        foreach (var box in boxes) box.onClick.Add(() => OnBoxClick(box));
        NetworkTask.inst.onRefreshRed.On(this, UpdateBoxProgress);
    }

    public void Init(ActiveTask box)
    {
        // The bar is animated only for new medals, not when the player changes between the daily and the weekly box.
        if (box != rewardBox) m_progress.value = box.progress;
        Watch(box);
        // The medal at the left end of the bar.
        m_treasure0.m_isValue.SelectedPage = IsDaily ? "Daily" : "Weekly";
        m_period.text = IsDaily ? "今日活跃" : "本周活跃";
        m_progress.max = box.rewardBox.LastOrDefault()?.medalCount ?? 1;
        for (int i = 0; i < boxes.Length; i++)
        {
            boxes[i].visible = i < box.rewardBox.Count;
            if (boxes[i].visible) boxes[i].Init(box.rewardBox[i], i);
        }
        UpdateBoxProgress();
    }

    public void UpdateBoxProgress()
    {
        if (rewardBox != null) ShowProgress(rewardBox.progress);
    }

    public async Task OnBoxClick(TreasureBox box)
    {
        // A tier is the server's record of one chest.
        if (box.rewardInfo is not { } tier) return;
        if (tier is not { taskCompleted: true, rewarded: false })
        {
            var contents = UsefulStuff.toRewardBoxCfg(boxRewards.ElementAtOrDefault(box.index)).allRewards();
            box.Preview(node => node.Init(box.index, contents));
            return;
        }
        List<int> medals = [tier.medalCount];
        TaskUI.AfterClaim(await (IsDaily ? NetworkTask.inst.OpenDailyRewardBox(medals) : NetworkTask.inst.OpenWeeklyRewardBox(medals)));
    }

    public override void Dispose()
    {
        Watch(null);
        base.Dispose();
    }

    /// <summary>Follows the medals of this box instead of the previous one; null to stop.</summary>
    private void Watch(ActiveTask? box)
    {
        rewardBox?.OnUpdate -= ShowProgress;
        rewardBox = box;
        rewardBox?.OnUpdate += ShowProgress;
    }

    private void ShowProgress(float medals)
    {
        m_medals.text = $"{(long)medals}";
        m_progress.AnimateTo(medals);
    }
}
