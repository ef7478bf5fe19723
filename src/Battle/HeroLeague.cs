using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>
/// Lets all heroes fight in many random teams, to find heroes that are useless or too strong. All have the same level and stars and no
/// gear. Guards stand in front and mages at the back, as players would place them.
/// </summary>
public sealed class HeroLeague(CfgMgr cfg, BattleTables tables)
{
    private sealed class Standing
    {
        public int Fights, Alive;
        public double Wins, Damage, Healing, Taken;
        public double Share => 100 * Wins / Math.Max(1, Fights);
    }

    private readonly List<RoleProperties> heroes = cfg.roleCfg.cfgData.FindAll(hero => hero.IsHero);
    private readonly HashSet<string> problems = [];

    public int Level { get; init; } = 100;
    public int? Star { get; init; }

    public string Play(int pairs, ulong seed)
    {
        if (heroes.Count < 4 * FieldPlan.Positions) throw new InvalidOperationException("There are not enough heroes for random teams.");
        var text = new StringBuilder();
        var equals = Compare(pairs, seed, isEqual: true, text);
        var all = Compare(pairs, seed + 1, isEqual: false, text);
        text.Append("                         wins among  wins among   of all damage\n");
        text.Append("                        its quality  all heroes   done taken healed  alive\n");
        foreach (var hero in heroes.OrderBy(hero => hero.Quality).ThenByDescending(hero => equals[hero.id].Share))
        {
            var own = equals[hero.id];
            text.Append(FightStatistics.Wide($"{hero.id} {hero.name}", 17)).Append(FightStatistics.Wide($"{hero.Type}", 5))
                .Append(CultureInfo.InvariantCulture, $"{own.Share,12:0.0}%{(own.Share is < 42 or > 58 ? '!' : ' ')}{all[hero.id].Share,10:0.0}%")
                .Append(CultureInfo.InvariantCulture, $"{100 * own.Damage / own.Fights,7:0}%{100 * own.Taken / own.Fights,5:0}%")
                .Append(CultureInfo.InvariantCulture, $"{100 * own.Healing / own.Fights,6:0}%{100.0 * own.Alive / own.Fights,6:0}%\n");
        }
        foreach (string problem in problems.Order()) text.Append("! ").Append(problem).Append('\n');
        return text.ToString();
    }

    /// <summary>By hero: the percentage of fights that random teams with this hero win against teams of the same qualities.</summary>
    public Dictionary<int, double> SharesAmongEquals(int pairs, ulong seed) =>
        Compare(pairs, seed, isEqual: true, new()).ToDictionary(hero => hero.Key, hero => hero.Value.Share);

    /// <summary>The same against random teams of any quality.</summary>
    public Dictionary<int, double> SharesAmongAll(int pairs, ulong seed) =>
        Compare(pairs, seed, isEqual: false, new()).ToDictionary(hero => hero.Key, hero => hero.Value.Share);

    /// <summary>By hero: the percent of fights that he wins all alone against random teams.</summary>
    public Dictionary<int, double> SharesAlone(int fights, ulong seed)
    {
        var dice = new BattleDice(seed);
        var teams = Enumerable.Range(0, fights).Select(_ => Ids(Team(dice, null))).ToList();
        return heroes.ToDictionary(hero => hero.id, hero => 100.0 * teams.Count(team => WinsAlone(hero, team)) / fights);

        bool WinsAlone(RoleProperties hero, int[] team)
        {
            var fight = new Fight((Trial with { Heroes = [hero.id] }).Against(team) with { Seed = seed });
            fight.Start();
            return fight.RunToEnd()!.IsWin;
        }
    }

    private ReferenceTeam Trial => new(cfg, tables) { Level = Level, Star = Star ?? Math.Max(5, cfg.getLvNeedStar(Level)) };

    /// <param name="isEqual">Whether each hero's opponent has the same quality.</param>
    private Dictionary<int, Standing> Compare(int pairs, ulong seed, bool isEqual, StringBuilder text)
    {
        var trial = Trial;
        var dice = new BattleDice(seed);
        var setups = new List<FightSetup>();
        for (int i = 0; i < pairs; i++)
        {
            var one = Team(dice, null);
            var other = Team(dice, isEqual ? one : null);
            // The player's side loses when the rounds run out, so each pair fights twice, with swapped sides.
            setups.Add((trial with { Heroes = Ids(one) }).Against(Ids(other)) with { Seed = seed + (ulong)i });
            setups.Add((trial with { Heroes = Ids(other) }).Against(Ids(one)) with { Seed = seed + (ulong)i });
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
            bool isOpen = result.Fighters.Where(fighter => fighter.IsAlive).Select(fighter => fighter.Side).Distinct().Count() > 1;
            if (isOpen) undecided++;
            double total = result.Fighters.Sum(fighter => fighter.Totals.Damage);
            foreach (var fighter in result.Fighters)
            {
                var standing = standings[fighter.Build.HeroId];
                standing.Fights++;
                standing.Wins += isOpen ? 0.5 : fighter.Side == result.Winner ? 1 : 0;
                if (fighter.IsAlive) standing.Alive++;
                standing.Damage += fighter.Totals.Damage / total;
                standing.Healing += fighter.Totals.Healing / total;
                standing.Taken += fighter.Totals.Taken / total;
            }
        }
        int[] rounds = [.. results.Select(result => result.Rounds).Order()];
        if (isEqual)
            text.Append(CultureInfo.InvariantCulture,
                $"level {Level}, star {trial.Star}: half of the fights end by round {rounds[rounds.Length / 2]}, ")
                .Append(CultureInfo.InvariantCulture, $"nine of ten by {rounds[rounds.Length * 9 / 10]}; ")
                .Append(CultureInfo.InvariantCulture, $"{100.0 * undecided / results.Length:0.#} % are undecided\n");
        return standings;
    }

    private RoleProperties[] Team(BattleDice dice, RoleProperties[]? like)
    {
        while (true)
        {
            var team = new RoleProperties[FieldPlan.Positions];
            for (int i = 0; i < team.Length; i++)
            {
                var choice = like is null ? heroes : heroes.FindAll(hero => hero.Quality == like[i].Quality);
                team[i] = choice[dice.Range(0, choice.Count)];
            }
            if (team.Distinct().Count() == team.Length && team.GroupBy(hero => hero.Type).All(job => job.Count() <= TypicalTeam.MaxOfOneJob)) return team;
        }
    }

    private static int[] Ids(RoleProperties[] team) => [.. team.OrderBy(hero => TypicalTeam.PlaceOf(hero.Type)).Select(hero => hero.id)];
}
