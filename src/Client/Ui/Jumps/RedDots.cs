using System.Reflection;

namespace Toybox.Client;

/// <summary>The places in the hub that can show a red dot.</summary>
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
/// A rule for a red dot. Put it on a public static method that returns <c>bool</c> from cached data, or <c>Task&lt;bool&gt;</c> after
/// asking the server. A dot is shown when any of its rules returns true; a rule is checked only while all its features are unlocked.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RedDotAttribute(Dot dot, params E_SYSTEM_TYPE[] features) : Attribute
{
    public Dot Dot => dot;
    public E_SYSTEM_TYPE[] Features => features;

    /// <summary>Whether the result can change with time alone. It is then checked every second.</summary>
    public bool ByClock { get; init; }
}

/// <summary>The red dots of the hub, calculated from the rules of all features.</summary>
public sealed class RedDots
{
    /// <summary>A marked method: it either checks cached data or asks the server, so one of the two functions is null.</summary>
    private sealed record Rule(RedDotAttribute Mark, string Name, Func<bool>? CheckCache, Func<Task<bool>>? AskServer)
    {
        public bool IsUnlocked => Array.TrueForAll(Mark.Features, static feature => UsefulStuff.checkOpen((int)feature));
    }

    private enum Events { Changed }

    // The classes can't change while the program runs.
    private static readonly Lazy<Rule[]> Rules = new(Collect);

    private readonly HashSet<Rule> lit = [];
    private Task asking = Task.CompletedTask;

    public static RedDots Current => GameContext.Current.Get<RedDots>();

    /// <summary>The event that <see cref="Changed"/> sends.</summary>
    public static Enum ChangedEvent => Events.Changed;

    /// <summary>Call this when a feature's state has changed, so that the hub checks the rules again.</summary>
    public static void Changed() => EventMgr.Ins.Send(Events.Changed);

    /// <summary>Collects the rules before the hub needs them. Can be called on any thread.</summary>
    public static void FindRules() => _ = Rules.Value;

    public bool IsLit(Dot dot) => lit.Any(rule => rule.Mark.Dot == dot);

    /// <summary>Checks the rules that use cached data. An exception in one rule is logged: its dot stays as it was.</summary>
    /// <param name="onlyByClock">Leaves out the rules whose result can't change with time alone.</param>
    public void Check(bool onlyByClock = false)
    {
        foreach (var rule in Rules.Value)
        {
            if (rule.CheckCache == null || (onlyByClock && !rule.Mark.ByClock)) continue;
            Guard.Run(rule.Name, () => Set(rule, rule.IsUnlocked && rule.CheckCache()));
        }
    }

    /// <summary>
    /// Checks the rules that ask the server. While a check is running, returns the same task. If one rule fails, the task fails, but the other
    /// rules still set their dots.
    /// </summary>
    public Task Ask()
    {
        if (asking.IsCompleted) asking = GameTask.WhenAll(Rules.Value.Where(static rule => rule.AskServer != null).Select(Ask));
        return asking;
    }

    private async Task Ask(Rule rule) => Set(rule, rule.IsUnlocked && await rule.AskServer!());

    private void Set(Rule rule, bool isLit)
    {
        if (isLit) lit.Add(rule);
        else lit.Remove(rule);
    }

    private static Rule[] Collect() =>
    [
        .. from type in typeof(RedDots).Assembly.GetTypes()
           from method in type.GetMethods(BindingFlags.Public | BindingFlags.Static | BindingFlags.DeclaredOnly)
           let mark = method.GetCustomAttribute<RedDotAttribute>(inherit: false)
           where mark != null
           select method.ReturnType == typeof(bool)
               ? new Rule(mark, method.Name, method.CreateDelegate<Func<bool>>(), AskServer: null)
               : new Rule(mark, method.Name, CheckCache: null, method.CreateDelegate<Func<Task<bool>>>()),
    ];
}
