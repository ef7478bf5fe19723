using System.Text.Json.Serialization;

namespace Toybox.Config;

/// <summary>The player's progress in a task.</summary>
public class HttpTaskInfo
{
    public int id;
    public long progress;
    public bool taskCompleted;
    public bool rewarded;
    public bool unlocked;

    /// <summary>Only for the client: called when the task is done, and with its new progress. The element that shows the task sets them.</summary>
    [JsonIgnore] public Action? OnComplete;
    [JsonIgnore] public Action<float>? OnUpdate;
}

/// <summary>A task with the data from its table row, returned when tasks are requested by id.</summary>
public class TaskDetail : HttpTaskInfo
{
    public string text = "";
    public int type, showui;
    public long targetPre1, targetPre2;
    public List<HttpResultItem> rewards = [];
}

/// <summary>One tier of an activity box.</summary>
public class Rewards
{
    /// <summary>How many medals it needs.</summary>
    public int medalCount;
    public bool taskCompleted;
    public bool rewarded;

    /// <summary>Only for the client: called when the two flags may have changed. The element that shows the tier sets it.</summary>
    [JsonIgnore] public Action? onRefresh;
}

/// <summary>An activity box: the daily one has the id -1, the weekly one -2.</summary>
public class ActiveTask
{
    public int id;
    public long progress;
    public List<Rewards> rewardBox = [];
    /// <summary>Only for the client: called with the new progress.</summary>

    [JsonIgnore] public Action<float>? OnUpdate;
}

/// <summary>All tasks of the task screen, by the page on which they are.</summary>
public class HttpTask
{
    public ActiveTask dailyRewardBox = new();
    public ActiveTask weeklyRewardBox = new();
    public List<HttpTaskInfo> daily = [];
    public List<HttpTaskInfo> weekly = [];
    public List<HttpTaskInfo> mainline = [];
    public List<HttpTaskInfo> achievement = [];
    public long dailyTaskExpireAt;
    public long weeklyTaskExpireAt;
}
