using Toybox.Config;
using static System.FormattableString;

namespace Toybox.Studio;

/// <summary>
/// The goals for a balanced game, which ./dev data economy measures with simulated players. The player with the worst value counts, unless a
/// goal says otherwise.
/// </summary>
/// <param name="casualPlayers">Players who don't summon heroes.</param>
internal sealed class EconomyGoals(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casualPlayers)
{
    /// <param name="What">What is measured.</param>
    public sealed record Goal(string What, string Wanted, string Measured, bool IsMet);

    /// <summary>The longest time in the first hour without anything new, and the shortest time that a day must keep a player busy.</summary>
    private const int MaxMinutesWithoutNews = 7, MinMinutesPerDay = 25;

    private const int CopperKey = 15;

    /// <summary>The items 1 to 15 that are earned and spent. The others of them only count progress.</summary>
    private static readonly int[] Currencies =
    [
        E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.explorePoint, E_ITEM_EASY.friendPoint, E_ITEM_EASY.heroPoint, E_ITEM_EASY.jjcPoint,
        E_ITEM_EASY.clubPoint, CopperKey,
    ];

    /// <summary>For goals that only most players must meet: 17 of 20. The others may have had bad luck with their heroes.</summary>
    public static int MostOf(int players) => Math.Max(1, players * 17 / 20);

    public List<Goal> Measure() =>
    [
        FirstHour(), EachDay(), .. new StoryGoals(cfg, players, casualPlayers).Measure(),
        Tasks(), TaskTargets(), Money(), TradingChains(), .. new HeroGoals(cfg).Measure(),
    ];

    private Goal FirstHour()
    {
        int most = MostOf(players.Length);
        var (minutes, from) = players.Select(LongestTimeWithoutNews).Order().ElementAt(most - 1);
        return new("longest time without something new in the first hour", $"{MaxMinutesWithoutNews} min at most for {most} of {players.Length}",
            Invariant($"{minutes:0.#} min, from minute {from:0}"), minutes <= MaxMinutesWithoutNews);
    }

    private static (double Minutes, double From) LongestTimeWithoutNews(PlayerHistory player)
    {
        var news = player.Novelties.Select(novelty => novelty.At).Where(at => at < SimulatedPlayer.FirstHour);
        double[] times = [0, .. news, SimulatedPlayer.FirstHour];
        return times.Zip(times.Skip(1), (before, at) => (at - before, before)).Max();
    }

    private Goal EachDay()
    {
        var (minutes, day) = players.SelectMany(player => player.WorthwhileMinutes.Select((minutes, day) => (minutes, day))).Min();
        return new("worthwhile things on the leanest day", $"{MinMinutesPerDay} min at least",
            Invariant($"{minutes:0} min, on day {day + 1}"), minutes >= MinMinutesPerDay);
    }

    private Goal Tasks()
    {
        // Tasks that disappear after some time. The groups from the calendar on belong to events; only UpStar has no end.
        static bool IsTimed(TaskInfo task) => task.IsDaily || task.IsWeekly
            || task.groupId == TaskGroup.Online || task.groupId >= TaskGroup.Calendar && task.groupId != TaskGroup.UpStar;
        bool WasClaimed(TaskInfo task) => players.Any(player => player.ClaimedTasks.Contains(task.id));
        return NoneOf("tasks of a day, a week or an event that nobody fulfilled in time",
            cfg.taskCfg.cfgData.Where(task => IsTimed(task) && !WasClaimed(task)).Select(task => $"{task.id} {task.text}"));
    }

    /// <summary>Everything that a task counts must really be counted by the server.</summary>
    private Goal TaskTargets()
    {
        // The smaller ones are states, such as the player's level, and aren't counted.
        var counted = cfg.taskCfg.cfgData.Select(task => (E_TASK_TARGET)task.target).Distinct().Where(target => target >= E_TASK_TARGET.LoginDays);
        return NoneOf("deeds that tasks ask for and the server never counted",
            counted.Where(target => !players.Any(player => player.CountedTargets.Contains(target))).Select(target => $"{target}"));
    }

    private Goal Money()
    {
        bool IsUsedBy(PlayerHistory player, int item) => player.Spent.ContainsKey(item) && player.Earned.Keys.Any(key => key.Item == item);
        return NoneOf("currencies that somebody never earned or never spent",
            Currencies.Where(item => !players.All(player => IsUsedBy(player, item))).Select(item => cfg.itemCfg[item].name));
    }

    /// <summary>If a chain of trades gave back more than it costs, players could repeat it for endless riches.</summary>
    private Goal TradingChains()
    {
        var (item, share) = new Exchanges(cfg).Returns().MaxBy(chain => chain.Share);
        return new("what the best chain of purchases, gifts, summons, dismissals and bought fights pays back", "below 100%",
            Invariant($"{share * 100:0}% of {cfg.itemCfg[item].name}"), share < 1);
    }

    /// <summary>A goal that is met when nothing was found.</summary>
    private static Goal NoneOf(string what, IEnumerable<string> found)
    {
        string all = string.Join("、", found);
        return new(what, "none", all.Length == 0 ? "none" : all, all.Length == 0);
    }
}
