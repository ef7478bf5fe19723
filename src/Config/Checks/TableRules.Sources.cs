using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Config;

// Whether players can really win each item in the features that its row names.
internal sealed partial class TableRules
{
    // Items that stand for runes and pieces of equipment in tips: this number plus the id of the rune or piece.
    private const int RuneTips = 230, EquipmentTips = 236;

    /// <summary>A player who lacks an item is sent to the features named as its source, so those features must really give it.</summary>
    private void CheckItemSources()
    {
        var won = Winnings();
        foreach (var item in cfg.itemCfg.cfgData.Where(item => UsefulStuff.isNotNullCfgValue(item.source)))
            foreach (int feature in item.source.Split('|').Select(PubUtils.ToInt))
                if (!FeatureWays.Exists(feature)) Report("item", item.id, "source", item.source, $"has {feature}, to which no way leads");
                else if (!won[(E_SYSTEM_TYPE)feature].Contains(item.id))
                    Report("item", item.id, "source", item.source, $"has {feature}, where {item.name} can't be won");
    }

    /// <summary>The items that each feature gives, including those in gifts and those that stand for gear and runes.</summary>
    private ILookup<E_SYSTEM_TYPE, int> Winnings()
    {
        HashSet<(E_SYSTEM_TYPE feature, int item)> won = [(Rent, E_ITEM_EASY.gold), (Friend, E_ITEM_EASY.friendPoint), (Road, E_ITEM_EASY.growScore)];
        // Boxes can contain each other, so each is opened only once for a feature.
        HashSet<(E_SYSTEM_TYPE, int)> opened = [];

        foreach (int item in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.playerExp, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone]) won.Add((Afk, item));
        foreach (var stage in cfg.mapCfg.cfgData)
        {
            Box(StroyBattle, stage.reward);
            Box(Afk, stage.reward_box);
        }
        foreach (var floor in cfg.towerCfg.cfgData) Box(Tower, floor.reward);
        // The features Stuff1 to Stuff4 are numbered like the kinds.
        foreach (var level in cfg.Tables.Rows<StuffInfo>()) Box(Stuff + (int)level.Type, level.reward);
        foreach (var level in cfg.phantomCfg.cfgData) Cells(Phantom, level.reward_6, level.reward_9, level.reward_12, level.time_reward);
        foreach (var boss in cfg.bossCfg.cfgData) Cells(WorldBoss, boss.reward, boss.killer_reward);
        foreach (var rank in cfg.growRewardCfg.cfgData) Cells(Road, rank.everydayReward, rank.lifetimeReward);
        foreach (var place in cfg.rankingCfg.cfgData) Add(Event, place.Reward);
        foreach (var band in cfg.Tables.Rows<IntegralRewardInfo>())
            foreach (var line in band.dailyRewards.Concat(band.seasonRewards)) Entry(JJC, line.itemType, line.itemTypeId);
        foreach (var (group, feature) in new[] { (TaskGroup.Screen, E_SYSTEM_TYPE.Task), (TaskGroup.GrowRoad, Road), (TaskGroup.Online, Online) })
            foreach (var task in cfg.taskCfg.getGroup(group) ?? []) Add(feature, task.Reward);
        foreach (var (row, feature) in new[]
        {
            (E_GLOBALPAR.任务_日常活跃度宝箱, E_SYSTEM_TYPE.Task), (E_GLOBALPAR.任务_周常活跃度宝箱, E_SYSTEM_TYPE.Task),
            (E_GLOBALPAR.deleteReward, HeroDelete), (E_GLOBALPAR.竞技场赛季宝箱, JJC),
            (E_GLOBALPAR.迷城战利品, Explore), (E_GLOBALPAR.迷城宝箱, Explore),
        })
            foreach (string box in cfg.globalParCfg[(int)row].parameter.Split('|', ':').Where(UsefulStuff.isNotNullCfgValue))
                Box(feature, PubUtils.ToInt(box));
        // Merging runes gives one of the next quality, which is their id.
        foreach (var rune in cfg.runeInfoCfg.cfgData.Where(rune => UsefulStuff.isNotNullCfgValue(rune.mergeCost)))
            Entry(RuneMerge, (int)rewardItem.RewardType.符文6, rune.id + 1);

        foreach (var shop in (ShopType[])[ShopType.SpecialOffers, ShopType.RechargeGift, ShopType.Growth])
            Goods(Shop, cfg.Shops[(int)shop].shopGroupId);
        for (var page = Shop1; page <= Shop8; page++) Goods(page, cfg.Shops[(int)ShopRules.PageOf(page)].shopGroupId);
        Goods(Explore, cfg.globalParCfg[(int)E_GLOBALPAR.迷城商人].parameter);
        return won.ToLookup(entry => entry.feature, entry => entry.item);

        void Goods(E_SYSTEM_TYPE feature, string groups)
        {
            foreach (var row in cfg.shopGroupCfg.cfgData.Where(row => groups.Split('|').Contains($"{row.groupId}")))
                if (cfg.goodsInfoCfg[row.goodsId].item is { } goods) Entry(feature, goods.type, goods.id);
        }

        void Cells(E_SYSTEM_TYPE feature, params string[] cells)
        {
            foreach (string cell in cells) Add(feature, rewardItem.Plain(cell));
        }

        void Add(E_SYSTEM_TYPE feature, IEnumerable<rewardItem>? entries)
        {
            foreach (var entry in entries ?? []) Entry(feature, entry.type, entry.id);
        }

        void Box(E_SYSTEM_TYPE feature, int id)
        {
            if (opened.Add((feature, id))) Cells(feature, cfg.rewardBoxCfg[id].reward, cfg.rewardBoxCfg[id].random_reward);
        }

        void Entry(E_SYSTEM_TYPE feature, int type, int id)
        {
            switch ((rewardItem.RewardType)type)
            {
                case rewardItem.RewardType.道具1:
                    won.Add((feature, id));
                    if (cfg.itemCfg[id] is { itemType: >= E_ItemType.小时礼包3 and <= E_ItemType.自选礼包5 } gift) Box(feature, gift.value1);
                    break;
                case rewardItem.RewardType.装备3: won.Add((feature, EquipmentTips + id)); break;
                case rewardItem.RewardType.符文6: won.Add((feature, RuneTips + id)); break;
                case rewardItem.RewardType.礼包4: Box(feature, id); break;
            }
        }
    }
}
