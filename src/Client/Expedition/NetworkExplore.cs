namespace Toybox.Client;

public enum E_ExploreEvent
{
    /// <summary>The run was read again: all nodes are new objects. The content of a node is a new object only if it has changed.</summary>
    RUN_REPLACED,
}

/// <summary>
/// The state of the expedition (迷城, "explore"): its map, the party's position, and the health of its heroes. The server decides every outcome.
/// A run is one visit to the maze, which ends after some days; a node is one of the map's islands.
/// </summary>
public sealed partial class NetworkExplore : IStartService
{
    /// <summary>The server's number for the map. There is only one.</summary>
    public const int MapId = 1;

    /// <summary>
    /// The text for the log before the server's reason; "{0}" stands for the reply's code. Several calls share it, not only "DoNodeEvent".
    /// </summary>
    private const string NodeFailure = "expedition.DoNodeEvent获取错误,code:{0},message:";

    /// <summary>The run; null until the server has sent it.</summary>
    public HttpExploreInfo? exploreInfo;

    /// <summary>The nodes by id.</summary>
    public Dictionary<int, ExploreMapInfo> mapDictionary = [];

    /// <summary>The party: the player's own heroes first, then the rescued ones.</summary>
    public List<HttpRoleInfo> httpRoleInfos = [];

    /// <summary>The health and the buffs of the party's heroes, by hero and by hero id.</summary>
    public Dictionary<HttpRoleInfo, ExploreHeroInfo> httpRoleStatusInfos = [];
    public Dictionary<string, ExploreHeroInfo> statusInfosDictionary = [];

    /// <summary>The floor on which the party stands, from 0; -1 before the run has begun.</summary>
    public int curFloor = -1;

    /// <summary>The node where a fight takes place, or which is being skipped.</summary>
    public ExploreMapInfo? curMapInfo;

    /// <summary>The player's fighters in the last fight.</summary>
    public List<ExploreHeroInfo> curBattleHero = [];

    /// <summary>Whether the cached run may be outdated.</summary>
    private bool isStale;

    public static NetworkExplore inst => GameContext.Current.Get<NetworkExplore>();

    /// <summary>The node that the party stands on; null before the run has begun.</summary>
    public ExploreMapInfo? CurrentNode => mapDictionary.GetValueOrDefault(exploreInfo?.curMapNodeId ?? 0);

    public bool IsAnybodyAlive => statusInfosDictionary.Values.Any(static hero => hero.alive);

    public bool IsExpired => exploreInfo?.expireAt <= ServerCalendar.inst.Now;

    /// <summary>How much of the run is done, in percent. The top floor counts only when its boss is beaten.</summary>
    public int Percent
    {
        get
        {
            if (exploreInfo is not { map.Count: > 1 } run) return 0;
            int topFloor = run.map.Count - 1;
            bool isAtLivingBoss = curFloor == topFloor && CurrentNode?.nodeInfo is not { passed: true };
            int floorsDone = isAtLivingBoss ? topFloor - 1 : Math.Max(0, curFloor);
            return 100 * floorsDone / topFloor;
        }
    }

    private static bool IsInBattle =>
        StartMgr.inst is { stage: E_BATTLE_STAGE.Explore } start && (start.IsLoadingBattle || start.battleScene != null);

    /// <summary>Whether a run is waiting to be begun: its first node isn't passed yet.</summary>
    [RedDot(Dot.Adventure, E_SYSTEM_TYPE.Adventure, E_SYSTEM_TYPE.Explore)]
    public static bool CheckRed()
    {
        var firstNode = inst.exploreInfo?.map.FirstOrDefault()?.FirstOrDefault();
        return firstNode != null && firstNode.nodeInfo is not { passed: true };
    }

    public Task Init() => Requests.KeepFresh(() =>
    {
        isStale = true;
        // A fight finishes in the run in which it began.
        return IsInBattle ? Task.CompletedTask : OnChooseMap(MapId, isRefresh: true);
    });

    public bool CanEnter(ExploreMapInfo node) => ExpeditionRules.CanEnter(node, CurrentNode, CurrentNode?.nodeInfo?.passed ?? false);

    /// <summary>Loads the run, unless the cached one is still valid. Returns false when no run is available.</summary>
    /// <param name="isRefresh">Whether to load it in any case.</param>
    public async Task<bool> OnChooseMap(int id, bool isRefresh)
    {
        bool isCacheValid = exploreInfo != null && !isStale && !IsExpired;
        if (isCacheValid && !isRefresh) return true;
        return await Requests.Refresh<HttpExploreInfo>("expedition.ChooseMap", new MapReq(id), Store,
            failure: "expedition.ChooseMap获取错误,code:{0},message:");
    }

