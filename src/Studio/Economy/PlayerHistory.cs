using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>The history of one simulated player. Times are in minutes since he started.</summary>
internal sealed class PlayerHistory(PlayStyle style)
{
    public readonly record struct Win(int Stage, double At, int Tries);

    /// <param name="Standing">The number of his heroes who were alive when the fight ended. If there were any, the rounds had run out.</param>
    public readonly record struct Loss(int Stage, double At, int Standing);

    /// <summary>Something that he met for the first time.</summary>
    public readonly record struct Novelty(double At, string What);

    /// <summary>The player's state at one moment, and everything he had earned until then.</summary>
    public sealed record Look(
        double At, int Stage, int Floor, int Realms, int PlayerLevel, Squad Team, double GearGrade, double GearStar,
        double GearRank, double RuneQuality,
        int Talents, int Awakenings, int BeastLevels, Dictionary<(E_SYSTEM_TYPE Source, int Item), long> Earned);

    /// <summary>The best hero of the first evening: whether he fights, and the team with him and with a starter in his place.</summary>
    public sealed record Draw(string Name, bool IsChosen, Squad With, Squad Without);

    public sealed record Arrival(double At, Squad Team);

    public PlayStyle Style => style;

    public readonly List<Win> Wins = [];

    /// <summary>The fights of the story that he lost.</summary>
    public readonly List<Loss> Losses = [];

    public readonly List<Novelty> Novelties = [];
    public readonly List<Look> Looks = [];

    /// <summary>The first try of each stage of the story.</summary>
    public readonly Dictionary<int, Arrival> Arrivals = [];

    /// <summary>His team whenever its level had risen, and after each session.</summary>
    public readonly List<(double At, Squad Team)> Teams = [];

    /// <summary>By day: the minutes of taps and fights that brought something. Waiting and lost fights don't count.</summary>
    public readonly List<double> WorthwhileMinutes = [];

    public readonly Dictionary<(E_SYSTEM_TYPE Source, int Item), long> Earned = [];
    public readonly Dictionary<int, long> Spent = [];
    public readonly HashSet<int> ClaimedTasks = [];
    public readonly HashSet<E_TASK_TARGET> Deeds = [];

    /// <summary>
    /// Time between the sessions: the hours in which his level was too low for the next story stage, and those in which the stage was too
    /// strong for him.
    /// </summary>
    public double HoursLocked, HoursBeaten;

    /// <summary>The times when the player was offline.</summary>
    public readonly List<(double From, double To)> Rests = [];

    public Draw? BestDraw;

    /// <summary>When the last day ended.</summary>
    public double End;

    /// <summary>The minutes spent in the game between two times.</summary>
    public double Played(double from, double to) => to - from - Rests.Where(rest => rest.From >= from && rest.To <= to).Sum(rest => rest.To - rest.From);

    public Look LookAt(double minute) => Looks.Find(look => look.At >= minute) ?? Looks[^1];

    /// <summary>The hours from each win to the next. A stage that he hasn't won by the end counts as well.</summary>
    public IEnumerable<(int Stage, double Since, double Hours)> Waits(int lastStage)
    {
        foreach (var (before, win) in Wins.Zip(Wins.Skip(1)).Take(lastStage - 1)) yield return (win.Stage, before.At, (win.At - before.At) / 60);
        if (Wins[^1].Stage < lastStage) yield return (Wins[^1].Stage + 1, Wins[^1].At, (End - Wins[^1].At) / 60);
    }
}

/// <summary>Up to five heroes as they fight, the front first, and the beast that goes along.</summary>
internal sealed record Squad(IReadOnlyList<RoleInfo> Heroes, RoleInfo? Beast)
{
    public double Level { get; } = Heroes.Select(hero => hero.m_level).DefaultIfEmpty().Average();
    public double Star { get; } = Heroes.Select(hero => hero.m_star).DefaultIfEmpty().Average();
    public double Power { get; } = Heroes.Sum(hero => hero.roleCE);

    public LineUpOnField OnField(int formation = 0)
    {
        var side = LineUpOnField.ByPosition([.. Heroes.Select(FighterBuild.Of)], formation);
        if (Beast != null) side.AddBeast(Beast);
        return side;
    }
}
