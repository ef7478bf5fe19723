namespace Toybox.Server;

/// <summary>The tasks of the task screen, the milestones and the races, with the two activity boxes.</summary>
public sealed class TaskLists : Module
{
    /// <summary>Groups whose records the client wants at its start.</summary>
    private static readonly int[] Groups = [1, 2, 5, 8, 9];

    private enum Kind { Daily = 1, Weekly = 2 }

    /// <summary>After the modules that reset what tasks count.</summary>
    public override int Order => 20;

    public override void NewDay(Player player)
    {
        Renew(player, Kind.Daily);
        player.Did(E_TASK_TARGET.LoginDays);
    }

    public override void NewWeek(Player player) => Renew(player, Kind.Weekly);

    /// <summary>Tasks of a day or a week count from its beginning.</summary>
    private void Renew(Player player, Kind kind)
    {
        var state = player.Part<TaskState>();
        if (kind == Kind.Daily) (state.daily, state.openedToday) = (new() { id = -1 }, []);
        else (state.weekly, state.openedThisWeek) = (new() { id = -2 }, []);
        foreach (var row in Rows(Tables).Where(row => Is(row, kind)))
        {
            state.since[row.id] = TaskMeter.Value(player, row);
            if (state.tasks.Remove(row.id))
                player.TellState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_PROGRESS, $"{row.id}", new HttpTaskInfo { id = row.id, unlocked = true });
        }
        TellMedals(player, kind);
        TellTiers(player, kind);
    }

    [Call("task.AllTask")]
    private HttpTask All(Player player)
    {
        var state = player.Look<TaskState>();
        List<HttpTaskInfo> Of(Func<TaskInfo, bool> match) =>
            [.. Rows(Tables).Where(match).Select(row => state.tasks.GetValueOrDefault(row.id) ?? new() { id = row.id, unlocked = true })];
        return new()
        {
            daily = Of(row => Is(row, Kind.Daily)), weekly = Of(row => Is(row, Kind.Weekly)),
            mainline = Of(row => !Is(row, Kind.Daily) && !Is(row, Kind.Weekly)),
            dailyRewardBox = Box(state, Kind.Daily), weeklyRewardBox = Box(state, Kind.Weekly),
            dailyTaskExpireAt = player.DayEnd, weeklyTaskExpireAt = player.WeekEnd,
        };
    }

    [Call("task.ReceiveReward")]
    private List<HttpResultItem> Receive(Player player, Chosen request)
    {
        Refusal.If(request.taskId is not { Length: > 0 and <= 200 }, "请选择任务");
        var state = player.Part<TaskState>();
        List<rewardItem> rewards = [];
        foreach (int id in request.taskId)
        {
            var row = Tables.taskCfg[id];
            Refusal.If(!Groups.Contains(row.groupId), "没有这个任务");
            if (!state.tasks.TryGetValue(id, out var task)) throw new Refusal("任务还没有完成");
            Refusal.If(task.rewarded, "奖励已经领取");
            Refusal.If(!task.taskCompleted, "任务还没有完成");
            task.rewarded = true;
            foreach (var reward in row.Reward ?? [])
                if (reward is not { type: 1, id: E_ITEM_EASY.medal }) rewards.Add(new(reward.type, reward.id, reward.count, reward.value));
                else if (Is(row, Kind.Weekly)) Fill(player, state.weekly, Kind.Weekly, reward.count);
                else Fill(player, state.daily, Kind.Daily, reward.count);
        }
        return player.Give(rewards);
    }

    [Call("task.OpenDailyRewardBox")]
    private List<HttpResultItem> OpenDaily(Player player, Tiers request) => Open(player, Kind.Daily, request.medalCount);

    [Call("task.OpenWeeklyRewardBox")]
    private List<HttpResultItem> OpenWeekly(Player player, Tiers request) => Open(player, Kind.Weekly, request.medalCount);

    private List<HttpResultItem> Open(Player player, Kind kind, int[] medals)
    {
        var state = player.Part<TaskState>();
        var box = Box(state, kind);
        int[] prizes = Tables.Numbers(kind == Kind.Daily ? E_GLOBALPAR.任务_日常活跃度宝箱 : E_GLOBALPAR.任务_周常活跃度宝箱);
        List<HttpResultItem> lines = [];
        foreach (int count in medals)
        {
            int at = box.rewardBox.FindIndex(tier => tier.medalCount == count);
            Refusal.If(at < 0 || !box.rewardBox[at].taskCompleted, "活跃度不足");
            Refusal.If(box.rewardBox[at].rewarded, "奖励已经领取");
            (kind == Kind.Daily ? state.openedToday : state.openedThisWeek).Add(count);
            box = Box(state, kind);
            lines.AddRange(player.Open(prizes[at]));
        }
        TellTiers(player, kind);
        return lines;
    }

    private void Fill(Player player, ActiveTask box, Kind kind, long medals)
    {
        box.progress += medals;
        player.Did(E_TASK_TARGET.ActivityMedals, medals);
        TellMedals(player, kind);
    }

    private void TellMedals(Player player, Kind kind) =>
        player.TellState(kind == Kind.Daily ? E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_PROGRESS
            : E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_PROGRESS, "", Box(player.Look<TaskState>(), kind));

    private void TellTiers(Player player, Kind kind) =>
        player.TellState(kind == Kind.Daily ? E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_UPDATE
            : E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_UPDATE, "", Box(player.Look<TaskState>(), kind));

    private ActiveTask Box(TaskState state, Kind kind)
    {
        var (box, opened, tiers) = kind == Kind.Daily
            ? (state.daily, state.openedToday, E_GLOBALPAR.任务_日常活跃度) : (state.weekly, state.openedThisWeek, E_GLOBALPAR.任务_周常活跃度);
        return new()
        {
            id = box.id, progress = box.progress,
            rewardBox = [.. Tables.Numbers(tiers).Select(medals => new Rewards { medalCount = medals, taskCompleted = box.progress >= medals, rewarded = opened.Contains(medals) })],
        };
    }

    private static bool Is(TaskInfo row, Kind kind) => row.groupId == 1 && row.type == (int)kind;

    private static IEnumerable<TaskInfo> Rows(CfgMgr tables) => Groups.SelectMany(group => tables.taskCfg.getGroup(group) ?? []);

    /// <summary>Brings the tasks up to date with what a call has changed, and tells the client of those that moved.</summary>
    internal static void Follow(Player player)
    {
        var known = player.Look<TaskState>();
        foreach (var row in Rows(player.World.Tables))
        {
            var task = known.tasks.GetValueOrDefault(row.id);
            // What has been done stays done.
            if (task is { taskCompleted: true }) continue;
            var now = TaskMeter.Of(player, row, false, known.since.GetValueOrDefault(row.id));
            if (now.progress == (task?.progress ?? 0)) continue;
            player.Part<TaskState>().tasks[row.id] = now;
            player.TellState(E_SOCKET_NOTIFICATION.NOTIFICATION_CODE_TASK_PROGRESS, $"{row.id}", now);
        }
    }

    private sealed record Chosen(int[] taskId);
    private sealed record Tiers(int[] medalCount);
}

[Part("tasks")]
public sealed class TaskState
{
    /// <summary>Tasks that have made progress, by row.</summary>
    public Dictionary<int, HttpTaskInfo> tasks = [];

    /// <summary>For tasks of a day or a week: the count at its beginning.</summary>
    public Dictionary<int, long> since = [];

    public ActiveTask daily = new() { id = -1 }, weekly = new() { id = -2 };
    public HashSet<int> openedToday = [], openedThisWeek = [];
}
