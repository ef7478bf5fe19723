using System.Reflection;

namespace Toybox.Client;

/// <summary>The places of the hub that can carry a red dot.</summary>
public enum Dot
{
    // Houses
    Summon, Shop, HeroHall, Beast, Arena, Tower, Adventure, Resonance,

    // Buttons
    Mail, Friend, Rank, Bag, Task, Online, Road, Event, Rent, Chat,

    // Tabs, and the buttons of the story page
    Story, Heroes, Milestones, Dispatch,
}

/// <summary>
/// A rule for a red dot, on a public static method that answers <c>bool</c> from the caches, or <c>Task&lt;bool&gt;</c> after
/// asking the server. A dot is lit when any of its rules says so; a rule counts only while all its features are open.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RedDotAttribute(Dot dot, params E_SYSTEM_TYPE[] features) : Attribute
{
    public Dot Dot => dot;
    public E_SYSTEM_TYPE[] Features => features;

    /// <summary>The answer changes with the time alone, so it is looked at every second.</summary>
    public bool ByClock { get; init; }
}

/// <summary>The red dots of the hub, worked out from the rules that the features state.</summary>
public sealed class RedDots
{
    private sealed record Rule(RedDotAttribute Mark, string Name, Func<bool>? Look, Func<Task<bool>>? Ask)
    {
        public bool IsOpen => Array.TrueForAll(Mark.Features, static feature => UsefulStuff.checkOpen((int)feature));
    }

    private enum News { Changed }

    // The program doesn't change while it runs.
    private static readonly Lazy<Rule[]> Rules = new(Collect);

    private readonly HashSet<Rule> lit = [];
    private Task asking = Task.CompletedTask;

    public static RedDots Current => GameContext.Current.Get<RedDots>();

    /// <summary>The event that <see cref="Changed"/> sends.</summary>
    public static Enum ChangedEvent => News.Changed;

    /// <summary>A feature's state has changed: the hub looks at its rules again.</summary>
    public static void Changed() => EventMgr.Ins.Send(News.Changed);

    /// <summary>Looks for the rules before the hub needs them; on any thread.</summary>
    public static void FindRules() => _ = Rules.Value;

    public bool IsLit(Dot dot) => lit.Any(rule => rule.Mark.Dot == dot);

    public void Look(bool onlyByClock = false)
    {
        foreach (var rule in Rules.Value)
            if (rule.Look is { } look && (rule.Mark.ByClock || !onlyByClock))
                Guard.Run(rule.Name, () => Set(rule, rule.IsOpen && look()));
    }

    /// <summary>Asks the server; joins the questions that are still on their way.</summary>
    public Task Ask() => asking.IsCompleted ? asking = GameTask.WhenAll(Rules.Value.Where(static rule => rule.Ask != null).Select(Ask)) : asking;

    private async Task Ask(Rule rule) => Set(rule, rule.IsOpen && await rule.Ask!());

    private void Set(Rule rule, bool isLit)
    {
        if (isLit) lit.Add(rule);
        else lit.Remove(rule);
    }

    private static Rule[] Collect() =>
    [
        .. from type in typeof(RedDots).Assembly.GetTypes()
           from method in type.GetMethods(BindingFlags.Public | BindingFlags.Static | BindingFlags.DeclaredOnly)
           let mark = method.GetCustomAttribute<RedDotAttribute>(false)
           where mark != null
           select method.ReturnType == typeof(bool)
               ? new Rule(mark, method.Name, method.CreateDelegate<Func<bool>>(), null)
               : new Rule(mark, method.Name, null, method.CreateDelegate<Func<Task<bool>>>()),
    ];
}
