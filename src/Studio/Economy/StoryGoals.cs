using Toybox.Battle;
using Toybox.Config;
using static System.FormattableString;
using static Toybox.Studio.EconomyGoals;

namespace Toybox.Studio;

/// <summary>
/// Goals for the story: fights must be challenging, but a player who reacts to a defeat must soon win. A "wall" is a stage that a player can't win
/// for a long time.
/// </summary>
/// <param name="casualPlayers">Players who don't summon heroes.</param>
internal sealed class StoryGoals(CfgMgr cfg, PlayerHistory[] players, PlayerHistory[] casualPlayers)
{
    private const int FirstDays = 3;

    /// <summary>How many days the story must last for every player.</summary>
    private const int MinDaysOfStory = 26;

    /// <summary>The longest allowed walls in hours, for most players and for all of them.</summary>
    private static readonly (int Most, int All) WallOfFirstDays = (24, 48), WallOfMonth = (72, 120), WallOfLastChapter = (60, 120),
        WallOfCasualPlayers = (48, 72);

    /// <summary>In percent of the lost fights. A fight in which no fighter dies teaches the player nothing, and looks as if he had won.</summary>
    private const int MaxLostWithoutDeath = 10;

    /// <summary>
    /// The percentage of waiting hours in which the player's level is too low for the stage. A lower value would only be possible with longer waits.
    /// </summary>
    private const int MaxLockedHours = 55;

    /// <summary>The strengths of enemies, in percent, at which the goals for the first tries must be missed.</summary>
    private const int WeakEnemies = 20, StrongEnemies = 700;

    /// <summary>The percentage of stages that are won at the first try.</summary>
    private const int MinWonAtOnce = 50, MaxWonAtOnce = 90;

    /// <summary>The stage of the first defeat: after the tutorial, but early enough that little is lost.</summary>
    private const int EarliestLoss = 9, LatestLoss = 18;

    /// <summary>The minutes from the first defeat to the win in that stage, for most players and for all of them.</summary>
    private static readonly (int Most, int All) MaxMinutesAfterLoss = (5, 15);

    /// <summary>How useful the best hero of the first evening is, is tested on this many stages before and after the player's own.</summary>
    private const int StagesAround = 12, FightsPerStage = 10;

    private readonly BattleTables fights = new(cfg);
    private readonly PlayerHistory[] ordinary = Array.FindAll(players, player => player.Style == PlayStyle.Ordinary);

    private int LastStage => cfg.mapCfg.cfgData.Count;

    public IEnumerable<Goal> Measure() =>
    [
        BestSummon(), WonAtOnce(), WonAtOnceWithOtherEnemies(), FirstLoss(), WinAfterFirstLoss(), LostWithoutDeath(), LockedHours(),
        Wall($"longest wall in the first {FirstDays} days", ordinary, WallOfFirstDays, wait => wait.Since < FirstDays * SimulatedPlayer.Day),
        Wall("longest wall in the first month", ordinary, WallOfMonth),
        Wall("longest wall of the last chapter", ordinary, WallOfLastChapter,
            wait => cfg.mapCfg[wait.Stage].chapter == cfg.mapCfg[LastStage].chapter),
        Wall("longest wall in the first week without summoning", casualPlayers, WallOfCasualPlayers),
        LengthOfStory(),
    ];

    /// <summary>The stage as players know it, such as 2-5.</summary>
    private string StageName(int stage) => cfg.mapCfg[stage].num;

