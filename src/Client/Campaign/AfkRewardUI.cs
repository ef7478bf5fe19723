using Toybox.Client;

namespace Main;

/// <summary>Shows the idle rewards that were just claimed. Opened with true after a quick claim.</summary>
public partial class AfkRewardUI
{
    private const int QuickSeconds = 7200;

    public override void onStart()
    {
        m_rewardBtn.onClick.Add(close);
        m_closeBtn.onClick.Add(close);
        m_block.onClick.Add(close);
    }

    public void onOpened(bool isQuick)
    {
        var player = NetworkMgr.inst;
        var (seconds, rewards) = isQuick
            ? (QuickSeconds, player.m_HttpQuickReward!.rewards)
            : (player.m_HttpAfkReward!.duration, player.m_HttpAfkReward.rewards);
        m_ribbon.Play(UiAnimation.Drop);
        m_headIcon.init(player.Avater);
        m_afkTimeText.text = AfkInfoUI.TimeText(seconds);
        m_itemList.Show<itemCell, HttpResultItem>(rewards, static (cell, line) => cell.init(line));
        m_playerExpLine.play(MapRewardUI.ExperienceIn(rewards));
        OnGuide();
    }
}
