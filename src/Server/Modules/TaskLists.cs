using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>
/// The tasks of the task screen, the milestones, the time online, races and events. Their progress is updated after every call, and their
/// rewards are claimed by the task's id. Other features, such as <see cref="Beasts"/>, keep tasks of their own.
/// </summary>
public sealed class TaskLists : Module
{
    private const int MaxTasks = 500;

    /// <param name="Feature">The feature that must be unlocked before the tasks of this group can be claimed.</param>
    /// <param name="ShowsReward">Whether a claim opens the reward window. If not, the group's screen shows the rewards itself.</param>
    /// <param name="IsListed">Whether the client loads these tasks when it loads all lists. Other tasks are requested by id.</param>
    private sealed record Group(int Id, E_SYSTEM_TYPE Feature, bool ShowsReward, bool IsListed = true);

    private static readonly Group[] Groups =
    [
        new(TaskGroup.Screen, E_SYSTEM_TYPE.Task, ShowsReward: true),
        new(TaskGroup.Milestones, E_SYSTEM_TYPE.Customs, ShowsReward: false),
        new(TaskGroup.Online, E_SYSTEM_TYPE.Online, ShowsReward: false),
        new(TaskGroup.SummonRace, E_SYSTEM_TYPE.Event, ShowsReward: false),
        new(TaskGroup.UpStar, E_SYSTEM_TYPE.Event, ShowsReward: true),
        new(TaskGroup.SevenDays, E_SYSTEM_TYPE.QiRi, ShowsReward: true, IsListed: false),
    ];

    /// <summary>Runs after the modules that reset what tasks count.</summary>
    public override int Order => 20;

    public override void NewDay(Player player) => Reset(player, ActivityChests.Daily, row => row.IsDaily || row.groupId == TaskGroup.Online);

    public override void NewWeek(Player player) => Reset(player, ActivityChests.Weekly, row => row.IsWeekly);

    /// <summary>
    /// Starts a new day or week for its tasks: they count from now on. Rewards that were earned but not claimed are sent by mail.
    /// </summary>
    private void Reset(Player player, ActivityChests chests, Func<TaskInfo, bool> isReset)
    {
        var rows = AllRows(Tables).Where(isReset).ToList();
        MailUnclaimed(player, chests, rows);
        chests.Reset(player);
        var state = player.Part<TaskState>();
        foreach (var row in rows)
        {
            state.since[row.id] = TaskProgress.Value(player, row);
            if (state.tasks.Remove(row.id)) SendTask(player, TaskOf(player, row));
        }
    }

    private static void MailUnclaimed(Player player, ActivityChests chests, List<TaskInfo> rows)
    {
        var tasks = player.ReadOnly<TaskState>().tasks;
        var unclaimedRows = rows.Where(row => tasks.GetValueOrDefault(row.id) is { taskCompleted: true, rewarded: false }
            && player.IsOpen(GroupOf(row)!.Feature));
        var rewards = unclaimedRows.SelectMany(row => row.Reward ?? []).ToList();
        // Medals are worth nothing after the reset, so the player gets the contents of the chests that he could have opened with them.
        long medals = rewards.Where(IsMedal).Sum(reward => reward.count);
        List<rewardItem> unclaimed = [.. rewards.Where(reward => !IsMedal(reward)), .. chests.DrawUnopened(player, moreMedals: medals)];
        if (unclaimed.Count > 0) player.SendMail("未领取的奖励", "你完成了任务，却忘了领奖励。都替你留着呢，请收下！", unclaimed);
    }

    [Call("task.AllTask")]
    private HttpTask All(Player player)
    {
        var rows = AllRows(Tables).Where(row => GroupOf(row)!.IsListed).ToList();
        return new()
        {
            daily = TasksWhere(row => row.IsDaily),
            weekly = TasksWhere(row => row.IsWeekly),
            mainline = TasksWhere(row => !row.IsDaily && !row.IsWeekly),
            dailyRewardBox = ActivityChests.Daily.Describe(player),
            weeklyRewardBox = ActivityChests.Weekly.Describe(player),
            dailyTaskExpireAt = player.DayEnd,
            weeklyTaskExpireAt = player.WeekEnd,
        };

        List<HttpTaskInfo> TasksWhere(Func<TaskInfo, bool> condition) => [.. rows.Where(condition).Select(row => TaskOf(player, row))];
    }

    /// <summary>Ids that don't belong to these lists are skipped.</summary>
    [Call("task.GetTaskById")]
    private List<TaskDetail> ById(Player player, TasksRequest request)
    {
        Refusal.If(request.taskId.Length > MaxTasks, "一次查询的任务太多");
        var rows = request.taskId.Distinct().Select(id => Tables.taskCfg[id]).Where(row => GroupOf(row) != null);
        return [.. rows.Select(row => DescribeInDetail(player, row))];
    }

    [Call("task.GetTaskByShowUI")]
    private List<HttpTaskInfo> ByGroup(Player player, GroupRequest request) =>
        [.. AllRows(Tables).Where(row => row.groupId == request.showUI).Select(row => TaskOf(player, row))];

    [Call("task.ReceiveReward")]
    private List<HttpResultItem> ClaimAll(Player player, TasksRequest request)
    {
        Refusal.If(request.taskId.Length is 0 or > MaxTasks, "请选择任务");
        List<HttpResultItem> lines = [], linesToShow = [];
        foreach (var row in request.taskId.Select(id => Tables.taskCfg[id]))
        {
            var group = GroupOf(row) ?? throw new Refusal("没有这个任务");
            player.RequireOpen(group.Feature);
            var linesOfTask = Claim(player, row);
            lines.AddRange(linesOfTask);
            if (group.ShowsReward) linesToShow.AddRange(linesOfTask);
        }
        if (linesToShow.Count > 0) player.SendEvent(Code.NOTIFICATION_CODE_REWARD, linesToShow);
        return lines;
    }

