namespace Toybox.Server;

/// <summary>The monthly calendar and the newcomer's seven days.</summary>
public sealed class CheckIns : Module
{
    public const int MonthlyTasks = 6, NewcomerTasks = 7;

    [Call("commonCheckin.MonthlyStatus")]
    private HttpDailyGiftInfo Monthly(Player player) => Status(player, player.ReadOnly<CheckInState>().monthly, MonthlyTasks);

    [Call("commonCheckin.FreshPlayerStatus")]
    private HttpDailyGiftInfo Newcomer(Player player) => Status(player, player.ReadOnly<CheckInState>().newcomer, NewcomerTasks);

    [Call("commonCheckin.MonthlyCheckin", Feature = E_SYSTEM_TYPE.DailyGift)]
    private HttpRewardItem ClaimMonthly(Player player, Day request) => Claim(player, player.Part<CheckInState>().monthly, MonthlyTasks, request.day);

    [Call("commonCheckin.FreshPlayerCheckin", Feature = E_SYSTEM_TYPE.NewbeeSeven)]
    private HttpRewardItem ClaimNewcomer(Player player, Day request) =>
        Claim(player, player.Part<CheckInState>().newcomer, NewcomerTasks, request.day);

    private HttpRewardItem Claim(Player player, CheckInCalendar calendar, int group, int day)
    {
        var status = Status(player, calendar, group);
        Refusal.If(!status.couldCheckin, "今天的奖励已经领取");
        Refusal.If(day != status.day, "只能领取当天的奖励");
        calendar.claimed = day;
        calendar.lastDay = player.Today;
        return new() { rewards = [.. player.Give(Tables.taskCfg[status.taskId].Reward ?? [])] };
    }

    private sealed record Day(int day);

    /// <summary>
    /// The day to claim. If today's was already claimed or none is left, it is the last day. After its last day the monthly calendar starts
    /// again.
    /// </summary>
    private HttpDailyGiftInfo Status(Player player, CheckInCalendar calendar, int group)
    {
        var rows = Tables.taskCfg.getGroup(group) ?? [];
        bool isToday = player.IsToday(calendar.lastDay);
        int claimed = !isToday && group == MonthlyTasks && calendar.claimed >= rows.Count ? 0 : calendar.claimed;
        bool done = isToday || claimed >= rows.Count;
        int day = Math.Max(1, done ? claimed : claimed + 1);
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
    [StoredTime] public int lastDay;
}
