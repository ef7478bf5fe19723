namespace Toybox.Battle;

/// <summary>All data of a fighter at the start of a fight.</summary>
public sealed class FighterBuild
{
    /// <summary>The hero or enemy that this was made from; null for fighters that are written as text or made by a test.</summary>
    public RoleInfo? Info;
    public int HeroId;
    public string Name = "";
    /// <summary>1 warrior, 2 guard, 3 support, 4 mage.</summary>
    public int Job;
    /// <summary>A <see cref="RoleCamp"/>; 0 for none.</summary>
    public int Camp;
    public int Level = 1, Star = 1;
    /// <summary>The stats as the formulas use them: 20 % is 0.2.</summary>
    public PropDic Stats = new();
    /// <summary>The health at the beginning; null for full health.</summary>
    public float? Hp;
    /// <summary>
    /// A factor for buffs that take or give a share of the health. It is below 1 for a world boss, which has far more health than its stats
    /// say: it loses only as much as an ordinary enemy.
    /// </summary>
    public float HpShareScale = 1;
    public IReadOnlyList<int> Skills = [];
    /// <summary>For the first rounds: the skill to use, as an index into <see cref="Skills"/>. Later rounds have a free choice.</summary>
    public int[] SkillOrder = [];
    /// <summary>The ids of the buffs that the fighter starts with.</summary>
    public IReadOnlyList<int> Buffs = [];

    public static FighterBuild Of(RoleInfo info)
    {
        var build = new FighterBuild
        {
            Info = info, HeroId = info.m_roleID, Name = info.cfg.name, Job = (int)info.cfg.Type, Camp = (int)info.cfg.Camp,
            Level = info.m_level, Star = info.m_star, Skills = info.baseSkillIDs, SkillOrder = info.cfg.SkillOrder,
            // -1 means that the fighter hasn't been hurt yet.
            Hp = info.CheckProp((int)E_PropID.CurHp) && info.CurrentHp != -1 ? info.CurrentHp : null,
        };
        for (var stat = PropType.Hit; stat <= PropType.Ignore_def; stat++)
        {
            bool belongsToHit = stat is PropType.FinalHurt or PropType.FinalTreat;
            if (!belongsToHit) build.Stats[stat] = info.getProp(stat);
        }
        build.Stats[PropType.Atk] = info.totalAtk;
        build.Stats[PropType.MaxHp] = info.totalHp;
        build.Stats[PropType.Def] = info.totalDef;
        build.Stats[PropType.Speed] = info.totalSpd;
        return build;
    }
}
