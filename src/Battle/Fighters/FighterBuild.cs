namespace Toybox.Battle;

/// <summary>What a fighter brings into a fight.</summary>
public sealed class FighterBuild
{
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
    public IReadOnlyList<int> Skills = [];
    /// <summary>The skill of each round by its place in the list, as long as the order lasts.</summary>
    public int[] SkillOrder = [];
    /// <summary>Buffs that the fighter already carries.</summary>
    public IReadOnlyList<int> Buffs = [];
}
