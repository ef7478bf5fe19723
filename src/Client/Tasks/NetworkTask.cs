using Main;
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Client;

/// <summary>A task of the summon race: its row in the table, and the player's progress if the server has sent it.</summary>
public sealed class SummonTaskNode
{
    public required TaskInfo taskInfo;
    public HttpTaskInfo? httpTaskInfo;
}

/// <summary>
/// The player's tasks, and the two activity boxes: the chests that are opened with the medals of a day or a week.
/// The record of a task stays the same object while the game runs, and updates are
/// copied into it, so the rows on the screens can keep it and use its callbacks.
/// </summary>
public sealed partial class NetworkTask : IStartService
{
    public enum TaskListType { Daily = 0, Weekly = 1, Mainline = 2 }

    /// <summary>The ids of the two activity boxes.</summary>
    public enum TaskBoxType { Daily = -1, Weekly = -2 }

    public const string ClaimFailed = "任务完成失败。";

    // Tasks that were loaded by id are assigned to a list by the hundreds of their id. In the table,
    // these hundreds are the groups TaskGroup.Milestones and TaskGroup.Online, by which StoreAll fills the same lists.
    private const int MilestoneHundred = 4, OnlineHundred = 7;

    /// <summary>All records, by task id.</summary>
    public readonly Dictionary<int, HttpTaskInfo> httpTaskInfos = [];

    /// <summary>The tasks of the task screen, and the activity boxes.</summary>
    public readonly HttpTask httpTask = new();

    /// <summary>The tasks of other screens: minutes played today, milestones of the story, stars of heroes, and the summon race.</summary>
    public readonly List<HttpTaskInfo> onlineTasks = [], customTasks = [], upStarTasks = [], summonTasks = [];

    public readonly List<SummonTaskNode> summonNodes = [];

    /// <summary>Called after every change that can affect a red dot.</summary>
    public readonly ActionHandler onRefreshRed = new();

    public static NetworkTask inst => GameContext.Current.Get<NetworkTask>();

    /// <summary>The task's row in the table. If there is none, an empty row with the id 0.</summary>
    public static TaskInfo RowOf(HttpTaskInfo record) => CfgMgr.inst.taskCfg[record.id];

    public Task Init()
    {
        NetworkMgr.inst.onTask = HandleNotification;
        return Requests.KeepFresh(AllTask);
    }

    // In the texts for the log, Requests replaces {0} by the reply's code.

    /// <summary>Reads all tasks and both boxes.</summary>
    public async Task AllTask()
    {
        if (!await Requests.Refresh<HttpTask>("task.AllTask", request: null, StoreAll, failure: "获取所有任务列表错误,code:{0},msg:")) return;
        // The online tasks are normally among the main tasks. If they aren't, read them by their group.
        if (onlineTasks.Count == 0)
        {
            var online = await GetTaskByShowUI(TaskGroup.Online);
            if (online != null) UpdateCache(onlineTasks, online);
        }
        NotifyChange();
    }

    /// <summary>Reads the unfinished tasks and both boxes again.</summary>
    public Task RefreshTaskProgress()
    {
        List<int> unfinished = [.. httpTaskInfos.Values.Where(static task => !task.taskCompleted).Select(static task => task.id)];
        return GameTask.WhenAll([GetTaskById(unfinished), GetDailyRewardBox(), GetWeeklyRewardBox()]);
    }

    public Task GetTaskById(List<int> ids) =>
        Requests.Refresh<List<HttpTaskInfo>>("task.GetTaskById", new TaskId(ids), records => records.ForEach(Merge),
            failure: "获取任务信息错误,code:{0},msg:");

    /// <summary>Loads the records of a <see cref="TaskGroup"/> without changing the cache. Returns null on failure.</summary>
    public static async Task<List<HttpTaskInfo>?> GetTaskByShowUI(int showUI)
    {
        List<HttpTaskInfo>? found = null;
        await Requests.Refresh<List<HttpTaskInfo>>("task.GetTaskByShowUI", new TaskId(taskId: null, showUI), records => found = records,
            failure: "GetTaskByShowUI 错误,code:{0},msg:");
        return found;
    }

    public Task GetDailyRewardBox() => ReadBox("task.GetDailyRewardBox", httpTask.dailyRewardBox, "获取日常宝箱信息错误,code:{0},msg:");
    public Task GetWeeklyRewardBox() => ReadBox("task.GetWeeklyRewardBox", httpTask.weeklyRewardBox, "获取周常宝箱信息错误,code:{0},msg:");

