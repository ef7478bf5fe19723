using System.Numerics;
using System.Reflection;
using Toybox.Client;
using Toybox.Engine;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
///  Taps through the game at random, like a curious child. It prefers elements that it has rarely tapped, and those that led to such
/// elements before. Meanwhile the server is sometimes slow or stopped, and days end. The test fails if the player gets stuck, if memory
/// grows, or if the second tap of a double tap hits another element than the first.
/// </summary>
/// <param name="restart">Restarts the program after the player has left it.</param>
internal sealed class RandomPlayer(Func<GameProgram> running, Action restart, ulong seed)
{
    // Seconds away from the hub: after the first limit it tries to return, and after the second it counts as stuck.
    private const double LongestTrip = 150, LongestWayBack = 1200;

    private const double SecondsBetweenShortcuts = 180;
    private const int MaxFailedShortcuts = 8;

    // Caches keep growing as long as new screens and heroes appear.
    private const long MaxGrowthMb = 100;

    private static readonly string[] WaysOut = ["close", "back", "return", "cancel", "exit", "skip"];
    private static readonly string[] Typed = ["", " ", "8001", "100007", "-1", "你好", "[b]<b>{0}%s\\\"", "😀", new('长', 300)];

    private readonly Dice dice = new(seed);
    private readonly Dictionary<string, int> tapped = [];

    /// <summary>For each target: how much there was left to discover at the place it led to last time.</summary>
    private readonly Dictionary<string, double> promise = [];
    private readonly HashSet<Type> reached = [];
    private readonly Queue<string> trail = [];
    private string? lastTarget;
    private double now, lastAtHub, nextOutage, nextMidnight, nextShortcut;
    private double? outageEnds;
    private int touches, doubles, outages, midnights, restarts, shortcuts, failedShortcuts;

    private GameProgram Program => running();
    private TouchSimulator Finger => new(Pass);
    private bool IsHeadingBack => now - lastAtHub > LongestTrip;

    /// <exception cref="InvalidOperationException">It is stuck, an error was logged, or memory has grown.</exception>
    public void Wander(double minutes)
    {
        (nextOutage, nextMidnight) = (dice.Range(60, 400), dice.Range(60, 400));
        Roam(minutes * 30);
        long halfway = Megabytes();
        Roam(minutes * 60);
        Program.Host.Context.Get<NetworkSettings>().Lag = 0;
        long atEnd = Megabytes();
        Console.WriteLine($"{touches} touches on {tapped.Count} targets in {minutes} minutes, with {doubles} double taps, {outages} outages, {midnights} midnights, {shortcuts} shortcuts and {restarts} restarts; "
            + $"memory {halfway} MB halfway, then {atEnd} MB");
        Console.WriteLine("Never reached: " + string.Join(" ", Screens().Except(reached).Select(static type => type.Name).Order()));
        if (atEnd - halfway > MaxGrowthMb) throw new InvalidOperationException($"Memory has grown from {halfway} MB to {atEnd} MB.");
    }

