using Toybox.Config;
using static System.FormattableString;

namespace Toybox.Studio;

/// <summary>The goals for a balanced game. Each figure is that of the worst-off player, unless its goal says otherwise.</summary>
internal sealed class EconomyGoals(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casuals)
{
    public sealed record Goal(string What, string Wanted, string Measured, bool IsMet);

    private const int LongestLull = 7, MinMinutes = 25;

    /// <summary>Each is earned and spent; the others of the items 1 to 15 only count progress.</summary>
    private static readonly int[] Currencies =
    [
        E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.explorePoint, E_ITEM_EASY.friendPoint, E_ITEM_EASY.heroPoint, E_ITEM_EASY.jjcPoint, E_ITEM_EASY.clubPoint, 15,
    ];

    /// <summary>17 of 20. The others may have had bad luck with their heroes.</summary>
    public static int Most(int players) => Math.Max(1, players * 17 / 20);

    public List<Goal> Measure() =>
    [
        FirstHour(), EachDay(), .. new StoryGoals(cfg, players, casuals).Measure(),
        Tasks(), Deeds(), Money(), Loops(), .. new HeroGoals(cfg).Measure(),
    ];

    private Goal FirstHour()
    {
        int most = Most(players.Length);
        var (minutes, from) = players.Select(player =>
        {
            double[] times = [0, .. player.Novelties.Select(novelty => novelty.At).Where(at => at < SimulatedPlayer.FirstHour), SimulatedPlayer.FirstHour];
            return times.Zip(times.Skip(1), (before, at) => (at - before, before)).Max();
        }).Order().ElementAt(most - 1);
        return new("longest time without something new in the first hour", $"{LongestLull} min at most for {most} of {players.Length}",
            Invariant($"{minutes:0.#} min, from minute {from:0}"), minutes <= LongestLull);
    }

    private Goal EachDay()
    {
        var (minutes, day) = players.SelectMany(player => player.WorthwhileMinutes.Select((minutes, day) => (minutes, day))).Min();
        return new("worthwhile things on the leanest day", $"{MinMinutes} min at least",
            Invariant($"{minutes:0} min, on day {day + 1}"), minutes >= MinMinutes);
    }

    private Goal Tasks()
    {
        var timed = cfg.taskCfg.cfgData.Where(task => task.IsDaily || task.IsWeekly
            || task.groupId is TaskGroup.Online or >= TaskGroup.Calendar and not TaskGroup.UpStar);
        return NoneOf("tasks of a day, a week or an event that nobody fulfilled in time",
            timed.Where(task => !players.Any(player => player.ClaimedTasks.Contains(task.id))).Select(task => $"{task.id} {task.text}"));
    }

    private Goal Deeds() => NoneOf("deeds that tasks ask for and the server never counted",
        cfg.taskCfg.cfgData.Select(task => (E_TASK_TARGET)task.target).Distinct()
            .Where(deed => deed >= E_TASK_TARGET.LoginDays && !players.Any(player => player.Deeds.Contains(deed))).Select(deed => $"{deed}"));

    private Goal Money() => NoneOf("currencies that somebody never earned or never spent",
        Currencies.Where(item => !players.All(player => player.Spent.ContainsKey(item) && player.Earned.Keys.Any(key => key.Item == item)))
            .Select(item => cfg.itemCfg[item].name));

    private Goal Loops()
    {
        var (item, share) = new Exchanges(cfg).Returns().MaxBy(loop => loop.Share);
        return new("what the best chain of purchases, gifts, summons, dismissals and bought fights pays back", "below 100%",
            Invariant($"{share * 100:0}% of {cfg.itemCfg[item].name}"), share < 1);
    }

    private static Goal NoneOf(string what, IEnumerable<string> found)
    {
        string all = string.Join("、", found);
        return new(what, "none", all.Length == 0 ? "none" : all, all.Length == 0);
    }
}
