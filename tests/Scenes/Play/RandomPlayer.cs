using System.Numerics;
using System.Reflection;
using Toybox.Client;
using Toybox.Engine;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Taps through the game at random, like a curious child. It prefers elements that it has rarely tapped, and those that led to such
/// elements before. Meanwhile the server is sometimes slow or stopped, and days end. The run fails if the player gets stuck, if the game logs
/// an error, if memory grows, or if the second tap of a double tap hits another element than the first.
/// </summary>
/// <param name="getProgram">Returns the running program.</param>
/// <param name="restart">Restarts the program after the player has closed it.</param>
internal sealed class RandomPlayer(Func<GameProgram> getProgram, Action restart, ulong seed)
{
    // Seconds away from the hub (the main screen): after the first limit the player only tries to return, and if that takes longer than the
    // second one, he counts as stuck.
    private const double LongestTrip = 150, LongestWayBack = 1200;

    private const double SecondsBetweenShortcuts = 180;
    private const int MaxFailedShortcuts = 8;

    // Caches keep growing as long as new screens and heroes appear.
    private const long MaxGrowthMb = 100;

    // Parts of the names of buttons that lead back.
    private static readonly string[] ExitNames = ["close", "back", "return", "cancel", "exit", "skip"];

    // Ids of other players, and texts that careless code can't handle.
    private static readonly string[] TextsToType = ["", " ", "8001", "100007", "-1", "你好", "[b]<b>{0}%s\\\"", "😀", new('长', 300)];

    private readonly Dice dice = new(seed);

    /// <summary>How often each target was tapped. The names are those of <see cref="NameOf"/>.</summary>
    private readonly Dictionary<string, int> tapCounts = [];

    /// <summary>For each target: the highest appeal of the targets that the player found after he last tapped it.</summary>
    private readonly Dictionary<string, double> appealBehind = [];
    private readonly HashSet<Type> reachedScreens = [];

    /// <summary>The last steps, for the message of a failure.</summary>
    private readonly Queue<string> lastSteps = [];
    private string? lastTarget;

    // In seconds of game time since the start.
    private double now, lastAtHub, nextOutage, nextMidnight, nextShortcut;

    /// <summary>When the server starts again; null while it is running.</summary>
    private double? outageEnds;
    private int touches, doubleTaps, outages, midnights, restarts, shortcuts, failedShortcuts;

    private GameProgram Program => getProgram();
    private TouchSimulator Finger => new(Pass);
    private bool IsHeadingBack => now - lastAtHub > LongestTrip;

    /// <exception cref="InvalidOperationException">The player is stuck, an error was logged, or memory has grown.</exception>
    public void Wander(double minutes)
    {
        double seconds = minutes * 60;
        (nextOutage, nextMidnight) = (dice.Range(60, 400), dice.Range(60, 400));
        PlayUntil(seconds / 2);
        long halfway = UsedMegabytes();
        PlayUntil(seconds);
        Program.Host.Context.Get<NetworkSettings>().Lag = 0;
        long atEnd = UsedMegabytes();
        Console.WriteLine($"{touches} touches on {tapCounts.Count} targets in {minutes} minutes, with {doubleTaps} double taps, {outages} outages, "
            + $"{midnights} midnights, {shortcuts} shortcuts and {restarts} restarts; memory {halfway} MB halfway, then {atEnd} MB");
        Console.WriteLine("Never reached: " + string.Join(" ", AllScreens().Except(reachedScreens).Select(static type => type.Name).Order()));
        if (atEnd - halfway > MaxGrowthMb) throw new InvalidOperationException($"Memory has grown from {halfway} MB to {atEnd} MB.");
    }

