namespace Toybox.Server;

/// <summary>Measures the player's progress in tasks.</summary>
internal static class TaskProgress
{
    /// <summary>The current value that a task measures: what the player is or owns, or how often he has done something.</summary>
    public static long Value(Player player, TaskInfo row) => (E_TASK_TARGET)row.target switch
    {
        E_TASK_TARGET.PlayerLevel => player.ReadOnly<Profile>().level,
        E_TASK_TARGET.StoryStage => player.ReadOnly<Story>().PassedStage(),
        E_TASK_TARGET.TowerFloor => player.ReadOnly<TowerState>().passed,
        E_TASK_TARGET.CombatPower => player.ReadOnly<Profile>().CE,
        E_TASK_TARGET.HeroCount => player.Heroes.Count,
        E_TASK_TARGET.HeroLevel => player.Heroes.Select(hero => hero.level).DefaultIfEmpty(0).Max(),
        // The task asks for a number of heroes that have at least so many stars.
        E_TASK_TARGET.HeroStar => player.Heroes.Count(hero => hero.star >= row.target_pre2),
        E_TASK_TARGET.SyncLevel => player.ReadOnly<Resonance>().info.sync_lv,
        E_TASK_TARGET.GrowRank => player.ReadOnly<GrowRoad>().info.rank_id,
        // Here the column "target_pre2" can limit what counts, for example to the summons from one pool.
        _ => player.ReadOnly<TaskCounters>().Count((E_TASK_TARGET)row.target, (int)row.target_pre2),
    };

    /// <summary>The task as the client reads it.</summary>
    /// <param name="startValue">The value that the player had when the task began to count.</param>
    public static HttpTaskInfo Describe(Player player, TaskInfo row, bool rewarded, long startValue = 0)
    {
        long goal = row.target_pre1;
        long progress = Math.Clamp(Value(player, row) - startValue, 0, goal);
        return new() { id = row.id, unlocked = true, progress = progress, taskCompleted = progress >= goal, rewarded = rewarded };
    }

    /// <summary>Copies of stored tasks with the player's current progress.</summary>
    public static List<HttpTaskInfo> Describe(Player player, IEnumerable<HttpTaskInfo> tasks) =>
        [.. tasks.Select(task => Describe(player, player.World.Tables.taskCfg[task.id], task.rewarded))];

    /// <summary>Gives the reward of one of these tasks; refuses when it isn't done or was already claimed.</summary>
    /// <param name="tasks">Stored tasks, fetched to be changed: the claimed one is marked.</param>
    public static List<HttpResultItem> Claim(Player player, List<HttpTaskInfo> tasks, int id)
    {
        var task = tasks.Find(task => task.id == id) ?? throw new Refusal("没有这个任务");
        Refusal.If(task.rewarded, "奖励已经领取");
        var row = player.World.Tables.taskCfg[id];
        Refusal.If(!Describe(player, row, rewarded: false).taskCompleted, "任务还没有完成");
        task.rewarded = true;
        return player.Give(row.Reward ?? []);
    }
}
