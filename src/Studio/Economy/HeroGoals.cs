using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;
using Goal = Toybox.Studio.EconomyGoals.Goal;

namespace Toybox.Studio;

/// <summary>Goals for the strength of heroes: a rare hero must be stronger than a common one, but no hero may win everything alone.</summary>
internal sealed class HeroGoals(CfgMgr cfg)
{
    /// <summary>The percentage of fights that a hero must win at least, and may win at most: in teams, and alone against five.</summary>
    private const int MinWins = 38, MaxWins = 62, MaxWinsAlone = 5;

    /// <summary>The number of pairs of random teams that fight to measure the wins.</summary>
    private const int LeaguePairs = 1500;

    /// <summary>How many percent more power each quality must give than the one below.</summary>
    private const int MinGainOfQuality = 6;

    /// <summary>From the third star on, a star must be worth as much power as three levels. This is measured at level 40.</summary>
    private const int FirstStar = 3, MinLevelsOfStar = 3, StarLevel = 40;

    /// <summary>Typical hero levels from the first evening to the end of the month.</summary>
    private static readonly int[] Levels = [20, 40, 60, 100];

    private readonly BattleTables fights = new(cfg);
    private readonly List<RoleProperties> heroes = cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);

    public IEnumerable<Goal> Measure()
    {
        yield return QualityGain();
        yield return StarGain();
        foreach (int level in new[] { Levels[0], Levels[^1] }) yield return RarerHeroesWinMore(level);

        var league = new HeroLeague(cfg, fights);
        // By hero, in percent.
        var wins = league.WinPercentAmongEquals(LeaguePairs, seed: 1);
        var (worst, best) = (wins.MinBy(hero => hero.Value), wins.MaxBy(hero => hero.Value));
        var bestAlone = league.WinPercentAlone(fights: 20, seed: 1).MaxBy(hero => hero.Value);
        yield return new("wins of the worst hero, in random teams against his quality", $"{MinWins}% at least",
            Text(worst), worst.Value >= MinWins);
        yield return new("wins of the best hero there", $"{MaxWins}% at most", Text(best), best.Value <= MaxWins);
        yield return new("wins of a hero alone against five", $"{MaxWinsAlone}% at most",
            bestAlone.Value == 0 ? "0%" : Text(bestAlone), bestAlone.Value <= MaxWinsAlone);

        string Text(KeyValuePair<int, double> hero) => Invariant($"{hero.Value:0}%, {cfg.roleCfg[hero.Key].name}");
    }

    /// <summary>
    /// The smallest gain in power from one quality to the next, for any job at any level. Heroes of the same job differ, so their average
    /// counts.
    /// </summary>
    private Goal QualityGain()
    {
        var heroesByJob = heroes.GroupBy(hero => hero.Type).ToList();
        var (gain, job, quality, level) = Levels.SelectMany(level => heroesByJob.SelectMany(job => QualityGains(job, level))).Min();
        return new("power from one quality to the next, same job and level, stars as summoned", $"{MinGainOfQuality}% more at least",
            Invariant($"{gain:0.0}%, {quality} {job} at level {level}"), gain >= MinGainOfQuality);
    }

    private IEnumerable<(double Percent, RoleType Job, RoleQuality Quality, int Level)> QualityGains(
        IGrouping<RoleType, RoleProperties> heroesOfJob, int level)
    {
        var powers = heroesOfJob.GroupBy(hero => hero.Quality)
            .ToDictionary(peers => peers.Key, peers => peers.Average(hero => Power(hero, level, hero.star)));
        foreach (var (quality, power) in powers)
            if (powers.TryGetValue(quality - 1, out double powerBelow))
                yield return (100 * (power / powerBelow - 1), heroesOfJob.Key, quality, level);
    }

    /// <summary>The star that is worth the fewest levels, of all stars of all heroes.</summary>
    private Goal StarGain()
    {
        var worths = from hero in heroes
                     from star in Enumerable.Range(FirstStar, cfg.heroStarCfg.cfgData.Count - FirstStar + 1)
                     select (Levels: LevelsWorth(hero, star), star, hero.name);
        var (levels, worstStar, name) = worths.Min();
        return new($"a star from the third on, at level {StarLevel}", $"worth {MinLevelsOfStar} levels at least",
            Invariant($"{levels} levels, star {worstStar} of {name}"), levels >= MinLevelsOfStar);
    }

    /// <summary>The number of levels that raise the power as much as this star. Counts only to twice the goal.</summary>
    private int LevelsWorth(RoleProperties hero, int star)
    {
        double power = Power(hero, StarLevel, star);
        return Enumerable.Range(1, 2 * MinLevelsOfStar).TakeWhile(levels => Power(hero, StarLevel + levels, star - 1) <= power).Count();
    }

    private double Power(RoleProperties hero, int level, int star)
    {
        var record = new HttpRoleInfo { heroId = hero.id, level = level, star = star, advance = cfg.getLvNeedAdv(level) };
        return new RoleInfo(record, player: null, cfg).roleCE;
    }

    private Goal RarerHeroesWinMore(int level)
    {
        var winsByHero = new HeroLeague(cfg, fights) { Level = level }.WinPercentAmongAll(LeaguePairs, seed: 1);
        // From the commonest quality to the rarest.
        var wins = winsByHero.GroupBy(hero => cfg.roleCfg[hero.Key].Quality).OrderBy(heroes => heroes.Key)
            .Select(heroes => heroes.Average(hero => hero.Value)).ToList();
        bool isRising = wins.Zip(wins.Skip(1)).All(pair => pair.First < pair.Second);
        return new($"wins among all heroes at level {level}, from the commonest quality to the rarest", "more with every quality",
            string.Join(", ", wins.Select(percent => Invariant($"{percent:0}%"))), isRising);
    }
}
