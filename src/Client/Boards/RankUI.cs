using Toybox.Client;

namespace Main;

/// <summary>A tile for each of the first seven boards, with its leader.</summary>
[Feature(E_SYSTEM_TYPE.Rank)]
public partial class RankUI
{
    /// <summary>The ids of the boards, in the order of the tiles.</summary>
    public static readonly IReadOnlyList<int> RankIdIndex = [1, 2, 3, 4, 5, 6, 7];

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this, onClose: DoClose);
        NetworkRank.inst.AllLeaderboard().Forget("the leaders of the boards");
    }

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);
}

/// <summary>The members that the wide and the square tiles have in common.</summary>
public interface IRankTile
{
    string title { get; set; }
    Transition Entrance { get; }
    void Init();
}

/// <summary>What both kinds of tiles do in the same way.</summary>
public static class RankTiles
{
    // The tiles appear one after another.
    private const double SecondsBetweenTiles = .1;

    extension<T>(T tile) where T : UiComponent, IRankTile
    {
        /// <summary>The id of the tile's board. The layout gives the tile's index as its title; without a title, it is the first board.</summary>
        // The cast is needed because UiComponent has a title too, so "tile.title" would be ambiguous.
        public int rankId => RankUI.RankIdIndex[int.TryParse(((IRankTile)tile).title, out int index) ? index : 0];

        public void OpenRank() => RankInfoUI.Open(tile.rankId);

        public void DoShow() => tile.Appear(tile.Entrance, SecondsBetweenTiles * (tile.rankId - 1));

        internal void Bind()
        {
            tile.onClick.Add(() => tile.OpenRank());
            // The layout gives the title only after the tile is built.
            tile.EnteredStage.Add(tile.Init);
            NetworkRank.inst.onRefreshRankNode.On(tile, tile.Init);
        }

        /// <summary>Shows the board's leader and returns his row. Without one, hides the elements and returns null.</summary>
        internal RankPlayerInfo? ShowLeader(headIcon head, UiText name, UiObject box)
        {
            var leader = NetworkRank.inst.GetRankInfo(tile.rankId)?.topPlayer;
            head.visible = name.visible = box.visible = leader != null;
            if (leader == null) return null;
            head.init(leader.avatarUrl);
            head.m_userLvText.text = $"{leader.level}";
            name.text = leader.displayName;
            return leader;
        }
    }
}

/// <summary>The tile of one of the first three boards: combat power, story or tower.</summary>
public partial class RankNode : IRankTile
{
    Transition IRankTile.Entrance => m_show;

    public override void onStart() => this.Bind();

    public void Init()
    {
        // The pages are the first three members of RankType, in the order of the boards' ids.
        var kind = (RankType)(this.rankId - 1);
        m_type.selectedIndex = (int)kind;
        var leader = this.ShowLeader(m_playerHead, m_playerName, m_powerBox);
        m_status.SelectedPage = leader == null ? "vacant" : "taken";
        if (leader != null) m_power.text = m_value.text = BoardRow.Of(leader, kind).Value;
    }
}

/// <summary>The tile of a camp, with the leader's hero.</summary>
public partial class RankNode2 : IRankTile
{
    Transition IRankTile.Entrance => m_show;

    public override void onStart() => this.Bind();

    public void Init()
    {
        m_camp.selectedIndex = Math.Max(0, this.rankId - Board.FirstCamp);
        var leader = this.ShowLeader(m_playerHead, m_playerName, m_powerBox);
        m_vacant.visible = leader == null;
        m_power.text = $"{leader?.score}";
        m_figure.Url = leader?.hero is { } hero ? UsefulStuff.toKitUrl(CfgMgr.inst.roleCfg[hero.heroId].pic + "_draw") : "";
    }
}