    /// <summary>Continues until this time is over, the server is running and the player is at the hub.</summary>
    private void PlayUntil(double end)
    {
        while (true)
        {
            if (Program.IsOver)
            {
                restart();
                (outageEnds, restarts) = (null, restarts + 1);
            }
            if (Program.Host.Run(IsAtHub))
            {
                lastAtHub = now;
                if (now > end && outageEnds == null) return;
                if (now > nextShortcut && outageEnds == null && Program.Host.Run(Shortcut.AreOpen)) TakeShortcut();
            }
            if (now - lastAtHub > LongestTrip + LongestWayBack) throw Failure("There is no way back to the hub.");
            DisturbServer();
            var host = Program.Host;
            var stage = host.Run(static () => UiStage.Current);
            if (host.Run(Touch) is { } first)
            {
                Note("second tap");
                Pass(dice.Range(20, 200));
                // If the game was restarted between the two taps, it can't know about the first one.
                bool isSameGame = Program.Host.Run(static () => UiStage.Current) == stage;
                var second = Program.Host.Run(() => TapAndFindTarget(first.At));
                if (isSameGame && second != null && !IsSame(first.Element, second))
                    throw Failure($"The second half of a double tap on {first.Name} has reached {second.Path}.");
                doubleTaps++;
            }
            // Usually the player looks for a moment, but sometimes he pauses or is very fast.
            Pass(dice.Range(0, 12) switch { 0 => 4000, 1 => dice.Range(20, 200), _ => dice.Range(300, 900) });
            if (host.Log.Errors.FirstOrDefault() is { } error) throw Failure("The game has logged an error: " + error);
        }
    }

    /// <summary>Takes the shortcuts in turn. A window that pops up may block one of them, but not again and again.</summary>
    private void TakeShortcut()
    {
        // The town can't be tapped while it loads. Also, the hub may only be visible for a moment, on the way to another screen.
        Program.Host.Context.Get<NetworkSettings>().Lag = 0;
        Pass(3000);
        if (Program.IsOver || !Program.Host.Run(IsAtHub)) return;
        // With another seed, the player begins with another shortcut.
        int index = (int)((seed + (ulong)shortcuts) % (ulong)Shortcut.All.Length);
        var shortcut = Shortcut.All[index];
        Note("shortcut to " + shortcut.Screen.Name);
        try
        {
            shortcut.Take(Program);
            (shortcuts, failedShortcuts, nextShortcut) = (shortcuts + 1, 0, now + SecondsBetweenShortcuts);
        }
        catch (TimeoutException e)
        {
            if (++failedShortcuts == MaxFailedShortcuts) throw Failure($"There is no way to {shortcut.Screen.Name}: {e.Message}");
        }
        // What the player finds now isn't behind his last target.
        lastTarget = null;
    }

    /// <summary>Sometimes makes the server slow, stops it, starts it again, or lets a day end.</summary>
    private void DisturbServer()
    {
        if (dice.Range(0, 150) == 0)
        {
            // Half of these times, the server becomes fast again.
            double lag = dice.Range(0, 2) * dice.Range(100, 1500) / 1000.0;
            Note($"replies take {lag} s");
            Program.Host.Context.Get<NetworkSettings>().Lag = lag;
        }
        if (Program.Server is not { } server) return;
        if (now > outageEnds)
        {
            Note("server start");
            server.Start().GetAwaiter().GetResult();
            outageEnds = null;
        }
        else if (outageEnds == null && now > nextOutage)
        {
            Note("server stop");
            server.Stop();
            // Most outages are short and come in groups. They end before the dialog about the lost connection covers the screen.
            bool isShort = dice.Range(0, 8) > 0;
            if (isShort) (outageEnds, nextOutage) = (now + 2.5, now + dice.Range(6, 15));
            else (outageEnds, nextOutage) = (now + dice.Range(4, 20), now + dice.Range(120, 600));
            outages++;
        }
        if (now < nextMidnight) return;
        Note("midnight");
        var untilMidnight = TimeSpan.FromDays(1) - (DateTimeOffset.Now + server.ClockOffset).TimeOfDay;
        // To midnight itself, or to ten in the morning.
        Program.MoveClocks(untilMidnight + TimeSpan.FromHours(dice.Range(0, 2) * 10));
        // Scripts disable these pop-ups, but here they should appear at inconvenient moments.
        Program.Host.Context.Set(new Main.HubPopUps());
        nextMidnight = now + dice.Range(240, 900);
        midnights++;
    }

