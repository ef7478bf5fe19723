using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>Statistics over many fights with the same line-ups.</summary>
public static class FightStatistics
{
    public static string Of(FightSetup setup, int times)
    {
        var results = new List<FightResult>(times);
        var problems = new SortedSet<string>();
        for (int i = 0; i < times; i++)
        {
            var fight = new Fight(setup with { Seed = setup.Seed + (ulong)i });
            fight.Start();
            results.Add(fight.RunToEnd()!);
            problems.UnionWith(fight.Problems);
        }

        int wins = results.Count(result => result.IsWin);
        int[] turns = [.. results.Select(result => result.Turns).Order()];
        var text = new StringBuilder();
        text.Append(CultureInfo.InvariantCulture,
            $"own side wins {wins} of {times} ({100.0 * wins / times:0.#} %), turns {turns[0]} to {turns[^1]}, half of them in {turns[times / 2]}\n");
        text.Append(Wide("in a fight", 34)).Append("    damage  healing    taken  kills  alive\n");
        foreach (var fighter in results.SelectMany(result => result.Fighters).GroupBy(f => (f.Side, f.Wave, f.Seat)).OrderBy(group => group.Key))
        {
            var (side, wave, seat) = fighter.Key;
            string who = $"{(side == TeamSide.OwnSide ? "own" : $"foe, wave {wave},")} seat {seat + 1}  {fighter.First().Build.Name}";
            double Mean(Func<FighterResult, double> value) => fighter.Sum(value) / times;
            text.Append(Wide(who, 34)).Append(CultureInfo.InvariantCulture,
                $"{Mean(f => f.Totals.Damage),10:0}{Mean(f => f.Totals.Healing),9:0}{Mean(f => f.Totals.Taken),9:0}{Mean(f => f.Totals.Kills),7:0.0}");
            text.Append(CultureInfo.InvariantCulture, $"{100.0 * fighter.Count(f => f.IsAlive) / times,6:0}%\n");
        }
        foreach (string problem in problems) text.Append("! ").Append(problem).Append('\n');
        return text.ToString();
    }

    /// <summary>Chinese characters are two places wide.</summary>
    internal static string Wide(string text, int width) => text + new string(' ', Math.Max(1, width - text.Sum(letter => letter > 0x2E80 ? 2 : 1)));
}
