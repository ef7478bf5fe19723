namespace Toybox.Config;

/// <summary>
/// The lengths of the fighters' animations and the times of their hits. Both the models' animation and the rules of a fight use these
/// clips, so their times always match.
/// </summary>
public static class ClipTimes
{
    public const string Wait = "Wait", Run = "Jump", Return = "JumpB";

    // Times are in seconds. An event calls the method of its name on the model's component, which is RoleModControl in the client. Events
    // without such a method are only read here, for the rules. The events "OnHit" are numbered from 1.
    public static readonly Clip[] Fighter =
    [
        new(Wait, 2.1, Loop: true),
        Once("Show", 1.2, At(1.2, "OnFinish")),
        Once("BeAttack", .30, At(.30, "OnFinish")),
        new(Run, .32, Loop: true, At(.02, "OnRun")),
        Once(Return, .40, At(.02, "OnEnd")),
        Strike("Attack", length: .75, hits: .32),
        Strike("Skill01", .75, .32),
        Strike("Shoot", .80, .42),
        Strike("Shoot2", .98, .42, .60),
        Strike("Shoot3", 1.16, .42, .60, .78),
        Strike("Cast", 1.10, .72),
        Once("Ultimate", 1.70, At(0, "OnStart"), At(.05, "OnBlack"), At(1.14, "OnHit", 1), At(1.70, "OnFinish")),
        new("Death", 2.2, Loop: false, At(1.2, "MoveDown"), At(2.2, "OnDeathFinish")),
        new("Victory", .9, Loop: true) { LoopFrom = .44 },
    ];

    private static readonly Dictionary<string, ClipTiming> Timings = Fighter.ToDictionary(clip => clip.Name, clip => new ClipTiming(clip));

    /// <summary>The times of an animation; null when fighters don't have it.</summary>
    public static ClipTiming? Find(string name) => Timings.GetValueOrDefault(name);

    private static ClipEvent At(double time, string method, int? argument = null) => new(time, method, argument);

    /// <summary>Played once, then the fighter waits again.</summary>
    private static Clip Once(string name, double length, params ClipEvent[] events) => new(name, length, Loop: false, events) { Next = Wait };

    /// <summary>An attack: begins, hits once or several times, and ends.</summary>
    private static Clip Strike(string name, double length, params double[] hits) =>
        Once(name, length, [At(0, "OnStart"), .. hits.Select((hit, i) => At(hit, "OnHit", i + 1)), At(length, "OnFinish")]);
}

/// <summary>The moments of a clip that a fight needs, in milliseconds from its start.</summary>
public sealed class ClipTiming(Clip clip)
{
    public readonly int Length = Ms(clip.Length);
    public readonly int[] Hits = [.. clip.Events.Where(e => e.Method == "OnHit").Select(e => Ms(e.Time))];
    /// <summary>
    /// The start of the action, the moment at which the field goes dark for an ultimate, and the end; -1 when the clip has no such moment.
    /// </summary>
    public readonly int Start = Moment(clip, "OnStart"), Black = Moment(clip, "OnBlack"), Finish = Moment(clip, "OnFinish");

    private static int Ms(double seconds) => (int)Math.Round(seconds * 1000);

    private static int Moment(Clip clip, string method)
    {
        int index = Array.FindIndex(clip.Events, e => e.Method == method);
        return index < 0 ? -1 : Ms(clip.Events[index].Time);
    }
}