    /// <summary>
    /// Touches something: taps it, drags it, or types into it. Returns what was tapped if the caller should tap it a second time.
    /// </summary>
    private (Vector2 At, UiObject? Element, string Name)? Touch()
    {
        RecordScreens();
        // After a lost connection, a window asks whether to restart the game. Usually the player waits for the server instead, because memory
        // leaks can't be seen if the game restarts often.
        bool isAskedToRestart = NetworkMgr.inst.socket is { IsConnected: false } && UIMgr.Ins.isOpen<Main.ccWindow>();
        if (isAskedToRestart && dice.Range(0, 100) > 0) return null;
        touches++;
        // Random taps almost never make the drag that a guide asks for.
        if (IsHeadingBack && dice.Range(0, 4) == 0 && GuideFinger.NextAction() is { } action)
        {
            Note("what the guide asks for");
            action(Finger);
            return null;
        }
        var targets = TouchSimulator.Targets().Select(target => (target.Element, target.At, Name: NameOf(target.Element))).ToList();
        // The appeal gets smaller with each step, so that the player prefers the shortest way.
        if (lastTarget != null && targets.Count > 0) appealBehind[lastTarget] = targets.Max(target => Appeal(target.Name)) * .6;
        lastTarget = null;
        Vector2 anywhere = new(dice.Range(0, Canvas.Width), dice.Range(0, Canvas.LowestHeight));
        // 0 drags, 1 taps anywhere, 2 and 3 make a double tap, and all others tap a target once.
        int choice = dice.Range(0, 16);
        if (choice == 0)
        {
            Vector2 by = new(dice.Range(-500, 500), dice.Range(-500, 500));
            Note($"drag {anywhere} by {by}");
            Finger.Drag(anywhere, by);
            return null;
        }
        if (choice == 1 || targets.Count == 0)
        {
            Note($"tap {anywhere}");
            Finger.Tap(anywhere);
            return null;
        }
        // The rows of a long list have the same name, and together they are as likely as one other target.
        var kinds = targets.GroupBy(target => target.Name).ToList();
        var kind = Pick(kinds, kind => Weight(kind.Key)).ToList();
        var (element, at, name) = kind[dice.Range(0, kind.Count)];
        tapCounts[name] = tapCounts.GetValueOrDefault(name) + 1;
        lastTarget = name;
        Note("tap " + name);
        // With another name in the login screen, the player would continue with another account.
        if (element is UiInput input && !name.StartsWith("LoginUI", StringComparison.Ordinal)) Type(at, input);
        else if (choice is 2 or 3) return (at, TapAndFindTarget(at), name);
        else Finger.Tap(at);
        return null;
    }

    /// <summary>
    /// Taps, and returns the element that has reacted. Returns null if none has, or if a growing window has moved another element under the
    /// finger.
    /// </summary>
    private UiObject? TapAndFindTarget(Vector2 at)
    {
        var root = UiRoot.Ins;
        UiObject? targetBefore = TouchSimulator.TargetAt(at), targetAfter = null;
        bool isClick = false;
        void MarkClick() => isClick = true;
        root.onClick.Add(MarkClick);
        // Looks for the target while the finger is still down, because the element may be gone afterwards.
        new TouchSimulator(ms =>
        {
            Pass(ms);
            targetAfter = TouchSimulator.TargetAt(at);
        }).Tap(at);
        root.onClick.Remove(MarkClick);
        return isClick && targetAfter == targetBefore ? targetAfter : null;
    }

    /// <summary>Whether both are the same element, or parts of the same button. If the first tap has hit nothing, it had no effect.</summary>
    private static bool IsSame(UiObject? first, UiObject second) =>
        first == null || first == second || ButtonOf(second) is { } button && button == ButtonOf(first);

    private static UiButton? ButtonOf(UiObject? element)
    {
        while (element is not (null or UiButton)) element = element.Parent;
        return element as UiButton;
    }

    private void Type(Vector2 at, UiInput input)
    {
        Finger.Tap(at);
        if (UiStage.Current.Focus != input) return;
        UiStage.Current.PressKey(UiKey.A, control: true);
        UiStage.Current.TypeText(TextsToType[dice.Range(0, TextsToType.Length)]);
    }

