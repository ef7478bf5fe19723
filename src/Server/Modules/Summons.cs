namespace Toybox.Server;

public sealed class Summons : Module
{
    /// <summary>The screen calls a draw free as soon as its countdown reads zero, which is up to a second early.</summary>
    private const int GraceSeconds = 1;

    [Call("lottery.PlayerStatus")]
    private HttpSummonInfo Status(Player player, Pool request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        var state = player.ReadOnly<SummonState>().pools.GetValueOrDefault(row.id) ?? new();
        int left = row.freecd == 0 ? 0 : World.Clock.SecondsLeft(state.lastFree, row.freecd);
        return new()
        {
            uid = player.Uid, sceneId = row.id, sceneName = row.name, lastFreeDrawTime = state.lastFree, freeDrawCountDown = left,
            freeDraw = row.freecd > 0 ? 1 : 0, noSurpriseCount = state.withoutLuck,
        };
    }

    [Call("lottery.start")]
    private List<HttpResultItem> Summon(Player player, Wish request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        Refusal.If(request.count is not (1 or 10), "每次只能召唤一次或十次");
        player.RequireOpen(SummonPools.FeatureOf(row.id));
        HeroLimits.RequireRoom(player, request.count);
        var pools = player.Part<SummonState>().pools;
        if (!pools.TryGetValue(row.id, out var state)) pools[row.id] = state = new();
        if (request.count == 1 && row.freecd > 0 && World.Clock.SecondsLeft(state.lastFree, row.freecd) <= GraceSeconds)
            state.lastFree = World.Clock.Now;
        else player.Pay(row.item, (long)row.num * request.count);

        List<HttpResultItem> lines = [];
        for (int i = 0; i < request.count; i++) lines.AddRange(player.Give(One(player, row, state)));
        player.CountForTasks(E_TASK_TARGET.Summon, request.count, row.id);
        return lines;
    }

    private List<rewardItem> One(Player player, DrawCfg row, SummonPool state)
    {
        // The first high summon is fixed, so that the player gets a hero he doesn't have yet.
        if (row.id == SummonPools.High && !state.begun)
        {
            state.begun = true;
            return player.Draw(PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.首次高级召唤].parameter));
        }
        bool certain = row.luckcount > 0 && state.withoutLuck + 1 >= row.luckcount;
        var drawn = player.Draw(certain ? row.luckbox : row.box);
        var lucky = row.luckbox == 0 ? [] : rewardItem.Plain(Tables.rewardBoxCfg[row.luckbox].random_reward);
        state.withoutLuck = drawn.Exists(hero => lucky.Exists(one => one.type == hero.type && one.id == hero.id)) ? 0 : state.withoutLuck + 1;
        return drawn;
    }

    private sealed record Pool(int sceneId);
    private sealed record Wish(int sceneId, int count);
}

[Part("summons")]
public sealed class SummonState
{
    public Dictionary<int, SummonPool> pools = [];
}

public sealed class SummonPool
{
    [StoredTime(StartsCooldown = true)] public long lastFree;
    public int withoutLuck;
    public bool begun;
}
