/*
 * Gives access to the rows of game tables by id or by group. A table's property passes its row
 * type to getConfigBase or getConfigGroupBase, or calls Lookup directly when it needs another
 * shape, such as stages by chapter. Lookup returns the cached object or builds it from the rows of
 * the table set. The rules for growth, enemies and resonance read the same properties and so share
 * one cache. After a reload, Forget has to run, or the properties go on returning lookups of the
 * old rows.
 */
using System.Collections.Concurrent;

namespace Toybox.Config;

/// <summary>
/// Finds table rows. A lookup is built on first use and cached until any table is reloaded. A server creates its own instance for its
/// tables, and can use it from several threads.
/// </summary>
public sealed partial class CfgMgr(TableSet tables)
{
    /// <summary>
    /// The key is the type of the lookup, not of the row. Two lookups of the same type would share
    /// one entry: a second Dictionary&lt;int, List&lt;MapCfg&gt;&gt; with another grouping would
    /// return whichever of the two was built first.
    /// </summary>
    private readonly ConcurrentDictionary<Type, object> lookups = [];

    /// <summary>
    /// Keeps the table set that is current at construction; a later switch to another set doesn't
    /// reach this instance.
    /// </summary>
    public CfgMgr() : this(TableSet.Current) { }

    public static CfgMgr inst => GameContext.Current.Get<CfgMgr>();

    public TableSet Tables => tables;

    public ConfigBase<RoleProperties> roleCfg => getConfigBase<RoleProperties>();
    public ConfigBase<ItemCfg> itemCfg => getConfigBase<ItemCfg>();
    public ConfigBase<EnemyCfg> enemyCfg => getConfigBase<EnemyCfg>();
    public ConfigBase<EnemyPropCfg> enemyPropCfg => getConfigBase<EnemyPropCfg>();
    public ConfigGroupBase<EnemySkillsCfg> enemySkillsCfg => getConfigGroupBase<EnemySkillsCfg>();
    public ConfigBase<EnemyDifficultCfg> enemyDifficultCfg => getConfigBase<EnemyDifficultCfg>();
    public ConfigBase<MapCfg> mapCfg => getConfigBase<MapCfg>();
    public ConfigBase<TowerInfo> towerCfg => getConfigBase<TowerInfo>();
    public ConfigBase<BossInfo> bossCfg => getConfigBase<BossInfo>();
    public ConfigGroupBase<TaskInfo> taskCfg => getConfigGroupBase<TaskInfo>();
    public ConfigBase<RewardBoxCfg> rewardBoxCfg => getConfigBase<RewardBoxCfg>();
    /// <summary>
    /// For getLvExp(3, 1), rows 0, 1 and 2 are summed. If there is no row 0, the lookup supplies an
    /// empty one that adds 0, so level 1 needs no special case.
    /// </summary>
    public ConfigBase<HeroLevelCfg> heroLevelCfg => getConfigBase<HeroLevelCfg>();
    public ConfigBase<GoodsInfo> goodsInfoCfg => getConfigBase<GoodsInfo>();
    public ConfigBase<ShopGroupInfo> shopGroupCfg => getConfigBase<ShopGroupInfo>();
    /// <summary>
    /// The order of these rows matters: getLvNeedAdv takes the first row with a higher level, and
    /// Ranks skips rows by position, so ids must rise from 1 without gaps.
    /// </summary>
    public ConfigBase<HeroAdvanceCfg> heroAdvanceCfg => getConfigBase<HeroAdvanceCfg>();
    /// <summary>
    /// Has its own class because unknown stars fall back to the first row, and because camp cards
    /// need roleCfg, which it reaches through this instance.
    /// </summary>
    public CHeroStarCfg heroStarCfg => Lookup<HeroStarCfg, CHeroStarCfg>(rows => new(rows, this));
    public ConfigBase<EquipCfg> equipCfg => getConfigBase<EquipCfg>();
    public ConfigBase<EquipLvCfg> equipLvCfg => getConfigBase<EquipLvCfg>();
    public ConfigBase<GrowRewardCfg> growRewardCfg => getConfigBase<GrowRewardCfg>();
    public ConfigBase<Activity7Cfg> activity7Cfg => getConfigBase<Activity7Cfg>();
    public ConfigBase<MessageCfg> msgCfg => getConfigBase<MessageCfg>();
    public ConfigBase<PropInfoCfg> propInfoCfg => getConfigBase<PropInfoCfg>();
    public ConfigBase<PlayerLevelCfg> playerLevelCfg => getConfigBase<PlayerLevelCfg>();
    /// <summary>
    /// Rows are addressed by E_GLOBALPAR cast to int. The parameter is text whose format depends on
    /// the row: one number, or a list with ':' or '|' between the values.
    /// </summary>
    public ConfigBase<GlobalParCfg> globalParCfg => getConfigBase<GlobalParCfg>();
    public ConfigBase<RuneInfoCfg> runeInfoCfg => getConfigBase<RuneInfoCfg>();
    public ConfigBase<RuneSkillCfg> runeSkillCfg => getConfigBase<RuneSkillCfg>();
    public ConfigBase<EmojiCfg> emojiCfg => getConfigBase<EmojiCfg>();
    public ConfigBase<SkillInfo> skillCfg => getConfigBase<SkillInfo>();
    public ConfigBase<PlayerHeadCfg> playerHeadCfg => getConfigBase<PlayerHeadCfg>();
    public ConfigBase<SyncUnlockCfg> syncUnlockCfg => getConfigBase<SyncUnlockCfg>();
    public ConfigBase<SyncLvCfg> syncLvCfg => getConfigBase<SyncLvCfg>();
    public ConfigBase<PhantomInfo> phantomCfg => getConfigBase<PhantomInfo>();
    public ConfigGroupBase<AwakePropCfg> awakePropCfg => getConfigGroupBase<AwakePropCfg>();
    public ConfigBase<BeastCfg> beastCfg => getConfigBase<BeastCfg>();
    public ConfigBase<BeastLvCfg> beastLvCfg => getConfigBase<BeastLvCfg>();
    public ConfigBase<DrawCfg> drawCfg => getConfigBase<DrawCfg>();
    public ConfigGroupBase<RankListReward> rankingCfg => getConfigGroupBase<RankListReward>();
    public ConfigBase<SystemCfg> systemCfg => getConfigBase<SystemCfg>();