    private static List<HttpResultItem> Claim(Player player, TaskInfo row)
    {
        // Part, not ReadOnly: the task that TaskOf finds is one of these, and it is changed below.
        var tasks = player.Part<TaskState>().tasks;
        var task = TaskOf(player, row);
        Refusal.If(task.rewarded, "奖励已经领取");
        Refusal.If(!task.taskCompleted, "任务还没有完成");
        bool isPreviousClaimed = row.previous == 0 || tasks.GetValueOrDefault(row.previous) is { rewarded: true };
        Refusal.If(!isPreviousClaimed, "请先领取前一个任务的奖励");
        task.rewarded = true;
        SendTask(player, task);

        // Medals aren't kept as items: they open chests.
        var rewards = row.Reward ?? [];
        var lines = player.Give(rewards.Where(reward => !IsMedal(reward)));
        foreach (var medals in rewards.Where(IsMedal))
        {
            var chests = row.IsWeekly ? ActivityChests.Weekly : ActivityChests.Daily;
            chests.AddMedals(player, medals.count);
            lines.Add(player.ToResultItem(medals));
        }
        // This refuses the whole claim when the event hasn't reached the task's day yet.
        if (row.groupId == TaskGroup.SevenDays) lines.AddRange(SevenDays.GivePoints(player, row));
        return lines;
    }

    [Call("task.GetDailyRewardBox")]
    private ActiveTask DailyChests(Player player) => ActivityChests.Daily.Describe(player);

    [Call("task.GetWeeklyRewardBox")]
    private ActiveTask WeeklyChests(Player player) => ActivityChests.Weekly.Describe(player);

    [Call("task.OpenDailyRewardBox")]
    private List<HttpResultItem> OpenDaily(Player player, ChestsRequest request) => ActivityChests.Daily.Open(player, request.medalCount);

    [Call("task.OpenWeeklyRewardBox")]
    private List<HttpResultItem> OpenWeekly(Player player, ChestsRequest request) => ActivityChests.Weekly.Open(player, request.medalCount);

    /// <summary>How far the player is with a task of these lists. Only tasks that have made progress are stored.</summary>
    private static HttpTaskInfo TaskOf(Player player, TaskInfo row) =>
        player.ReadOnly<TaskState>().tasks.GetValueOrDefault(row.id) ?? new() { id = row.id, unlocked = true };

    /// <summary>The same, with the data from the task's table row.</summary>
    internal static TaskDetail DescribeInDetail(Player player, TaskInfo row)
    {
        var task = TaskOf(player, row);
        return new()
        {
            id = row.id, progress = task.progress, taskCompleted = task.taskCompleted, rewarded = task.rewarded, unlocked = task.unlocked,
            text = row.text, type = row.type, showui = row.groupId, targetPre1 = row.target_pre1, targetPre2 = row.target_pre2,
            rewards = [.. (row.Reward ?? []).Select(player.ToResultItem)],
        };
    }

    /// <summary>Updates the progress of all tasks after a call, and notifies the client about those that have changed.</summary>
    internal static void UpdateProgress(Player player)
    {
        var state = player.ReadOnly<TaskState>();
        foreach (var row in AllRows(player.World.Tables))
        {
            var storedTask = state.tasks.GetValueOrDefault(row.id);
            // Finished tasks are not measured again.
            if (storedTask is { taskCompleted: true }) continue;
            if (row.groupId == TaskGroup.SevenDays && SevenDays.IsOver(player)) continue;
            var task = TaskProgress.Describe(player, row, rewarded: false, startValue: state.since.GetValueOrDefault(row.id));
            if (task.progress == (storedTask?.progress ?? 0)) continue;
            player.Part<TaskState>().tasks[row.id] = task;
            SendTask(player, task);
        }
    }

    private static bool IsMedal(rewardItem reward) => reward is { Type: rewardItem.RewardType.道具1, id: E_ITEM_EASY.medal };

    private static void SendTask(Player player, HttpTaskInfo task) => player.SendState(Code.NOTIFICATION_CODE_TASK_PROGRESS, $"{task.id}", task);

    /// <summary>Null for a task that isn't in these lists, so never for one of <see cref="AllRows"/>.</summary>
    private static Group? GroupOf(TaskInfo row) => Array.Find(Groups, group => group.Id == row.groupId);

    /// <summary>The table rows of all tasks in these lists.</summary>
    private static IEnumerable<TaskInfo> AllRows(CfgMgr tables) => Groups.SelectMany(group => tables.taskCfg.getGroup(group.Id) ?? []);

    private sealed record TasksRequest(int[] taskId);

    /// <param name="showUI">The task group.</param>
    private sealed record GroupRequest(int showUI);

    /// <param name="medalCount">The medals that each chosen chest needs.</param>
    private sealed record ChestsRequest(int[] medalCount);
}

[Part("tasks")]
public sealed class TaskState
{
    /// <summary>Tasks that have made progress, by the id of their row.</summary>
    public Dictionary<int, HttpTaskInfo> tasks = [];

    /// <summary>For tasks of a day or a week: the value that they measure, as it was when the day or week began. By the id of their row.</summary>
    public Dictionary<int, long> since = [];

    /// <summary>The activity medals of the day and of the week. The ids only tell them apart.</summary>
    public ActiveTask daily = new() { id = -1 }, weekly = new() { id = -2 };

    /// <summary>The chests that were opened, by the medals that they need.</summary>
    public HashSet<int> openedToday = [], openedThisWeek = [];
}
