namespace Toybox.Client;

/// <summary>Where the player stands in the tower.</summary>
public sealed class NetworkTower : IStartService
{
    private const int TowerType = 1;

    public readonly ActionHandler onRefresh = ActionHandler.Create();

    /// <summary>The floor that is fought.</summary>
    public TowerInfo? challengeTower;

    /// <summary>A floor was won, and the screen hasn't shown the ride to the next one yet.</summary>
    public bool isNext;

    /// <summary>The dots of the house and of the fight button light once in a run of the game.</summary>
    public bool isRed = true, isChallengeRed = true;

    public static NetworkTower inst => GameContext.Current.Get<NetworkTower>();

    public HttpTowerStatus? selfTowerStatus { get; private set; }

    /// <summary>All floors are won. The last one may be fought again, but nothing calls for that.</summary>
    public bool IsOver => selfTowerStatus != null && CfgMgr.inst.towerCfg[selfTowerStatus.curStageId].id == 0;

    /// <summary>The floor to fight; nothing until the server has told it.</summary>
    public TowerInfo? CurrentFloor =>
        selfTowerStatus == null ? null : CfgMgr.inst.towerCfg[IsOver ? selfTowerStatus.topPassStageId : selfTowerStatus.curStageId];

    [RedDot(Dot.Tower, E_SYSTEM_TYPE.Tower)]
    public static bool IsUnvisited() => inst.isRed;

    public Task Init() => Requests.KeepFresh(OnGetTowerStatus);

    public Task<bool> OnGetTowerStatus() => Requests.Refresh<HttpTowerStatus>("tower.MyTowerInfo", new HttpType(TowerType), status =>
    {
        bool hasMoved = status.curStageId != selfTowerStatus?.curStageId;
        selfTowerStatus = status;
        if (hasMoved) onRefresh.Invoke();
    }, failure: "tower.MyTowerInfo:code{0},msg:");

    /// <summary>Reports a floor; nothing when it wasn't taken.</summary>
    public async Task<HttpTownerFright?> OnTowerFright(int stageId, bool isSuccess)
    {
        var reply = await Requests.Obtain<HttpTownerFright>("tower.Fight", new StageReport(stageId, isSuccess), failure: "tower.Fright:code{0},msg:");
        if (reply != null) (selfTowerStatus, isNext) = (reply.myStatus, isSuccess && !IsOver);
        return reply;
    }

    private sealed record HttpType(int type);
}
