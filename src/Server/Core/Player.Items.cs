namespace Toybox.Server;

/// <summary>How many of each item a player holds, currencies included.</summary>
[Part("items")]
public sealed class Items : Dictionary<int, long>
{
    private HashSet<int> changedIds = [];

    /// <summary>How many the player holds of the item with this id.</summary>
    public long Held(int id) => this.GetValueOrDefault(id);

    internal void Set(int id, long count)
    {
        this[id] = count;
        changedIds.Add(id);
    }

    /// <summary>The ids of the items that were changed since the last time that this was called.</summary>
    internal HashSet<int> TakeChangedIds()
    {
        var ids = changedIds;
        if (ids.Count > 0) changedIds = [];
        return ids;
    }
}

// Taking items from the player. What gives them to him is in Player.Rewards.cs.
public sealed partial class Player
{
    /// <summary>The player's items, for reading only. The methods below change them.</summary>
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

    /// <summary>Takes the cost in a table cell: <c>item:count</c>, or several of them joined by <c>|</c>.</summary>
    public void Pay(string cell) => Pay(GrowthCosts.Parse(cell));

    public void Pay(IEnumerable<(int Item, int Count)> costs)
    {
        foreach (var (item, count) in costs) Pay(item, count);
    }

    /// <summary>
    /// Adds items as they are. <see cref="Give(IEnumerable{rewardItem})"/> also knows the items that turn into something else, such as
    /// player experience.
    /// </summary>
    internal void AddItem(int item, long count)
    {
        long held = Items.Held(item);
        bool wouldOverflow = held > long.MaxValue - count;
        Part<Items>().Set(item, wouldOverflow ? long.MaxValue : held + count);
    }
}
