using Toybox.Client;

namespace Main;

/// <summary>Explains a skill: as a dialog, or inside a screen with <see cref="init"/>.</summary>
public partial class skillTip
{
    private const float MinTextHeight = 118, Gap = 10, LineStep = 34;
    // The window ends below the tip about upgrades, or below its title when there is no tip.
    private const float LineToTitle = 50, TitleToTip = 42, MarginBelowTitle = 10, MarginBelowTip = 82;

    // By the number of the skill, from the first on: the rank at which the hero learns it, and the stars that raise it to level 3.
    private static readonly string[] RankToLearn = ["", "1阶", "3阶", "5阶"];
    private static readonly int[] StarsForLevel3 = [7, 8, 9, 10];

    /// <summary>The index is 1 to 4 for a hero's skills; other skills have no tip about upgrades.</summary>
    public int m_skillId, m_skillIndex;
    public bool m_skillLock;
    public SkillInfo? m_cfg;

    public void onOpened(int skillId, int skillIndex, bool isLocked, int plainAttack = 0)
    {
        (m_skillId, m_skillIndex, m_skillLock) = (skillId, skillIndex, isLocked);
        m_iconState.SelectedPage = "dialog";
        // For the id 0, the table gives an empty row.
        Show(CfgMgr.inst.skillCfg.getItem(plainAttack));
    }

    public void init(int skillId)
    {
        m_iconState.SelectedPage = "embedded";
        m_skillId = skillId;
        Show();
    }

    public string getSkillTypeName(int type) => (SkillType)type switch
    {
        SkillType.General or SkillType.Advanced => "普通技能",
        SkillType.Kill => "必杀技能",
        SkillType.Passive => "被动技能",
        _ => "",
    };

    /// <summary>Shows how the skill is unlocked or upgraded.</summary>
    public void setUpgradeTip()
    {
        if (m_skillIndex is < 1 or > 4) return;
        if (m_skillLock && m_skillIndex > 1) m_upgradeTip.text = $"英雄达到{RankToLearn[m_skillIndex - 1]}解锁";
        else
            m_upgradeTip.text = m_cfg!.Lv switch
            {
                1 => "英雄达到6星自动升级",
                2 => $"英雄达到{StarsForLevel3[m_skillIndex - 1]}星自动升级",
                3 => "已满级",
                _ => m_upgradeTip.text,
            };
    }

    public void HideUpgrade() => m_upgradeTitle.visible = m_upgradeTip.visible = false;

    private void Show(SkillInfo? plainAttack = null)
    {
        m_cfg = CfgMgr.inst.skillCfg.getItem(m_skillId);
        m_skillCell.init(m_skillId, skillIndex: 0);
        m_skillCell.onClick.Clear();
        m_skillName.text = m_cfg.name;
        m_skillLevel.text = $"等级 {m_cfg.Lv}     【{getSkillTypeName((int)m_cfg.Type)}】";
        m_skillDesc.text = m_cfg.des;
        // The states that the text names, such as a stun, are explained below it.
        UiText[] lines = [m_buff1, m_buff2, m_buff3, m_buff4];
        var states = m_cfg.StatesInText(JsonManager.buffInfos);
        if (plainAttack is { id: > 0 })
        {
            m_skillDesc.text += $"\n普通攻击：{plainAttack.des}";
            states = [.. states.Union(plainAttack.StatesInText(JsonManager.buffInfos))];
        }
        float below = m_skillDesc.y + Math.Max(MinTextHeight, m_skillDesc.height) + Gap;
        for (int i = 0; i < lines.Length; i++)
        {
            lines[i].y = below + i * LineStep;
            lines[i].visible = i < states.Count;
            if (i < states.Count) lines[i].text = $"【{states[i].name}】{states[i].des}";
        }
        bool isDialog = m_iconState.SelectedPage == "dialog";
        var lastLine = lines[Math.Clamp(states.Count - 1, 0, lines.Length - 1)];
        m_upgradeTitle.y = lastLine.y + LineToTitle;
        m_upgradeTip.y = m_upgradeTitle.y + TitleToTip;
        m_upgradeTitle.visible = m_upgradeTip.visible = isDialog && m_skillIndex > 0;
        setUpgradeTip();
        if (!isDialog) return;
        // The window becomes as high as its content, and stays centred.
        float end = m_upgradeTip.visible ? m_upgradeTip.y + MarginBelowTip : m_upgradeTitle.y + MarginBelowTitle;
        m_window.SetPosition(m_window.x, m_window.y + (m_window.height - end) / 2);
        m_window.height = end;
    }
}
