namespace Toybox.Server;

/// <summary>
/// Collecting rent (收租): gold that the player can collect some times a day, in three sizes. A size is numbered from 1, and has its price,
/// its gold and its daily number in three rows of the table "globalPar".
/// </summary>
public sealed class Rents : Module
{
    public override void NewDay(Player player) => player.Part<RentState>().taken = [0, 0, 0];

    /// <summary>Gives as much gold as the current story stage brings in a number of minutes.</summary>
    [Call("item.Rental", Feature = E_SYSTEM_TYPE.Rent)]
    private List<HttpResultItem> Collect(Player player, CollectRequest request)
    {
        var size = Status(player).Find(size => size.type == request.type) ?? throw new Refusal("没有这一档");
        Refusal.If(size.left <= 0, "今天的次数已用完");
        int index = size.type - 1;
        string price = Tables.globalParCfg[(int)E_GLOBALPAR.收租功能参数价格].parameter.Split('|')[index];
        int minutes = Tables.Numbers(E_GLOBALPAR.收租功能参数收益)[index];
        long goldPerMinute = Tables.mapCfg[player.ReadOnly<Story>().stage].reward_coin;
        player.Pay(price);
        player.Part<RentState>().taken[index]++;
        player.CountForTasks(E_TASK_TARGET.Rent);
        return player.Give(Player.ItemReward(E_ITEM_EASY.gold, goldPerMinute * minutes));
    }

    /// <param name="type">The size, from 1.</param>
    private sealed record CollectRequest(int type);

    [Call("item.RentalStatus")]
    private List<HttpRentInfo> Status(Player player)
    {
        // Unlike other rows, this one has colons between its numbers in some sets of tables.
        int[] timesPerDay = [.. Tables.globalParCfg[(int)E_GLOBALPAR.收租功能参数次数].parameter.Split('|', ':').Select(PubUtils.ToInt)];
        int[] taken = player.ReadOnly<RentState>().taken;
        return [.. taken.Select((times, index) => new HttpRentInfo
        {
            type = index + 1, max = timesPerDay[index], left = Math.Max(0, timesPerDay[index] - times),
        })];
    }
}

[Part("rents")]
public sealed class RentState
{
    /// <summary>How often each size was collected today.</summary>
    public int[] taken = [0, 0, 0];
}
