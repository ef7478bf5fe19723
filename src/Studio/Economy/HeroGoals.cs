using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;
using Goal = Toybox.Studio.EconomyGoals.Goal;

namespace Toybox.Studio;

/// <summary>Goals for the strength of heroes: a rare hero must be stronger than a common one, but no hero may win everything alone.</summary>
internal sealed class HeroGoals(CfgMgr cfg)
{
    private const int MinShare = 38, MaxShare = 62, MaxAlone = 5, LeaguePairs = 1500;
    private const int MinStep = 6, FirstStar = 3, StarLevel = 40, LevelsOfAStar = 3;

    /// <summary>Typical hero levels from the first evening to the end of the month.</summary>
    private static readonly int[] Levels = [20, 40, 60, 100];

    private readonly BattleTables fights = new(cfg);
    private readonly List<RoleProperties> heroes = cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);

    public IEnumerable<Goal> Measure()
    {
        yield return Steps();
        yield return Stars();
        foreach (int level in new[] { Levels[0], Levels[^1] }) yield return Ranking(level);

        var league = new HeroLeague(cfg, fights);
        var shares = league.WinPercentAmongEquals(LeaguePairs, seed: 1);
        var (worst, best) = (shares.MinBy(hero => hero.Value), shares.MaxBy(hero => hero.Value));
        var alone = league.WinPercentAlone(fights: 20, seed: 1).MaxBy(hero => hero.Value);
        yield return new("wins of the worst hero, in random teams against his quality", $"{MinShare}% at least",
            Text(worst), worst.Value >= MinShare);
        yield return new("wins of the best hero there", $"{MaxShare}% at most", Text(best), best.Value <= MaxShare);
        yield return new("wins of a hero alone against five", $"{MaxAlone}% at most",
            alone.Value == 0 ? "0%" : Text(alone), alone.Value <= MaxAlone);

        string Text(KeyValuePair<int, double> hero) => Invariant($"{hero.Value:0}%, {cfg.roleCfg[hero.Key].name}");
    }

    /// <summary>
    /// The smallest improvement from one quality to the next, for any job at any level. Heroes of the same job differ, so their average
    /// counts.
    /// </summary>
    private Goal Steps()
    {
        var (gain, type, quality, at) = Levels.SelectMany(level => heroes.GroupBy(hero => hero.Type).SelectMany(job => StepsOf(job, level))).Min();
        return new("power from one quality to the next, same job and level, stars as summoned", $"{MinStep}% more at least",
            Invariant($"{gain:0.0}%, {quality} {type} at level {at}"), gain >= MinStep);
    }

    private IEnumerable<(double Gain, RoleType Job, RoleQuality Quality, int Level)> StepsOf(IGrouping<RoleType, RoleProperties> job, int level)
    {
        var powers = job.GroupBy(hero => hero.Quality)
            .ToDictionary(peers => peers.Key, peers => peers.Average(hero => Power(hero, level, hero.star)));
        foreach (var (quality, power) in powers)
            if (powers.TryGetValue(quality - 1, out double before)) yield return (100 * (power / before - 1), job.Key, quality, level);
    }

    private Goal Stars()
    {
        var worths = from hero in heroes
                     from star in Enumerable.Range(FirstStar, cfg.heroStarCfg.cfgData.Count - FirstStar + 1)
                     select (Levels: LevelsFor(hero, star), star, hero.name);
        var (levels, at, name) = worths.Min();
        return new($"a star from the third on, at level {StarLevel}", $"worth {LevelsOfAStar} levels at least",
            Invariant($"{levels} levels, star {at} of {name}"), levels >= LevelsOfAStar);
    }

    /// <summary>The number of levels that raise the power as much as this star.</summary>
    private int LevelsFor(RoleProperties hero, int star)
    {
        double power = Power(hero, StarLevel, star);
        return Enumerable.Range(1, 2 * LevelsOfAStar).TakeWhile(levels => Power(hero, StarLevel + levels, star - 1) <= power).Count();
    }

    private double Power(RoleProperties hero, int level, int star) =>
        new RoleInfo(new HttpRoleInfo { heroId = hero.id, level = level, star = star, advance = cfg.getLvNeedAdv(level) }, null, cfg).roleCE;

    private Goal Ranking(int level)
    {
        var shares = new HeroLeague(cfg, fights) { Level = level }.WinPercentAmongAll(LeaguePairs, seed: 1)
            .GroupBy(hero => cfg.roleCfg[hero.Key].Quality,
                (quality, heroes) => (Quality: quality, Share: heroes.Average(hero => hero.Value))).OrderBy(share => share.Quality).ToList();
        bool isRising = shares.Zip(shares.Skip(1)).All(pair => pair.First.Share < pair.Second.Share);
        return new($"wins among all heroes at level {level}, from the commonest quality to the rarest", "more with every quality",
            string.Join(", ", shares.Select(share => Invariant($"{share.Share:0}%"))), isRising);
    }
}