    /// <summary>Reads the content of a node from the text that the server has sent.</summary>
    public static void CreateNodeInfo(ExploreMapInfo mapInfo) => mapInfo.nodeInfo ??= mapInfo.ReadEvent();

    public void InitRoleInfos(HttpExploreInfo exploreInfo) =>
        FillRoster([.. exploreInfo.heros, .. exploreInfo.hireHeros.Select(static hired => hired.heroStatus)]);

    /// <summary>Loads the contents of the nodes that the party can reach next.</summary>
    /// <param name="wait">Whether the player has to wait for the reply.</param>
    public Task GetNeedEvent(bool wait = false)
    {
        if (exploreInfo == null) return Task.CompletedTask;
        IEnumerable<ExploreMapInfo> reachable = exploreInfo.map[0];
        if (CurrentNode is { } current) reachable = mapDictionary.Values.Where(current.LeadsTo).Prepend(current);
        List<int> unknownIds = [.. reachable.Where(static node => node.nodeEvent == "").Select(static node => node.id)];
        return unknownIds.Count == 0 ? Task.CompletedTask : GetNodeEvent(unknownIds, wait);
    }

    public Task GetNodeEvent(List<int> nodeIds, bool wait = false)
    {
        // The server finds the nodes by their ids alone.
        return Requests.Refresh<string[]>("expedition.NodeEvent", new MapReq(mapId: 0, nodeIds), Reveal, wait,
            failure: "expedition.NodeEvent,code:{0},message:");

        void Reveal(string[] events)
        {
            foreach (var (id, text) in nodeIds.Zip(events))
            {
                if (!mapDictionary.TryGetValue(id, out var node)) continue;
                node.nodeEvent = text;
                CreateNodeInfo(node);
            }
        }
    }

    /// <summary>Loads the health of the party. This also adds heroes whom the player has gained, and removes those whom he no longer has.</summary>
    public Task GetHeroStatus() => Requests.Refresh<List<ExploreHeroInfo>>("expedition.HeroStatus", request: null, statuses =>
    {
        Update(statuses);
        // Keeps the known status objects, because screens and fighters hold on to them.
        FillRoster([.. statuses.Select(status => statusInfosDictionary.GetValueOrDefault(status.id, status))]);
    }, failure: NodeFailure);

    private void Store(HttpExploreInfo run)
    {
        exploreInfo = run;
        isStale = false;
        addedBuffs = null;
        var oldNodes = mapDictionary;
        mapDictionary = [];
        for (int floor = 0; floor < run.map.Count; floor++)
            foreach (var node in run.map[floor])
            {
                node.floor = floor;
                mapDictionary[node.id] = node;
                CreateNodeInfo(node);
                // Keeps the old object where nothing has changed, so that an open dialog stays valid.
                if (oldNodes.GetValueOrDefault(node.id)?.nodeInfo is not { } oldInfo) continue;
                bool isUnchanged = Json.Write<object?>(node.nodeInfo) == Json.Write<object>(oldInfo);
                if (isUnchanged) node.nodeInfo = oldInfo;
            }
        curFloor = CurrentNode?.floor ?? -1;
        InitRoleInfos(run);
        RedDots.Changed();
        EventMgr.Ins.Send(E_ExploreEvent.RUN_REPLACED);
    }

    /// <summary>Whether this content still exists, unchanged, at one of the run's nodes.</summary>
    public bool Holds(ExploreNodeInfo nodeEvent) => mapDictionary.Values.Any(node => node.nodeInfo == nodeEvent);

    private void FillRoster(List<ExploreHeroInfo> statuses)
    {
        httpRoleInfos = [];
        httpRoleStatusInfos = [];
        statusInfosDictionary = [];
        foreach (var status in statuses)
        {
            var rescuedHero = exploreInfo?.hireHeros.Find(hired => hired.heroInfo.id == status.id)?.heroInfo;
            var hero = rescuedHero ?? NetworkMgr.inst.getRoleInfo(status.id);
            if (hero != null) Join(hero, status);
        }
    }

    private void Join(HttpRoleInfo hero, ExploreHeroInfo status)
    {
        httpRoleInfos.Add(hero);
        httpRoleStatusInfos[hero] = status;
        statusInfosDictionary[hero.id] = status;
    }

    /// <summary>Copies new data into the known status objects.</summary>
    private void Update(IEnumerable<ExploreHeroInfo> statuses)
    {
        foreach (var status in statuses) statusInfosDictionary.GetValueOrDefault(status.id)?.CopyFrom(status);
    }
}
