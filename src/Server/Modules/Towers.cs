namespace Toybox.Server;

public sealed class Towers : Module
{
    [Call("tower.MyTowerInfo")]
    private HttpTowerStatus Status(Player player, Kind request)
    {
        int passed = player.Look<TowerState>().passed;
        // Above the last floor stands an id that no row has: everything is passed.
        var next = Tables.towerCfg.cfgData.Where(row => row.id > passed).MinBy(row => row.id) ?? new() { id = passed + 1, lv = Tables.towerCfg[passed].lv + 1 };
        return new()
        {
            uid = player.Uid, topPassStageId = passed, topPassLv = Tables.towerCfg[passed].lv, curStageId = next.id, curLv = next.lv,
        };
    }

    private sealed record Kind(int type);
}

[Part("tower")]
public sealed class TowerState
{
    /// <summary>The highest floor that was won; 0 at first.</summary>
    public int passed;
}
