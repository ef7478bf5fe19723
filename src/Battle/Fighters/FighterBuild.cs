namespace Toybox.Battle;

/// <summary>All data of a fighter at the start of a fight.</summary>
public sealed class FighterBuild
{
    /// <summary>The build of the stat model that it comes from, with the hero's row and record; null for made-up ones.</summary>
    public RoleInfo? Info;
    public int HeroId;
    public string Name = "";
    /// <summary>1 warrior, 2 guard, 3 support, 4 mage.</summary>
    public int Job;
    public int Camp;
    public int Level = 1, Star = 1;
    /// <summary>Stats as the formulas use them: shares as fractions.</summary>
    public PropDic Stats = new();
    /// <summary>Health at the beginning; full when there is none.</summary>
    public float? Hp;
    /// <summary>
    /// A factor for buffs that take or give a share of the health. A world boss has a huge pool of health, so it loses only the share of an
    /// ordinary body.
    /// </summary>
    public float HpShareScale = 1;
    public IReadOnlyList<int> Skills = [];
    /// <summary>The skill of each round, as an index into the skill list, for as many rounds as the order has.</summary>
    public int[] SkillOrder = [];
    /// <summary>Buffs that the fighter already carries.</summary>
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
            if (stat is not (PropType.FinalHurt or PropType.FinalTreat)) build.Stats[stat] = info.getProp(stat);
        (build.Stats[PropType.Atk], build.Stats[PropType.MaxHp]) = (info.totalAtk, info.totalHp);
        (build.Stats[PropType.Def], build.Stats[PropType.Speed]) = (info.totalDef, info.totalSpd);
        return build;
    }
}