    /// <summary>The best hero of the first evening must be worth his place in the team.</summary>
    private Goal BestSummon()
    {
        const double NotInTeam = -100; // worse than any gain
        int most = MostOf(players.Length);
        var (gain, winsWith, winsWithout, summoned) = players.AsParallel().Select(player =>
        {
            var summoned = player.BestSummon!;
            int stage = player.SnapshotAt(SimulatedPlayer.FirstHour).Stage;
            double winsWith = WinPercentAround(stage, summoned.Team), winsWithout = WinPercentAround(stage, summoned.TeamWithout);
            return (Gain: summoned.IsInTeam ? winsWith - winsWithout : NotInTeam, winsWith, winsWithout, summoned);
        }).OrderByDescending(player => player.Gain).ElementAt(most - 1);
        string measured = summoned.IsInTeam
            ? Invariant($"{summoned.Name} does, {winsWithout:0}% of the fights around his stage become {winsWith:0}%")
            : $"{summoned.Name} stays on the bench";
        return new("the first evening's best draw, brought to the team's level",
            $"takes a starter's place, and the team wins more, for {most} of {players.Length}", measured, gain > 0);
    }

    private double WinPercentAround(int stage, Squad team)
    {
        var stages = Enumerable.Range(Math.Max(1, stage - StagesAround), 2 * StagesAround);
        return 100 * stages.Average(near => Enumerable.Range(1, FightsPerStage).Average(seed => IsWon(team, near, (ulong)seed) ? 1.0 : 0));
    }

