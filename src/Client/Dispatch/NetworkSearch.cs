namespace Toybox.Client;

public enum E_SearchEvent
{
    /// <summary>The lists contain new task objects.</summary>
    TASKS_REPLACED,
}

/// <summary>The dispatch tasks, and the heroes who are away on them.</summary>
public sealed class NetworkSearch : IStartService
{
    private const int ManyPoints = 10_000;

    /// <summary>Tasks that haven't been started.</summary>
    public List<SearchTaskInfo> noOperated = [];

    /// <summary>Started tasks, running or finished, until they are claimed.</summary>
    public List<SearchTaskInfo> operation = [];

    /// <summary>True for the ids of heroes who are away.</summary>
    public Dictionary<string, bool> readyHeros = [];

    public int freeRefreshCount;
    public bool isTaskRed, isCoinRed;

    public static NetworkSearch inst => GameContext.Current.Get<NetworkSearch>();

    [RedDot(Dot.Dispatch, E_SYSTEM_TYPE.Search, ByClock = true)]
    public static bool CheckRed() => inst.IsTaskRed() | inst.IsCoinRed();

    public Task Init() => Requests.KeepFresh(async () =>
    {
        if (await GetAllTask()) await GetWorkingHero();
    });

    public Task<bool> GetAllTask() => Requests.Refresh<List<SearchTaskInfo>>("explore.AllTask", null, tasks =>
    {
        noOperated = tasks.FindAll(static task => !task.received);
        operation = tasks.FindAll(static task => task.received);
        EventMgr.Ins.Send(E_SearchEvent.TASKS_REPLACED);
    }, failure: "explore.AllTask 获取错误,code:{0},message:");

    public Task<bool> GetWorkingHero() => Requests.Refresh<SearchReadyHeroInfo>("explore.WorkingHero", null, away =>
    {
        freeRefreshCount = away.freeRefreshCount;
        readyHeros = away.tasks.Distinct().ToDictionary(static uid => uid, static _ => true);
    }, failure: "explore.WorkingHero 获取错误,code:{0},message:");

    public async Task<bool> OnRefreshTask()
    {
        if (await Ask<SearchRefreshInfo>("explore.RefreshTask", null) is not { } refreshed) return false;
        noOperated = refreshed.tasks;
        freeRefreshCount = refreshed.freeRefreshCount;
        TrakMgr.inst.traceEvent("refreshtask");
        EventMgr.Ins.Send(E_SearchEvent.TASKS_REPLACED);
        return true;
    }

    /// <summary>Sends heroes on a task. Returns the started task; null when the server refused.</summary>
    public async Task<SearchTaskInfo?> OnReceivedTask(string taskId, string[] herosId)
    {
        if (await Ask<SearchTaskInfo>("explore.DoTask", new(taskId, heros: herosId)) is not { } taken) return null;
        var task = noOperated.Find(known => known.id == taskId);
        if (task != null)
        {
            (task.received, task.finishTime, task.heros) = (true, taken.finishTime, herosId);
            noOperated.Remove(task);
            operation.Add(task);
        }
        foreach (string uid in herosId) readyHeros[uid] = true;
        TrakMgr.inst.traceEvent("gettask");
        return task;
    }

    public async Task<bool> OnReceivedRewards(string[] taskIds)
    {
        if (await Ask<List<HttpResultItem>>("explore.ReceivedRewards", new(taskIds: taskIds)) is not { } rewards) return false;
        foreach (var task in operation.FindAll(task => taskIds.Contains(task.id)))
        {
            operation.Remove(task);
            foreach (string uid in task.heros ?? []) readyHeros[uid] = false;
            task.heros = null;
        }
        TrakMgr.inst.traceEvent("gettaskreward");
        NetworkScreens.Ins.ShowRewards(rewards);
        return true;
    }

    public async Task<bool> OnQuickFinish(string taskId)
    {
        if (await Ask<SearchTaskInfo>("explore.QuickFinish", new(taskId)) is not { } done) return false;
        if (operation.Find(known => known.id == taskId) is { } task)
            (task.received, task.finished, task.finishTime) = (done.received, done.finished, done.finishTime);
        return true;
    }

    /// <summary>Whether the hero is away on a task.</summary>
    public bool CheckIsReady(string uid) => readyHeros.GetValueOrDefault(uid);

    /// <summary>Marks the tasks whose time is over. Returns whether one can be claimed.</summary>
    public bool IsTaskRed()
    {
        foreach (var task in operation) task.finished |= task.finishTime <= ServerCalendar.inst.Now;
        return isTaskRed = operation.Exists(static task => task is { finished: true, rewarded: false });
    }

    public bool IsCoinRed() => isCoinRed = NetworkMgr.inst.getItemCount(E_ITEM_EASY.explorePoint) >= ManyPoints;

    /// <summary>One or two available heroes who meet the task's conditions; null when there are none.</summary>
    public List<HttpRoleInfo>? ChooseTaskHero(SearchTaskInfo taskInfo) =>
        SearchParty.Choose(taskInfo, [.. (NetworkMgr.inst.m_httpRoleInfo ?? []).Where(hero => !CheckIsReady(hero.id))]);

    /// <summary>Whether the player has the points and the heroes for the task.</summary>
    public bool CanTake(SearchTaskInfo task) => NetworkMgr.inst.getItemCount(E_ITEM_EASY.explorePoint) >= task.cost && ChooseTaskHero(task) != null;

    private static Task<T?> Ask<T>(string call, SearchRequest? request) where T : class =>
        Requests.ChangeAndGet<T>(call, request, failure: call + ",code:{0},message:");

    private sealed record SearchRequest(string? taskId = null, string[]? taskIds = null, string[]? heros = null);
}
