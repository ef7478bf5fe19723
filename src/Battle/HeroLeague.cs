using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>
/// Random teams of heroes against each other, to find those who are useless or win alone. Both sides have heroes of the
/// same qualities, level and star and no gear, so a hero is measured against the others of its quality.
/// </summary>
public sealed class HeroLeague(CfgMgr cfg, BattleTables tables)
{
    private const int Size = 5, MostOfOneJob = 2;

    // Guards in front, mages at the back.
    private static readonly int[] FrontFirst = [2, 1, 3, 4];

    private sealed class Record
    {
        public int Fights, Alive;
        public double Wins, Damage, Healing, Taken;
    }

    public int Level { get; init; } = 100;
    public int? Star { get; init; }

    public string Play(int pairings, ulong seed)
    {
        var dice = new BattleDice(seed);
        var heroes = cfg.roleCfg.cfgData.Where(row => row.id > 10000).ToList();
        var trial = new TrialTeam(cfg, tables) { Level = Level, Star = Star ?? Math.Max(5, cfg.getLvNeedStar(Level)) };
        var builds = heroes.ToDictionary(row => row.id, row => trial.Build(row.id, Level));
        int maxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.PVP);

        var games = new List<(RoleProperties[] own, RoleProperties[] foe, ulong seed)>();
        for (int i = 0; i < pairings; i++)
        {
            var one = Team(dice, heroes, null);
            var other = Team(dice, heroes, one);
            // The own side loses when time is up, so each pair meets from both sides.
            games.Add((one, other, seed + (ulong)i));
            games.Add((other, one, seed + (ulong)i));
        }
        LineUpOnField LineUp(RoleProperties[] team) => LineUpOnField.ByPosition(
            [.. team.OrderBy(row => Array.IndexOf(FrontFirst, (int)row.Type)).Select(row => builds[row.id])], formation: 0);

        var results = new FightResult[games.Count];
        var complaints = new HashSet<string>();
        Parallel.For(0, games.Count, i =>
        {
            var (own, foe, fightSeed) = games[i];
            var fight = new Fight(new() { Tables = tables, Own = LineUp(own), Waves = [LineUp(foe)], MaxRound = maxRound, Seed = fightSeed });
            fight.Start();
            results[i] = fight.RunToEnd()!;
            if (fight.Complaints.Count > 0)
                lock (complaints) complaints.UnionWith(fight.Complaints);
        });

        var records = heroes.ToDictionary(row => row.id, _ => new Record());
        int undecided = 0;
        foreach (var result in results)
        {
            bool isOpen = result.Fighters.Where(fighter => fighter.IsAlive).Select(fighter => fighter.Side).Distinct().Count() > 1;
            if (isOpen) undecided++;
            double total = result.Fighters.Sum(fighter => fighter.Tally.Damage);
            foreach (var fighter in result.Fighters)
            {
                var record = records[fighter.Build.HeroId];
                record.Fights++;
                record.Wins += isOpen ? 0.5 : fighter.Side == result.Winner ? 1 : 0;
                if (fighter.IsAlive) record.Alive++;
                record.Damage += fighter.Tally.Damage / total;
                record.Healing += fighter.Tally.Healing / total;
                record.Taken += fighter.Tally.Taken / total;
            }
        }

        var text = new StringBuilder();
        int[] rounds = [.. results.Select(result => result.Rounds).Order()];
        text.Append(CultureInfo.InvariantCulture, $"{results.Length} fights at level {Level}, star {trial.Star}; rounds: half end by {rounds[rounds.Length / 2]}, nine of ten by {rounds[rounds.Length * 9 / 10]}; {100.0 * undecided / results.Length:0.#} % undecided\n");
        text.Append("                        wins  alive   of all damage: done  taken  healed\n");
        foreach (var row in heroes.OrderBy(row => row.Quality).ThenByDescending(row => records[row.id].Wins / records[row.id].Fights))
        {
            var record = records[row.id];
            double wins = 100 * record.Wins / record.Fights;
            string Percent(double sum) => (100 * sum / record.Fights).ToString("0", CultureInfo.InvariantCulture) + "%";
            text.Append(FightStatistics.Wide($"{row.id} {row.name}", 17)).Append(FightStatistics.Wide($"{row.Type}", 5)).Append(CultureInfo.InvariantCulture, $"{wins,5:0.0}%{(wins is < 42 or > 58 ? '!' : ' ')}")
                .Append(CultureInfo.InvariantCulture, $"{Percent(record.Alive),6}{Percent(record.Damage),22}{Percent(record.Taken),7}{Percent(record.Healing),8}\n");
        }
        foreach (string complaint in complaints.Order()) text.Append("! ").Append(complaint).Append('\n');
        return text.ToString();
    }

    /// <param name="like">Every hero gets an opponent of its own quality.</param>
    private static RoleProperties[] Team(BattleDice dice, List<RoleProperties> heroes, RoleProperties[]? like)
    {
        while (true)
        {
            var team = new RoleProperties[Size];
            for (int i = 0; i < Size; i++)
            {
                var choice = like is null ? heroes : heroes.FindAll(row => row.Quality == like[i].Quality);
                team[i] = choice[dice.Range(0, choice.Count)];
            }
            var jobs = team.GroupBy(row => row.Type).ToList();
            if (team.Distinct().Count() == Size && jobs.TrueForAll(job => job.Count() <= MostOfOneJob) && team.Any(row => row.Type is RoleType.战士 or RoleType.守卫)) return team;
        }
    }
}
