namespace Toybox.Battle;

/// <summary>The table rows that a fight needs. They are passed in, so that the game, the server and tests can each use their own.</summary>
public sealed class BattleTables
{
    /// <summary>Fighters above this level get no more skill power.</summary>
    private const int TopSkillPowerLevel = 255;

    private readonly Dictionary<int, SkillInfo> skills = [];
    private readonly Dictionary<int, BuffInfo> buffs = [];
    private readonly Func<int, float> skillPower;

    /// <summary>Uses the tables of the running game.</summary>
    public BattleTables() : this(CfgMgr.inst) { }

    public BattleTables(CfgMgr cfg)
        : this(cfg.Tables.Rows<SkillInfo>(), cfg.Tables.Rows<BuffInfo>(), level => cfg.heroLevelCfg.getItem(level).skillpower) { }

    /// <param name="skills">The skills. Their results are looked up here.</param>
    /// <param name="skillPower">The factor on damage and healing at a given level.</param>
    public BattleTables(IEnumerable<SkillInfo> skills, IEnumerable<BuffInfo> buffs, Func<int, float> skillPower)
    {
        foreach (var skill in skills) this.skills.TryAdd(skill.id, skill);
        foreach (var buff in buffs)
            // A broken buff would throw an exception whenever stats are calculated.
            if (SkillChecks.FindFatalMistake(buff) is { } reason) Log.Error($"Buff {buff.Id} is left out: {reason}.", "Fight");
            else this.buffs.TryAdd(buff.Id, buff);
        this.skillPower = skillPower;
    }

    public static BattleTables Current => GameContext.Current.Get<BattleTables>();

    public SkillInfo? Skill(int id) => skills.GetValueOrDefault(id);
    public BuffInfo? Buff(int id) => buffs.GetValueOrDefault(id);
    public float SkillPower(int level) => skillPower(Math.Min(level, TopSkillPowerLevel));
}
