using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>The tasks that are claimed by their id: of the task screen, the milestones, the time online, races and events.</summary>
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

    public override void NewDay(Player player) => Renew(player, ActivityBox.Daily, row => row.IsDaily || row.groupId == TaskGroup.Online);

    public override void NewWeek(Player player) => Renew(player, ActivityBox.Weekly, row => row.IsWeekly);

    /// <summary>Starts a new day or week for its tasks: they count from now on. Rewards that were earned but not claimed are sent by mail.</summary>
    private void Renew(Player player, ActivityBox box, Func<TaskInfo, bool> match)
    {
        var rows = Rows(Tables).Where(match).ToList();
        MailUnclaimed(player, box, rows);
        box.Renew(player);
        var state = player.Part<TaskState>();
        foreach (var row in rows)
        {
            state.since[row.id] = TaskProgress.Value(player, row);
            if (state.tasks.Remove(row.id)) SendTask(player, Record(player, row));
        }
    }

    private static void MailUnclaimed(Player player, ActivityBox box, List<TaskInfo> rows)
    {
        var tasks = player.ReadOnly<TaskState>().tasks;
        var earned = rows.Where(row => tasks.GetValueOrDefault(row.id) is { taskCompleted: true, rewarded: false }
            && player.IsOpen(GroupOf(row)!.Feature))
            .SelectMany(row => row.Reward ?? []).ToLookup(IsMedal);
        List<rewardItem> unclaimed = [.. earned[false], .. box.Unopened(player, earned[true].Sum(medals => medals.count))];
        if (unclaimed.Count > 0) player.SendMail("未领取的奖励", "你完成了任务，却没有领取奖励。它们都在这里，请收下！", unclaimed);
    }

    [Call("task.AllTask")]
    private HttpTask All(Player player)
    {
        var listed = Rows(Tables).Where(row => GroupOf(row)!.IsListed).ToList();
        List<HttpTaskInfo> Of(Func<TaskInfo, bool> match) => [.. listed.Where(match).Select(row => Record(player, row))];
        return new()
        {
            daily = Of(row => row.IsDaily),
            weekly = Of(row => row.IsWeekly),
            mainline = Of(row => !row.IsDaily && !row.IsWeekly),
            dailyRewardBox = ActivityBox.Daily.Of(player),
            weeklyRewardBox = ActivityBox.Weekly.Of(player),
            dailyTaskExpireAt = player.DayEnd,
            weeklyTaskExpireAt = player.WeekEnd,
        };
    }

    /// <summary>Ids that don't belong to these lists are skipped.</summary>
    [Call("task.GetTaskById")]
    private List<TaskDetail> ById(Player player, Chosen request)
    {
        Refusal.If(request.taskId.Length > MaxTasks, "一次查询的任务太多");
        var rows = request.taskId.Distinct().Select(id => Tables.taskCfg[id]).Where(row => GroupOf(row) != null);
        return [.. rows.Select(row => Detail(player, row))];
    }

    [Call("task.GetTaskByShowUI")]
    private List<HttpTaskInfo> ByGroup(Player player, Shown request) =>
        [.. Rows(Tables).Where(row => row.groupId == request.showUI).Select(row => Record(player, row))];

    [Call("task.ReceiveReward")]
    private List<HttpResultItem> Receive(Player player, Chosen request)
    {
        Refusal.If(request.taskId.Length is 0 or > MaxTasks, "请选择任务");
        List<HttpResultItem> lines = [], shown = [];
        foreach (var row in request.taskId.Select(id => Tables.taskCfg[id]))
        {
            var group = GroupOf(row) ?? throw new Refusal("没有这个任务");
            player.RequireOpen(group.Feature);
            var given = Claim(player, row);
            lines.AddRange(given);
            if (group.ShowsReward) shown.AddRange(given);
        }
        if (shown.Count > 0) player.SendEvent(Code.NOTIFICATION_CODE_REWARD, shown);
        return lines;
    }

    private static List<HttpResultItem> Claim(Player player, TaskInfo row)
    {
        var tasks = player.Part<TaskState>().tasks;
        var task = Record(player, row);
        Refusal.If(task.rewarded, "奖励已经领取");
        Refusal.If(!task.taskCompleted, "任务还没有完成");
        Refusal.If(row.previous != 0 && tasks.GetValueOrDefault(row.previous) is not { rewarded: true }, "请先领取前一个任务的奖励");
        task.rewarded = true;
        SendTask(player, task);

        var rewards = (row.Reward ?? []).ToLookup(IsMedal);
        // Give changes the reward objects it gets, and the table rows are shared by all players, so it gets copies.
        var lines = player.Give(rewards[false].Select(reward => new rewardItem(reward.type, reward.id, reward.count, reward.value)));
        foreach (var medals in rewards[true])
        {
            (row.IsWeekly ? ActivityBox.Weekly : ActivityBox.Daily).Fill(player, medals.count);
            lines.Add(player.ToResultItem(medals));
        }
        if (row.groupId == TaskGroup.SevenDays) lines.AddRange(SevenDays.Score(player, row));
        return lines;
    }

    [Call("task.GetDailyRewardBox")]
    private ActiveTask DailyBox(Player player) => ActivityBox.Daily.Of(player);

    [Call("task.GetWeeklyRewardBox")]
    private ActiveTask WeeklyBox(Player player) => ActivityBox.Weekly.Of(player);

    [Call("task.OpenDailyRewardBox")]
    private List<HttpResultItem> OpenDaily(Player player, Tiers request) => ActivityBox.Daily.Open(player, request.medalCount);

    [Call("task.OpenWeeklyRewardBox")]
    private List<HttpResultItem> OpenWeekly(Player player, Tiers request) => ActivityBox.Weekly.Open(player, request.medalCount);

    /// <summary>How far the player is with a task of these lists.</summary>
    internal static HttpTaskInfo Record(Player player, TaskInfo row) =>
        player.ReadOnly<TaskState>().tasks.GetValueOrDefault(row.id) ?? new() { id = row.id, unlocked = true };

    /// <summary>The same, with the data from the task's table row.</summary>
    internal static TaskDetail Detail(Player player, TaskInfo row)
    {
        var task = Record(player, row);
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
        var known = player.ReadOnly<TaskState>();
        foreach (var row in Rows(player.World.Tables))
        {
            var task = known.tasks.GetValueOrDefault(row.id);
            // Finished tasks are not measured again.
            if (task is { taskCompleted: true }) continue;
            if (row.groupId == TaskGroup.SevenDays && SevenDays.IsOver(player)) continue;
            var now = TaskProgress.Of(player, row, false, known.since.GetValueOrDefault(row.id));
            if (now.progress == (task?.progress ?? 0)) continue;
            player.Part<TaskState>().tasks[row.id] = now;
            SendTask(player, now);
        }
    }

    private static bool IsMedal(rewardItem reward) => reward is { type: 1, id: E_ITEM_EASY.medal };

    private static void SendTask(Player player, HttpTaskInfo task) => player.SendState(Code.NOTIFICATION_CODE_TASK_PROGRESS, $"{task.id}", task);

    private static Group? GroupOf(TaskInfo row) => Array.Find(Groups, group => group.Id == row.groupId);

    private static IEnumerable<TaskInfo> Rows(CfgMgr tables) => Groups.SelectMany(group => tables.taskCfg.getGroup(group.Id) ?? []);

    private sealed record Chosen(int[] taskId);
    private sealed record Shown(int showUI);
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
