using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>
/// The chests for activity medals, which players get for daily or weekly tasks. Each chest needs a number of medals, and that number also
/// tells the chests apart. Opening one uses up no medals.
/// </summary>
/// <param name="MedalsNeeded">The row of "globalPar" with the medals that each chest needs.</param>
/// <param name="RewardBoxes">The row of "globalPar" with the reward box in each chest.</param>
/// <param name="Notice">The notice that tells the client about a change.</param>
/// <param name="StateIn">The player's medals, and the chests that he has opened.</param>
internal sealed record ActivityChests(E_GLOBALPAR MedalsNeeded, E_GLOBALPAR RewardBoxes, Code Notice,
    Func<TaskState, (ActiveTask Medals, HashSet<int> Opened)> StateIn)
{
    public static readonly ActivityChests Daily = new(E_GLOBALPAR.任务_日常活跃度, E_GLOBALPAR.任务_日常活跃度宝箱,
        Code.NOTIFICATION_CODE_TASK_DAILY_ACTIVE_PROGRESS, state => (state.daily, state.openedToday));

    public static readonly ActivityChests Weekly = new(E_GLOBALPAR.任务_周常活跃度, E_GLOBALPAR.任务_周常活跃度宝箱,
        Code.NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_PROGRESS, state => (state.weekly, state.openedThisWeek));

    /// <summary>The chests as the client reads them.</summary>
    public ActiveTask Describe(Player player)
    {
        var (medals, opened) = StateIn(player.ReadOnly<TaskState>());
        return new() { id = medals.id, progress = medals.progress, rewardBox = [.. player.World.Tables.Numbers(MedalsNeeded).Select(DescribeChest)] };

        Rewards DescribeChest(int needed) => new()
        {
            medalCount = needed, taskCompleted = medals.progress >= needed, rewarded = opened.Contains(needed),
        };
    }

    public void AddMedals(Player player, long count)
    {
        StateIn(player.Part<TaskState>()).Medals.progress += count;
        player.CountForTasks(E_TASK_TARGET.ActivityMedals, count);
        SendChests(player);
    }

    /// <summary>The contents of the unopened chests for which the player would have enough medals with this many more.</summary>
    public IEnumerable<rewardItem> DrawUnopened(Player player, long moreMedals)
    {
        var (medals, opened) = StateIn(player.ReadOnly<TaskState>());
        var tables = player.World.Tables;
        return tables.Numbers(MedalsNeeded).Zip(tables.Numbers(RewardBoxes), static (needed, box) => (Needed: needed, Box: box))
            .Where(chest => medals.progress + moreMedals >= chest.Needed && !opened.Contains(chest.Needed))
            .SelectMany(chest => player.Draw(chest.Box));
    }

    /// <summary>Starts a new day or week: without medals, and with all chests closed.</summary>
    public void Reset(Player player)
    {
        var (medals, opened) = StateIn(player.Part<TaskState>());
        // Without medals, no chest can have been opened.
        if (medals.progress == 0) return;
        medals.progress = 0;
        opened.Clear();
        SendChests(player);
    }

    /// <summary>Opens chests and gives their contents. If one of them can't be opened, the call is refused and all stay closed.</summary>
    /// <param name="chests">The medals that each of them needs.</param>
    public List<HttpResultItem> Open(Player player, int[] chests)
    {
        player.RequireOpen(E_SYSTEM_TYPE.Task);
        Refusal.If(chests.Length == 0, "请选择宝箱");
        var (medals, opened) = StateIn(player.Part<TaskState>());
        var tables = player.World.Tables;
        List<HttpResultItem> lines = [];
        foreach (int needed in chests)
        {
            int index = Array.IndexOf(tables.Numbers(MedalsNeeded), needed);
            Refusal.If(index < 0 || medals.progress < needed, "活跃度不足");
            Refusal.If(!opened.Add(needed), "奖励已经领取");
            lines.AddRange(player.Open(tables.Numbers(RewardBoxes)[index]));
        }
        SendChests(player);
        player.SendEvent(Code.NOTIFICATION_CODE_REWARD, lines);
        return lines;
    }

    private void SendChests(Player player) => player.SendState(Notice, subject: "", Describe(player));
}
