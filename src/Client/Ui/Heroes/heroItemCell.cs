using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>One reward: a hero's card or an item's cell.</summary>
public partial class heroItemCell
{
    /// <summary>Items with this id or higher are cards that replace a hero. Equipment and runes have lower ids.</summary>
    private const int FirstToken = 800;

    public void init(rewardItem data)
    {
        // 英雄 means "hero". The digit is the enum member's value, not a second kind of hero.
        bool isHero = data.type == (int)rewardItem.RewardType.英雄2;
        if (!isHero && data.id < FirstToken)
        {
            m_mState.SelectedPage = "item";
            m_itemCell.init(data);
            return;
        }
        m_mState.SelectedPage = "hero";
        if (isHero)
        {
            m_heroCfg.initRole(data.id);
            // Reward boxes don't define a hero's stars.
            if (data.value > 0) m_heroCfg.m_starRoot.setStar(data.value, isMiddle: true);
        }
        else m_heroCfg.initMirror(data.id);
        m_heroCount.text = data.count.ToString(CultureInfo.InvariantCulture);
    }
}
