namespace Toybox.Server;

/// <summary>The tasks of the task screen, the milestones and the races, with the two activity boxes.</summary>
public sealed class TaskLists : Module
{
    /// <summary>Groups whose records the client wants at its start.</summary>
    private static readonly int[] Groups = [1, 2, 5, 8, 9];

    private enum Kind { Daily = 1, Weekly = 2 }

    public override void NewDay(Player player)
    {
        Clear(player, Kind.Daily);
        player.Part<TaskState>().daily = new() { id = -1 };
    }

    public override void NewWeek(Player player)
    {
        Clear(player, Kind.Weekly);
        player.Part<TaskState>().weekly = new() { id = -2 };
    }

    [Call("task.AllTask")]
    private HttpTask All(Player player)
    {
        var state = player.Look<TaskState>();
        var rows = Groups.SelectMany(group => Tables.taskCfg.getGroup(group) ?? []).ToList();
        List<HttpTaskInfo> Of(Func<TaskInfo, bool> match) =>
            [.. rows.Where(match).Select(row => state.tasks.GetValueOrDefault(row.id) ?? new() { id = row.id, unlocked = true })];
        return new()
        {
            daily = Of(row => Is(row, Kind.Daily)), weekly = Of(row => Is(row, Kind.Weekly)),
            mainline = Of(row => !Is(row, Kind.Daily) && !Is(row, Kind.Weekly)),
            dailyRewardBox = Box(state.daily, E_GLOBALPAR.任务_日常活跃度), weeklyRewardBox = Box(state.weekly, E_GLOBALPAR.任务_周常活跃度),
            dailyTaskExpireAt = World.Clock.NextDay, weeklyTaskExpireAt = World.Clock.NextWeek,
        };
    }

    private static bool Is(TaskInfo row, Kind kind) => row.groupId == 1 && row.type == (int)kind;

    private ActiveTask Box(ActiveTask box, E_GLOBALPAR tiers) => box.rewardBox.Count > 0 ? box : new()
    {
        id = box.id, progress = box.progress,
        rewardBox = [.. ((int[])Tables.globalParCfg[(int)tiers].Parameter!).Select(medals => new Rewards { medalCount = medals })],
    };

    private void Clear(Player player, Kind kind)
    {
        foreach (var row in (Tables.taskCfg.getGroup(1) ?? []).Where(row => Is(row, kind))) player.Part<TaskState>().tasks.Remove(row.id);
    }
}

[Part("tasks")]
public sealed class TaskState
{
    /// <summary>Tasks that have made progress, by row.</summary>
    public Dictionary<int, HttpTaskInfo> tasks = [];

    public ActiveTask daily = new() { id = -1 }, weekly = new() { id = -2 };
}
