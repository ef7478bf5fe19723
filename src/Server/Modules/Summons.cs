namespace Toybox.Server;

/// <summary>
/// Summoning heroes (召唤) from several pools, for tickets. Some pools have a free summon from time to time. After a number of summons
/// without a lucky one, the next is certainly lucky.
/// </summary>
public sealed class Summons : Module
{
    /// <summary>The client offers the free summon as soon as its countdown shows zero, which is up to a second early.</summary>
    private const int GraceSeconds = 1;

    [Call("lottery.PlayerStatus")]
    private HttpSummonInfo Status(Player player, PoolRequest request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        var state = player.ReadOnly<SummonState>().pools.GetValueOrDefault(row.id) ?? new();
        bool hasFreeSummon = row.freecd > 0;
        int secondsLeft = hasFreeSummon ? World.Clock.SecondsLeft(state.lastFree, row.freecd) : 0;
        return new()
        {
            uid = player.Uid, sceneId = row.id, sceneName = row.name, lastFreeDrawTime = state.lastFree, freeDrawCountDown = secondsLeft,
            freeDraw = hasFreeSummon ? 1 : 0, noSurpriseCount = state.withoutLuck,
        };
    }

    [Call("lottery.start")]
    private List<HttpResultItem> Summon(Player player, SummonRequest request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        Refusal.If(request.count is not (1 or 10), "每次只能召唤一次或十次");
        player.RequireOpen(SummonPools.FeatureOf(row.id));
        HeroLimits.RequireRoom(player, request.count);
        var pools = player.Part<SummonState>().pools;
        if (!pools.TryGetValue(row.id, out var state)) pools[row.id] = state = new();
        bool hasFreeSummon = row.freecd > 0;
        bool isFree = request.count == 1 && hasFreeSummon && World.Clock.SecondsLeft(state.lastFree, row.freecd) <= GraceSeconds;
        if (isFree) state.lastFree = World.Clock.Now;
        else player.Pay(row.item, (long)row.num * request.count);

        List<HttpResultItem> lines = [];
        for (int i = 0; i < request.count; i++) lines.AddRange(player.Give(DrawHero(player, row, state)));
        player.CountForTasks(E_TASK_TARGET.Summon, request.count, detail: row.id);
        return lines;
    }

    private List<rewardItem> DrawHero(Player player, DrawCfg row, SummonPool state)
    {
        // The first summon from this pool is fixed, so that the player gets a hero he doesn't have yet.
        if (row.id == SummonPools.High && !state.begun)
        {
            state.begun = true;
            return player.Draw(PubUtils.ToInt(Tables.globalParCfg[(int)E_GLOBALPAR.首次高级召唤].parameter));
        }
        // The heroes in the pool's lucky box are lucky, also when they are drawn from the normal box.
        bool isCertainlyLucky = row.luckcount > 0 && state.withoutLuck + 1 >= row.luckcount;
        var drawn = player.Draw(isCertainlyLucky ? row.luckbox : row.box);
        var luckyHeroes = row.luckbox == 0 ? [] : rewardItem.Plain(Tables.rewardBoxCfg[row.luckbox].random_reward);
        bool isLucky = drawn.Exists(hero => luckyHeroes.Exists(lucky => lucky.type == hero.type && lucky.id == hero.id));
        state.withoutLuck = isLucky ? 0 : state.withoutLuck + 1;
        return drawn;
    }

    /// <param name="sceneId">The pool.</param>
    private sealed record PoolRequest(int sceneId);

    /// <param name="sceneId">The pool.</param>
    private sealed record SummonRequest(int sceneId, int count);
}

[Part("summons")]
public sealed class SummonState
{
    /// <summary>By the pool's id.</summary>
    public Dictionary<int, SummonPool> pools = [];
}

public sealed class SummonPool
{
    /// <summary>When the player last summoned for free, in milliseconds since 1970.</summary>
    [StoredTime(StartsCooldown = true)] public long lastFree;

    /// <summary>The summons since the last lucky one.</summary>
    public int withoutLuck;

    /// <summary>The player has made the first summon, which is fixed.</summary>
    public bool begun;
}
