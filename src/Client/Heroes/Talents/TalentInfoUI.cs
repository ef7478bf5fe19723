using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog for a talent that a hero has learned: shows its next level, and can upgrade the talent or make the hero forget it. It isn't opened
/// for a talent that has its last level.
/// </summary>
public partial class TalentInfoUI : ICostlyDialog
{
    public RoleInfo m_roleInfo = null!;
    /// <summary>The talent slot (1 or 2), and the talent in it.</summary>
    public int m_pos, m_talentId;

    /// <summary>The price of the next level: books of this talent, and common books.</summary>
    private (int Item, int Count)[] costs = [];

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_upgradeBtn;

    public void onOpened(RoleInfo hero, int pos)
    {
        (m_roleInfo, m_pos, m_talentId) = (hero, pos, hero.m_httpInfo!.TalentIn(pos));
        m_dialog.Init();
        m_dialog.onClose = close;
        // If the dialog is opened again, adding the same handlers has no effect.
        m_upgradeBtn.onClick.Add(upgradeBtnOnClick);
        m_forgetBtn.onClick.Add(forgetBtnOnClick);
        var row = CfgMgr.inst.runeSkillCfg.getItem(m_talentId);
        m_curTalentLine.init(m_talentId);
        m_nextTalentLine.init(row.nextId);
        costs = CfgMgr.inst.TalentUpgradeCosts(row);
        ShowCosts();
        EventMgr.Ins.OnceAFrame(this, ShowCosts, E_HttpEvent.REFRESH_ITEMS);
    }

    public async Task upgradeBtnOnClick()
    {
        int missing = HeroStep.FirstMissing(costs);
        // openFromWindow shows where the player can get an item.
        if (missing > 0) UIMgr.Ins.openFromWindow(missing);
        else if (await NetworkMgr.inst.upgradeHeroTalent(m_roleInfo.m_httpInfo!.id, m_pos, m_talentId)) close();
    }

    private void ShowCosts()
    {
        m_itemCost1.init(costs[0].Item, costs[0].Count);
        m_itemCost2.init(costs[1].Item, costs[1].Count);
    }

    public void forgetBtnOnClick() => talentCell.forgetBtnOnClick(m_roleInfo.m_httpInfo!, m_pos, close);
}
