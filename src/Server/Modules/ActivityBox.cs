/*
 * Keeps the medal count of a day or week and hands out the chests it unlocks. Daily and Weekly run
 * the same code and differ only in their table rows, their notice and the part of TaskState that
 * In selects. Tiers and Prizes are parallel lists: the same index means the same chest. Fill
 * raises the progress, Open claims chests and Renew starts over, and each sends the new state to
 * the client.
 */
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>The chests that are opened with the medals from daily or weekly tasks.</summary>
/// <param name="Tiers">The medals needed for each chest.</param>
/// <param name="Prizes">The reward box in each chest.</param>
internal sealed record ActivityBox(E_GLOBALPAR Tiers, E_GLOBALPAR Prizes, Code Notice, Func<TaskState, (ActiveTask Box, HashSet<int> Opened)> In)
{
    public static readonly ActivityBox Daily = new(E_GLOBALPAR.任务_日常活跃度, E_GLOBALPAR.任务_日常活跃度宝箱,
        Code.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_PROGRESS, state => (state.daily, state.openedToday));

    public static readonly ActivityBox Weekly = new(E_GLOBALPAR.任务_周常活跃度, E_GLOBALPAR.任务_周常活跃度宝箱,
        Code.NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_PROGRESS, state => (state.weekly, state.openedThisWeek));

    /// <summary>The box as the client reads it.</summary>
    public ActiveTask Of(Player player)
    {
        var (box, opened) = In(player.ReadOnly<TaskState>());
        // Opening a chest doesn't lower the progress, so an opened chest stays completed as well
        // as rewarded.
        Rewards Tier(int medals) => new() { medalCount = medals, taskCompleted = box.progress >= medals, rewarded = opened.Contains(medals) };
        return new() { id = box.id, progress = box.progress, rewardBox = [.. player.World.Tables.Numbers(Tiers).Select(Tier)] };
    }

    public void Fill(Player player, long medals)
    {
        In(player.Part<TaskState>()).Box.progress += medals;
        player.CountForTasks(E_TASK_TARGET.ActivityMedals, medals);
        SendBox(player);
    }

    /// <summary>The contents of the chests that the player could open with this many more medals.</summary>
    public IEnumerable<rewardItem> Unopened(Player player, long moreMedals)
    {
        // Nothing is marked as opened here. With 30 medals and 20 more, a chest for 50 counts and
        // one for 60 doesn't. The filter runs only when the result is enumerated, so later changes
        // to the progress would count.
        var (box, opened) = In(player.ReadOnly<TaskState>());
        var tables = player.World.Tables;
        return tables.Numbers(Tiers).Zip(tables.Numbers(Prizes))
            .Where(tier => box.progress + moreMedals >= tier.First && !opened.Contains(tier.First))
            .SelectMany(tier => player.Draw(tier.Second));
    }

    public void Renew(Player player)
    {
        var (box, opened) = In(player.Part<TaskState>());
        // Open demands enough medals, so without progress there is no opened chest to reset, and
        // the client needs no notice.
        if (box.progress == 0) return;
        box.progress = 0;
        opened.Clear();
        SendBox(player);
    }

    public List<HttpResultItem> Open(Player player, int[] medalCounts)
    {
        player.RequireOpen(E_SYSTEM_TYPE.Task);
        Refusal.If(medalCounts.Length == 0, "请选择宝箱");
        var (box, opened) = In(player.Part<TaskState>());
        var tables = player.World.Tables;
        List<HttpResultItem> lines = [];
        foreach (int medals in medalCounts)
        {
            // A number that is no tier gives -1 and is refused like too few medals.
            int tier = Array.IndexOf(tables.Numbers(Tiers), medals);
            Refusal.If(tier < 0 || box.progress < medals, "活跃度不足");
            // Add returns false for a number already in the set, so a chest listed twice in one
            // call is refused, too.
            Refusal.If(!opened.Add(medals), "奖励已经领取");
            lines.AddRange(player.Open(tables.Numbers(Prizes)[tier]));
        }
        SendBox(player);
        player.SendEvent(Code.NOTIFICATION_CODE_REWARD, lines);
        return lines;
    }

    /// <summary>
    /// Sends the whole box, so it must come after the changes.
    /// </summary>
    private void SendBox(Player player) => player.SendState(Notice, "", Of(player));
}
