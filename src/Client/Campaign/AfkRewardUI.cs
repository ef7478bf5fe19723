using Toybox.Client;

namespace Main;

/// <summary>Shows the idle rewards (挂机) that the player has just claimed.</summary>
public partial class AfkRewardUI
{
    /// <summary>The time for which a quick claim gives rewards.</summary>
    private const int QuickSeconds = 7200;

    public override void onStart()
    {
        m_rewardBtn.onClick.Add(close);
        m_closeBtn.onClick.Add(close);
        m_block.onClick.Add(close);
    }

    /// <param name="isQuick">Whether it was a quick claim, which gives the rewards of two hours at once.</param>
    public void onOpened(bool isQuick)
    {
        var player = NetworkMgr.inst;
        var (seconds, rewards) = isQuick
            ? (QuickSeconds, player.m_HttpQuickReward!.rewards)
            : (player.m_HttpAfkReward!.duration, player.m_HttpAfkReward.rewards);
        m_ribbon.Play(UiAnimation.Drop);
        m_headIcon.init(player.Avater);
        m_afkTimeText.text = AfkInfoUI.TimeText(seconds);
        m_itemList.Show<itemCell, HttpResultItem>(rewards, static (cell, reward) => cell.init(reward));
        m_playerExpLine.play(MapRewardUI.ExperienceIn(rewards));
        OnGuide();
    }
}
