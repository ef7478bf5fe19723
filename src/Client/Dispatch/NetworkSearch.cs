namespace Toybox.Client;

public enum E_SearchEvent
{
    /// <summary>The lists contain new task objects.</summary>
    TASKS_REPLACED,
}

/// <summary>
/// The dispatch tasks (探索, "search"): the player sends heroes away for some hours, and they bring back a reward. Caches the tasks, and the heroes
/// who are away on them.
/// </summary>
public sealed class NetworkSearch : IStartService
{
    /// <summary>From this number of exploration points on, a red dot reminds the player to spend them.</summary>
    private const int ManyPoints = 10_000;

    /// <summary>Tasks that haven't been started.</summary>
    public List<SearchTaskInfo> noOperated = [];

    /// <summary>Started tasks, running or finished, until they are claimed.</summary>
    public List<SearchTaskInfo> operation = [];

    /// <summary>True for the ids of heroes who are away. In spite of the name, these heroes are not ready for a task.</summary>
    public Dictionary<string, bool> readyHeros = [];

    /// <summary>How often the player can still get new tasks for free today.</summary>
    public int freeRefreshCount;

    /// <summary>The last results of <see cref="IsTaskRed"/> and <see cref="IsCoinRed"/>.</summary>
    public bool isTaskRed, isCoinRed;

    public static NetworkSearch inst => GameContext.Current.Get<NetworkSearch>();

    [RedDot(Dot.Dispatch, E_SYSTEM_TYPE.Search, ByClock = true)]
    public static bool CheckRed()
    {
        // Both are called, because each also stores its result.
        bool isTaskRed = inst.IsTaskRed(), isCoinRed = inst.IsCoinRed();
        return isTaskRed || isCoinRed;
    }

    public Task Init() => Requests.KeepFresh(async () =>
    {
        if (await GetAllTask()) await GetWorkingHero();
    });

    // In log texts, Requests replaces "{0}" by the code of the server's reply.
    public Task<bool> GetAllTask() => Requests.Refresh<List<SearchTaskInfo>>("explore.AllTask", request: null, tasks =>
    {
        noOperated = tasks.FindAll(static task => !task.received);
        operation = tasks.FindAll(static task => task.received);
        EventMgr.Ins.Send(E_SearchEvent.TASKS_REPLACED);
    }, failure: "explore.AllTask 获取错误,code:{0},message:");

    public Task<bool> GetWorkingHero() => Requests.Refresh<SearchReadyHeroInfo>("explore.WorkingHero", request: null, away =>
    {
        freeRefreshCount = away.freeRefreshCount;
        // In spite of its name, "tasks" holds the ids of the heroes who are away.
        readyHeros = away.tasks.Distinct().ToDictionary(static uid => uid, static _ => true);
    }, failure: "explore.WorkingHero 获取错误,code:{0},message:");

    /// <summary>Replaces the tasks that haven't been started with new ones.</summary>
    public async Task<bool> OnRefreshTask()
    {
        if (await Send<SearchRefreshInfo>("explore.RefreshTask", request: null) is not { } refreshed) return false;
        noOperated = refreshed.tasks;
        freeRefreshCount = refreshed.freeRefreshCount;
        TrakMgr.inst.traceEvent("refreshtask");
        EventMgr.Ins.Send(E_SearchEvent.TASKS_REPLACED);
        return true;
    }

    /// <summary>Sends heroes on a task. Returns the started task; null when the server refused.</summary>
    public async Task<SearchTaskInfo?> OnReceivedTask(string taskId, string[] herosId)
    {
        if (await Send<SearchTaskInfo>("explore.DoTask", new(taskId, heros: herosId)) is not { } started) return null;
        var task = noOperated.Find(known => known.id == taskId);
        if (task != null)
        {
            task.received = true;
            task.finishTime = started.finishTime;
            task.heros = herosId;
            noOperated.Remove(task);
            operation.Add(task);
        }
        foreach (string uid in herosId) readyHeros[uid] = true;
        TrakMgr.inst.traceEvent("gettask");
        return task;
    }

    /// <summary>Claims the rewards of finished tasks. Their heroes are then available again.</summary>
    public async Task<bool> OnReceivedRewards(string[] taskIds)
    {
        if (await Send<List<HttpResultItem>>("explore.ReceivedRewards", new(taskIds: taskIds)) is not { } rewards) return false;
        foreach (var task in operation.FindAll(task => taskIds.Contains(task.id)))
        {
            operation.Remove(task);
            foreach (string uid in task.heros ?? []) readyHeros[uid] = false;
            // The row still shows this task until it has disappeared, but the heroes are back.
            task.heros = null;
        }
        TrakMgr.inst.traceEvent("gettaskreward");
        NetworkScreens.Ins.ShowRewards(rewards);
        return true;
    }

    /// <summary>Pays diamonds to finish a running task immediately.</summary>
    public async Task<bool> OnQuickFinish(string taskId)
    {
        if (await Send<SearchTaskInfo>("explore.QuickFinish", new(taskId)) is not { } finished) return false;
        if (operation.Find(known => known.id == taskId) is { } task)
        {
            task.received = finished.received;
            task.finished = finished.finished;
            task.finishTime = finished.finishTime;
        }
        return true;
    }

    /// <summary>Whether the hero is away on a task.</summary>
    public bool CheckIsReady(string uid) => readyHeros.GetValueOrDefault(uid);

    /// <summary>Marks the tasks whose time is over. Returns whether one can be claimed.</summary>
    public bool IsTaskRed()
    {
        foreach (var task in operation)
            if (task.finishTime <= ServerCalendar.inst.Now) task.finished = true;
        isTaskRed = operation.Exists(static task => task is { finished: true, rewarded: false });
        return isTaskRed;
    }

    /// <summary>Whether the player has many unspent exploration points.</summary>
    public bool IsCoinRed()
    {
        isCoinRed = NetworkMgr.inst.getItemCount(E_ITEM_EASY.explorePoint) >= ManyPoints;
        return isCoinRed;
    }

    /// <summary>One or two available heroes who meet the task's conditions; null when there are none.</summary>
    public List<HttpRoleInfo>? ChooseTaskHero(SearchTaskInfo taskInfo)
    {
        var allHeroes = NetworkMgr.inst.m_httpRoleInfo ?? [];
        return SearchParty.Choose(taskInfo, allHeroes.FindAll(hero => !CheckIsReady(hero.id)));
    }

    /// <summary>Whether the player has the points and the heroes for the task.</summary>
    public bool CanTake(SearchTaskInfo task) => NetworkMgr.inst.getItemCount(E_ITEM_EASY.explorePoint) >= task.cost && ChooseTaskHero(task) != null;

    private static Task<T?> Send<T>(string call, SearchRequest? request) where T : class =>
        Requests.ChangeAndGet<T>(call, request, failure: call + ",code:{0},message:");

    /// <summary>The request for all calls; each uses only some members.</summary>
    private sealed record SearchRequest(string? taskId = null, string[]? taskIds = null, string[]? heros = null);
}
