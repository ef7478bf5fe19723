using Toybox.Client;

namespace Main;

/// <summary>All abilities of runes, by level.</summary>
public partial class RuneSkillUI
{
    public int curSkillLv;
    public List<RuneSkillCfg> m_skills = [];

    private mButton[] Tabs => [m_lv1TagBtn, m_lv2TagBtn, m_lv3TagBtn];

    public override void onOpened()
    {
        // Adding the same method again, at the next opening, has no effect.
        m_lv1TagBtn.onClick.Add(lv1TagBtnOnClick);
        m_lv2TagBtn.onClick.Add(lv2TagBtnOnClick);
        m_lv3TagBtn.onClick.Add(lv3TagBtnOnClick);
        m_backBtn.onClick.Add(backBtnOnClick);
        lv3TagBtnOnClick();
    }

    public void lv1TagBtnOnClick() => Choose(1);
    public void lv2TagBtnOnClick() => Choose(2);
    public void lv3TagBtnOnClick() => Choose(3);
    public void backBtnOnClick() => close();

    public void refreshSkill()
    {
        m_skills = [.. CfgMgr.inst.runeSkillCfg.cfgData.Where(row => row.lv == curSkillLv)];
        m_skillList.FillRow = renderSkillList;
        m_skillList.RowTapped.Set(refreshTip);
        m_skillList.numItems = m_skills.Count;
        m_skillList.DeselectAll();
        if (m_skills.Count > 0) m_skillList.Select(0);
    }

    public void renderSkillList(int index, UiObject go)
    {
        if (go is not skillCellBtn button) return;
        button.m_skillCell.init(m_skills[index].skillId, skillIndex: 0);
        // A tap selects the skill, and must not open its tip.
        button.m_skillCell.onClick.Clear();
    }

    public void refreshTip()
    {
        int selected = m_skillList.selectedIndex;
        if (selected >= 0) m_skillTip.init(m_skills[selected].skillId);
    }

    private void Choose(int level)
    {
        curSkillLv = level;
        for (int i = 0; i < Tabs.Length; i++) Tabs[i].m_selectState.SelectedPage = i + 1 == level ? "selected" : "normal";
        refreshSkill();
        refreshTip();
    }
}
