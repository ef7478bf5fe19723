namespace Toybox.Config;

/// <summary>The hero has no row in the tables. Perhaps he comes from a newer version.</summary>
public sealed class UnknownHeroException(int id) : InvalidOperationException($"The hero {id} is not in the table \"RoleProperties\".");

/// <summary>
/// The complete stats, skills and combat power of one fighter. It is calculated once and doesn't change; create a new one to get current
/// values.
/// </summary>
public sealed partial class RoleInfo : PropGroup
{
    /// <summary>Up to this level, an enemy has the stars of its hero row; above it, those that its level needs.</summary>
    private const int LastLevelWithOwnStar = 100;

    /// <summary>Beasts don't gain stars, so all have the same number.</summary>
    private const int StarsOfBeasts = 5;

    private readonly IPlayerState? player;
    private RoleProperties? m_cfg;
    private HeroStarCfg? m_starCfg;

    /// <summary>The record of a hero; absent for enemies and beasts.</summary>
    public readonly HttpRoleInfo? m_httpInfo;

    /// <summary>Skills of the hero's own slots.</summary>
    public readonly List<int> baseSkillIDs = new(5);
    /// <summary>Skills from sets, runes, talents, awakening and enemy rows.</summary>
    public readonly List<int> extraSkillIDs = [];

    public int m_roleID, m_level, m_rank, m_star;
    /// <summary>Seat of an enemy in its wave.</summary>
    public int m_formIndex;
    /// <summary>Nothing reads it.</summary>
    public bool isNewOnBattle;
    /// <summary>The hero whose skills are tried out on the test bench.</summary>
    public bool isTestSkill;

    /// <param name="afterPart">Called with the name of each source after it was added, to see what each one contributes.</param>
    public RoleInfo(HttpRoleInfo _httpRoleInfo, IPlayerState? player = null, CfgMgr? tables = null,
        Action<RoleInfo, string>? afterPart = null) : base(tables)
    {
        // By default, the player of the running game.
        this.player = player ??= GameContext.CurrentOrNull?.Find<IPlayerState>();
        m_httpInfo = _httpRoleInfo;
        m_roleID = _httpRoleInfo.heroId;
        if (_httpRoleInfo.sync > 0 && player?.Sync == null)
            throw new InvalidOperationException("A hero is in resonance, but the player's resonance isn't known.");
        (m_level, m_rank) = this.Tables.getGrowth(_httpRoleInfo, player?.Sync?.sync_lv ?? 0);
        m_star = _httpRoleInfo.star;
        foreach (var (name, add) in Sources)
        {
            add(this);
            afterPart?.Invoke(this, name);
        }
    }

    /// <summary>An enemy, by its hero row and rows of "enemyskill", "enemyproperties" (also its level) and "enemydifficulty".</summary>
    public RoleInfo(int roleID, int skillID, int levelID, int difficultID, CfgMgr? tables = null) : base(tables)
    {
        m_roleID = roleID;
        m_level = levelID;
        m_star = levelID <= LastLevelWithOwnStar ? cfg.star : this.Tables.getLvNeedStar(levelID);
        m_rank = this.Tables.getLvNeedAdv(levelID);
        initEnemyProp(levelID, difficultID);
        initEnemySkill(skillID);
    }

    /// <summary>A divine beast.</summary>
    public RoleInfo(HttpBeastInfo _httpBeastInfo, CfgMgr? tables = null) : base(tables)
    {
        var beast = this.Tables.beastCfg.getItem(_httpBeastInfo.beast_id);
        m_roleID = beast.beastId;
        m_level = _httpBeastInfo.level;
        m_star = StarsOfBeasts;
        initProp();
        // The ids of the skill's higher levels follow its first one. The first entry stands for the basic skill, so only later ones count.
        baseSkillIDs.Add(cfg.Skill[0] + beast.skillLv.Split(':').Select(PubUtils.ToInt).Count(level => level > 1 && m_level >= level));
    }

    public RoleProperties cfg => m_cfg ??= Tables.roleCfg.getItem(m_roleID) is { Skill.Length: > 0 } row
        ? row
        : throw new UnknownHeroException(m_roleID);

    public HeroStarCfg starCfg => m_starCfg ??= Tables.heroStarCfg.getItem(m_star);

    /// <summary>What a stat has gained by levels and ranks.</summary>
    public double growBase(float growValue, float advanceValue) => Math.Pow(advanceValue, m_rank) * growValue * m_level;

    public int baseHp => cfg.hp + (int)(growBase(cfg.hp_add, cfg.hp_advance) * Tables.heroStarCfg.getStarHpAdd(m_star));
    public int baseAtk => cfg.atk + (int)(growBase(cfg.atk_add, cfg.atk_advance) * Tables.heroStarCfg.getStarAtkAdd(m_star));
    public int baseDef => cfg.def + (int)(growBase(cfg.def_add, cfg.def_advance) * Tables.heroStarCfg.getStarDefAdd(m_star));
    public int baseSpeed => cfg.speed + (int)(growBase(cfg.speed_add, cfg.speed_advance) * Tables.heroStarCfg.getStarSpdAdd(m_star));

    /// <summary>Combat power.</summary>
    public double roleCE
    {
        get
        {
            double worth = totalCombatValue;
            foreach (int skill in baseSkillIDs) worth += Tables.skillCfg.getItem(skill).combatValueBase;
            foreach (int skill in extraSkillIDs) worth += Tables.skillCfg.getItem(skill).combatValueBase;
            return Math.Floor(worth);
        }
    }
}
