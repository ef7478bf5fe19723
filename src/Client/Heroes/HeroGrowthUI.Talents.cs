using Toybox.Client;

namespace Main;

// The page "talent" (天赋): the hero's two talent slots. Their cells open the dialogs themselves.
public partial class HeroGrowthUI
{
    /// <summary>The talent ids that the two slots show; 0 for an empty slot.</summary>
    private readonly int[] shownTalents = [0, 0];

    /// <summary>Opens the list of all talents.</summary>
    public void talentBookBtnOnClick() => UIMgr.Ins.OpenView<RuneSkillUI>();

    /// <summary>Opens the shop that sells talent books.</summary>
    public void talentShopBtnOnClick()
    {
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop4);
        close();
    }

    /// <param name="celebrates">Whether new talents are shown with an effect.</param>
    private void setTalentInfo(bool celebrates)
    {
        ShowTalent(slot: 1, m_talentCell1, m_talentRed1, m_talentDesc1, celebrates);
        ShowTalent(slot: 2, m_talentCell2, m_talentRed2, m_talentDesc2, celebrates);
    }

    private void ShowTalent(int slot, talentCell cell, UiObject redDot, UiText description, bool celebrates)
    {
        int talent = Hero.TalentIn(slot);
        cell.init(m_roleInfo, slot);
        redDot.visible = HeroBadges.checkTalentCanUp(talent) || HeroBadges.CanStudyTalent(Hero, slot);
        description.text = cell.m_state.SelectedPage switch
        {
            "locked" => "英雄升星后开启",
            "empty" => "用一本天赋书领悟天赋",
            _ => talentCell.SkillOf(talent).des,
        };
        bool isNewTalent = talent > 0 && talent != shownTalents[slot - 1];
        if (celebrates && isNewTalent) Celebration.Burst(cell.m_talentIcon, "Eff_UIKuangBurst", "ui_unlock");
        shownTalents[slot - 1] = talent;
    }
}
