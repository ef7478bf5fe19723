namespace Toybox.Battle;

/// <summary>The rows that a fight needs. It is given them, so that the game, its server and tests can each bring their own.</summary>
public sealed class BattleTables
{
    public const int HighestLevel = 255;

    private readonly Dictionary<int, SkillInfo> skills = [];
    private readonly Dictionary<int, BuffInfo> buffs = [];
    private readonly Func<int, float> skillPower;

    /// <summary>Those of the running game.</summary>
    public BattleTables() : this(CfgMgr.inst) { }

    public BattleTables(CfgMgr cfg)
        : this(cfg.Tables.Rows<SkillInfo>(), cfg.Tables.Rows<BuffInfo>(), level => cfg.heroLevelCfg.getItem(level).skillpower) { }

    /// <param name="skills">Rows whose results are looked up.</param>
    /// <param name="skillPower">The factor of a level on damage and healing.</param>
    public BattleTables(IEnumerable<SkillInfo> skills, IEnumerable<BuffInfo> buffs, Func<int, float> skillPower)
    {
        foreach (var skill in skills) this.skills.TryAdd(skill.id, skill);
        foreach (var buff in buffs)
            // A broken buff would throw whenever stats are calculated.
            if (SkillChecks.Broken(buff) is { } reason) Log.Error($"Buff {buff.Id} is left out: {reason}.", "Fight");
            else this.buffs.TryAdd(buff.Id, buff);
        this.skillPower = skillPower;
    }

    public static BattleTables Current => GameContext.Current.Get<BattleTables>();

    public SkillInfo? Skill(int id) => skills.GetValueOrDefault(id);
    public BuffInfo? Buff(int id) => buffs.GetValueOrDefault(id);
    public float SkillPower(int level) => skillPower(Math.Min(level, HighestLevel));
}
