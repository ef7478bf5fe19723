namespace Toybox.Config;

/// <summary>The stats of one rune.</summary>
public sealed class RuneInfo : PropGroup
{
    public readonly HttpRuneInfo m_httpInfo;

    public RuneInfo(HttpRuneInfo _httpRuneInfo, CfgMgr? tables = null) : base(tables)
    {
        m_httpInfo = _httpRuneInfo;
        addProp(_httpRuneInfo.baseProp1, _httpRuneInfo.basePropValue1);
        addProp(_httpRuneInfo.baseProp2, _httpRuneInfo.basePropValue2);
        addProp(_httpRuneInfo.baseProp3, _httpRuneInfo.basePropValue3);
    }

    /// <summary>Combat power.</summary>
    public double calCE()
    {
        int first = PowerOf(m_httpInfo.baseAbility1), second = PowerOf(m_httpInfo.baseAbility2);
        // A hero gets the higher one of two levels of the same ability.
        return Math.Floor(totalCombatValue
            + (Tables.isSameSkill(m_httpInfo.baseAbility1, m_httpInfo.baseAbility2) ? Math.Max(first, second) : first + second));
    }

    private int PowerOf(int id) => id > 0 ? Tables.runeSkillCfg.getItem(id).combatValueBase : 0;
}
