namespace Toybox.Server;

/// <summary>Fragments that become heroes, and boxes that are opened.</summary>
public sealed class ItemUses : Module
{
    private const int MaxBoxesAtOnce = 1000, MaxItemsAtOnce = 100_000;

    /// <summary>Makes heroes out of hero fragments.</summary>
    /// <param name="request">One item id and the number of fragments.</param>
    [Call("item.MergeFragment")]
    private List<HttpResultItem> Merge(Player player, Dictionary<string, int> request)
    {
        var (row, count) = ItemIn(request);
        bool isFragment = row.itemType is E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7;
        // For fragments, "value1" is the reward box with the hero, and "value2" the number of fragments that he needs.
        int heroBox = row.value1, fragmentsPerHero = row.value2;
        Refusal.If(!isFragment || fragmentsPerHero <= 0, "这个道具不能合成");
        Refusal.If(count % fragmentsPerHero != 0, $"每次需要{fragmentsPerHero}个碎片");
        int heroes = count / fragmentsPerHero;
        HeroLimits.RequireRoom(player, heroes);
        player.Pay(row.id, count);
        return player.Open(heroBox, heroes);
    }

    [Call("item.OpenRandGift")]
    private List<HttpResultItem> Open(Player player, Dictionary<string, int> request)
    {
        var (row, count) = ItemIn(request);
        bool isBox = row.itemType is E_ItemType.小时礼包3 or E_ItemType.奖励礼包4;
        Refusal.If(!isBox, "这个道具不能打开");
        player.Pay(row.id, count);
        // For boxes, "value1" is the reward box with the contents.
        return player.GivePaid(Player.BoxReward(row.value1, count));
    }

    /// <summary>Opens a box whose contents the player chooses. The request says how often he takes each line of the box.</summary>
    [Call("item.OpenCustomGift")]
    private List<HttpResultItem> Choose(Player player, ChoiceRequest request)
    {
        var row = Tables.itemCfg[request.itemId];
        Refusal.If(row.itemType != E_ItemType.自选礼包5, "这个道具不能打开");
        Refusal.If(!AreCountsValid(request), "选择的数量不正确");
        var offered = Tables.rewardBoxCfg[row.value1].allRewards(Tables);
        player.Pay(row.id, request.count);
        return player.GivePaid([.. request.rewards.Select(ToReward)]);

        rewardItem ToReward(ChosenReward choice)
        {
            var reward = offered.Find(reward => reward.type == choice.itemType && reward.id == choice.itemTypeId)
                ?? throw new Refusal("礼包里没有这个奖励");
            return new(reward.type, reward.id, reward.count * choice.count, reward.value);
        }
    }

    /// <summary>The player must take exactly one reward for each box.</summary>
    private static bool AreCountsValid(ChoiceRequest request) =>
        request.count is >= 1 and <= MaxBoxesAtOnce
        && request.rewards.All(choice => choice is { count: >= 1 and <= MaxBoxesAtOnce })
        && request.rewards.Sum(choice => choice.count) == request.count;

    /// <summary>The item in a request that names one item by its id, and how many of it.</summary>
    private (ItemCfg Row, int Count) ItemIn(Dictionary<string, int> request)
    {
        Refusal.If(request.Count != 1, "请求格式不正确");
        var (item, count) = request.Single();
        Refusal.If(count is < 1 or > MaxItemsAtOnce, "数量不正确");
        return (Tables.itemCfg.getItem(item), count);
    }

    private sealed record ChosenReward(int itemType, int itemTypeId, long count);

    /// <param name="count">The number of boxes.</param>
    private sealed record ChoiceRequest(int itemId, int count, ChosenReward[] rewards);
}
