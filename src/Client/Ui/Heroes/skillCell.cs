using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The cell for a skill, with an explanation on a tap. A padlock means that it isn't learned yet.</summary>
public partial class skillCell
{
    public int m_skillId;
    /// <summary>1 to 4 for a hero's skills, 0 elsewhere; -1 for skills that don't grow, such as those of runes.</summary>
    public int m_skillIndex;

    /// <summary>The hero's normal attack, if this cell's tip also describes it; otherwise 0.</summary>
    public int PlainAttack;

    public bool IsLocked
    {
        get => m_locked.SelectedPage == "yes";
        set => m_locked.SelectedPage = value ? "yes" : "no";
    }

    public void init(int skillId, int skillIndex)
    {
        var row = CfgMgr.inst.skillCfg.getItem(skillId);
        visible = row.id > 0;
        if (!visible) return;
        (m_skillId, m_skillIndex) = (skillId, skillIndex);
        m_skillIcon.Url = UsefulStuff.toKitUrl(row.icon);
        m_skillLv.text = row.Lv.ToString(CultureInfo.InvariantCulture);
        m_isKill.SelectedPage = row.Type == SkillType.Kill ? "yes" : "no";
        onClick.Set(skillIndex < 0 ? runeSkillCellOnClick : skillCellOnClick);
    }

    public void initRuneSkill(int runeSkillId)
    {
        var row = CfgMgr.inst.runeSkillCfg.getItem(runeSkillId);
        visible = row.id > 0;
        if (!visible) return;
        init(row.skillId, skillIndex: -1);
    }

    public void skillCellOnClick() => OpenTip();
    public void runeSkillCellOnClick() => OpenTip().HideUpgrade();

    private skillTip OpenTip() => UIMgr.Ins.openDialog<skillTip>(view => view.onOpened(m_skillId, m_skillIndex, IsLocked, PlainAttack));
}

/// <summary>The four skills of a hero.</summary>
public partial class skillInfo
{
    /// <summary>Shows the hero's learned skills, and locks the others.</summary>
    public void init(RoleInfo info)
    {
        Clear();
        Show(info.baseSkillIDs, isLearned: true);
        Show(UsefulStuff.toRoleCfg(info.m_httpInfo!.heroId).Skill, isLearned: false);
    }

    public void init(int roleID)
    {
        Clear();
        Show(UsefulStuff.toRoleCfg(roleID).Skill, isLearned: true);
    }

    private skillCell[] Cells => [m_skill1, m_skill2, m_skill3, m_skill4];

    private void Clear()
    {
        foreach (var cell in Cells) cell.visible = false;
    }

    // A hero's first skill is the normal attack. It has no cell, so the tip of the second skill describes it too.
    private void Show(IReadOnlyList<int> skills, bool isLearned)
    {
        var cells = Cells;
        for (int i = 1; i < skills.Count && i <= cells.Length; i++)
        {
            var cell = cells[i - 1];
            // Already shows the learned skill.
            if (cell.visible) continue;
            cell.init(skills[i], i);
            cell.PlainAttack = i == 1 ? skills[0] : 0;
            cell.IsLocked = !isLearned;
        }
    }
}
