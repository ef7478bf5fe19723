/*
 * Fills the table set of the running game and hands out its lists by row class. At start-up,
 * initJsonInfos awaits the independent tables, then the ordered ones, then the instances. A
 * table's text goes through Read, where its TableDef parses and stores the rows. Rows and progress
 * live in the current GameContext rather than in static fields, so the members here work on
 * whichever game is current when they are called.
 */
namespace Toybox.Config;

/// <summary>The tables of the running game: loads them, and has the list of each.</summary>
public static partial class JsonManager
{
    /// <summary>
    /// A class of its own because the context finds its objects by type. The setter changes the
    /// object that Get returns, so the name lasts only as long as that object.
    /// </summary>
    private sealed class Progress
    {
        public string Name = "";
    }

    /// <summary>The table that was read last, for the loading screen.</summary>
    public static string loadingName
    {
        get => GameContext.Current.Get<Progress>().Name;
        set => GameContext.Current.Get<Progress>().Name = value;
    }

    /// <summary>Reads a list of rows by its asset key, without adding it to the tables.</summary>
    public static async Task<T> LoadJsonFile<T>(string path) where T : new()
    {
        // T is the list type, such as List<EnemyCfg>, and its row class must belong to a TableDef,
        // or the reader throws. The path needn't be that table's key. A table's finishing step
        // doesn't run here: skills stay without Init, and towers keep the order of the text.
        var read = TableReader.Read<T>(path, await AssetCatalog.Current.LoadText(path));
        loadingName = path;
        return read;
    }

    public static async Task initJsonInfos()
    {
        await LoadIndependent();
        // All texts are requested at once, so that they don't take a frame each, but are parsed one after another.
        var texts = TableDef.Ordered.Select(table => (table, text: AssetCatalog.Current.LoadText(table.Key))).ToList();
        // Keeps the order of the list: skills look up the rows of ResultInfo while they are read,
        // which throws unless that table is already stored.
        foreach (var (table, text) in texts) Read(table, await text);
        await InitSutffInfo();
    }

    /// <summary>Reads the enemy tables again, for the formation checker.</summary>
    public static async Task refreshEnemyJson()
    {
        // One after another, so a failure leaves the later tables as they were.
        await LoadEnemy();
        await LoadEnemyskill();
        await LoadEnemyproperties();
        await LoadEnemydifficulty();
    }

    /// <summary>
    /// T is the row class here, not a list: EnemyCfg leads to the key "enemy". A class without a
    /// table throws.
    /// </summary>
    private static async Task Load<T>()
    {
        var table = TableDef.Of(typeof(T));
        Read(table, await AssetCatalog.Current.LoadText(table.Key));
    }

    private static void Read(TableDef table, string text)
    {
        table.Read(TableSet.Current, text);
        // Reached only when the new rows are stored. A wrong cell throws before that, and then the
        // old list and the old loading name remain.
        CfgMgr.inst.Forget();
        loadingName = table.Key;
    }

    /// <summary>
    /// Returns the stored list itself, so a caller's changes are seen by all. Reading a table again
    /// stores a new list, and one fetched earlier keeps the old rows. Throws until the table is
    /// loaded.
    /// </summary>
    private static List<T> Rows<T>() => TableSet.Current.Rows<T>();

    public static List<Activity7Cfg> activity7Cfgs => Rows<Activity7Cfg>();
    public static List<RoleProperties> roleProperties => Rows<RoleProperties>();
    /// <summary>
    /// Holds what Init returned for each row, made with the results loaded at that time.
    /// </summary>
    public static List<SkillInfo> skillInfos => Rows<SkillInfo>();
    public static List<BuffInfo> buffInfos => Rows<BuffInfo>();
    public static List<ResultInfo> resultInfos => Rows<ResultInfo>();
    public static List<IntegralRewardInfo> integralRewardInfos => Rows<IntegralRewardInfo>();
    /// <summary>
    /// Highest id first: floors 1, 2, 3 come as 3, 2, 1, so an index isn't a floor number.
    /// </summary>
    public static List<TowerInfo> towerInfos => Rows<TowerInfo>();
    public static List<EarthInfo> earthInfos => Rows<EarthInfo>();
    public static List<BossInfo> bossInfos => Rows<BossInfo>();
    public static List<ShopInfo> shopInfos => Rows<ShopInfo>();
    public static List<ShopGroupInfo> shopGroupInfos => Rows<ShopGroupInfo>();
    public static List<GoodsInfo> goodsInfos => Rows<GoodsInfo>();
    public static List<MapCfg> mapCfgs => Rows<MapCfg>();
    public static List<TaskInfo> TaskInfos => Rows<TaskInfo>();
    public static List<PhantomInfo> phantomInfos => Rows<PhantomInfo>();
    public static List<EnemyCfg> enemyCfgs => Rows<EnemyCfg>();
    public static List<EnemyPropCfg> enemyPropCfgs => Rows<EnemyPropCfg>();
    public static List<EnemySkillsCfg> enemySkillsCfgs => Rows<EnemySkillsCfg>();
    public static List<EnemyDifficultCfg> enemyDifficultCfgs => Rows<EnemyDifficultCfg>();
    public static List<ItemCfg> itemCfgs => Rows<ItemCfg>();
    public static List<RewardBoxCfg> rewardBoxCfg => Rows<RewardBoxCfg>();
    public static List<PlayerLevelCfg> playerLevelCfg => Rows<PlayerLevelCfg>();
    public static List<HeroLevelCfg> heroLevelCfg => Rows<HeroLevelCfg>();
    public static List<HeroAdvanceCfg> heroAdvanceCfg => Rows<HeroAdvanceCfg>();
    public static List<HeroStarCfg> heroStarCfg => Rows<HeroStarCfg>();
    public static List<PropInfoCfg> propInfoCfg => Rows<PropInfoCfg>();
    public static List<EquipCfg> equipCfg => Rows<EquipCfg>();
    public static List<EquipLvCfg> equipLvCfg => Rows<EquipLvCfg>();
    public static List<GlobalParCfg> globalParCfg => Rows<GlobalParCfg>();
    public static List<RuneInfoCfg> runeInfoCfg => Rows<RuneInfoCfg>();
    public static List<RuneSkillCfg> runeSkillCfg => Rows<RuneSkillCfg>();
    public static List<EmojiCfg> emojiCfg => Rows<EmojiCfg>();
    public static List<PlayerHeadCfg> playerHeadCfg => Rows<PlayerHeadCfg>();
    public static List<SyncLvCfg> syncLvCfg => Rows<SyncLvCfg>();
    public static List<SyncUnlockCfg> syncUnlockCfg => Rows<SyncUnlockCfg>();
    public static List<AwakePropCfg> awakePropCfg => Rows<AwakePropCfg>();
    public static List<BeastCfg> beastCfg => Rows<BeastCfg>();
    public static List<BeastLvCfg> beastLvCfg => Rows<BeastLvCfg>();
    public static List<DrawCfg> drawCfg => Rows<DrawCfg>();
    public static List<SystemCfg> systemCfg => Rows<SystemCfg>();
    public static List<MessageCfg> messageCfg => Rows<MessageCfg>();
    public static List<GrowRewardCfg> growRewardCfg => Rows<GrowRewardCfg>();
    public static List<RankListReward> rankingListCfg => Rows<RankListReward>();

    /// <summary>The material instances by kind, each kind in the order of the table.</summary>
    public static Dictionary<StuffType, List<StuffInfo>> stuffInfos => CfgMgr.inst.stuffInfos;
}
