namespace Toybox.Server;

/// <summary>The phantom realms: one is always open, and each day one of the four camps' as well.</summary>
public sealed class Phantoms : Module
{
    [Call("samsaraChallenge.OpenChallenge")]
    private int[] Open(Player player) => [0, 1 + World.Clock.Today % 4];

    [Call("samsaraChallenge.CurPlayerInfo")]
    private List<HttpPhantomInfo> Stages(Player player, Realms request)
    {
        var state = player.Look<PhantomState>().stages;
        List<HttpPhantomInfo> infos = [];
        foreach (var realm in Tables.phantomCfg.cfgData.Where(row => request.types?.Contains(row.type) != false).GroupBy(row => row.type))
        {
            bool open = true;
            foreach (var row in realm.OrderBy(row => row.id))
            {
                var info = state.GetValueOrDefault(row.id) ?? new() { stageId = row.id, lv = row.lv, type = row.type };
                info.preStagePassed = open;
                open = info.passed;
                infos.Add(info);
            }
        }
        return [.. infos.OrderBy(info => info.stageId)];
    }

    private sealed record Realms(int[]? types);
}

[Part("phantoms")]
public sealed class PhantomState
{
    public Dictionary<int, HttpPhantomInfo> stages = [];
}
