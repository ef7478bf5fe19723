namespace Toybox.Client;

/// <summary>The player's progress in the tower.</summary>
public sealed class NetworkTower : IStartService
{
    private const int TowerType = 1;

    public readonly ActionHandler onRefresh = ActionHandler.Create();

    /// <summary>The floor that is fought.</summary>
    public TowerInfo? challengeTower;

    /// <summary>A floor was won, and the lift's ride to the next one hasn't been shown yet.</summary>
    public bool isNext;

    /// <summary>The red dots of the tower and its fight button are shown only until the first visit in a run.</summary>
    public bool isRed = true, isChallengeRed = true;

    public static NetworkTower inst => GameContext.Current.Get<NetworkTower>();

    public HttpTowerStatus? selfTowerStatus { get; private set; }

    /// <summary>All floors are won. The last one can be fought again, but nothing reminds the player to.</summary>
    public bool IsOver => selfTowerStatus != null && CfgMgr.inst.towerCfg[selfTowerStatus.curStageId].id == 0;

    /// <summary>The floor to fight next; null until the server has sent the progress.</summary>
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

    /// <summary>Reports a floor. Returns null when the server didn't accept it.</summary>
    public async Task<HttpTownerFright?> OnTowerFright(int stageId, bool isSuccess)
    {
        var reply = await Requests.ChangeAndGet<HttpTownerFright>("tower.Fight", new StageReport(stageId, isSuccess), failure: "tower.Fright:code{0},msg:");
        if (reply != null) (selfTowerStatus, isNext) = (reply.myStatus, isSuccess && !IsOver);
        return reply;
    }

    private sealed record HttpType(int type);
}