    private bool IsWon(Squad team, int stage, ulong seed)
    {
        var fight = new Fight(new()
        {
            Tables = fights, OwnSide = team.OnField(), Waves = EnemyWaves.Of(cfg, cfg.mapCfg[stage].enemy_info), Seed = seed,
            MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story),
        });
        fight.Start();
        return fight.RunToEnd()!.IsWin;
    }

    private static double PercentWonAtOnce(IReadOnlyCollection<PlayerHistory.Win> wins) => 100.0 * wins.Count(win => win.Tries == 1) / wins.Count;

    private Goal WonAtOnce()
    {
        var chapters = players.SelectMany(player => player.Wins).GroupBy(win => cfg.mapCfg[win.Stage].chapter).Where(wins => wins.Key > 1)
            .Select(wins => (Percent: PercentWonAtOnce([.. wins]), Chapter: wins.Key))
            // Against much stronger enemies, no player gets that far.
            .DefaultIfEmpty((Percent: 0, Chapter: 2)).ToList();
        var (hardest, easiest) = (chapters.Min(), chapters.Max());
        return new("stages won at the first try, all players together, in each chapter from 2 on", $"{MinWonAtOnce} to {MaxWonAtOnce}%",
            Invariant($"{hardest.Percent:0}% in chapter {hardest.Chapter} to {easiest.Percent:0}% in chapter {easiest.Chapter}"),
            hardest.Percent >= MinWonAtOnce && easiest.Percent <= MaxWonAtOnce);
    }

    /// <summary>Tests the goal above: it must be missed when the enemies are much too weak or much too strong.</summary>
    private static Goal WonAtOnceWithOtherEnemies()
    {
        double weak = Measure(WeakEnemies), strong = Measure(StrongEnemies);
        return new($"the same in the first days, with enemies at {WeakEnemies}% of their strength, and at {StrongEnemies}%",
            $"more than {MaxWonAtOnce}%, and less than {MinWonAtOnce}%",
            Invariant($"{weak:0}%, and {strong:0}%"), weak > MaxWonAtOnce && strong < MinWonAtOnce);

        static double Measure(int force)
        {
            const int LastStageOfChapter1 = 12;
            var wins = EconomyPage.Simulate(EconomyPage.TablesWith(force), players: 2, FirstDays).SelectMany(player => player.Wins)
                .Where(win => win.Stage > LastStageOfChapter1).ToList();
            return wins.Count == 0 ? 0 : PercentWonAtOnce(wins);
        }
    }

    private Goal FirstLoss()
    {
        var stages = players.Select(player => player.Losses.Count > 0 ? player.Losses[0].Stage : LastStage).Order().ToList();
        // A few lucky players may get further.
        int most = MostOf(stages.Count), latest = stages[most - 1];
        return new("a player's first lost fight", $"not before {StageName(EarliestLoss)}, and by {StageName(LatestLoss)} for {most} of {stages.Count}",
            $"{StageName(stages[0])}, and {StageName(latest)}", stages[0] >= EarliestLoss && latest <= LatestLoss);
    }

    private Goal WinAfterFirstLoss()
    {
        var minutes = players.Where(player => player.Losses.Count > 0).Select(MinutesFromFirstLossToWin).DefaultIfEmpty().Order().ToList();
        int most = MostOf(minutes.Count);
        var (usual, longest) = (minutes[most - 1], minutes[^1]);
        return new("what the defeat screen advises wins it, in time at the game",
            $"within {MaxMinutesAfterLoss.Most} min for {most} of {minutes.Count}, {MaxMinutesAfterLoss.All} min for everybody",
            Invariant($"within {usual:0.0} min for {most}, {longest:0.0} min for everybody"),
            usual <= MaxMinutesAfterLoss.Most && longest <= MaxMinutesAfterLoss.All);
    }

    /// <summary>
    /// Only the time spent in the game counts, because a player whose first defeat comes at the end of an evening continues the next day.
    /// </summary>
    private static double MinutesFromFirstLossToWin(PlayerHistory player)
    {
        var loss = player.Losses[0];
        double wonAt = player.Wins.Where(win => win.Stage == loss.Stage).Select(win => win.At).FirstOrDefault(player.End);
        return player.MinutesPlayed(loss.At, wonAt);
    }

    private Goal LockedHours()
    {
        double locked = players.Sum(player => player.HoursLocked), beaten = players.Sum(player => player.HoursBeaten);
        double percent = 100 * locked / Math.Max(1, locked + beaten);
        return new("hours of waiting in the story that are due to the level lock, all players together", $"{MaxLockedHours}% at most",
            Invariant($"{percent:0}%"), percent <= MaxLockedHours);
    }

    private Goal LostWithoutDeath()
    {
        var losses = ordinary.SelectMany(player => player.Losses).ToList();
        double percent = 100.0 * losses.Count(loss => loss.LivingHeroes == FieldPlan.Positions) / Math.Max(1, losses.Count);
        return new("lost fights of the story in which all five still stand, all players together", $"{MaxLostWithoutDeath}% at most",
            Invariant($"{percent:0}%"), percent <= MaxLostWithoutDeath);
    }

    /// <summary>Limits each player's longest wait for a win.</summary>
    /// <param name="maxHours">For most players, and for all of them.</param>
    /// <param name="counts">Which waits count; by default all.</param>
    private Goal Wall(string what, PlayerHistory[] histories, (int Most, int All) maxHours,
        Func<(int Stage, double Since, double Hours), bool>? counts = null)
    {
        var walls = histories.Select(LongestWait).OrderBy(wait => wait.Hours).ToList();
        int most = MostOf(walls.Count);
        double usual = walls[most - 1].Hours;
        var (stage, _, longest) = walls[^1];
        return new(what, $"{maxHours.Most} h at most for {most} of {walls.Count}, {maxHours.All} h for everybody",
            Invariant($"{usual:0} h for {most}, {longest:0} h for everybody, before {StageName(stage)}"),
            Math.Round(usual) <= maxHours.Most && Math.Round(longest) <= maxHours.All);

        (int Stage, double Since, double Hours) LongestWait(PlayerHistory player) =>
            player.Waits(LastStage).Where(counts ?? (_ => true))
                // Against much stronger enemies, no player gets as far as the last chapter.
                .DefaultIfEmpty((Stage: 1, Since: 0, Hours: 0)).MaxBy(wait => wait.Hours);
    }

    /// <summary>Although there are no long waits, the story must last long enough.</summary>
    private Goal LengthOfStory()
    {
        double days = players.Min(player => player.Wins.Count == LastStage ? player.Wins[^1].At : player.End) / SimulatedPlayer.Day;
        return new("the story lasts the fastest player", $"{MinDaysOfStory} days at least", Invariant($"{days:0} days"),
            Math.Round(days) >= MinDaysOfStory);
    }
}
