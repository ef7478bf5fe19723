namespace Toybox.Config;

/// <summary>
/// Everything that the tables let a player convert into something else: purchases, gifts, shards, summons, dismissals and bought fights.
/// Random results count with their average. Purchase limits are ignored, because a profitable loop is a mistake however slow it is.
/// </summary>
public sealed class Exchanges
{
    private const int ItemKind = (int)rewardItem.RewardType.道具1, HeroKind = (int)rewardItem.RewardType.英雄2,
        BoxKind = (int)rewardItem.RewardType.礼包4;

    /// <summary>The maximum length of a chain of trades.</summary>
    private const int MaxTrades = 10;

    private readonly record struct Thing(int Kind, int Id);

    /// <summary>For each trade: what is given, and what one unit of it becomes.</summary>
    private readonly List<(Thing From, List<(Thing Thing, double Count)> To)> trades = [];

    public Exchanges(CfgMgr cfg)
    {
        foreach (var goods in cfg.goodsInfoCfg.cfgData.Where(goods => goods is { item: not null, exchangeId: > 0, Price: > 0 }))
            Add(ItemKind, goods.exchangeId, [(new(goods.item!.type, goods.item.id), (double)goods.item.count / goods.Price)]);
        foreach (var box in cfg.rewardBoxCfg.cfgData) Add(BoxKind, box.id, [.. Contents(box)]);
        foreach (var item in cfg.itemCfg.cfgData)
            switch (item.itemType)
            {
                // In the table, value1 is the reward box, and value2 the number of shards that make a hero.
                case E_ItemType.小时礼包3 or E_ItemType.奖励礼包4:
                    Add(ItemKind, item.id, [(new(BoxKind, item.value1), 1)]);
                    break;
                case E_ItemType.自选礼包5:
                    foreach (var choice in cfg.rewardBoxCfg[item.value1].allRewards(cfg))
                        Add(ItemKind, item.id, [(new(choice.type, choice.id), choice.count)]);
                    break;
                case E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 when item.value2 > 0:
                    Add(ItemKind, item.id, [(new(BoxKind, item.value1), 1.0 / item.value2)]);
                    break;
            }
        foreach (var pool in cfg.drawCfg.cfgData)
        {
            // Counted as if the guaranteed prize only came when it is due, never earlier by luck.
            double guaranteedShare = pool.luckcount > 0 ? 1.0 / pool.luckcount : 0;
            Add(ItemKind, pool.item, [(new(BoxKind, pool.box), 1 - guaranteedShare), (new(BoxKind, pool.luckbox), guaranteedShare)]);
        }
        // Assumes a player who is strong enough to kill a boss in one fight.
        foreach (var boss in cfg.bossCfg.cfgData)
            Add(ItemKind, E_ITEM_EASY.gem, [.. rewardItem.Plain(boss.reward).Concat(rewardItem.Plain(boss.killer_reward))
                .Select(static prize => (new Thing(prize.type, prize.id), (double)prize.count / BossRules.ChallengePrice))]);
        foreach (var hero in cfg.roleCfg.cfgData)
            Add(HeroKind, hero.id, [(new(BoxKind, HeroReturn.DismissalBox(new() { heroId = hero.id }, cfg)), 1)]);
    }

    /// <summary>
    /// For each item that can be traded: the share of it that the best chain of trades gives back. A share of 1 or more means that the loop
    /// creates value.
    /// </summary>
    public IEnumerable<(int Item, double Share)> Returns() =>
        trades.Select(trade => trade.From).Where(thing => thing.Kind == ItemKind).Distinct().Select(item => (item.Id, BestReturn(item)));

    /// <summary>How much of an item the best chain of trades gives back for one of it.</summary>
    private double BestReturn(Thing item)
    {
        // How much of the item can be made of one unit of each thing, with one more trade allowed in every step.
        Dictionary<Thing, double> worth = [];
        for (int step = 0; step < MaxTrades; step++)
        {
            Dictionary<Thing, double> next = [];
            foreach (var (from, to) in trades)
            {
                double sum = to.Sum(part => part.Count * (part.Thing == item ? 1 : worth.GetValueOrDefault(part.Thing)));
                if (sum > next.GetValueOrDefault(from)) next[from] = sum;
            }
            worth = next;
        }
        return worth.GetValueOrDefault(item);
    }

    private void Add(int kind, int id, List<(Thing, double)> to) => trades.Add((new(kind, id), to));

    private static IEnumerable<(Thing, double)> Contents(RewardBoxCfg box)
    {
        foreach (var entry in rewardItem.Plain(box.reward)) yield return (new(entry.type, entry.id), entry.count);
        var chances = rewardItem.Plain(box.random_reward);
        int[] weights = box.weight.Length == 0 ? [.. chances.Select(static _ => 1)] : [.. box.weight.Split('|').Select(PubUtils.ToInt)];
        foreach (var (entry, weight) in chances.Zip(weights))
            yield return (new(entry.type, entry.id), (double)entry.count * box.count * weight / weights.Sum());
    }
}