    /// <summary>Continues until this time has passed, the server is running and the hub is in front.</summary>
    private void Roam(double end)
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
            Disturb();
            var host = Program.Host;
            var stage = host.Run(static () => UiStage.Current);
            if (host.Run(Touch) is { } first)
            {
                Note("and again");
                Pass(dice.Range(20, 200));
                // If the game was restarted between the two taps, it can't know about the first one.
                bool isSameGame = Program.Host.Run(static () => UiStage.Current) == stage;
                if (Program.Host.Run(() => Tapped(first.At)) is { } second && isSameGame && !IsSame(first.Element, second))
                    throw Failure($"The second half of a double tap on {first.Name} has reached {second.Path}.");
                doubles++;
            }
            Pass(dice.Range(0, 12) switch { 0 => 4000, 1 => dice.Range(20, 200), _ => dice.Range(300, 900) });
            if (host.Log.Errors.FirstOrDefault() is { } error) throw Failure("The game has logged an error: " + error);
        }
    }

    /// <summary>Takes the shortcuts in turn. A window that pops up may block one of them, but not again and again.</summary>
    private void TakeShortcut()
    {
        // The map takes no taps while it loads. And a jump shows the hub for a moment on its way elsewhere.
        Program.Host.Context.Get<NetworkSettings>().Lag = 0;
        Pass(3000);
        if (Program.IsOver || !Program.Host.Run(IsAtHub)) return;
        var shortcut = Shortcut.All[(int)((seed + (ulong)shortcuts) % (ulong)Shortcut.All.Length)];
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
        lastTarget = null;
    }

    private void Disturb()
    {
        if (dice.Range(0, 150) == 0)
        {
            double lag = dice.Range(0, 2) * dice.Range(100, 1500) / 1000.0;
            Note($"answers take {lag} s");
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
            // Short outages come in groups. During them, no dialog covers the screen yet.
            bool isShort = dice.Range(0, 8) > 0;
            (outageEnds, nextOutage) = isShort ? (now + 2.5, now + dice.Range(6, 15)) : (now + dice.Range(4, 20), now + dice.Range(120, 600));
            outages++;
        }
        if (now < nextMidnight) return;
        Note("midnight");
        Program.MoveClocks(TimeSpan.FromDays(1) - (DateTimeOffset.Now + server.ClockOffset).TimeOfDay + TimeSpan.FromMinutes(dice.Range(0, 2) * 600));
        // Scripts disable these pop-ups, but here they should appear at inconvenient moments.
        Program.Host.Context.Set(new Main.HubPopUps());
        nextMidnight = now + dice.Range(240, 900);
        midnights++;
    }

    /// <summary>If this is the first tap of a double tap, returns what was tapped.</summary>
    private (Vector2 At, UiObject? Element, string Name)? Touch()
    {
        Look();
        // Usually it waits for the server and doesn't restart: a restarted game would lose all its memory leaks.
        if (NetworkMgr.inst.socket is { IsConnected: false } && UIMgr.Ins.isOpen<Main.ccWindow>() && dice.Range(0, 100) > 0) return null;
        touches++;
        // Random taps almost never make the drag that a guide asks for.
        if (IsHeadingBack && dice.Range(0, 4) == 0 && GuideFinger.NextAction() is { } deed)
        {
            Note("what the guide asks for");
            deed(Finger);
            return null;
        }
        var targets = TouchSimulator.Targets().Select(target => (target.Element, target.At, Name: NameOf(target.Element))).ToList();
        if (lastTarget != null && targets.Count > 0) promise[lastTarget] = targets.Max(target => Appeal(target.Name)) * .6;
        lastTarget = null;
        Vector2 anywhere = new(dice.Range(0, Canvas.Width), dice.Range(0, Canvas.LowestHeight));
        int whim = dice.Range(0, 16);
        if (whim == 0)
        {
            Vector2 by = new(dice.Range(-500, 500), dice.Range(-500, 500));
            Note($"drag {anywhere} by {by}");
            Finger.Drag(anywhere, by);
            return null;
        }
        if (whim == 1 || targets.Count == 0)
        {
            Note($"tap {anywhere}");
            Finger.Tap(anywhere);
            return null;
        }
        // The rows of a long list have the same name, and together they are as likely as one other target.
        var kinds = targets.GroupBy(target => target.Name).ToList();
        var kind = Pick(kinds, kind => Weight(kind.Key)).ToList();
        var (element, at, name) = kind[dice.Range(0, kind.Count)];
        tapped[name] = tapped.GetValueOrDefault(name) + 1;
        lastTarget = name;
        Note("tap " + name);
        // Another name at the login would be another account.
        if (element is UiInput input && !name.StartsWith("LoginUI", StringComparison.Ordinal)) Type(at, input);
        else if (whim is 2 or 3) return (at, Tapped(at), name);
        else Finger.Tap(at);
        return null;
    }

    /// <summary>
    /// Taps, and returns the element that has reacted. Returns null if a growing window has moved another element under the finger.
    /// </summary>
    private UiObject? Tapped(Vector2 at)
    {
        var (root, touched) = (UiRoot.Ins, TouchSimulator.TargetAt(at));
        UiObject? left = null;
        bool counts = false;
        void Count() => counts = true;
        root.onClick.Add(Count);
        // Checks before the finger is lifted, because the element may be gone afterwards.
        new TouchSimulator(ms =>
        {
            Pass(ms);
            left = TouchSimulator.TargetAt(at);
        }).Tap(at);
        root.onClick.Remove(Count);
        return counts && left == touched ? left : null;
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
        UiStage.Current.TypeText(Typed[dice.Range(0, Typed.Length)]);
    }

    private double Appeal(string target) => Math.Max(1.0 / (1 + tapped.GetValueOrDefault(target)), promise.GetValueOrDefault(target));

    private double Weight(string target)
    {
        bool leadsOut = WaysOut.Any(word => target.Contains(word, StringComparison.OrdinalIgnoreCase));
        if (IsHeadingBack) return leadsOut ? 20 : 1;
        return Math.Pow(Appeal(target), 2) * (leadsOut ? .3 : 1);
    }

    private T Pick<T>(List<T> choices, Func<T, double> weight)
    {
        double left = choices.Sum(weight) * dice.Range(0, 1_000_000) / 1_000_000;
        return choices.FirstOrDefault(choice => (left -= weight(choice)) < 0) ?? choices[^1];
    }

    /// <summary>Records the visible screens. A new one is also drawn, because without a window nothing else would draw it.</summary>
    private void Look()
    {
        int known = reached.Count;
        Visit(UiRoot.Ins);
        if (reached.Count > known) UiStage.Current.Picture(.1f).Dispose();

        void Visit(UiComponent component)
        {
            if (!component.visible) return;
            reached.Add(component.GetType());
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
        trail.Enqueue($"{now:0.0} s: {step}");
        if (trail.Count > 25) trail.Dequeue();
    }

    private InvalidOperationException Failure(string what) => new(string.Join(Environment.NewLine + "  ",
    [
        what,
        "Open: " + Program.Host.Run(static () => string.Join(", ", UiRoot.Ins._children.Select(static view => view.GetType().Name))),
        "To be read: " + Program.Host.Run(static () => string.Join(" | ", UiReader.Texts().TakeLast(30))),
        .. trail,
    ]));

    private static bool IsAtHub() =>
        UIMgr.Ins.getView<Main.StartUI>() is { } hub && TouchSimulator.Targets().Any(target => target.Element == hub.m_mainBtn);

    /// <summary>
    /// All rows of a long list get the same name. In a short list each row keeps its own, because it may be a row of tabs or menu entries.
    /// </summary>
    private static string NameOf(UiObject element)
    {
        if (element.Parent is null or UiRoot) return (element is UiWindow { Content: { } content } ? content : element).GetType().Name;
        if (element.Parent is not UiList list) return element.Name == "" ? NameOf(element.Parent) : $"{NameOf(element.Parent)}.{element.Name}";
        return $"{NameOf(list)}[{(list.numItems <= 5 ? list.IndexOfChild(element) : "")}]";
    }

    private static IEnumerable<Type> Screens() => typeof(UIMgr).Assembly.GetTypes().Where(static type =>
        type is { IsAbstract: false } && type.IsSubclassOf(typeof(UiComponent))
        && (type.Name.EndsWith("UI", StringComparison.Ordinal)
            || type.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
                .Any(static method => method.Name == "onOpened")));

    private static long Megabytes() => GC.GetTotalMemory(true) >> 20;
}
