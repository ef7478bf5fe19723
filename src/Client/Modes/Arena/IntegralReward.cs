using Toybox.Client;

namespace Main;

/// <summary>The two kinds of rewards in the arena. The names are also the pages of the window's tabs.</summary>
public enum RewardType { Daily, Season }

/// <summary>
/// The window with the arena's rewards for each rank: those of every day, and those at the end of a season. A "band" is a range of ranks with the
/// same rewards.
/// </summary>
public partial class IntegralReward
{
    private RewardType Kind => m_status.SelectedPage == "Daily" ? RewardType.Daily : RewardType.Season;

    /// <summary>The ranks that get the same reward, as text: "1", "4-10" or "501+".</summary>
    public static string PlacesOf(IntegralRewardInfo band)
    {
        int best = band.Rank[0], worst = band.Rank[1];
        if (best == worst) return $"{best}";
        // The last range of ranks ends far beyond the number of players.
        bool isLastRange = band == JsonManager.integralRewardInfos[^1];
        return isLastRange ? $"{best}+" : $"{best}-{worst}";
    }

    /// <param name="band">The range of ranks; null for none, which leaves the list empty.</param>
    public static void ShowPrize(UiList cells, IntegralRewardInfo? band, RewardType kind)
    {
        var prize = band == null ? [] : PrizeOf(band, kind);
        cells.Show<TaskItemCell, HttpResultItem>(prize, static (cell, item) => cell.m_item.init(item));
    }

    public static HttpResultItem[] PrizeOf(IntegralRewardInfo band, RewardType kind) =>
        kind == RewardType.Season ? band.seasonRewards : band.dailyRewards;

    public override void onStart() => m_status.Changed.Add(OnStatusChanged);

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        OnStatusChanged();
    }

    private void OnStatusChanged()
    {
        // The first three bands are the single ranks 1, 2 and 3.
        var bands = JsonManager.integralRewardInfos;
        Podium.Fill<IntegralRewardNode, IntegralRewardInfo>(m_header, bands, (cell, band) => cell.Init(band, Kind));
        m_rankList.Show<IntegralRewardNode1, IntegralRewardInfo>(Podium.AfterTopThree(bands), (row, band) => row.Init(band, Kind));
        m_selfReward.Init(Kind);
        Podium.Reveal(m_header);
        m_rankList.PlayEntrance();
    }
}

/// <summary>The reward for one of the first three ranks.</summary>
public partial class IntegralRewardNode
{
    public void Init(IntegralRewardInfo band, RewardType kind)
    {
        itemCell[] cells = [m_item0, m_item1, m_item2];
        var prize = IntegralReward.PrizeOf(band, kind);
        m_place.selectedIndex = Math.Clamp(band.Rank[0] - 1, 0, Podium.Places - 1);
        // The layout has a page for one, two and three items.
        m_status.selectedIndex = Math.Clamp(prize.Length, 1, cells.Length) - 1;
        foreach (var (cell, item) in cells.Zip(prize)) cell.init(item);
    }
}

/// <summary>The reward for a range of ranks below the first three.</summary>
public partial class IntegralRewardNode1
{
    public void Init(IntegralRewardInfo band, RewardType kind)
    {
        m_rankRange.text = IntegralReward.PlacesOf(band);
        IntegralReward.ShowPrize(m_rewardList, band, kind);
    }
}

/// <summary>The range that contains the player's current rank.</summary>
public partial class IntegralRewardNode2
{
    public void Init(RewardType kind)
    {
        var band = JsonManager.integralRewardInfos.Find(static band => band.Holds(NetworkIntegral.inst.selfChallengeInfo.rank));
        m_selfRankRange.text = band == null ? "未上榜" : IntegralReward.PlacesOf(band);
        IntegralReward.ShowPrize(m_selfRewardList, band, kind);
    }
}
