using Toybox.Client;

namespace Main;

/// <summary>An opponent in the arena's list. "Integral" (积分) means arena points.</summary>
public partial class IntegralNode
{
    public ChallengePlayerInfo playerInfo = new();
    private IntegralView? integralView;

    public override void onStart()
    {
        m_challenge.onClick.Add(OnChallengeClick);
        // Prevents accidental taps that spend a ticket, also just after the cost has changed from free to a ticket.
        m_challenge.IsCostly = true;
        m_cost.Changed.Add(m_challenge.MarkAsNew);
    }

    public void Init(IntegralView view, ChallengePlayerInfo enemy)
    {
        integralView = view;
        playerInfo = enemy;
        m_head.init(enemy.avatarUrl, enemy.level);
        m_rankId.text = $"{enemy.rank}";
        m_name.text = enemy.displayName;
        m_power.text = $"{enemy.CE}";
        m_integral.text = $"{enemy.point}";
        m_cost.SelectedPage = NetworkIntegral.inst.HasFreeChallenge ? "free" : "ticket";
        m_challenge.m_red.visible = NetworkIntegral.IsChallengeRed();
    }

    private Task OnChallengeClick() => integralView?.Challenge(playerInfo) ?? Task.CompletedTask;
}

/// <summary>The player's own rank and points, and the button that shows the last fights.</summary>
public partial class IntegralNode1
{
    public override void onStart() => m_warReport.onClick.Add(OnRecordClick);

    public void Init(ChallengePlayerInfo own)
    {
        var account = NetworkMgr.inst;
        m_head.init(account.Avater, account.UserLv);
        m_name.text = account.NickName;
        m_rankId.text = $"{own.rank}";
        m_integral.text = $"{own.point}";
        m_power.text = $"{own.CE}";
    }

    private static void OnRecordClick() => UIMgr.Ins.openDialog<IntegralRecord>();
}

/// <summary>The bar with the chests for the number of fights in a season.</summary>
public partial class IntegralTreasure
{
    private TreasureBox[] treasureBoxes => [m_treasure0, m_treasure1, m_treasure2, m_treasure3, m_treasure4, m_treasure5];

    public override void onStart()
    {
        // A chest is identified by the number of fights that it needs.
        foreach (var box in treasureBoxes) box.onOpen = static fights => NetworkIntegral.inst.OnOpenTreasure(fights);
    }

    public void Init()
    {
        var chests = NetworkIntegral.inst.fightReward;
        foreach (var (i, box) in treasureBoxes.Index())
        {
            box.visible = i < chests.Count;
            if (box.visible) box.Init(chests[i], index: i);
        }
        // The bar is as long as the whole row, including boxes that are hidden.
        m_progress.max = treasureBoxes.Length;
        m_progress.AnimateTo(ChestsReached(chests, NetworkIntegral.inst.selfChallengeInfo.totalFightCount));
    }

    /// <summary>The chests are evenly spaced, although the number of fights between them differs. So the bar counts in chests.</summary>
    private static double ChestsReached(List<FightRewardItem> chests, int fights)
    {
        int next = chests.FindIndex(chest => fights < chest.totalFightCount);
        if (next < 0) return chests.Count;
        int fightsAtLastChest = next == 0 ? 0 : chests[next - 1].totalFightCount;
        int fightsBetween = chests[next].totalFightCount - fightsAtLastChest;
        return next + (double)(fights - fightsAtLastChest) / fightsBetween;
    }
}
