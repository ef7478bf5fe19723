namespace Toybox.Server;

/// <summary>
/// The daily check-in (签到): a reward for each day on which the player logs in. There is a monthly calendar, and one for a newcomer's first
/// seven days.
/// </summary>
public sealed class CheckIns : Module
{
    /// <summary>The groups of the table "task" that hold the calendars' rewards, one row for each day.</summary>
    public const int MonthlyTasks = TaskGroup.Calendar, NewcomerTasks = TaskGroup.Newcomer;

    [Call("commonCheckin.MonthlyStatus")]
    private HttpDailyGiftInfo Monthly(Player player) => Status(player, player.ReadOnly<CheckInState>().monthly, MonthlyTasks);

    [Call("commonCheckin.FreshPlayerStatus")]
    private HttpDailyGiftInfo Newcomer(Player player) => Status(player, player.ReadOnly<CheckInState>().newcomer, NewcomerTasks);

    [Call("commonCheckin.MonthlyCheckin", Feature = E_SYSTEM_TYPE.DailyGift)]
    private HttpRewardItem ClaimMonthly(Player player, ClaimRequest request) =>
        Claim(player, player.Part<CheckInState>().monthly, MonthlyTasks, request.day);

    [Call("commonCheckin.FreshPlayerCheckin", Feature = E_SYSTEM_TYPE.NewbeeSeven)]
    private HttpRewardItem ClaimNewcomer(Player player, ClaimRequest request) =>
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

    /// <param name="day">The day in the calendar, from 1. The server compares it with the day that is due.</param>
    private sealed record ClaimRequest(int day);

    /// <summary>The day that can be claimed today; the last claimed day when there is nothing to claim.</summary>
    private HttpDailyGiftInfo Status(Player player, CheckInCalendar calendar, int group)
    {
        var rows = Tables.taskCfg.getGroup(group) ?? [];
        bool hasClaimedToday = player.IsToday(calendar.lastDay);
        int claimedDays = calendar.claimed;
        // On the day after its last one, the monthly calendar starts again.
        if (group == MonthlyTasks && claimedDays >= rows.Count && !hasClaimedToday) claimedDays = 0;
        bool canClaim = !hasClaimedToday && claimedDays < rows.Count;
        int day = Math.Max(1, canClaim ? claimedDays + 1 : claimedDays);
        return new() { day = day, taskId = day <= rows.Count ? rows[day - 1].id : 0, isChecked = !canClaim, couldCheckin = canClaim };
    }
}

[Part("checkIns")]
public sealed class CheckInState
{
    public CheckInCalendar monthly = new(), newcomer = new();
}

public sealed class CheckInCalendar
{
    /// <summary>How many days of the calendar were claimed.</summary>
    public int claimed;

    /// <summary>The day of the last claim.</summary>
    [StoredTime] public int lastDay;
}
