namespace Toybox.Client;

/// <summary>The player's progress in the tower. "Fright" in names means "fight".</summary>
public sealed class NetworkTower : IStartService
{
    /// <summary>The server's number for this tower. There is only one.</summary>
    private const int TowerType = 1;

    /// <summary>Called when the player has reached another floor.</summary>
    public readonly ActionHandler onRefresh = ActionHandler.Create();

    /// <summary>The floor that is fought.</summary>
    public TowerInfo? challengeTower;

    /// <summary>Whether the player has won a floor, and the screen hasn't shown the lift's ride to the next one yet.</summary>
    public bool isNext;

    /// <summary>Whether the tower and its fight button still have a red dot. Each dot disappears at the first visit after the game's start.</summary>
    public bool isRed = true, isChallengeRed = true;

    public static NetworkTower inst => GameContext.Current.Get<NetworkTower>();

    public HttpTowerStatus? selfTowerStatus { get; private set; }

    /// <summary>
    /// Whether all floors are won: the server then names a floor that isn't in the table, and its row has the id 0. The last floor can be fought
    /// again, but no red dot reminds the player.
    /// </summary>
    public bool IsOver => selfTowerStatus != null && CfgMgr.inst.towerCfg[selfTowerStatus.curStageId].id == 0;

    /// <summary>The floor to fight next; null until the server has sent the progress.</summary>
    public TowerInfo? CurrentFloor
    {
        get
        {
            if (selfTowerStatus == null) return null;
            return CfgMgr.inst.towerCfg[IsOver ? selfTowerStatus.topPassStageId : selfTowerStatus.curStageId];
        }
    }

    [RedDot(Dot.Tower, E_SYSTEM_TYPE.Tower)]
    public static bool IsUnvisited() => inst.isRed;

    public Task Init() => Requests.KeepFresh(OnGetTowerStatus);

    // In log texts, Requests replaces "{0}" by the code of the server's reply.
    public Task<bool> OnGetTowerStatus() => Requests.Refresh<HttpTowerStatus>("tower.MyTowerInfo", new HttpType(TowerType), status =>
    {
        bool hasMoved = status.curStageId != selfTowerStatus?.curStageId;
        selfTowerStatus = status;
        if (hasMoved) onRefresh.Invoke();
    }, failure: "tower.MyTowerInfo:code{0},msg:");

    /// <summary>Reports the fight for a floor. Returns null when the server didn't accept it.</summary>
    public async Task<HttpTownerFright?> OnTowerFright(int stageId, bool isSuccess)
    {
        var reply = await Requests.ChangeAndGet<HttpTownerFright>("tower.Fight", new StageReport(stageId, isSuccess), failure: "tower.Fright:code{0},msg:");
        if (reply == null) return null;
        // IsOver must still see the old status: a repeated victory on the last floor doesn't move the lift.
        bool ridesOn = isSuccess && !IsOver;
        selfTowerStatus = reply.myStatus;
        isNext = ridesOn;
        return reply;
    }

    private sealed record HttpType(int type);
}