    /// <summary>The stages of each chapter by id.</summary>
    public Dictionary<int, List<MapCfg>> mapDictionary => Lookup<MapCfg, Dictionary<int, List<MapCfg>>>(rows =>
        rows.GroupBy(stage => stage.chapter).ToDictionary(chapter => chapter.Key, chapter => chapter.OrderBy(stage => stage.id).ToList()));

    /// <summary>The material instances by kind, each kind in the order of the table.</summary>
    public Dictionary<StuffType, List<StuffInfo>> stuffInfos => Lookup<StuffInfo, Dictionary<StuffType, List<StuffInfo>>>(rows =>
        rows.GroupBy(stage => stage.Type).ToDictionary(kind => kind.Key, kind => kind.ToList()));

    public ConfigBase<ShopInfo> Shops => getConfigBase<ShopInfo>();

    // The cached lookup of a table, with or without groups.
    private ConfigBase<T> getConfigBase<T>() where T : ConfigData, new() => Lookup<T, ConfigBase<T>>(rows => new(rows));
    private ConfigGroupBase<T> getConfigGroupBase<T>() where T : ConfigGroupData, new() => Lookup<T, ConfigGroupBase<T>>(rows => new(rows));

    private TLookup Lookup<T, TLookup>(Func<List<T>, TLookup> make) where TLookup : class
    {
        if (lookups.TryGetValue(typeof(TLookup), out var found)) return (TLookup)found;
        // The lookup is built before GetOrAdd runs, so two threads may both build one. Both then
        // return the one stored first, which is why make must do nothing except build.
        return (TLookup)lookups.GetOrAdd(typeof(TLookup), make(tables.Rows<T>()));
    }

    /// <summary>Clears the cached lookups, because a table was reloaded.</summary>
    internal void Forget() => lookups.Clear();
}
