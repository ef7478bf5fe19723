using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;
using static Toybox.Studio.EconomyGoals;

namespace Toybox.Studio;

/// <summary>Goals for the story: fights must be challenging, but a player who reacts to a defeat must soon win.</summary>
internal sealed class StoryGoals(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casuals)
{
    private const int FirstDays = 3, Earliest = 26;

    /// <summary>The longest allowed waits in hours: for most players, and for all of them.</summary>
    private static readonly (int Most, int All) FirstWall = (24, 48), MonthsWall = (72, 120), LastWall = (60, 120), CasualWall = (48, 72);

    /// <summary>A fight in which no fighter dies teaches the player nothing, and looks as if he had won.</summary>
    private const int MaxStandoffs = 10;

    /// <summary>In percent. A lower value would only be possible with longer waits.</summary>
    private const int MaxLocked = 55;

    private const int WeakFoes = 20, StrongFoes = 700;
    private const int MinFirstTries = 50, MaxFirstTries = 90;

    /// <summary>The stage of the first defeat: after the tutorial, but early enough that little is lost.</summary>
    private const int EarliestLoss = 9, LatestLoss = 18;

    /// <summary>In minutes, for most players and for all of them.</summary>
    private static readonly (int Most, int All) AfterLoss = (5, 15);

    /// <summary>How useful the best hero of the first evening is, is tested on this many stages before and after the player's own.</summary>
    private const int StagesAround = 12, FightsAStage = 10;

    private readonly BattleTables fights = new(cfg);
    private readonly PlayerHistory[] ordinary = Array.FindAll(players, player => player.Style == PlayStyle.Ordinary);

    private int LastStage => cfg.mapCfg.cfgData.Count;

    public IEnumerable<Goal> Measure() =>
    [
        BestDraw(), FirstTries(), OtherFoes(), FirstLoss(), AfterIt(), Standoffs(), Locked(),
        Wall($"longest wall in the first {FirstDays} days", ordinary, LastStage, FirstWall, wait => wait.Since < FirstDays * SimulatedPlayer.Day),
        Wall("longest wall in the first month", ordinary, LastStage, MonthsWall),
        Wall("longest wall of the last chapter", ordinary, LastStage, LastWall, wait => cfg.mapCfg[wait.Stage].chapter == cfg.mapCfg[LastStage].chapter),
        Wall("longest wall in the first week without summoning", casuals, LastStage, CasualWall),
        StoryLasts(),
    ];

    private string Num(int stage) => cfg.mapCfg[stage].num;

    private Goal BestDraw()
    {
        var (gain, with, without, draw) = players.AsParallel().Select(player =>
        {
            var draw = player.BestDraw!;
            int next = player.LookAt(SimulatedPlayer.FirstHour).Stage;
            var (with, without) = (Wins(draw.With, next), Wins(draw.Without, next));
            return (Gain: draw.IsChosen ? with - without : -100, with, without, draw);
        }).OrderByDescending(player => player.Gain).ElementAt(Most(players.Length) - 1);
        return new("the first evening's best draw, brought to the team's level", $"takes a starter's place, and the team wins more, for {Most(players.Length)} of {players.Length}",
            draw.IsChosen ? Invariant($"{draw.Name} does, {without:0}% of the fights around his stage become {with:0}%") : $"{draw.Name} stays on the bench", gain > 0);
    }

    private double Wins(Squad team, int next) =>
        100 * Enumerable.Range(Math.Max(1, next - StagesAround), 2 * StagesAround).Average(stage => Enumerable.Range(1, FightsAStage).Average(seed => IsWon(team, stage, (ulong)seed) ? 1.0 : 0));

