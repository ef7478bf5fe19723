/*
 * Names tables by key and starts the loading of those that don't depend on each other.
 * LoadIndependent calls one small loader per table, and each passes its row type to Load, which is
 * all that tells the tables apart here. The combined task ends when the last of them has ended.
 * The material instances have a loader too, but it stays out of that batch because they are loaded
 * last.
 */
namespace Toybox.Config;

// The keys of the tables that are read in order, and a loader for each of the others.
public static partial class JsonManager
{
    /// <summary>
    /// The values can't be derived from the constant names (STUFF_INFO is "zone", PHANTOM_INFO is
    /// "challenge"), and their casing varies. As public constants they are compiled into the
    /// assemblies that use them, so a changed value needs those to be rebuilt.
    /// </summary>
    public const string ROLE_PROPERTIES = "RoleProperties";
    public const string ROLE_SKILL_INFO = "RoleSkillInfo";
    public const string GAME_BUFF_INFO = "GameBuffInfo";
    public const string SKILL_RESULT_INFO = "SkillResultInfo";
    public const string INTEGRAL_REWARD_INFO = "IntegralReward";
    public const string SHOP_INFO = "shop";
    public const string SHOP_GROUP_INFO = "shopGroup";
    public const string SHOP_GOODS_INFO = "shopGoods";
    public const string STUFF_INFO = "zone";
    public const string EARTH_INFO = "EarthInfo";
    public const string TOWER_INFO = "tower";
    public const string BOSS_INFO = "worldboss";
    public const string TASK_INFO = "task";
    public const string PHANTOM_INFO = "challenge";
    public const string RANK_LIST_INFO = "rankingList";

    /// <summary>All tables are requested at the same time.</summary>
    private static Task LoadIndependent() =>
        Task.WhenAll(
            LoadActivity(), LoadMap(), LoadEnemy(), LoadEnemyskill(), LoadEnemyproperties(), LoadEnemydifficulty(), LoadRewardbox(),
            LoadItem(), LoadPlayerlevelup(), LoadHeroLv(), LoadHeroAdvance(), LoadHeroStar(), LoadPropertiesInfo(), LoadEquipCfg(),
            LoadEquipLvCfg(), LoadGlobalParCfg(), LoadRuneInfoCfg(), LoadRuneSkillCfg(), LoadEmojiCfg(), LoadPlayerHeadCfg(),
            LoadSyncUnlockCfg(), LoadSyncLvCfg(), LoadAwakePropCfg(), LoadBeastCfg(), LoadBeastLvCfg(), LoadDrawCfg(), LoadSystemCfg(),
            LoadGrowRewardCfg(), LoadMessageCfg());

    /// <summary>
    /// A new loader has no effect until it is also listed in LoadIndependent. The tables there
    /// finish in no fixed order, so a loader can't rely on the rows of another.
    /// </summary>
    private static Task LoadActivity() => Load<Activity7Cfg>();
    private static Task LoadMap() => Load<MapCfg>();
    private static Task LoadEnemy() => Load<EnemyCfg>();
    /// <summary>
    /// Rows are found by groupId later. A row without that cell keeps the default and lands in
    /// group 0.
    /// </summary>
    private static Task LoadEnemyskill() => Load<EnemySkillsCfg>();
    private static Task LoadEnemyproperties() => Load<EnemyPropCfg>();
    private static Task LoadEnemydifficulty() => Load<EnemyDifficultCfg>();
    private static Task LoadRewardbox() => Load<RewardBoxCfg>();
    private static Task LoadItem() => Load<ItemCfg>();
    private static Task LoadPlayerlevelup() => Load<PlayerLevelCfg>();
    private static Task LoadHeroLv() => Load<HeroLevelCfg>();
    private static Task LoadHeroAdvance() => Load<HeroAdvanceCfg>();
    /// <summary>
    /// Rows must be sorted by star, because the growth factor stops adding at the first row above
    /// the hero's star.
    /// </summary>
    private static Task LoadHeroStar() => Load<HeroStarCfg>();
    private static Task LoadPropertiesInfo() => Load<PropInfoCfg>();
    private static Task LoadEquipCfg() => Load<EquipCfg>();
    private static Task LoadEquipLvCfg() => Load<EquipLvCfg>();
    private static Task LoadGlobalParCfg() => Load<GlobalParCfg>();
    private static Task LoadRuneInfoCfg() => Load<RuneInfoCfg>();
    /// <summary>
    /// Serves two features: the abilities of runes and the talents of heroes, which compare skillId
    /// to recognise levels of the same skill.
    /// </summary>
    private static Task LoadRuneSkillCfg() => Load<RuneSkillCfg>();
    private static Task LoadEmojiCfg() => Load<EmojiCfg>();
    private static Task LoadPlayerHeadCfg() => Load<PlayerHeadCfg>();
    /// <summary>
    /// Looked up by the number of the next slot: with 7 open slots and super resonance, 7 - 5 + 1
    /// gives row 3.
    /// </summary>
    private static Task LoadSyncUnlockCfg() => Load<SyncUnlockCfg>();
    /// <summary>
    /// The last row only marks the end. GetSyncLvCost offers a level for sale only if the row after
    /// it exists too.
    /// </summary>
    private static Task LoadSyncLvCfg() => Load<SyncLvCfg>();
    private static Task LoadAwakePropCfg() => Load<AwakePropCfg>();
    private static Task LoadBeastCfg() => Load<BeastCfg>();
    private static Task LoadBeastLvCfg() => Load<BeastLvCfg>();
    private static Task LoadDrawCfg() => Load<DrawCfg>();
    /// <summary>
    /// A feature missing from this table gets an empty row with openType 0 and therefore counts as
    /// open.
    /// </summary>
    private static Task LoadSystemCfg() => Load<SystemCfg>();
    private static Task LoadGrowRewardCfg() => Load<GrowRewardCfg>();
    private static Task LoadMessageCfg() => Load<MessageCfg>();

    /// <summary>Loads the material instances ("stuff"), as the last table. The name is misspelt.</summary>
    private static Task InitSutffInfo() => Load<StuffInfo>();
}
