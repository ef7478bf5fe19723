using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A chest for a number of fights or for a number of medals.</summary>
public partial class TreasureBox
{
    private const string Incomplete = "Incomplete", Unclaimed = "Unclaimed", Received = "Received";

    // Where the preview points at the chest.
    private static readonly Vector2 Lock = new(55, 80);

    private bool isOpening;
    private TaskRewardNode? preview;

    public FightRewardItem? treasureInfo;
    public Rewards? rewardInfo;
    public int index;

    /// <summary>Opens the chest of so many fights at the server. The arena sets it.</summary>
    public Func<int, Task>? onOpen;

    public override void onStart() => onClick.Add(OnClick);

    public void Init(FightRewardItem info, int index)
    {
        Watch(null);
        (treasureInfo, this.index) = (info, index);
        title = info.totalFightCount.ToString(CultureInfo.InvariantCulture);
        Show(!info.valid ? Incomplete : info.received ? Received : Unclaimed);
    }

    public void Init(Rewards info, int index)
    {
        this.index = index;
        Watch(info);
        OnRefreshStatus();
    }

    public void OnRefreshStatus()
    {
        if (rewardInfo is not { } tier) return;
        title = tier.medalCount.ToString(CultureInfo.InvariantCulture);
        Show(!tier.taskCompleted ? Incomplete : tier.rewarded ? Received : Unclaimed);
    }

    public async Task OnClick()
    {
        // Whoever shows tiers of medals answers taps himself.
        if (rewardInfo != null || treasureInfo == null || isOpening) return;
        if (m_status.SelectedPage != Unclaimed)
        {
            Preview(node => node.Init(index, treasureInfo.rewards));
            return;
        }
        isOpening = true;
        try
        {
            if (onOpen != null) await onOpen(treasureInfo.totalFightCount);
        }
        finally
        {
            isOpening = false;
        }
    }

    /// <summary>Shows what is in the chest. The tap that takes the preview away doesn't bring it back.</summary>
    public void Preview(Action<TaskRewardNode> fill)
    {
        if (preview is null or { IsDisposed: true }) preview = TaskRewardNode.ShowAt(this, Lock, fill);
    }

    public override void Dispose()
    {
        Watch(null);
        base.Dispose();
    }

    private void Watch(Rewards? tier)
    {
        rewardInfo?.onRefresh -= OnRefreshStatus;
        rewardInfo = tier;
        rewardInfo?.onRefresh += OnRefreshStatus;
    }

    private void Show(string state)
    {
        if (m_status.SelectedPage == state) return;
        if (state != Unclaimed)
        {
            m_ready2.Stop(true, true);
            m_icon.Rotation = 0;
        }
        m_status.SelectedPage = state;
        if (state == Unclaimed) m_ready2.Play(-1);
    }
}
