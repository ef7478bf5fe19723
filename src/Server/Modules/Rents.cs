namespace Toybox.Server;

/// <summary>Gold that can be collected some times a day, in three sizes.</summary>
public sealed class Rents : Module
{
    public override void NewDay(Player player) => player.Part<RentState>().taken = [0, 0, 0];

    /// <summary>Gives the gold of the current stage for a number of minutes. The first size is free.</summary>
    [Call("item.Rental", Feature = E_SYSTEM_TYPE.Rent)]
    private List<HttpResultItem> Collect(Player player, Size request)
    {
        var status = Status(player).Find(size => size.type == request.type) ?? throw new Refusal("没有这一档");
        Refusal.If(status.left <= 0, "今天的次数已用完");
        player.Pay(Tables.globalParCfg[(int)E_GLOBALPAR.收租功能参数价格].parameter.Split('|')[request.type - 1]);
        player.Part<RentState>().taken[request.type - 1]++;
        player.CountForTasks(E_TASK_TARGET.Rent);
        long gold = (long)Tables.mapCfg[player.ReadOnly<Story>().stage].reward_coin * Tables.Numbers(E_GLOBALPAR.收租功能参数收益)[request.type - 1];
        return player.Give(new rewardItem(1, E_ITEM_EASY.gold, gold, 0));
    }

    private sealed record Size(int type);

    [Call("item.RentalStatus")]
    private List<HttpRentInfo> Status(Player player)
    {
        int[] counts = Tables.globalParCfg[(int)E_GLOBALPAR.收租功能参数次数].parameter.Split('|', ':').Select(PubUtils.ToInt).ToArray();
        int[] taken = player.ReadOnly<RentState>().taken;
        return [.. taken.Select((used, at) => new HttpRentInfo { type = at + 1, max = counts[at], left = Math.Max(0, counts[at] - used) })];
    }
}

[Part("rents")]
public sealed class RentState
{
    public int[] taken = [0, 0, 0];
}
