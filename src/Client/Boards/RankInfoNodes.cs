using Toybox.Client;

namespace Main;

/// <summary>
/// What the rows of a board show: combat power (CE), the stage of the story, the floor of the tower, the best hero of a
/// camp, or the level of a phantom. The members are also the pages of the rows' controller, in this order.
/// </summary>
public enum RankType { CE, Main, Endless, Camp, Phantom }

/// <summary>The texts of a row on a board.</summary>
public sealed record BoardRow(string Name, int Level, string Value)
{
    public const string Unranked = "未上榜";

    public static BoardRow Of(RankPlayerInfo row, RankType kind) => kind switch
    {
        RankType.Camp when row.hero is { } hero => new(hero.name, hero.level, $"{hero.CE}"),
        RankType.Phantom => new(row.displayName, row.level, $"{row.playerInfo?.lv ?? 0}层 {row.playerInfo?.maxWave ?? 0}/{PhantomInfo.Waves}波"),
        // In the story, the score is the id of a stage.
        RankType.Main when row.score > 0 => new(row.displayName, row.level, CfgMgr.inst.mapCfg[row.score].num),
        _ => new(row.displayName, row.level, $"{row.score}"),
    };

    public void Show(UiText name, UiText level, UiText value)
    {
        name.text = Name;
        level.text = $"{Level}";
        value.text = Value;
    }
}

/// <summary>One of the top three places.</summary>
public partial class RankInfoNode
{
    public int rankId;
    public RankPlayerInfo? playerInfo;

    public RankType rankType { get => (RankType)m_status.selectedIndex; set => m_status.selectedIndex = (int)value; }

    public override void onStart() => m_goodBtn.onClick.Add(DoLike);

    public void Init(RankPlayerInfo? row)
    {
        playerInfo = row;
        m_taken.SelectedPage = row == null ? "no" : "yes";
        if (row == null) return;
        BoardRow.Of(row, rankType).Show(m_name, m_level, m_value);
        m_playerHead.init(row.avatarUrl);
        m_userName.text = row.displayName;
        m_power.text = $"{row.CE}";
        RefreshGood();
    }

    public void RefreshGood()
    {
        m_goodBtn.m_goodCount.text = $"{playerInfo!.likeCount}";
        m_goodBtn.greyed = playerInfo.likedByMe;
        m_goodBtn.touchable = !playerInfo.likedByMe;
    }

    public async Task DoLike()
    {
        bool isLiked = await NetworkRank.inst.DoLike(rankId, playerInfo!.uid);
        if (IsDisposed) return;
        RefreshGood();
        if (isLiked) m_goodBtn.Play(UiAnimation.Hop);
    }
}

/// <summary>A row for a place from the fourth on.</summary>
public partial class RankInfoNode1
{
    public RankType rankType { get => (RankType)m_status.selectedIndex; set => m_status.selectedIndex = (int)value; }

    public void Init(RankPlayerInfo row)
    {
        BoardRow.Of(row, rankType).Show(m_name, m_level, m_value);
        m_playerHead.init(row.avatarUrl);
        m_title.text = $"{row.rank}";
        m_userName.text = row.displayName;
        m_power.text = $"{row.CE}";
    }
}

/// <summary>The player's own row.</summary>
public partial class RankInfoNode2
{
    public RankType rankType { get => (RankType)m_status.selectedIndex; set => m_status.selectedIndex = (int)value; }

    public void Init(RankPlayerInfo row)
    {
        var net = NetworkMgr.inst;
        bool isRanked = row.rank > 0;
        BoardRow.Of(row, rankType).Show(m_name, m_level, m_value);
        m_playerHead.init(net.Avater);
        m_inRank.SelectedPage = isRanked ? "YES" : "NO";
        m_title.text = isRanked ? $"{row.rank}" : BoardRow.Unranked;
        // Only visible on the boards of the camps, whose rows show the player's best hero of the camp.
        m_userName.text = row.hero == null ? "还没有这个阵营的英雄" : net.NickName;
        m_power.text = $"{row.CE}";
        m_goodCount.text = $"{row.likeCount}";
    }
}