    /// <summary>Claims finished tasks of any group. Returns null on failure, after showing the player the reason.</summary>
    public async Task<List<HttpResultItem>?> ReceiveReward(List<int> ids)
    {
        var rewards = await Requests.ChangeAndGet<List<HttpResultItem>>("task.ReceiveReward", new TaskId(ids), failure: "收取任务奖励错误,code:{0},msg:");
        if (rewards == null) return null;
        foreach (int id in ids)
        {
            httpTaskInfos.GetValueOrDefault(id)?.rewarded = true;
            TrakMgr.inst.traceEvent("taskend", $"{id}");
        }
        NotifyChange();
        return rewards;
    }

    /// <summary>Claims a task whose group has no reward window, and shows its rewards one by one as floating messages.</summary>
    public async Task<bool> ReceiveFloating(int id)
    {
        var rewards = await ReceiveReward([id]);
        if (rewards == null) TellClaimFailed();
        else await MessageUI.Ins.AddMessages(rewards);
        return rewards != null;
    }

    /// <summary>Shown as a toast, like the reason before it: a floating message would be hidden behind that toast.</summary>
    public static void TellClaimFailed() => UIMgr.Ins.showToast(ClaimFailed);

    public Task<List<HttpResultItem>?> OpenDailyRewardBox(List<int> medalCounts) =>
        OpenBox("task.OpenDailyRewardBox", httpTask.dailyRewardBox, medalCounts, "开启日常宝箱错误,code:{0},msg:");

    public Task<List<HttpResultItem>?> OpenWeeklyRewardBox(List<int> medalCounts) =>
        OpenBox("task.OpenWeeklyRewardBox", httpTask.weeklyRewardBox, medalCounts, "开启周常宝箱错误,code:{0},msg:");

