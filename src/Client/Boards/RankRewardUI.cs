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

public partial class RankRewardNode
{
    private const int Medals = 3;

    public RankListReward rankListReward = new();

    public void Init(RankListReward row)
    {
        rankListReward = row;
        m_rank.selectedIndex = row.Ranking is [<= Medals and var place] ? place - 1 : Medals;
        m_rankId.text = string.Join('-', row.Ranking);
        m_list.Show<ItemCell2, rewardItem>(row.Reward ?? [], ShowPrize);
    }

    public static void ShowPrize(ItemCell2 cell, rewardItem reward)
    {
        cell.init(reward);
        cell.m_needName.SelectedPage = "no";
    }
}
