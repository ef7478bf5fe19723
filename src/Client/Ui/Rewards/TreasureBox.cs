using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>A chest that is unlocked by a number of fights or medals.</summary>
public partial class TreasureBox
{
    private const string Incomplete = "Incomplete", Unclaimed = "Unclaimed", Received = "Received";

    // The point of the chest to which the preview points.
    private static readonly Vector2 Lock = new(55, 80);

    private bool isOpening;
    private TaskRewardNode? preview;

    /// <summary>Set for a chest that is unlocked by fights.</summary>
    public FightRewardItem? treasureInfo;
    /// <summary>Set for a chest that is unlocked by medals.</summary>
    public Rewards? rewardInfo;
    /// <summary>The chest's place in its row, from the left.</summary>
    public int index;

    /// <summary>Opens the chest for a number of fights on the server. Set by the arena.</summary>
    public Func<int, Task>? onOpen;

    public override void onStart() => onClick.Add(OnClick);

    public void Init(FightRewardItem info, int index)
    {
        Watch(null);
        (treasureInfo, this.index) = (info, index);
        title = info.totalFightCount.ToString(CultureInfo.InvariantCulture);
        Show(StateOf(info.valid, info.received));
    }

    public void Init(Rewards info, int index)
    {
        this.index = index;
        Watch(info);
        OnRefreshStatus();
    }

    public void OnRefreshStatus()
    {
        if (rewardInfo is not { } info) return;
        title = info.medalCount.ToString(CultureInfo.InvariantCulture);
        Show(StateOf(info.taskCompleted, info.rewarded));
    }

    public async Task OnClick()
    {
        // For chests with medals, their owner handles the taps.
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

    /// <summary>Shows the contents of the chest. The tap that closes the preview must not open it again.</summary>
    public void Preview(Action<TaskRewardNode> fill)
    {
        if (preview is null or { IsDisposed: true }) preview = TaskRewardNode.ShowAt(this, Lock, fill);
    }

    public override void Dispose()
    {
        Watch(null);
        base.Dispose();
    }

    private static string StateOf(bool isUnlocked, bool isReceived)
    {
        if (!isUnlocked) return Incomplete;
        return isReceived ? Received : Unclaimed;
    }

    private void Watch(Rewards? info)
    {
        rewardInfo?.onRefresh -= OnRefreshStatus;
        rewardInfo = info;
        rewardInfo?.onRefresh += OnRefreshStatus;
    }

    private void Show(string state)
    {
        if (m_status.SelectedPage == state) return;
        if (state != Unclaimed)
        {
            m_ready2.Stop();
            // The animation rocks the chest.
            m_icon.Rotation = 0;
        }
        m_status.SelectedPage = state;
        const int endlessly = -1;
        if (state == Unclaimed) m_ready2.Play(times: endlessly);
    }
}
