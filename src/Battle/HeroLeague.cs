using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>
/// Lets all heroes fight in many random teams, to find heroes that are too weak or too strong. All have the same level and stars and no
/// gear. Guards stand in front and mages at the back, as players would place them.
/// </summary>
public sealed class HeroLeague(CfgMgr cfg, BattleTables tables)
{
    /// <summary>The results of a hero. Damage, healing and damage taken are sums of shares: 0.2 is a fifth of all damage in a fight.</summary>
    private sealed class Standing
    {
        public int Fights, Alive;
        public double Wins, Damage, Healing, Taken;
        public double WinPercent => 100 * Wins / Math.Max(1, Fights);
    }

    private readonly List<RoleProperties> heroes = cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);
    private readonly HashSet<string> problems = [];

    public int Level { get; init; } = 100;
    public int? Star { get; init; }

    /// <summary>Runs the fights and describes the results as a table, one line for each hero.</summary>
    /// <param name="pairs">The number of pairs of teams; each pair fights twice.</param>
    public string Play(int pairs, ulong seed)
    {
        // Two teams, with some choice for each position.
        if (heroes.Count < 4 * FieldPlan.Positions) throw new InvalidOperationException("There are not enough heroes for random teams.");
        var text = new StringBuilder();
        var amongEquals = Compare(pairs, seed, isEqual: true, text);
        var amongAll = Compare(pairs, seed + 1, isEqual: false, text);
        text.Append("                         wins among  wins among   of all damage\n");
        text.Append("                        its quality  all heroes   done taken healed  alive\n");
        foreach (var hero in heroes.OrderBy(hero => hero.Quality).ThenByDescending(hero => amongEquals[hero.id].WinPercent))
        {
            var result = amongEquals[hero.id];
            bool isFarFromHalf = result.WinPercent is < 42 or > 58;
            char warning = isFarFromHalf ? '!' : ' ';
            text.Append(FightStatistics.PadRight($"{hero.id} {hero.name}", 17)).Append(FightStatistics.PadRight($"{hero.Type}", 5))
                .Append(CultureInfo.InvariantCulture, $"{result.WinPercent,12:0.0}%{warning}{amongAll[hero.id].WinPercent,10:0.0}%")
                .Append(CultureInfo.InvariantCulture, $"{100 * result.Damage / result.Fights,7:0}%{100 * result.Taken / result.Fights,5:0}%")
                .Append(CultureInfo.InvariantCulture, $"{100 * result.Healing / result.Fights,6:0}%{100.0 * result.Alive / result.Fights,6:0}%\n");
        }
        foreach (string problem in problems.Order()) text.Append("! ").Append(problem).Append('\n');
        return text.ToString();
    }

    /// <summary>By hero: the percentage of fights that random teams with this hero win against teams of the same qualities.</summary>
    public Dictionary<int, double> WinPercentAmongEquals(int pairs, ulong seed) =>
        Compare(pairs, seed, isEqual: true, text: new()).ToDictionary(hero => hero.Key, hero => hero.Value.WinPercent);

    /// <summary>The same against random teams of any quality.</summary>
    public Dictionary<int, double> WinPercentAmongAll(int pairs, ulong seed) =>
        Compare(pairs, seed, isEqual: false, text: new()).ToDictionary(hero => hero.Key, hero => hero.Value.WinPercent);

    /// <summary>By hero: the percentage of fights that he wins all alone against random teams.</summary>
    public Dictionary<int, double> WinPercentAlone(int fights, ulong seed)
    {
        var dice = new BattleDice(seed);
        var teams = Enumerable.Range(0, fights).Select(_ => Ids(RandomTeam(dice))).ToList();
        return heroes.ToDictionary(hero => hero.id, hero => 100.0 * teams.Count(team => WinsAlone(hero, team)) / fights);

        bool WinsAlone(RoleProperties hero, int[] team)
        {
            var alone = NewTeam() with { Heroes = [hero.id] };
            var fight = new Fight(alone.Against(team) with { Seed = seed });
            fight.Start();
            return fight.RunToEnd()!.IsWin;
        }
    }

    /// <summary>
    /// A team of the league's level and stars, still without its heroes. Players' heroes usually have five stars from level 25 on, so they have
    /// at least five here.
    /// </summary>
    private ReferenceTeam NewTeam() => new(cfg, tables) { Level = Level, Star = Star ?? Math.Max(5, cfg.getLvNeedStar(Level)) };

    /// <summary>Lets random teams fight, and adds up the results of each hero, by hero id.</summary>
    /// <param name="isEqual">Whether the second team has heroes of the same qualities as the first.</param>
    /// <param name="text">Receives a line about the length of the fights, if the teams are equal.</param>
    private Dictionary<int, Standing> Compare(int pairs, ulong seed, bool isEqual, StringBuilder text)
    {
        var template = NewTeam();
        var dice = new BattleDice(seed);
        var setups = new List<FightSetup>();
        for (int i = 0; i < pairs; i++)
        {
            var first = RandomTeam(dice);
            var second = RandomTeam(dice, isEqual ? first : null);
            // The player's side loses when the rounds run out, so each pair fights twice, with swapped sides.
            setups.Add((template with { Heroes = Ids(first) }).Against(Ids(second)) with { Seed = seed + (ulong)i });
            setups.Add((template with { Heroes = Ids(second) }).Against(Ids(first)) with { Seed = seed + (ulong)i });
        }
        var results = new FightResult[setups.Count];
        Parallel.For(0, setups.Count, i =>
        {
            var fight = new Fight(setups[i]);
            fight.Start();
            results[i] = fight.RunToEnd()!;
            lock (problems) problems.UnionWith(fight.Problems);
        });

        var standings = heroes.ToDictionary(hero => hero.id, _ => new Standing());
        int undecided = 0;
        foreach (var result in results)
        {
            var survivingSides = result.Fighters.Where(fighter => fighter.IsAlive).Select(fighter => fighter.Side).Distinct();
            bool isUndecided = survivingSides.Count() > 1;
            if (isUndecided) undecided++;
            double totalDamage = result.Fighters.Sum(fighter => fighter.Totals.Damage);
            foreach (var fighter in result.Fighters)
            {
                var standing = standings[fighter.Build.HeroId];
                standing.Fights++;
                if (isUndecided) standing.Wins += 0.5;
                else if (fighter.Side == result.Winner) standing.Wins++;
                if (fighter.IsAlive) standing.Alive++;
                standing.Damage += fighter.Totals.Damage / totalDamage;
                standing.Healing += fighter.Totals.Healing / totalDamage;
                standing.Taken += fighter.Totals.Taken / totalDamage;
            }
        }
        int[] rounds = [.. results.Select(result => result.Rounds).Order()];
        if (isEqual)
            text.Append(CultureInfo.InvariantCulture,
                $"level {Level}, star {template.Star}: half of the fights end by round {rounds[rounds.Length / 2]}, ")
                .Append(CultureInfo.InvariantCulture, $"nine of ten by {rounds[rounds.Length * 9 / 10]}; ")
                .Append(CultureInfo.InvariantCulture, $"{100.0 * undecided / results.Length:0.#} % are undecided\n");
        return standings;
    }

    /// <summary>Draws heroes until there is a team without duplicates and with few enough heroes of each job.</summary>
    /// <param name="like">If set, the heroes have the same qualities as this team.</param>
    private RoleProperties[] RandomTeam(BattleDice dice, RoleProperties[]? like = null)
    {
        while (true)
        {
            var team = new RoleProperties[FieldPlan.Positions];
            for (int i = 0; i < team.Length; i++)
            {
                var choice = like is null ? heroes : heroes.FindAll(hero => hero.Quality == like[i].Quality);
                team[i] = choice[dice.Range(0, choice.Count)];
            }
            bool hasDuplicates = team.Distinct().Count() < team.Length;
            bool hasTooManyOfOneJob = team.GroupBy(hero => hero.Type).Any(sameJob => sameJob.Count() > TypicalTeam.MaxOfOneJob);
            if (!hasDuplicates && !hasTooManyOfOneJob) return team;
        }
    }

    /// <summary>The ids of the heroes, from the front to the back.</summary>
    private static int[] Ids(RoleProperties[] team) => [.. team.OrderBy(hero => TypicalTeam.PlaceOf(hero.Type)).Select(hero => hero.id)];
}
