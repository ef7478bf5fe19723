using System.Collections.Concurrent;

namespace Toybox.Config;

/// <summary>
/// The one place where rows are looked up. A lookup is built when it is first used and kept until its table is read again.
/// A server makes its own over the tables that it was given, and may use it from several threads.
/// </summary>
public sealed partial class CfgMgr(TableSet tables)
{
    private readonly ConcurrentDictionary<Type, object> lookups = [];

    public CfgMgr() : this(TableSet.Current) { }

    public static CfgMgr inst => GameContext.Current.Get<CfgMgr>();

    public TableSet Tables => tables;

    public ConfigBase<RoleProperties> roleCfg => Base<RoleProperties>();
    public ConfigBase<ItemCfg> itemCfg => Base<ItemCfg>();
    public ConfigBase<EnemyCfg> enemyCfg => Base<EnemyCfg>();
    public ConfigBase<EnemyPropCfg> enemyPropCfg => Base<EnemyPropCfg>();
    public ConfigGroupBase<EnemySkillsCfg> enemySkillsCfg => Group<EnemySkillsCfg>();
    public ConfigBase<EnemyDifficultCfg> enemyDifficultCfg => Base<EnemyDifficultCfg>();
    public ConfigBase<MapCfg> mapCfg => Base<MapCfg>();
    public ConfigBase<TowerInfo> towerCfg => Base<TowerInfo>();
    public ConfigBase<BossInfo> bossCfg => Base<BossInfo>();
    public ConfigGroupBase<TaskInfo> taskCfg => Group<TaskInfo>();
    public ConfigBase<RewardBoxCfg> rewardBoxCfg => Base<RewardBoxCfg>();
    public ConfigBase<HeroLevelCfg> heroLevelCfg => Base<HeroLevelCfg>();
    public ConfigBase<GoodsInfo> goodsInfoCfg => Base<GoodsInfo>();
    public ConfigBase<ShopGroupInfo> shopGroupCfg => Base<ShopGroupInfo>();
    public ConfigBase<HeroAdvanceCfg> heroAdvanceCfg => Base<HeroAdvanceCfg>();
    public CHeroStarCfg heroStarCfg => Lookup<HeroStarCfg, CHeroStarCfg>(rows => new(rows, this));
    public ConfigBase<EquipCfg> equipCfg => Base<EquipCfg>();
    public ConfigBase<EquipLvCfg> equipLvCfg => Base<EquipLvCfg>();
    public ConfigBase<GrowRewardCfg> growRewardCfg => Base<GrowRewardCfg>();
    public ConfigBase<Activity7Cfg> activity7Cfg => Base<Activity7Cfg>();
    public ConfigBase<MessageCfg> msgCfg => Base<MessageCfg>();
    public ConfigBase<PropInfoCfg> propInfoCfg => Base<PropInfoCfg>();
    public ConfigBase<PlayerLevelCfg> playerLevelCfg => Base<PlayerLevelCfg>();
    public ConfigBase<GlobalParCfg> globalParCfg => Base<GlobalParCfg>();
    public ConfigBase<RuneInfoCfg> runeInfoCfg => Base<RuneInfoCfg>();
    public ConfigBase<RuneSkillCfg> runeSkillCfg => Base<RuneSkillCfg>();
    public ConfigBase<EmojiCfg> emojiCfg => Base<EmojiCfg>();
    public ConfigBase<SkillInfo> skillCfg => Base<SkillInfo>();
    public ConfigBase<PlayerHeadCfg> playerHeadCfg => Base<PlayerHeadCfg>();
    public ConfigBase<SyncUnlockCfg> syncUnlockCfg => Base<SyncUnlockCfg>();
    public ConfigBase<SyncLvCfg> syncLvCfg => Base<SyncLvCfg>();
    public ConfigBase<PhantomInfo> phantomCfg => Base<PhantomInfo>();
    public ConfigGroupBase<AwakePropCfg> awakePropCfg => Group<AwakePropCfg>();
    public ConfigBase<BeastCfg> beastCfg => Base<BeastCfg>();
    public ConfigBase<BeastLvCfg> beastLvCfg => Base<BeastLvCfg>();
    public ConfigBase<DrawCfg> drawCfg => Base<DrawCfg>();
    public ConfigGroupBase<RankListReward> rankingCfg => Group<RankListReward>();
    public ConfigBase<SystemCfg> systemCfg => Base<SystemCfg>();

    /// <summary>The stages of each chapter by id.</summary>
    public Dictionary<int, List<MapCfg>> mapDictionary => Lookup<MapCfg, Dictionary<int, List<MapCfg>>>(rows =>
        rows.GroupBy(stage => stage.chapter).ToDictionary(chapter => chapter.Key, chapter => chapter.OrderBy(stage => stage.id).ToList()));

    /// <summary>The material instances by kind, each kind in the order of the table.</summary>
    public Dictionary<StuffType, List<StuffInfo>> stuffInfos => Lookup<StuffInfo, Dictionary<StuffType, List<StuffInfo>>>(rows =>
        rows.GroupBy(stage => stage.Type).ToDictionary(kind => kind.Key, kind => kind.ToList()));

    public ConfigBase<ShopInfo> shops => Base<ShopInfo>();

    private ConfigBase<T> Base<T>() where T : ConfigData, new() => Lookup<T, ConfigBase<T>>(rows => new(rows));
    private ConfigGroupBase<T> Group<T>() where T : ConfigGroupData, new() => Lookup<T, ConfigGroupBase<T>>(rows => new(rows));

    private TLookup Lookup<T, TLookup>(Func<List<T>, TLookup> make) where TLookup : class
    {
        if (lookups.TryGetValue(typeof(TLookup), out var found)) return (TLookup)found;
        return (TLookup)lookups.GetOrAdd(typeof(TLookup), make(tables.Rows<T>()));
    }

    /// <summary>Drops what was built, because a table has been read again.</summary>
    internal void Forget() => lookups.Clear();
}
