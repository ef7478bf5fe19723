using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>The history of one simulated player. Times are in minutes since he started.</summary>
internal sealed class PlayerHistory(PlayStyle style)
{
    /// <param name="Tries">The number of fights that he needed in this stage, with the last one.</param>
    public readonly record struct Win(int Stage, double At, int Tries);

    /// <param name="LivingHeroes">The number of his heroes who were alive when the fight ended. If there were any, the rounds had run out.</param>
    public readonly record struct Loss(int Stage, double At, int LivingHeroes);

    /// <summary>Something that he met for the first time.</summary>
    public readonly record struct Novelty(double At, string What);

    /// <summary>The player's state at one moment, and everything he had earned until then. Gear, runes and heroes are those of his team.</summary>
    /// <param name="Stage">The next stage of the story.</param>
    /// <param name="Floor">The highest floor of the tower that he has won.</param>
    /// <param name="Realms">The number of stages that he has won in the realms (幻境).</param>
    public sealed record Snapshot(
        double At, int Stage, int Floor, int Realms, int PlayerLevel, Squad Team, double GearGrade, double GearStar,
        double GearRank, double RuneQuality,
        int Talents, int Awakenings, int BeastLevels, Dictionary<(E_SYSTEM_TYPE Source, int Item), long> Earned);

    /// <summary>A hero whom the player has summoned.</summary>
    /// <param name="TeamWithout">The same team, but one of the first five heroes has his place.</param>
    public sealed record SummonedHero(string Name, bool IsInTeam, Squad Team, Squad TeamWithout);

    /// <summary>The first fight in a stage, won or lost.</summary>
    public sealed record FirstTry(double At, Squad Team);

    public PlayStyle Style => style;

    /// <summary>The fights of the story that he won.</summary>
    public readonly List<Win> Wins = [];

    /// <summary>The fights of the story that he lost.</summary>
    public readonly List<Loss> Losses = [];

    public readonly List<Novelty> Novelties = [];

    /// <summary>One every ten minutes in the first hour, then one a day.</summary>
    public readonly List<Snapshot> Snapshots = [];

    /// <summary>By stage of the story.</summary>
    public readonly Dictionary<int, FirstTry> FirstTries = [];

    /// <summary>His team whenever its level had risen, and after each session.</summary>
    public readonly List<(double At, Squad Team)> Teams = [];

    /// <summary>By day: the minutes of taps and fights that brought something. Waiting and lost fights don't count.</summary>
    public readonly List<double> WorthwhileMinutes = [];

    /// <summary>How many of an item he got in a feature.</summary>
    public readonly Dictionary<(E_SYSTEM_TYPE Source, int Item), long> Earned = [];

    /// <summary>How many he spent, by item.</summary>
    public readonly Dictionary<int, long> Spent = [];

    /// <summary>The ids of the tasks whose rewards he has claimed.</summary>
    public readonly HashSet<int> ClaimedTasks = [];

    /// <summary>Everything that he has done and that the server has counted for tasks.</summary>
    public readonly HashSet<E_TASK_TARGET> CountedTargets = [];

    /// <summary>Hours between the sessions in which the next stage of the story was locked, because his level was too low.</summary>
    public double HoursLocked;

    /// <summary>Hours between the sessions in which the next stage of the story was too strong for him.</summary>
    public double HoursBeaten;

    /// <summary>The times when the player was offline.</summary>
    public readonly List<(double From, double To)> Rests = [];

    /// <summary>The best hero whom he summoned on the first evening.</summary>
    public SummonedHero? BestSummon;

    /// <summary>When the last day ended.</summary>
    public double End;

    /// <summary>The minutes spent in the game between two times.</summary>
    public double MinutesPlayed(double from, double to)
    {
        double rested = Rests.Where(rest => rest.From >= from && rest.To <= to).Sum(rest => rest.To - rest.From);
        return to - from - rested;
    }

    /// <summary>The first snapshot from this minute on, or the last one of all.</summary>
    public Snapshot SnapshotAt(double minute) => Snapshots.Find(snapshot => snapshot.At >= minute) ?? Snapshots[^1];

    /// <summary>The hours from each win to the next. A stage that he hasn't won by the end counts as well.</summary>
    public IEnumerable<(int Stage, double Since, double Hours)> Waits(int lastStage)
    {
        foreach (var (before, win) in Wins.Zip(Wins.Skip(1)))
            yield return (win.Stage, before.At, (win.At - before.At) / 60);
        var lastWin = Wins[^1];
        if (lastWin.Stage < lastStage) yield return (lastWin.Stage + 1, lastWin.At, (End - lastWin.At) / 60);
    }
}

/// <summary>Up to five heroes as they fight, from the front to the back, and the divine beast (神兽) that helps them.</summary>
internal sealed record Squad(IReadOnlyList<RoleInfo> Heroes, RoleInfo? Beast)
{
    // Calculated once for each new squad. A copy made with "with" keeps the values of the original, even if it has other heroes.
    public double Level { get; } = Heroes.Select(hero => hero.m_level).DefaultIfEmpty().Average();
    public double Star { get; } = Heroes.Select(hero => hero.m_star).DefaultIfEmpty().Average();
    public double Power { get; } = Heroes.Sum(hero => hero.roleCE);

    /// <param name="formation">The index of the formation, which decides on which seats the heroes stand.</param>
    public LineUpOnField OnField(int formation = 0)
    {
        var side = LineUpOnField.ByPosition([.. Heroes.Select(FighterBuild.Of)], formation);
        if (Beast != null) side.AddBeast(Beast);
        return side;
    }
}
