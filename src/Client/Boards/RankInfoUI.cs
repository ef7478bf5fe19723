using Toybox.Client;

namespace Main;

/// <summary>One board: the podium, the places from the fourth on, and the player's own row.</summary>
public partial class RankInfoUI
{
    /// <summary>The rows below the podium appear one after another, with this time between them.</summary>
    private const double SecondsBetweenRows = .05;

    /// <summary>The time from the opening until the player's own row appears.</summary>
    private const double OwnRowDelay = 1.5;

    /// <summary>The podium from left to right: the index of the player's row on the board, and the seconds until he appears.</summary>
    private static readonly (int Row, double Delay)[] Podium = [(1, .6), (0, .3), (2, .9)];

    public RankType rankType;
    public int rankId;
    public RankInfos rankInfos = new();

    /// <summary>When true, closing this screen opens the overview of all boards.</summary>
    public bool isTotalRank;

    public static RankInfoUI Open(int board) => UIMgr.Ins.OpenView<RankInfoUI>(view => view.onOpened(board));

    public override void onStart()
    {
        m_header.FillRow = (index, item) => ShowPodium(Podium[index].Row, (RankInfoNode)item);
        m_rankList.FillRow = (index, item) => ShowRow(index + Podium.Length, (RankInfoNode1)item);
    }

    public void onOpened(int board)
    {
        rankId = board;
        rankType = RowKindOf(board);
        m_dialog.title = Board.NameOf(board);
        m_selfRank.alpha = 0;
        NetworkRank.inst.OnRefreshRankInfoNode.On(this, OnRefresh);
        NetworkRank.inst.LeaderboardById(board).Forget("a leaderboard");
        PubUtils.openDialog(this, onClose: DoClose);
    }

    public override void onClosed()
    {
        base.onClosed();
        if (isTotalRank) UIMgr.Ins.OpenView<RankUI>();
    }

    public void DoClose() => PubUtils.closeDialog(this, close);

    public void OnRefresh(int board)
    {
        if (board != rankId) return;
        rankInfos = NetworkRank.inst.rankInfos[board];
        m_header.numItems = Podium.Length;
        m_rankList.numItems = Math.Max(0, rankInfos.rankInfo.Count - Podium.Length);
        m_hint.visible = m_rankList.numItems == 0;
        m_selfRank.rankType = rankType;
        m_selfRank.Init(rankInfos.playerInfo);
        ShowListAni();
    }

    private static RankType RowKindOf(int board) => board switch
    {
        Board.Story => RankType.Main,
        Board.Tower => RankType.Endless,
        >= Board.FirstCamp and <= Board.LastCamp => RankType.Camp,
        >= Board.FirstPhantom and <= Board.LastPhantom => RankType.Phantom,
        _ => RankType.CE,
    };

    private void ShowPodium(int row, RankInfoNode node)
    {
        node.rankType = rankType;
        node.rankId = rankId;
        node.m_place.selectedIndex = row;
        node.Init(rankInfos.rankInfo.ElementAtOrDefault(row));
    }

    private void ShowRow(int row, RankInfoNode1 node)
    {
        node.rankType = rankType;
        node.Init(rankInfos.rankInfo[row]);
    }

    private void ShowListAni()
    {
        for (int i = 0; i < Podium.Length; i++)
        {
            var node = (RankInfoNode)m_header.ChildAt(i);
            node.Appear(node.m_show, Podium[i].Delay);
        }
        for (int i = 0; i < m_rankList.ChildCount; i++)
        {
            var node = (RankInfoNode1)m_rankList.ChildAt(i);
            node.Appear(node.m_show, i * SecondsBetweenRows);
        }
        m_selfRank.Appear(m_selfRank.m_show, OwnRowDelay);
    }
}
