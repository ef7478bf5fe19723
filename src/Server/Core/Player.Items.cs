namespace Toybox.Server;

/// <summary>How many of each item a player holds, currencies included.</summary>
[Part("items")]
public sealed class Items : Dictionary<int, long>
{
    private HashSet<int> changed = [];

    public long Held(int id) => this.GetValueOrDefault(id);

    internal void Set(int id, long count)
    {
        this[id] = count;
        changed.Add(id);
    }

    internal HashSet<int> TakeChanged()
    {
        var taken = changed;
        if (taken.Count > 0) changed = [];
        return taken;
    }
}

public sealed partial class Player
{
    public Items Items => ReadOnly<Items>();

    public bool CanPay(int item, long count) => count >= 0 && Items.Held(item) >= count;

    /// <summary>Takes items away, or refuses the call when there are too few.</summary>
    public void Pay(int item, long count)
    {
        Refusal.If(count < 0, "数量不正确");
        if (count == 0) return;
        long held = Items.Held(item);
        Refusal.If(held < count, $"{World.Tables.itemCfg[item].name}不足");
        Part<Items>().Set(item, held - count);
        if (item == E_ITEM_EASY.gem) CountForTasks(E_TASK_TARGET.SpendGems, count);
    }

    public void Pay(rewardItem cost) => Pay(cost.id, cost.count);

    /// <summary>Pays the cost in a table cell: <c>item:count</c>, or several of them joined by <c>|</c>.</summary>
    public void Pay(string cell) => Pay(GrowthCosts.Parse(cell));

    public void Pay(IEnumerable<(int Item, int Count)> costs)
    {
        foreach (var (item, count) in costs) Pay(item, count);
    }

    /// <summary>Adds items as they are, without the rules of <see cref="Give(rewardItem)"/>.</summary>
    internal void StoreItem(int item, long count)
    {
        long held = Items.Held(item);
        Part<Items>().Set(item, held > long.MaxValue - count ? long.MaxValue : held + count);
    }
}
