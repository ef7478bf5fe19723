namespace Toybox.Config;

/// <summary>One table: the key of its text, and the class of its rows.</summary>
public abstract class TableDef(string key, Type row)
{
    public string Key => key;
    public Type Row => row;

    public IReadOnlyList<TableColumn> Columns => columns ??= TableColumn.Of(row);
    private IReadOnlyList<TableColumn>? columns;

    /// <summary>The column by which rows are known.</summary>
    public TableColumn KeyColumn => Columns.FirstOrDefault(column => column.Name == "id") ?? Columns.First(column => column.Name == "node");

    /// <summary>Reads the rows from the text, which must be a JSON list, and keeps them in the set.</summary>
    public abstract void Read(TableSet set, string json);

    public override string ToString() => key;

    private sealed class Of<T>(string key, Func<TableSet, List<T>, List<T>>? finish = null) : TableDef(key, typeof(T))
    {
        public override void Read(TableSet set, string json)
        {
            var rows = TableReader.Read<List<T>>(Key, json);
            set.Store(finish is null ? rows : finish(set, rows));
        }
    }

    /// <summary>Tables that don't need each other.</summary>
    public static readonly IReadOnlyList<TableDef> Independent =
    [
        new Of<Activity7Cfg>("activitySevenDay"), new Of<MapCfg>("map"), new Of<EnemyCfg>("enemy"), new Of<EnemySkillsCfg>("enemyskill"),
        new Of<EnemyPropCfg>("enemyproperties"), new Of<EnemyDifficultCfg>("enemydifficulty"), new Of<RewardBoxCfg>("rewardbox"),
        new Of<ItemCfg>("item"), new Of<PlayerLevelCfg>("playerlevelup"), new Of<HeroLevelCfg>("hero_lv"),
        new Of<HeroAdvanceCfg>("hero_advance"), new Of<HeroStarCfg>("hero_star"), new Of<PropInfoCfg>("propertiesInfo"),
        new Of<EquipCfg>("equip"), new Of<EquipLvCfg>("equipLv"), new Of<GlobalParCfg>("globalPar"), new Of<RuneInfoCfg>("runeInfo"),
        new Of<RuneSkillCfg>("runeSkill"), new Of<EmojiCfg>("emoji"), new Of<PlayerHeadCfg>("playerhead"),
        new Of<SyncUnlockCfg>("syncUnlock"), new Of<SyncLvCfg>("syncLv"), new Of<AwakePropCfg>("awakeprop"), new Of<BeastCfg>("beast"),
        new Of<BeastLvCfg>("beast_lv"), new Of<DrawCfg>("draw"), new Of<SystemCfg>("system"), new Of<GrowRewardCfg>("growReward"),
        new Of<MessageCfg>("message"),
    ];

    /// <summary>Tables that are read after them, in this order: skills look their results up.</summary>
    public static readonly IReadOnlyList<TableDef> Ordered =
    [
        new Of<RoleProperties>("RoleProperties"), new Of<ResultInfo>("SkillResultInfo"),
        new Of<SkillInfo>("RoleSkillInfo", (set, rows) => [.. rows.Select(skill => skill.Init(set.Rows<ResultInfo>()))]),
        new Of<BuffInfo>("GameBuffInfo"), new Of<IntegralRewardInfo>("IntegralReward"), new Of<ShopInfo>("shop"),
        new Of<ShopGroupInfo>("shopGroup"), new Of<GoodsInfo>("shopGoods"), new Of<EarthInfo>("EarthInfo"),
        // The tower screen lists its floors from the top.
        new Of<TowerInfo>("tower", (_, rows) => [.. rows.OrderByDescending(floor => floor.id)]),
        new Of<BossInfo>("worldboss"), new Of<TaskInfo>("task"), new Of<PhantomInfo>("challenge"), new Of<RankListReward>("rankingList"),
        new Of<StuffInfo>("zone"),
    ];

    /// <summary>Halves of random names, which only the tutorial needs.</summary>
    public static readonly TableDef Names = new Of<GuideNameInfo>("rename");

    public static readonly IReadOnlyList<TableDef> All = [.. Independent, .. Ordered, Names];
}
