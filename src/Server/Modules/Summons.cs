namespace Toybox.Server;

public sealed class Summons : Module
{
    [Call("lottery.PlayerStatus")]
    private HttpSummonInfo Status(Player player, Pool request)
    {
        var row = Tables.drawCfg[request.sceneId];
        Refusal.If(row.id == 0, "没有这个召唤池");
        var state = player.Look<SummonState>().pools.GetValueOrDefault(row.id) ?? new();
        long left = row.freecd == 0 ? 0 : Math.Max(0, state.lastFree / 1000 + row.freecd - World.Clock.Now / 1000);
        return new()
        {
            uid = player.Uid, sceneId = row.id, sceneName = row.name, lastFreeDrawTime = state.lastFree, freeDrawCountDown = (int)left,
            freeDraw = row.freecd > 0 && left == 0 ? 1 : 0, noSurpriseCount = state.withoutLuck,
        };
    }

    private sealed record Pool(int sceneId);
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
}
