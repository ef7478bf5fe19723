using Toybox.Client;

namespace Main;

/// <summary>The ranking race for story stages in a server's first week.</summary>
public partial class LevelRankUI
{
    private readonly Race race = new(Board.StageRace);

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
        var own = m_selfNode;
        race.ShowPlaces(m_rankList);
        race.SetSelfRankInfo(new(own.m_rankId, own.m_head, own.m_name, own.m_power, own.m_count), m_rankIndex, m_rewards, m_onRank, own.m_isRank);
    }
}

public partial class LevelRankNode : IRacePlace
{
    public RunnerParts Runner => new(m_rankId, m_head, m_name, m_power, m_callCount);
    public (Controller Status, PlaceMedal Medal, UiText Condition, Transition Entrance) Parts => (m_status, m_medal, m_condition, m_show);
}
