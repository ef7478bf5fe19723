namespace Toybox.Server;

/// <summary>The monthly calendar and the newcomer's seven days.</summary>
public sealed class CheckIns : Module
{
    public const int MonthlyTasks = 6, NewcomerTasks = 7;

    [Call("commonCheckin.MonthlyStatus")]
    private HttpDailyGiftInfo Monthly(Player player) => Status(player.Look<CheckInState>().monthly, MonthlyTasks);

    [Call("commonCheckin.FreshPlayerStatus")]
    private HttpDailyGiftInfo Newcomer(Player player) => Status(player.Look<CheckInState>().newcomer, NewcomerTasks);

    /// <summary>The day to claim, or the last one when today's has been claimed or none is left.</summary>
    private HttpDailyGiftInfo Status(CheckInCalendar calendar, int group)
    {
        var rows = Tables.taskCfg.getGroup(group) ?? [];
        bool done = calendar.lastDay == World.Clock.Today || calendar.claimed >= rows.Count;
        int day = Math.Max(1, done ? calendar.claimed : calendar.claimed + 1);
        return new() { day = day, taskId = day <= rows.Count ? rows[day - 1].id : 0, isChecked = done, couldCheckin = !done };
    }
}

[Part("checkIns")]
public sealed class CheckInState
{
    public CheckInCalendar monthly = new(), newcomer = new();
}

public sealed class CheckInCalendar
{
    public int claimed;
    public int lastDay;
}
