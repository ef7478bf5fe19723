using System.Globalization;
using System.Text;

namespace Toybox.Battle;

/// <summary>
/// All heroes in many fights of random teams: who is with the winners more often than others, and what everybody does.
/// Guards stand in front and mages behind, as players would have it.
/// </summary>
public sealed class HeroLeague(CfgMgr cfg, BattleTables tables)
{
    private static readonly RoleType[] FrontToBack = [RoleType.守卫, RoleType.战士, RoleType.辅助, RoleType.法师];

    private sealed record Standing(RoleProperties Hero)
    {
        public int Fights, Wins, Alive;
        public double Damage, Healing, Taken;
        public double Share => Fights == 0 ? 0 : 100.0 * Wins / Fights;
    }

    public int Level { get; init; } = 60;
    public int? Star { get; init; }

    public string Play(int fights, ulong seed)
    {
        // Rows below 10001 are enemies.
        var heroes = cfg.roleCfg.cfgData.Where(hero => hero.id > 10000).ToList();
        if (heroes.Count < 2 * FieldPlan.Positions) throw new InvalidOperationException("There are not enough heroes for two teams.");
        var standings = heroes.ToDictionary(hero => hero.id, hero => new Standing(hero));
        var dice = new BattleDice(seed);
        for (int i = 0; i < fights; i++)
        {
            dice.Shuffle(heroes);
            int[] own = Team(heroes.Take(FieldPlan.Positions)), foes = Team(heroes.Skip(FieldPlan.Positions).Take(FieldPlan.Positions));
            var fight = new Fight(new TrialTeam(cfg, tables) { Heroes = own, Level = Level, Star = Star }.Against(foes) with { Seed = seed + (ulong)i });
            fight.Start();
            var result = fight.RunToEnd()!;
            // Who still stands when the rounds are over has lost by rule only.
            if (result.IsWin || !result.Fighters.Any(f => f.Side == TeamSide.OwnSide && f.IsAlive)) Count(standings, result);
        }
        return Table(standings.Values);
    }

    private static int[] Team(IEnumerable<RoleProperties> heroes) => [.. heroes.OrderBy(hero => Array.IndexOf(FrontToBack, hero.Type)).Select(hero => hero.id)];

    private static void Count(Dictionary<int, Standing> standings, FightResult result)
    {
        foreach (var fighter in result.Fighters)
        {
            var standing = standings[fighter.Build.HeroId];
            standing.Fights++;
            if (fighter.Side == result.Winner) standing.Wins++;
            if (fighter.IsAlive) standing.Alive++;
            standing.Damage += fighter.Tally.Damage;
            standing.Healing += fighter.Tally.Healing;
            standing.Taken += fighter.Tally.Taken;
        }
    }

    private static string Table(IEnumerable<Standing> standings)
    {
        var text = new StringBuilder("hero                         wins   damage  healing    taken  alive\n");
        foreach (var s in standings.OrderByDescending(s => s.Share))
            text.Append(FightStatistics.Wide($"{s.Hero.id} {s.Hero.name} {s.Hero.Type} {s.Hero.Quality}", 26))
                .Append(CultureInfo.InvariantCulture, $"{s.Share,6:0.0}%{s.Damage / s.Fights,9:0}{s.Healing / s.Fights,9:0}{s.Taken / s.Fights,9:0}{100.0 * s.Alive / s.Fights,6:0}%\n");
        return text.ToString();
    }
}
