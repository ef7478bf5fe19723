using Toybox.Client;

namespace Main;

/// <summary>The prizes for the places of a race.</summary>
public partial class RankRewardUI
{
    public List<RankListReward> rewardsInfos = [];

    public override void onOpened() => PubUtils.openDialog(this, onClose: DoClose);

    public void DoClose() => PubUtils.closeDialog(this, close);

    public void Init(List<RankListReward> rows)
    {
        rewardsInfos = rows;
        m_list.Show<RankRewardNode, RankListReward>(rows, static (node, row) => node.Init(row));
    }
}

/// <summary>The prizes for one place, or for a range of places.</summary>
public partial class RankRewardNode
{
    // The first three places have their own pages: a gold, a silver and a bronze medal.
    private const int Medals = 3;

    public RankListReward rankListReward = new();

    public void Init(RankListReward row)
    {
        rankListReward = row;
        bool hasMedal = row.Ranking.Count == 1 && row.Ranking[0] <= Medals;
        m_rank.selectedIndex = hasMedal ? row.Ranking[0] - 1 : Medals;
        m_rankId.text = string.Join('-', row.Ranking);
        m_list.Show<ItemCell2, rewardItem>(row.Reward ?? [], ShowPrize);
    }

    public static void ShowPrize(ItemCell2 cell, rewardItem reward)
    {
        cell.init(reward);
        cell.m_needName.SelectedPage = "no";
    }
}
