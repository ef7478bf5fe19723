using Toybox.Client;

namespace Main;

/// <summary>The race for story stages (关卡竞速) in a server's first week: the leaderboard, and the prizes for its places.</summary>
public partial class LevelRankUI
{
    private readonly Race race = new(Board.StageRace);

    /// <summary>Whether the player has already opened this screen since the game started.</summary>
    public static bool isEnterView => Race.WasSeen(Board.StageRace);

    public override void onStart() => m_checkReward.onClick.Add(OnRewardCheckClick);

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this, onClose: DoClose);
        race.Follow(this, ShowBoard);
        Race.ShowEntrance(m_rankList);
    }

    public override void onClosed()
    {
        base.onClosed();
        race.MarkSeen();
    }

    public override void OnUpdate() => Race.ShowCountdown(m_remainingTitle, m_remainingTime);

    public void DoClose() => PubUtils.CloseMaxDialog(this, close);

    public void OnRewardCheckClick() => race.OpenPrizes();

    private void ShowBoard()
    {
        race.ShowPlaces(m_rankList);
        var ownRow = m_selfNode;
        var ownParts = new RunnerParts(ownRow.m_rankId, ownRow.m_head, ownRow.m_name, ownRow.m_power, ownRow.m_count);
        race.SetSelfRankInfo(ownParts, m_rankIndex, m_rewards, m_onRank, ownRow.m_isRank);
    }
}

/// <summary>A row of the leaderboard.</summary>
public partial class LevelRankNode : IRacePlace
{
    public RunnerParts Runner => new(m_rankId, m_head, m_name, m_power, m_callCount);
    public (Controller Status, PlaceMedal Medal, UiText Condition, Transition Entrance) Parts => (m_status, m_medal, m_condition, m_show);
}
