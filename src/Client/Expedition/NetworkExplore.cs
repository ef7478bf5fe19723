namespace Toybox.Client;

public enum E_ExploreEvent
{
    /// <summary>The run was read again: all nodes are new objects. The content of a node is a new object only if it has changed.</summary>
    RUN_REPLACED,
}

/// <summary>The state of the expedition: its map, the party's position, and the health of its heroes. The server decides every outcome.</summary>
public sealed partial class NetworkExplore : IStartService
{
    public const int MapId = 1;

    private const string NodeFailure = "expedition.DoNodeEvent获取错误,code:{0},message:";

    /// <summary>Null until it has been fetched.</summary>
    public HttpExploreInfo? exploreInfo;

    public Dictionary<int, ExploreMapInfo> mapDictionary = [];

    /// <summary>The party: the player's own heroes first, then the rescued ones.</summary>
    public List<HttpRoleInfo> httpRoleInfos = [];

    public Dictionary<HttpRoleInfo, ExploreHeroInfo> httpRoleStatusInfos = [];
    public Dictionary<string, ExploreHeroInfo> statusInfosDictionary = [];

    /// <summary>-1 before the run has begun.</summary>
    public int curFloor = -1;

    /// <summary>The node where a fight takes place, or which is being skipped.</summary>
    public ExploreMapInfo? curMapInfo;

    /// <summary>The player's fighters in the last fight.</summary>
    public List<ExploreHeroInfo> curBattleHero = [];

    /// <summary>The cached run may be outdated.</summary>
    private bool isStale;

    public static NetworkExplore inst => GameContext.Current.Get<NetworkExplore>();

    /// <summary>The node that the party stands on; null before the run has begun.</summary>
    public ExploreMapInfo? CurrentNode => mapDictionary.GetValueOrDefault(exploreInfo?.curMapNodeId ?? 0);

    public bool IsAnybodyAlive => statusInfosDictionary.Values.Any(static hero => hero.alive);

    public bool IsExpired => exploreInfo?.expireAt <= ServerCalendar.inst.Now;

    /// <summary>The boss counts only once he is beaten.</summary>
    public int Percent
    {
        get
        {
            if (exploreInfo is not { map.Count: > 1 } run) return 0;
            int top = run.map.Count - 1;
            bool facesBoss = curFloor == top && CurrentNode?.nodeInfo is not { passed: true };
            return 100 * Math.Max(0, facesBoss ? top - 1 : curFloor) / top;
        }
    }

    private static bool IsInBattle =>
        StartMgr.inst is { stage: E_BATTLE_STAGE.Explore } start && (start.IsLoadingBattle || start.battleScene != null);

    /// <summary>Whether the run hasn't passed its first node.</summary>
    [RedDot(Dot.Adventure, E_SYSTEM_TYPE.Adventure, E_SYSTEM_TYPE.Explore)]
    public static bool CheckRed() => inst.exploreInfo?.map is [[var first, ..], ..] && first.nodeInfo is not { passed: true };

    public Task Init() => Requests.KeepFresh(() =>
    {
        isStale = true;
        // A fight finishes in the run in which it began.
        return IsInBattle ? Task.CompletedTask : OnChooseMap(MapId, true);
    });

    public bool CanEnter(ExploreMapInfo node) => ExpeditionRules.CanEnter(node, CurrentNode, CurrentNode?.nodeInfo?.passed ?? false);

    /// <summary>Loads the run, unless the cached one is still valid. Returns false when no run is available.</summary>
    public async Task<bool> OnChooseMap(int id, bool isRefresh)
    {
        if (exploreInfo != null && !isRefresh && !isStale && !IsExpired) return true;
        return await Requests.Refresh<HttpExploreInfo>("expedition.ChooseMap", new MapReq(id), Store,
            failure: "expedition.ChooseMap获取错误,code:{0},message:");
    }

    public static void CreateNodeInfo(ExploreMapInfo mapInfo) => mapInfo.nodeInfo ??= mapInfo.ReadEvent();

    public void InitRoleInfos(HttpExploreInfo exploreInfo) =>
        FillRoster([.. exploreInfo.heros, .. exploreInfo.hireHeros.Select(static hired => hired.heroStatus)]);

    /// <summary>Loads the contents of the nodes that the party can reach next.</summary>
    /// <param name="wait">Whether the player has to wait for the reply.</param>
    public Task GetNeedEvent(bool wait = false)
    {
        if (exploreInfo == null) return Task.CompletedTask;
        var near = CurrentNode is { } current ? mapDictionary.Values.Where(current.LeadsTo).Prepend(current) : exploreInfo.map[0];
        List<int> hidden = [.. near.Where(static node => node.nodeEvent == "").Select(static node => node.id)];
        return hidden.Count == 0 ? Task.CompletedTask : GetNodeEvent(hidden, wait);
    }

    public Task GetNodeEvent(List<int> nodeIds, bool wait = false)
    {
        return Requests.Refresh<string[]>("expedition.NodeEvent", new MapReq(0, nodeIds), Reveal, wait, "expedition.NodeEvent,code:{0},message:");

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

    /// <summary>Also adds heroes whom the player has gained, and removes those whom he no longer has.</summary>
    public Task GetHeroStatus() => Requests.Refresh<List<ExploreHeroInfo>>("expedition.HeroStatus", null, statuses =>
    {
        Update(statuses);
        FillRoster([.. statuses.Select(status => statusInfosDictionary.GetValueOrDefault(status.id, status))]);
    }, failure: NodeFailure);

    private void Store(HttpExploreInfo run)
    {
        (exploreInfo, isStale, addedBuffs) = (run, false, null);
        var before = mapDictionary;
        mapDictionary = [];
        for (int floor = 0; floor < run.map.Count; floor++)
            foreach (var node in run.map[floor])
            {
                node.floor = floor;
                mapDictionary[node.id] = node;
                CreateNodeInfo(node);
                // Keeps the old object where nothing has changed, so that an open dialog stays valid.
                if (before.GetValueOrDefault(node.id)?.nodeInfo is { } known && Json.Write<object?>(node.nodeInfo) == Json.Write<object>(known))
                    node.nodeInfo = known;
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
        (httpRoleInfos, httpRoleStatusInfos, statusInfosDictionary) = ([], [], []);
        foreach (var status in statuses)
        {
            var hero = exploreInfo?.hireHeros.Find(hired => hired.heroInfo.id == status.id)?.heroInfo ?? NetworkMgr.inst.getRoleInfo(status.id);
            if (hero != null) Join(hero, status);
        }
    }

    private void Join(HttpRoleInfo hero, ExploreHeroInfo status)
    {
        httpRoleInfos.Add(hero);
        httpRoleStatusInfos[hero] = status;
        statusInfosDictionary[hero.id] = status;
    }

    private void Update(IEnumerable<ExploreHeroInfo> statuses)
    {
        foreach (var status in statuses) statusInfosDictionary.GetValueOrDefault(status.id)?.CopyFrom(status);
    }
}