    /// <summary>Copies a record that the server has sent into the cached one.</summary>
    public void UpdateTask(HttpTaskInfo record)
    {
        // Sent for every task, because the growth road shows tasks that aren't cached here.
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_TASK, record);
        if (!httpTaskInfos.TryGetValue(record.id, out var cached)) return;
        Copy(record, cached);
        NotifyChange();
    }

    /// <param name="type">A <see cref="TaskBoxType"/>.</param>
    public void UpdateRewardBox(int type, ActiveTask box)
    {
        var cached = BoxOf((TaskBoxType)type);
        // The boxes haven't been loaded yet.
        if (cached.id != box.id) return;
        Copy(box, cached);
        foreach (var chest in cached.rewardBox) chest.onRefresh?.Invoke();
        NotifyChange();
    }

    public ActiveTask BoxOf(TaskBoxType type) => type == TaskBoxType.Daily ? httpTask.dailyRewardBox : httpTask.weeklyRewardBox;

    private void HandleNotification(Notification notification)
    {
        switch ((Code)notification.Code)
        {
            case Code.NOTIFICATION_CODE_TASK_PROGRESS or Code.NOTIFICATION_CODE_TASK_UPDATE:
                Log.Info($"任务进度更新：{notification.Content}");
                UpdateTask(NetworkMgr.Data<HttpTaskInfo>(notification));
                break;
            case Code.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_PROGRESS or Code.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_UPDATE:
                UpdateRewardBox((int)TaskBoxType.Daily, NetworkMgr.Data<ActiveTask>(notification));
                break;
            default:
                // The only other notifications are those about the weekly box.
                UpdateRewardBox((int)TaskBoxType.Weekly, NetworkMgr.Data<ActiveTask>(notification));
                break;
        }
    }

    private void StoreAll(HttpTask all)
    {
        (httpTask.dailyTaskExpireAt, httpTask.weeklyTaskExpireAt) = (all.dailyTaskExpireAt, all.weeklyTaskExpireAt);
        httpTask.achievement = all.achievement;
        UpdateCache(httpTask.daily, all.daily);
        UpdateCache(httpTask.weekly, all.weekly);
        UpdateCache(httpTask.mainline, all.mainline);
        UpdateCache(httpTask.dailyRewardBox, all.dailyRewardBox);
        UpdateCache(httpTask.weeklyRewardBox, all.weeklyRewardBox);

        GetEnumInfos(onlineTasks, TaskGroup.Online);
        GetEnumInfos(upStarTasks, TaskGroup.UpStar);
        GetEnumInfos(customTasks, TaskGroup.Milestones);
        GetEnumInfos(summonTasks, TaskGroup.SummonRace);
        summonNodes.Clear();
        foreach (var row in CfgMgr.inst.taskCfg.getGroup(TaskGroup.SummonRace) ?? [])
            summonNodes.Add(new() { taskInfo = row, httpTaskInfo = summonTasks.Find(task => task.id == row.id) });
    }

    /// <summary>Fills a list with the records of a group.</summary>
    private void GetEnumInfos(List<HttpTaskInfo> list, int group)
    {
        list.Clear();
        list.AddRange(httpTask.mainline.Where(task => RowOf(task).groupId == group));
    }

    /// <summary>Updates the cached records, and fills the list with them.</summary>
    private void UpdateCache(List<HttpTaskInfo> list, List<HttpTaskInfo> records)
    {
        foreach (var record in records)
        {
            if (httpTaskInfos.TryAdd(record.id, record)) continue;
            // Only here: an unlocked task is never locked again, so updates of single tasks don't copy this.
            httpTaskInfos[record.id].unlocked = record.unlocked;
            Copy(record, httpTaskInfos[record.id]);
        }
        list.Clear();
        list.AddRange(records.Select(record => httpTaskInfos[record.id]));
    }

    private static void UpdateCache(ActiveTask cached, ActiveTask box)
    {
        cached.id = box.id;
        // Before the first reading, the cached box has no chests.
        if (cached.rewardBox.Count != box.rewardBox.Count) cached.rewardBox = box.rewardBox;
        Copy(box, cached);
        foreach (var chest in cached.rewardBox) chest.onRefresh?.Invoke();
    }

    /// <summary>Adds a record that was read by id, or updates the cached one.</summary>
    private void Merge(HttpTaskInfo record)
    {
        httpTaskInfos.TryAdd(record.id, record);
        var cached = httpTaskInfos[record.id];
        var list = (record.id / 100) switch { OnlineHundred => onlineTasks, MilestoneHundred => customTasks, _ => null };
        if (list != null && !list.Contains(cached)) list.Add(cached);
        // The same as Copy, but without OnComplete, which has no handlers at the moment.
        (cached.progress, cached.taskCompleted, cached.rewarded) = (record.progress, record.taskCompleted, record.rewarded);
        cached.OnUpdate?.Invoke(cached.progress);
    }

    private static void Copy(HttpTaskInfo record, HttpTaskInfo cached)
    {
        bool isJustDone = record.taskCompleted && !cached.taskCompleted;
        (cached.progress, cached.taskCompleted, cached.rewarded) = (record.progress, record.taskCompleted, record.rewarded);
        if (isJustDone) cached.OnComplete?.Invoke();
        cached.OnUpdate?.Invoke(cached.progress);
    }

    private static void Copy(ActiveTask box, ActiveTask cached)
    {
        cached.progress = box.progress;
        foreach (var (chest, newState) in cached.rewardBox.Zip(box.rewardBox))
            (chest.taskCompleted, chest.rewarded) = (newState.taskCompleted, newState.rewarded);
    }

    /// <summary>Reads a box for the open task screen. Only its medals are shown again here: a change of its chests comes as a notification.</summary>
    private static Task ReadBox(string call, ActiveTask cached, string failure) => Requests.Refresh<ActiveTask>(call, request: null, box =>
    {
        Copy(box, cached);
        cached.OnUpdate?.Invoke(cached.progress);
    }, failure: failure);

    private async Task<List<HttpResultItem>?> OpenBox(string call, ActiveTask box, List<int> medalCounts, string failure)
    {
        var rewards = await Requests.ChangeAndGet<List<HttpResultItem>>(call, new MedalCount(medalCounts), failure: failure);
        if (rewards == null) return null;
        foreach (int medals in medalCounts) box.rewardBox.Find(chest => chest.medalCount == medals)?.rewarded = true;
        NotifyChange();
        return rewards;
    }

    private void NotifyChange()
    {
        onRefreshRed.Invoke();
        RedDots.Changed();
    }

    // Requests. Their members are written to JSON.
    private sealed record TaskId(List<int>? taskId, int showUI = 0);
    private sealed record MedalCount(List<int> medalCount);
}
