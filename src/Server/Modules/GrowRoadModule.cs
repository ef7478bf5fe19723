namespace Toybox.Server;

public sealed class GrowRoadModule : Module
{
    public override void NewAccount(Player player) => Enter(player, Tables.growRewardCfg.cfgData.Min(row => row.id));

    [Call("grow.GetGrowRoadInfo")]
    private HttpGrowRoadInfo Info(Player player) => player.Look<GrowRoad>().info;

    /// <summary>Puts the player on a rank, with its three tasks open.</summary>
    internal void Enter(Player player, int rank)
    {
        var info = player.Part<GrowRoad>().info;
        info.user_id = player.Uid;
        info.rank_id = rank;
        info.Tasks = [.. Tables.growRewardCfg[rank].growTask.Split(':', StringSplitOptions.RemoveEmptyEntries)
            .Select(id => new HttpTaskInfo { id = PubUtils.ToInt(id), unlocked = true })];
    }
}

[Part("growRoad")]
public sealed class GrowRoad
{
    public HttpGrowRoadInfo info = new();
}
