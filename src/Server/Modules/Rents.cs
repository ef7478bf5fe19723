namespace Toybox.Server;

/// <summary>Gold that can be collected some times a day, in three sizes.</summary>
public sealed class Rents : Module
{
    public override void NewDay(Player player) => player.Part<RentState>().taken = [0, 0, 0];

    [Call("item.RentalStatus")]
    private List<HttpRentInfo> Status(Player player)
    {
        int[] counts = Tables.globalParCfg[(int)E_GLOBALPAR.收租功能参数次数].parameter.Split('|', ':').Select(PubUtils.ToInt).ToArray();
        int[] taken = player.Look<RentState>().taken;
        return [.. taken.Select((used, at) => new HttpRentInfo { type = at + 1, max = counts[at], left = Math.Max(0, counts[at] - used) })];
    }
}

[Part("rents")]
public sealed class RentState
{
    public int[] taken = [0, 0, 0];
}
