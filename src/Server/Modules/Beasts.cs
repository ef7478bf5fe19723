namespace Toybox.Server;

/// <summary>The divine beasts (神兽): each is unlocked by its tasks and then upgraded. They make all heroes stronger.</summary>
public sealed class Beasts : Module
{
    public override void NewAccount(Player player) =>
        player.Part<BeastState>().beasts = [.. Tables.beastCfg.cfgData.OrderBy(row => row.id).Select(row => NewBeast(player, row))];

    private static HttpBeastInfo NewBeast(Player player, BeastCfg row)
    {
        var taskIds = row.taskID.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(PubUtils.ToInt);
        return new()
        {
            beast_id = row.id, user_id = player.Uid, Tasks = [.. taskIds.Select(id => new HttpTaskInfo { id = id, unlocked = true })],
        };
    }

    [Call("beast.GetBeastInfo")]
    private List<HttpBeastInfo> All(Player player) =>
        [.. player.ReadOnly<BeastState>().beasts.Select(beast => new HttpBeastInfo
        {
            beast_id = beast.beast_id, user_id = beast.user_id, level = beast.level, Tasks = TaskProgress.Describe(player, beast.Tasks),
        })];

    [Call("beast.ClaimBeast", Feature = E_SYSTEM_TYPE.Beast)]
    private List<HttpResultItem> ClaimTask(Player player, TaskRequest request) =>
        TaskProgress.Claim(player, FindBeast(player, request.bid).Tasks, request.tid);

    [Call("beast.UnlockBeast", Feature = E_SYSTEM_TYPE.Beast)]
    private void Unlock(Player player, BeastRequest request)
    {
        var beast = FindBeast(player, request.bid);
        Refusal.If(beast.level > 0, "神兽已经解锁");
        Refusal.If(!beast.Tasks.TrueForAll(task => task.rewarded), "还有任务没有完成");
        beast.level = 1;
    }

    [Call("beast.UpgradeBeast", Feature = E_SYSTEM_TYPE.Beast)]
    private void Upgrade(Player player, BeastRequest request)
    {
        var beast = FindBeast(player, request.bid);
        Refusal.If(beast.level < 1, "神兽还没有解锁");
        Refusal.If(Tables.IsTopLevel(beast), "神兽已满级");
        player.Pay(Tables.BeastCosts(beast));
        beast.level++;
    }

    /// <summary>The stored beast, to change.</summary>
    private static HttpBeastInfo FindBeast(Player player, int id) =>
        player.Part<BeastState>().beasts.Find(beast => beast.beast_id == id) ?? throw new Refusal("没有这只神兽");

    /// <param name="bid">The beast's id.</param>
    private sealed record BeastRequest(int bid);

    /// <param name="bid">The beast's id.</param>
    /// <param name="tid">The task's id.</param>
    private sealed record TaskRequest(int bid, int tid);
}

[Part("beasts")]
public sealed class BeastState
{
    public List<HttpBeastInfo> beasts = [];
}
