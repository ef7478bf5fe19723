/*
 * Repeats one fight with consecutive seeds and condenses the results into a plain-text table. Of
 * runs each fight to its end, then groups the fighters of all results by side, wave and seat, so
 * that a group becomes one row of averages. PadRight keeps the columns after the names aligned.
 */
using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>Statistics over many fights with the same line-ups.</summary>
public static class FightStatistics
{
    private const int NameWidth = 34;

    /// <summary>Runs the fight this many times, each with its own seed, and describes the average as a table.</summary>
    public static string Of(FightSetup setup, int times)
    {
        var results = new List<FightResult>(times);
        var problems = new SortedSet<string>();
        for (int i = 0; i < times; i++)
        {
            // With seed 7 and three fights the seeds are 7, 8 and 9, so the same call gives the
            // same table.
            var fight = new Fight(setup with { Seed = setup.Seed + (ulong)i });
            fight.Start();
            results.Add(fight.RunToEnd()!);
            problems.UnionWith(fight.Problems);
        }

        int wins = results.Count(result => result.IsWin);
        // Sorted, so that the ends are the extremes and index times / 2 is the median: the sixth
        // of 10. This needs at least one fight.
        int[] turns = [.. results.Select(result => result.Turns).Order()];
        var text = new StringBuilder();
        text.Append(CultureInfo.InvariantCulture,
            $"own side wins {wins} of {times} ({100.0 * wins / times:0.#} %), turns {turns[0]} to {turns[^1]}, half of them in {turns[times / 2]}\n");
        text.Append(PadRight("in a fight", NameWidth)).Append("    damage  healing    taken  kills  alive\n");
        var byFighter = results.SelectMany(result => result.Fighters).GroupBy(fighter => (fighter.Side, fighter.Wave, fighter.Seat));
        foreach (var sameFighter in byFighter.OrderBy(group => group.Key))
        {
            var (side, wave, seat) = sameFighter.Key;
            string sideName = side == TeamSide.OwnSide ? "own" : $"foe, wave {wave},";
            text.Append(PadRight($"{sideName} seat {seat + 1}  {sameFighter.First().Build.Name}", NameWidth));

            double Mean(Func<FighterResult, double> value) => sameFighter.Sum(value) / times;
            // Mean divides by the number of fights, not by the size of the group: 200 damage in
            // each of 50 results out of 100 shows as 100.
            text.Append(CultureInfo.InvariantCulture,
                $"{Mean(f => f.Totals.Damage),10:0}{Mean(f => f.Totals.Healing),9:0}{Mean(f => f.Totals.Taken),9:0}{Mean(f => f.Totals.Kills),7:0.0}");
            text.Append(CultureInfo.InvariantCulture, $"{100.0 * sameFighter.Count(f => f.IsAlive) / times,6:0}%\n");
        }
        foreach (string problem in problems) text.Append("! ").Append(problem).Append('\n');
        return text.ToString();
    }

    /// <summary>Fills up a column of a text table, with at least one space. Chinese characters are twice as wide as others.</summary>
    internal static string PadRight(string text, int width)
    {
        const char firstChinese = '\u2E80';
        // Three Chinese characters after the 12 letters of "own seat 1  " use 18 columns, which
        // leaves 16 spaces of 34.
        int used = text.Sum(letter => letter > firstChinese ? 2 : 1);
        return text + new string(' ', Math.Max(1, width - used));
    }
}