    private bool IsWon(Squad team, int stage, ulong seed)
    {
        var fight = new Fight(new()
        {
            Tables = fights, OwnSide = team.OnField(), Waves = EnemyWaves.Of(cfg, cfg.mapCfg[stage].enemy_info), Seed = seed, MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story),
        });
        fight.Start();
        return fight.RunToEnd()!.IsWin;
    }

    private Goal FirstTries()
    {
        var chapters = players.SelectMany(player => player.Wins).GroupBy(win => cfg.mapCfg[win.Stage].chapter).Where(wins => wins.Key > 1)
            .Select(wins => (Share: 100.0 * wins.Count(win => win.Tries == 1) / wins.Count(), Chapter: wins.Key))
            // Against much stronger enemies, no player gets that far.
            .DefaultIfEmpty((Share: 0, Chapter: 2)).ToList();
        var (least, most) = (chapters.Min(), chapters.Max());
        return new("stages won at the first try, all players together, in each chapter from 2 on", $"{MinFirstTries} to {MaxFirstTries}%",
            Invariant($"{least.Share:0}% in chapter {least.Chapter} to {most.Share:0}% in chapter {most.Chapter}"), least.Share >= MinFirstTries && most.Share <= MaxFirstTries);
    }

    /// <summary>If a goal is met whatever the fights are like, it says nothing about them.</summary>
    private static Goal OtherFoes()
    {
        var (weak, strong) = (Share(WeakFoes), Share(StrongFoes));
        return new($"the same in the first days, with enemies at {WeakFoes}% of their strength, and at {StrongFoes}%", $"more than {MaxFirstTries}%, and less than {MinFirstTries}%",
            Invariant($"{weak:0}%, and {strong:0}%"), weak > MaxFirstTries && strong < MinFirstTries);

        static double Share(int force)
        {
            var wins = EconomyPage.Simulate(EconomyPage.TablesWith(force), count: 2, FirstDays).SelectMany(player => player.Wins).Where(win => win.Stage > StagesAround).ToList();
            return wins.Count == 0 ? 0 : 100.0 * wins.Count(win => win.Tries == 1) / wins.Count;
        }
    }

    private Goal FirstLoss()
    {
        var stages = players.Select(player => player.Losses.Select(loss => loss.Stage).DefaultIfEmpty(LastStage).First()).Order().ToList();
        // A few lucky ones may get further.
        int most = Most(stages.Count), latest = stages[most - 1];
        return new("a player's first lost fight", $"not before {Num(EarliestLoss)}, and by {Num(LatestLoss)} for {most} of {stages.Count}",
            $"{Num(stages[0])}, and {Num(latest)}", stages[0] >= EarliestLoss && latest <= LatestLoss);
    }

    private Goal AfterIt()
    {
        // A player whose first defeat comes late may have it at the end of an evening and continue the next day. So only the time spent in
        // the game counts.
        var minutes = players.Where(player => player.Losses.Count > 0)
            .Select(player => player.Played(player.Losses[0].At,
                player.Wins.Where(win => win.Stage == player.Losses[0].Stage).Select(win => win.At).DefaultIfEmpty(player.End).First()))
            .DefaultIfEmpty().Order().ToList();
        int most = Most(minutes.Count);
        var (usual, longest) = (minutes[most - 1], minutes[^1]);
        return new("what the defeat screen advises wins it, in time at the game", $"within {AfterLoss.Most} min for {most} of {minutes.Count}, {AfterLoss.All} min for everybody",
            Invariant($"within {usual:0.0} min for {most}, {longest:0.0} min for everybody"), usual <= AfterLoss.Most && longest <= AfterLoss.All);
    }

    private Goal Locked()
    {
        double locked = players.Sum(player => player.HoursLocked), beaten = players.Sum(player => player.HoursBeaten);
        double share = 100 * locked / Math.Max(1, locked + beaten);
        return new("hours of waiting in the story that are due to the level lock, all players together", $"{MaxLocked}% at most", Invariant($"{share:0}%"), share <= MaxLocked);
    }

    private Goal Standoffs()
    {
        var losses = ordinary.SelectMany(player => player.Losses).ToList();
        double share = 100.0 * losses.Count(loss => loss.Standing == FieldPlan.Positions) / Math.Max(1, losses.Count);
        return new("lost fights of the story in which all five still stand, all players together", $"{MaxStandoffs}% at most",
            Invariant($"{share:0}%"), share <= MaxStandoffs);
    }

    /// <summary>Each player's longest wait, for most players and for all of them.</summary>
    private Goal Wall(string what, PlayerHistory[] histories, int lastStage, (int Most, int All) longest, Func<(int Stage, double Since, double Hours), bool>? counts = null)
    {
        // Against much stronger enemies, no player gets that far.
        var walls = histories.Select(player => player.Waits(lastStage).Where(counts ?? (_ => true)).DefaultIfEmpty((Stage: 1, Since: 0, Hours: 0)).MaxBy(wait => wait.Hours))
            .OrderBy(wait => wait.Hours).ToList();
        int most = Most(walls.Count);
        double usual = walls[most - 1].Hours;
        var (stage, _, hours) = walls[^1];
        return new(what, $"{longest.Most} h at most for {most} of {walls.Count}, {longest.All} h for everybody",
            Invariant($"{usual:0} h for {most}, {hours:0} h for everybody, before {Num(stage)}"), Math.Round(usual) <= longest.Most && Math.Round(hours) <= longest.All);
    }

    /// <summary>Without long waits, the story must still last long enough.</summary>
    private Goal StoryLasts()
    {
        double day = players.Min(player => player.Wins.Count == LastStage ? player.Wins[^1].At : player.End) / SimulatedPlayer.Day;
        return new("the story lasts the fastest player", $"{Earliest} days at least", Invariant($"{day:0} days"), Math.Round(day) >= Earliest);
    }
}
