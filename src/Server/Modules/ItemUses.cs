namespace Toybox.Server;

/// <summary>Fragments that become heroes, and boxes that are opened.</summary>
public sealed class ItemUses : Module
{
    private const int Most = 1000;

    [Call("item.MergeFragment")]
    private List<HttpResultItem> Merge(Player player, Dictionary<string, int> request)
    {
        var (row, count) = Single(request);
        Refusal.If(row.itemType is not (E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7) || row.value2 <= 0, "这个道具不能合成");
        Refusal.If(count % row.value2 != 0, $"每次需要{row.value2}个碎片");
        int heroes = count / row.value2;
        HeroLimits.RequireRoom(player, heroes);
        player.Pay(row.id, count);
        return player.Open(row.value1, heroes);
    }

    [Call("item.OpenRandGift")]
    private List<HttpResultItem> Open(Player player, Dictionary<string, int> request)
    {
        var (row, count) = Single(request);
        Refusal.If(row.itemType is not (E_ItemType.小时礼包3 or E_ItemType.奖励礼包4), "这个道具不能打开");
        player.Pay(row.id, count);
        return player.GivePaid(Player.BoxReward(row.value1, count));
    }

    /// <summary>Opens a box whose contents the player chooses. The request says how often he takes each line of the box.</summary>
    [Call("item.OpenCustomGift")]
    private List<HttpResultItem> Choose(Player player, Choice request)
    {
        var row = Tables.itemCfg[request.itemId];
        Refusal.If(row.itemType != E_ItemType.自选礼包5, "这个道具不能打开");
        Refusal.If(request.count is < 1 or > Most || request.rewards.Any(line => line is not { count: >= 1 and <= Most })
            || request.rewards.Sum(line => line.count) != request.count, "选择的数量不正确");
        var offered = Tables.rewardBoxCfg[row.value1].allRewards(Tables);
        player.Pay(row.id, request.count);
        return player.GivePaid([.. request.rewards.Select(line =>
        {
            var reward = offered.Find(one => one.type == line.itemType && one.id == line.itemTypeId) ?? throw new Refusal("礼包里没有这个奖励");
            return new rewardItem(reward.type, reward.id, reward.count * line.count, reward.value);
        })]);
    }

    private (ItemCfg Row, int Count) Single(Dictionary<string, int> request)
    {
        Refusal.If(request.Count != 1, "请求格式不正确");
        var (item, count) = request.Single();
        Refusal.If(count is < 1 or > Most * 100, "数量不正确");
        return (Tables.itemCfg.getItem(item), count);
    }

    private sealed record Line(int itemType, int itemTypeId, long count);
    private sealed record Choice(int itemId, int count, Line[] rewards);
}
