using static Toybox.Config.JsonManager;

namespace Toybox.Config;

/// <summary>One table: the key of its text, and the class of its rows.</summary>
public abstract class TableDef(string key, Type row)
{
    public string Key => key;
    public Type Row => row;

    private readonly Lazy<IReadOnlyList<TableColumn>> columns = new(() => TableColumn.Of(row));
    private Dictionary<string, TableColumn>? byName;

    public IReadOnlyList<TableColumn> Columns => columns.Value;
    public TableColumn? Column(string name) => (byName ??= Columns.ToDictionary(column => column.Name)).GetValueOrDefault(name);

    /// <summary>The column with the id of the rows.</summary>
    // Only "EarthInfo" has no id. Its rows are found by "node", the chapter.
    public TableColumn KeyColumn => Column("id") ?? Column("node")!;

    /// <summary>The id of a row, as text.</summary>
    // Some rows have no common base class, and spell the member in their own way.
    public string KeyOf(object found) => found switch
    {
        ConfigData known => $"{known.id}",
        _ => $"{row.GetField("Id")?.GetValue(found) ?? row.GetField("id")?.GetValue(found) ?? row.GetField("node")?.GetValue(found)}",
    };

    public static TableDef Of(Type row) => All.First(table => table.Row == row);

    /// <summary>Reads the rows from the text, which must be a JSON list, and keeps them in the set.</summary>
    public abstract void Read(TableSet set, string json);

    public override string ToString() => key;

    /// <param name="finish">Completes or sorts the rows after they were read.</param>
    private sealed class Table<T>(string key, Func<TableSet, List<T>, List<T>>? finish = null) : TableDef(key, typeof(T))
    {
        public override void Read(TableSet set, string json)
        {
            var rows = TableReader.Read<List<T>>(Key, json);
            set.Store(finish is null ? rows : finish(set, rows));
        }
    }

    /// <summary>Tables that don't need each other. Each has its loader in <see cref="JsonManager"/>.</summary>
    private static readonly IReadOnlyList<TableDef> Independent =
    [
        new Table<Activity7Cfg>("activitySevenDay"), new Table<MapCfg>("map"), new Table<EnemyCfg>("enemy"), new Table<EnemySkillsCfg>("enemyskill"),
        new Table<EnemyPropCfg>("enemyproperties"), new Table<EnemyDifficultCfg>("enemydifficulty"), new Table<RewardBoxCfg>("rewardbox"),
        new Table<ItemCfg>("item"), new Table<PlayerLevelCfg>("playerlevelup"), new Table<HeroLevelCfg>("hero_lv"),
        new Table<HeroAdvanceCfg>("hero_advance"), new Table<HeroStarCfg>("hero_star"), new Table<PropInfoCfg>("propertiesInfo"),
        new Table<EquipCfg>("equip"), new Table<EquipLvCfg>("equipLv"), new Table<GlobalParCfg>("globalPar"), new Table<RuneInfoCfg>("runeInfo"),
        new Table<RuneSkillCfg>("runeSkill"), new Table<EmojiCfg>("emoji"), new Table<PlayerHeadCfg>("playerhead"),
        new Table<SyncUnlockCfg>("syncUnlock"), new Table<SyncLvCfg>("syncLv"), new Table<AwakePropCfg>("awakeprop"), new Table<BeastCfg>("beast"),
        new Table<BeastLvCfg>("beast_lv"), new Table<DrawCfg>("draw"), new Table<SystemCfg>("system"), new Table<GrowRewardCfg>("growReward"),
        new Table<MessageCfg>("message"),
    ];

    /// <summary>Tables that are loaded afterwards in this order, because skills look up their results.</summary>
    public static readonly IReadOnlyList<TableDef> Ordered =
    [
        new Table<RoleProperties>(ROLE_PROPERTIES), new Table<ResultInfo>(SKILL_RESULT_INFO),
        new Table<SkillInfo>(ROLE_SKILL_INFO, (set, rows) => [.. rows.Select(skill => skill.Init(set.Rows<ResultInfo>()))]),
        new Table<BuffInfo>(GAME_BUFF_INFO), new Table<IntegralRewardInfo>(INTEGRAL_REWARD_INFO), new Table<ShopInfo>(SHOP_INFO),
        new Table<ShopGroupInfo>(SHOP_GROUP_INFO), new Table<GoodsInfo>(SHOP_GOODS_INFO), new Table<EarthInfo>(EARTH_INFO),
        // The tower screen lists its floors from the top.
        new Table<TowerInfo>(TOWER_INFO, (_, rows) => [.. rows.OrderByDescending(floor => floor.id)]),
        new Table<BossInfo>(BOSS_INFO), new Table<TaskInfo>(TASK_INFO), new Table<PhantomInfo>(PHANTOM_INFO), new Table<RankListReward>(RANK_LIST_INFO),
    ];

    /// <summary>Halves of random names, for new players and the server's inhabitants. The game only loads them in the tutorial.</summary>
    public static readonly TableDef Names = new Table<GuideNameInfo>("rename");

    /// <summary>With the instances ("stuff"), which <see cref="JsonManager"/> loads as the last table.</summary>
    public static readonly IReadOnlyList<TableDef> All = [.. Independent, .. Ordered, new Table<StuffInfo>(STUFF_INFO), Names];
}