    /// <summary>How much a target attracts the player: 1 if he has never tapped it, and less each time, unless there was more behind it.</summary>
    private double Appeal(string target)
    {
        double novelty = 1.0 / (1 + tapCounts.GetValueOrDefault(target));
        return Math.Max(novelty, appealBehind.GetValueOrDefault(target));
    }

    /// <summary>How probable it is that the player taps a target, compared with the others.</summary>
    private double Weight(string target)
    {
        bool leadsBack = ExitNames.Any(word => target.Contains(word, StringComparison.OrdinalIgnoreCase));
        if (IsHeadingBack) return leadsBack ? 20 : 1;
        // Exits attract him less, so that he goes deeper.
        return Math.Pow(Appeal(target), 2) * (leadsBack ? .3 : 1);
    }

    /// <summary>A random choice, where a higher weight is more probable.</summary>
    private T Pick<T>(List<T> choices, Func<T, double> weight)
    {
        double left = choices.Sum(weight) * dice.Range(0, 1_000_000) / 1_000_000;
        foreach (var choice in choices)
        {
            left -= weight(choice);
            if (left < 0) return choice;
        }
        return choices[^1];
    }

    /// <summary>Records the visible screens. New ones are also drawn, because without a window nothing else would draw them.</summary>
    private void RecordScreens()
    {
        int countBefore = reachedScreens.Count;
        Visit(UiRoot.Ins);
        if (reachedScreens.Count > countBefore) UiStage.Current.Picture(scale: .1f).Dispose();

        void Visit(UiComponent component)
        {
            if (!component.visible) return;
            reachedScreens.Add(component.GetType());
            foreach (var child in component._children.OfType<UiComponent>()) Visit(child);
        }
    }

    private void Pass(double ms)
    {
        Program.Pass(ms);
        now += ms / 1000;
    }

    private void Note(string step)
    {
        lastSteps.Enqueue($"{now:0.0} s: {step}");
        if (lastSteps.Count > 25) lastSteps.Dequeue();
    }

    private InvalidOperationException Failure(string what) => new(string.Join(Environment.NewLine + "  ",
    [
        what,
        "Open: " + Program.Host.Run(static () => string.Join(", ", UiRoot.Ins._children.Select(static view => view.GetType().Name))),
        "To be read: " + Program.Host.Run(static () => string.Join(" | ", UiReader.Texts().TakeLast(30))),
        .. lastSteps,
    ]));

    private static bool IsAtHub() =>
        UIMgr.Ins.getView<Main.StartUI>() is { } hub && TouchSimulator.Targets().Any(target => target.Element == hub.m_mainBtn);

    /// <summary>
    /// The path of an element, such as "ShopUI.m_shopList[2].m_buyBtn". All rows of a long list get the same name. In a short list each row
    /// keeps its own, because it may be a row of tabs or menu entries.
    /// </summary>
    private static string NameOf(UiObject element)
    {
        const int LongestShortList = 5;
        if (element.Parent is null or UiRoot)
        {
            var screen = element is UiWindow { Content: { } content } ? content : element;
            return screen.GetType().Name;
        }
        string parent = NameOf(element.Parent);
        if (element.Parent is UiList list) return list.numItems <= LongestShortList ? $"{parent}[{list.IndexOfChild(element)}]" : $"{parent}[]";
        return element.Name == "" ? parent : $"{parent}.{element.Name}";
    }

    /// <summary>All screens and windows of the game: by convention, their names end with "UI" or they have a method "onOpened".</summary>
    private static IEnumerable<Type> AllScreens() =>
        typeof(UIMgr).Assembly.GetTypes().Where(static type => type is { IsAbstract: false } && type.IsSubclassOf(typeof(UiComponent)))
            .Where(static type => type.Name.EndsWith("UI", StringComparison.Ordinal) || HasOnOpened(type));

    private static bool HasOnOpened(Type type) => type.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
        .Any(static method => method.Name == "onOpened");

    private static long UsedMegabytes() => GC.GetTotalMemory(forceFullCollection: true) >> 20;
}
