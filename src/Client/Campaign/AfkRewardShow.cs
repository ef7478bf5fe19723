using Toybox.Client;

namespace Main;

/// <summary>Shown after a victory: the idle rewards per minute of the old and the new stage.</summary>
public partial class AfkRewardShow
{
    /// <summary>The space between the rows and the lower edge, in pixels.</summary>
    private const float BottomPadding = 38;

    /// <summary>Fills the rows. Returns false when no reward has increased.</summary>
    public bool Init()
    {
        var now = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);
        var before = CfgMgr.inst.mapCfg.getItem(now.id - 1);
        m_num.text = now.num;
        m_cfgName.text = now.name;
        Show(E_ITEM_EASY.gold, m_goldIcon, m_lastgold, m_gold, before.reward_coin, now.reward_coin);
        Show(E_ITEM_EASY.playerExp, m_pexeIcon, m_lastpexe, m_pexe, before.reward_playerexp, now.reward_playerexp);
        Show(E_ITEM_EASY.heroExp, m_exeIcon, m_lastexe, m_exe, before.reward_heroexp, now.reward_heroexp);
        Show(E_ITEM_EASY.lvStone, m_epointIcon, m_lastepoint, m_epoint, before.reward_travel, now.reward_travel);
        height = m_yields.y + m_yields.height + BottomPadding;
        // The column has no height when all its rows are hidden.
        return m_yields.height > 0;
    }

    /// <summary>Shows a row if the reward has increased.</summary>
    private static void Show(int item, UiLoader icon, UiText oldText, UiText newText, int before, int now)
    {
        icon.Group!.visible = now > before;
        icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        // The layout adds the unit, 分钟 (minute). Only the new number is shortened, for example to 1.2万.
        oldText.text = before + "/";
        newText.text = UsefulStuff.ToUnit(now) + "/";
    }
}
