namespace Toybox.Server;

public sealed class Summons : Module
{
    [Call("lottery.PlayerStatus")]
    private HttpSummonInfo Status(Player player, Pool request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        var state = player.Look<SummonState>().pools.GetValueOrDefault(row.id) ?? new();
        int left = row.freecd == 0 ? 0 : World.Clock.SecondsLeft(state.lastFree, row.freecd);
        return new()
        {
            uid = player.Uid, sceneId = row.id, sceneName = row.name, lastFreeDrawTime = state.lastFree, freeDrawCountDown = left,
            freeDraw = row.freecd > 0 && left == 0 ? 1 : 0, noSurpriseCount = state.withoutLuck,
        };
    }

    [Call("lottery.start")]
    private List<HttpResultItem> Summon(Player player, Wish request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        Refusal.If(request.count is not (1 or 10), "每次只能召唤一次或十次");
        HeroLimits.Room(player, request.count);
        var pools = player.Part<SummonState>().pools;
        if (!pools.TryGetValue(row.id, out var state)) pools[row.id] = state = new();
        if (request.count == 1 && row.freecd > 0 && World.Clock.SecondsLeft(state.lastFree, row.freecd) == 0) state.lastFree = World.Clock.Now;
        else player.Pay(row.item, (long)row.num * request.count);

        List<HttpResultItem> lines = [];
        for (int i = 0; i < request.count; i++) lines.AddRange(player.Give(One(player, row, state)));
        player.Did(E_TASK_TARGET.Summon, request.count, row.id);
        return lines;
    }

    private List<rewardItem> One(Player player, DrawCfg row, SummonPool state)
    {
        if (row.id == HighPool && !state.begun)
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

    /// <summary>The pool whose first summon is chosen, so that it brings somebody new.</summary>
    private const int HighPool = 2;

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
    public long lastFree;
    public int withoutLuck;
    public bool begun;
}
