namespace Toybox.Battle;

/// <summary>What a fighter brings into a fight.</summary>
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
    /// <summary>Scales what buffs take or give as a share of health: a world boss burns like one body, not like his whole pool.</summary>
    public float HpShareScale = 1;
    public IReadOnlyList<int> Skills = [];
    /// <summary>The skill of each round by its place in the list, as long as the order lasts.</summary>
    public int[] SkillOrder = [];
    /// <summary>Buffs that the fighter already carries.</summary>
    public IReadOnlyList<int> Buffs = [];

    public static FighterBuild Of(RoleInfo info)
    {
        var build = new FighterBuild
        {
            Info = info, HeroId = info.m_roleID, Name = info.cfg.name, Job = (int)info.cfg.Type, Camp = (int)info.cfg.Camp,
            Level = info.m_level, Star = info.m_star, Skills = info.baseSkillIDs, SkillOrder = info.cfg.SkillOrder,
            // -1 stands for "not hurt yet".
            Hp = info.CheckProp((int)E_PropID.CurHp) && info.CurrentHp != -1 ? info.CurrentHp : null,
        };
        for (var stat = PropType.Hit; stat <= PropType.Ignore_def; stat++)
            if (stat is not (PropType.FinalHurt or PropType.FinalTreat)) build.Stats[stat] = info.getProp(stat);
        (build.Stats[PropType.Atk], build.Stats[PropType.MaxHp]) = (info.totalAtk, info.totalHp);
        (build.Stats[PropType.Def], build.Stats[PropType.Speed]) = (info.totalDef, info.totalSpd);
        return build;
    }
}
