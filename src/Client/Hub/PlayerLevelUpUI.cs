using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Shows the player's new level, and what it has unlocked.</summary>
public partial class PlayerLevelUpUI
{
    private const int ItemReward = 1;

    /// <param name="before">The level before.</param>
    public void onOpened(int before)
    {
        m_closeButton.onClick.Add(close);
        m_title.Play(UiAnimation.Drop);
        int now = NetworkMgr.inst.UserLv;
        TrakMgr.inst.traceEvent("playerlv1", now.ToString(CultureInfo.InvariantCulture));
        m_curLv.text = before.ToString(CultureInfo.InvariantCulture);
        m_nextLv.text = now.ToString(CultureInfo.InvariantCulture);
        var rewards = Enumerable.Range(before + 1, Math.Max(0, now - before))
            .Select(static level => new rewardItem(ItemReward, E_ITEM_EASY.gem, CfgMgr.inst.playerLevelCfg.getItem(level).reward, 0)).ToList();
        new itemListController(m_rewardList).initData(UsefulStuff.mergeRewards(rewards));
    }
}
