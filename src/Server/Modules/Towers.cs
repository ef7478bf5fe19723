namespace Toybox.Server;

/// <summary>The endless tower: one fight a floor. Players see a floor's number "lv", calls name its row's id.</summary>
public sealed class Towers : Module
{
    [Call("tower.MyTowerInfo")]
    private HttpTowerStatus Status(Player player)
    {
        int passed = player.ReadOnly<TowerState>().passed;
        var next = Tables.towerCfg.cfgData.Where(row => row.id > passed).MinBy(row => row.id);
        // After the last floor the next id is one that no row has. That tells the client that all floors are passed.
        next ??= new() { id = passed + 1, lv = Tables.towerCfg[passed].lv + 1 };
        // Before the first win, "passed" is 0. The table has no such row, and returns an empty one with the level 0.
        return new()
        {
            uid = player.Uid, topPassStageId = passed, topPassLv = Tables.towerCfg[passed].lv, curStageId = next.id, curLv = next.lv,
        };
    }

    [Call("tower.Fight", Feature = E_SYSTEM_TYPE.Tower)]
    private HttpTownerFright Fight(Player player, StageReport request)
    {
        var status = Status(player);
        var floor = Tables.towerCfg[status.curStageId];
        // The last floor can be fought again, but gives its reward only once.
        bool areAllPassed = floor.id == 0;
        int floorToFight = areAllPassed ? status.topPassStageId : floor.id;
        Refusal.If(request.stageId != floorToFight, "只能挑战当前这一层");
        // A lost fight counts too, so that a player who is stuck can still do the daily task.
        player.CountForTasks(E_TASK_TARGET.FightTower);
        if (areAllPassed || !request.success) return new() { myStatus = status };

        player.Part<TowerState>().passed = floor.id;
        player.Part<Card>().scores[Board.Tower] = floor.lv;
        return new() { myStatus = Status(player), rewards = player.Open(floor.reward) };
    }
}

[Part("tower")]
public sealed class TowerState
{
    /// <summary>The highest floor that was won; 0 at first.</summary>
    public int passed;
}
