using static Toybox.Config.E_TASK_TARGET;
using Feature = Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Config;

// What a player can rely on: tasks can be done, goods can be bought, currencies can be earned and spent, and no trade creates value from nothing.
internal sealed partial class TableRules
{
    /// <summary>A task must not ask for more than exists, or than is possible in its time.</summary>
    private void TaskGoals()
    {
        foreach (var task in cfg.taskCfg.cfgData)
        {
            var target = (E_TASK_TARGET)task.target;
            int? days = task switch
            {
                { IsDaily: true } or { groupId: TaskGroup.Online } => 1,
                { IsWeekly: true } or { groupId: TaskGroup.SevenDays } => 7,
                _ => null,
            };
            // Null, and then never exceeded, where there is no maximum.
            long? highest = MaxEver(target) ?? MaxPerDay(target) * days;
            if (task.target_pre1 > highest) Report("task", task.id, "target_pre1", task.target_pre1, $"can't be reached: {highest} is the most");
            if (target == HeroStar && task.target_pre2 > cfg.heroStarCfg.cfgData.Count)
                Report("task", task.id, "target_pre2", task.target_pre2, "is a star that no hero can have");
            if ((task.IsDaily || task.IsWeekly) && MaxEver(target) != null)
                Report("task", task.id, "target", target, "comes to an end, but the task comes again and again");
        }
    }

    /// <summary>The highest count that any player can ever reach; null when there is no limit.</summary>
    private long? MaxEver(E_TASK_TARGET target) => target switch
    {
        StoryStage or WinStory => cfg.mapCfg.cfgData.Count,
        TowerFloor => cfg.towerCfg.cfgData.Count,
        PlayerLevel => cfg.playerLevelCfg.cfgData.Count,
        HeroLevel => cfg.heroStarCfg.cfgData.Select(star => star.lv).DefaultIfEmpty().Max(),
        SyncLevel => cfg.syncLvCfg.cfgData.Select(row => row.id).DefaultIfEmpty().Max(),
        GrowRank => cfg.growRewardCfg.cfgData.Count,
        _ => null,
    };

    /// <summary>How far the count can rise in a day; null when there is no limit.</summary>
    private long? MaxPerDay(E_TASK_TARGET target) => target switch
    {
        LoginDays => 1,
        OnlineMinutes => TimeSpan.MinutesPerDay,
        QuickIdle => cfg.Numbers(E_GLOBALPAR.快速挂机价格).Length,
        Rent => cfg.Numbers(E_GLOBALPAR.收租功能参数次数).Sum(),
        _ => null,
    };

    private void TaskButtons()
    {
        foreach (var task in cfg.taskCfg.cfgData.Where(task => task.function > 0))
            if (PlacesFor((E_TASK_TARGET)task.target) is { } places && !places.Contains((Feature)task.function))
                Report("task", task.id, "function", (Feature)task.function, $"is not where the task is done: that is {string.Join(" or ", places)}");
    }

    /// <summary>The features that the task's "go" button may lead to; null for tasks that can be done anywhere.</summary>
    private static Feature[]? PlacesFor(E_TASK_TARGET target) => target switch
    {
        StoryStage or WinStory => [Feature.StroyBattle, Feature.Story],
        Dispatch => [Feature.Story],
        ClaimIdle => [Feature.Afk],
        QuickIdle => [Feature.AfkQuick],
        Rent => [Feature.Rent],
        Summon or HeroCount => [Feature.Summon, Feature.NormalSummon, Feature.HighSummon, Feature.FriendSummon, Feature.CampSummon],
        HeroLevel or LevelUpHero or AdvanceHero => [Feature.Hero, Feature.HeroGrowth, Feature.HeroUpgrade],
        HeroStar or StarUpHero => [Feature.HeroUpStar],
        DismissHero => [Feature.HeroDelete],
        SyncLevel => [Feature.Sync],
        GrowRank => [Feature.Road],
        FeedGear => [Feature.EquipGrowth, Feature.EquipUpStar],
        RankUpGear => [Feature.EquipUpRank],
        RemakeGear => [Feature.EquipRemake],
        MergeRune => [Feature.RuneMerge],
        TemperRune => [Feature.RuneUpgrade],
        RemakeRune => [Feature.RuneRemake],
        FightArena or WinArena => [Feature.JJC],
        TowerFloor or FightTower => [Feature.Tower],
        FightBoss => [Feature.WorldBoss],
        FightZone => [Feature.Stuff],
        FightPhantom => [Feature.Phantom],
        ExpeditionNode => [Feature.Explore],
        SendFriendCoin => [Feature.Friend],
        Chat => [Feature.Chat],
        _ => null,
    };

    private void GoodsOnSale()
    {
        var groups = cfg.Shops.cfgData.SelectMany(shop => shop.shopGroupId.Split('|')).Append(cfg.globalParCfg[(int)E_GLOBALPAR.迷城商人].parameter)
            .Append($"{ShopRules.RechargeGroup}").ToHashSet();
        var sold = cfg.shopGroupCfg.cfgData.Where(entry => groups.Contains($"{entry.groupId}")).Select(entry => entry.goodsId).ToHashSet();
        foreach (var goods in cfg.goodsInfoCfg.cfgData)
        {
            if (!sold.Contains(goods.id)) Report("shopGoods", goods.id, "id", goods.id, "is in no group that anybody sells");
            if (goods.unlockpre > MaxEver(PlayerLevel))
                Report("shopGoods", goods.id, "unlockpre", goods.unlockpre, "is a level that no player reaches");
        }
    }

    /// <summary>Everything needed to pay for goods and summons must have a source. <see cref="CheckItemSources"/> then checks the source itself.</summary>
    private void Currencies()
    {
        var prices = cfg.goodsInfoCfg.cfgData.Select(goods => goods.exchangeId).Concat(cfg.drawCfg.cfgData.Select(pool => pool.item)).ToHashSet();
        // These are spent by the program without a price in a table, or are only counted.
        int[] otherUses = [E_ITEM_EASY.explorePoint, E_ITEM_EASY.playerExp, E_ITEM_EASY.sevenDays, E_ITEM_EASY.growScore, E_ITEM_EASY.medal];
        foreach (var item in cfg.itemCfg.cfgData)
        {
            bool isPrice = prices.Contains(item.id);
            if (isPrice && !UsefulStuff.isNotNullCfgValue(item.source))
                Report("item", item.id, "source", item.source, $"is empty, but things are paid with {item.name}");
            if (!isPrice && item.itemType == E_ItemType.货币1 && !otherUses.Contains(item.id))
                Report("item", item.id, "type", item.type, $"is a currency, but nothing is sold for {item.name}");
        }
    }

    /// <summary>No chain of purchases may give back as much as it costs.</summary>
    private void ProfitableLoops()
    {
        foreach (var (item, share) in new Exchanges(cfg).Returns().Where(loop => loop.Share >= 1))
            Report("item", item, "name", cfg.itemCfg[item].name,
                $"comes from nothing: a chain of purchases, gifts, summons, dismissals and bought fights pays back {share * 100:0}% of it");
    }
}
