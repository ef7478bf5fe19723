namespace Toybox.Client;

// Which tasks and chests can be claimed. The methods with "Red" in their name decide about red dots.
public sealed partial class NetworkTask
{
    /// <summary>The last answer of <see cref="IsCustomRed"/>.</summary>
    public bool isCustomRed;

    public static bool IsClaimable(HttpTaskInfo task) => task is { taskCompleted: true, rewarded: false };

    /// <summary>Claimable tasks first, claimed ones last, otherwise by id.</summary>
    public static List<HttpTaskInfo> Sorted(IEnumerable<HttpTaskInfo> tasks) =>
        [.. tasks.OrderBy(static task => task.rewarded).ThenByDescending(static task => task.taskCompleted).ThenBy(static task => task.id)];

    public bool IsOnlineRed() => onlineTasks.Exists(IsClaimable);
    public bool IsGrowthRed() => upStarTasks.Exists(IsClaimable);
    public bool IsSummonRed() => summonTasks.Exists(IsClaimable);
    public bool IsCustomRed() => isCustomRed = customTasks.Exists(IsClaimable);

    public bool GetTasksRed(TaskListType type) => type switch
    {
        TaskListType.Daily => httpTask.daily.Exists(IsUnlockedAndClaimable),
        TaskListType.Weekly => httpTask.weekly.Exists(IsUnlockedAndClaimable),
        TaskListType.Mainline => httpTask.mainline.Exists(IsClaimableMainTask),
        _ => false,
    };

    public bool GetTasksRed(TaskBoxType type) =>
        Enum.IsDefined(type) && BoxOf(type).rewardBox.Exists(static chest => chest is { taskCompleted: true, rewarded: false });

    /// <summary>Whether something can be claimed on the task screen.</summary>
    public bool IsScreenRed() => Enum.GetValues<TaskListType>().Any(GetTasksRed) || Enum.GetValues<TaskBoxType>().Any(GetTasksRed);

    /// <summary>Whether a task has no previous task, or the previous one in the list is claimed.</summary>
    public bool CheckPreviousInfo(List<HttpTaskInfo> list, HttpTaskInfo record)
    {
        int previous = RowOf(record).previous;
        return previous == 0 || list.Find(task => task.id == previous) is { rewarded: true };
    }

    private static bool IsUnlockedAndClaimable(HttpTaskInfo task) => task.unlocked && IsClaimable(task);

    /// <summary>The list also contains tasks of other screens, which don't count here.</summary>
    private bool IsClaimableMainTask(HttpTaskInfo task) =>
        IsUnlockedAndClaimable(task) && RowOf(task).groupId == TaskGroup.Screen && CheckPreviousInfo(httpTask.mainline, task);
}
