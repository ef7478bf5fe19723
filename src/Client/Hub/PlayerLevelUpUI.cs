using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Shows the player's new level, and the gems that he gets for it.</summary>
public partial class PlayerLevelUpUI
{
    public void onOpened(int oldLevel)
    {
        // Adding the same method again, at the next opening, has no effect.
        m_closeButton.onClick.Add(close);
        m_title.Play(UiAnimation.Drop);
        int newLevel = NetworkMgr.inst.UserLv;
        TrakMgr.inst.traceEvent("playerlv1", newLevel.ToString(CultureInfo.InvariantCulture));
        m_curLv.text = oldLevel.ToString(CultureInfo.InvariantCulture);
        m_nextLv.text = newLevel.ToString(CultureInfo.InvariantCulture);
        List<rewardItem> rewards = [];
        for (int level = oldLevel + 1; level <= newLevel; level++)
        {
            int gems = CfgMgr.inst.playerLevelCfg.getItem(level).reward;
            rewards.Add(new((int)rewardItem.RewardType.道具1, E_ITEM_EASY.gem, gems, _value: 0));
        }
        new itemListController(m_rewardList).initData(UsefulStuff.mergeRewards(rewards));
    }
}
