using System.Diagnostics;
using System.Text.RegularExpressions;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;
using Toybox.UiKit;
using static Toybox.Studio.FirstOpenings;

namespace Toybox.Studio;

/// <summary>Opens all features of the game, taps the buttons there, fights, and measures the screens that appear.</summary>
internal sealed partial class ScreenWalk(GameProgram program, GameWindow window, FirstOpenings openings)
{
    private const double Step = .1;
    private const int MaxButtons = 16;

    private static readonly string[] FightButtons =
    [
        "ccWindow.m_confirmBtn", "GuidePlotUI", "PlayerLevelUpUI.m_closeButton", "ReadyUI.m_fightBtn", "MapRewardUI.m_okBtn",
    ];

    private readonly HashSet<string> explored = [];
    private string way = "by a walk";
    private Camera? camera;

    /// <summary>Taps the next button of a fight, from the formation screen until it is back at the hub.</summary>
    public static void TapThroughFight() =>
        FightButtons.Select(UiPath.FindOrNull).FirstOrDefault(static button => button != null && UiReader.IsVisible(button))?.SimulateClick();

    private static StartUI Hub => UIMgr.Ins.getView<StartUI>()!;

    /// <summary>From the program's start to the hub.</summary>
    public void LogIn(string name)
    {
        using var entered = program.Host.Enter();
        Await<LoginUI>();
        // About the time that a player needs to type a name.
        program.Pass(3000);
        UIMgr.Ins.getView<LoginUI>()!.startBtnOnClick(name);
        Await<StartUI>();

        void Await<T>() where T : UiComponent
        {
            for (int frame = 0; !UIMgr.Ins.isOpen<T>(); frame++)
            {
                if (frame > 5000) throw new TimeoutException($"{typeof(T).Name} doesn't come.");
                Do(() => program.Host.Frame(1 / 60.0), Step);
            }
        }
    }

    public void Walk()
    {
        using var entered = program.Host.Enter();
        foreach (var tab in (UiObject[])[Hub.m_storyBtn, Hub.m_heroBtn, Hub.m_trailBtn, Hub.m_mainBtn])
        {
            Do(tab.SimulateClick, 2, page: "StartUI." + tab.Name);
            foreach (var button in Buttons(Hub).Where(button => explored.Add(button.Path)).ToList())
            {
                if (!UiReader.IsVisible(button)) Do(tab.SimulateClick, 2);
                Enter(button.SimulateClick);
            }
        }
        foreach (var feature in Enum.GetValues<E_SYSTEM_TYPE>().Where(static feature => FeatureWays.Exists((int)feature)))
            Enter(() => UIMgr.Ins.jumpSystem((int)feature));
        Do(static () => StartMgr.inst.LoadBattleScene("map1", E_BATTLE_STAGE.Story), 3);
        for (int i = 0; i < 300 && !UIMgr.Ins.isOpen<StartUI>(); i++) Do(TapThroughFight, 1);
    }

    /// <summary>Opens, without data, the screens that nothing else has reached.</summary>
    public void OpenRestBare()
    {
        using var entered = program.Host.Enter();
        way = "without data";
        window.Layer = new StageLayer();
        UiStage.Current.RepaintAll();
        window.Frame(program.Host, 0);
        foreach (string address in Screens.Where(address => !openings.Knows(Path.GetFileName(address)))) OpenBare(address);
    }

    /// <summary>Opens a feature from the hub, taps the buttons there, and comes back.</summary>
    private void Enter(Action door)
    {
        Do(door, 1.5);
        LookAround([Hub]);
        for (int i = 0; i < 5 && !UIMgr.Ins.isOpen<StartUI>(); i++) Do(static () => Views.ForEach(static view => Exit(view)?.SimulateClick()), 2);
        if (!UIMgr.Ins.isOpen<StartUI>()) Do(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Story), 2);
    }

    /// <summary>Taps the buttons of the views that have come since, and closes these.</summary>
    private void LookAround(List<UiComponent> before)
    {
        foreach (var view in Views.Except(before).Reverse().Where(static view => view is UiWindow || UIMgr.Ins.UIPool.ContainsValue(view)))
        {
            for (int i = 0; i < MaxButtons && view.IsOnStage
                && Buttons(view).FirstOrDefault(button => explored.Add(view.LayoutName + Place(button))) is { } next; i++)
            {
                var around = Views;
                Do(next.SimulateClick, .5);
                LookAround([.. around, Hub]);
            }
            if (view.IsOnStage && Exit(view) is { } exit) Do(exit.SimulateClick, .5);
            if (view.IsOnStage && view is not LoadingUI) Do(view.close, .3);
        }
    }

    /// <summary>Runs the game for some seconds after an action, and measures the frames in which new screens appear.</summary>
    private void Do(Action action, double seconds, string? page = null)
    {
        for (double passed = 0; passed < seconds; passed += Step)
        {
            long started = Stopwatch.GetTimestamp();
            if (passed == 0) Guard.Run("the walk", action);
            else program.Host.Frame(Step);
            string[] come = openings.TakeNew(page);
            if (come.Length > 0)
            {
                // A screen that fades in is visible only one frame later.
                window.Frame(program.Host, 1 / 60.0);
                window.WaitForDrawing();
                openings.Add(come, way, started);
                seconds = Math.Max(seconds, passed + .5);
                continue;
            }
            // Otherwise the clock would be too fast for the server. This only waits; the replies are handled, and measured, in the next frame.
            SpinWait.SpinUntil(static () => ExternalWork.Current.Count == 0, 3);
            // Most frames show nothing new, and drawing them all would take many minutes.
            if (passed + Step < seconds && Camera.Main == camera) continue;
            camera = Camera.Main;
            window.Show(program.Host);
            window.WaitForDrawing();
        }
    }

    private void OpenBare(string address)
    {
        UiComponent? view = null;
        Do(() => UiRoot.Ins.AddChild(view = UiFactory.Current.Create(address)), Step);
        Do(() => view?.Dispose(), Step);
    }

    /// <summary>The rows of a list count as one.</summary>
    private static string Place(UiObject element) =>
        element.Parent is { } parent && parent != UiRoot.Ins ? Place(parent) + (parent is UiList ? "[]" : "." + element.Name) : "";

    private static IEnumerable<UiObject> Buttons(UiComponent view) => AllButtons(view).Where(static button => !LeadsAway().IsMatch(button.Name));

    private static UiObject? Exit(UiComponent view) => AllButtons(view).LastOrDefault(static button => LeadsBack().IsMatch(button.Name));

    private static IEnumerable<UiObject> AllButtons(UiComponent view) =>
        view._children.Where(static child => child is { IsShown: true, touchable: true }).SelectMany(static child => child switch
    {
        UiButton button => AllButtons(button).Prepend(button),
        UiComponent inner => AllButtons(inner),
        _ => [],
    });

    [GeneratedRegex("close|back|return", RegexOptions.IgnoreCase)]
    private static partial Regex LeadsBack();

    // Also excludes buttons that change the window, and the tabs of the hub.
    [GeneratedRegex("close|back|return|exit|quit|fight|^(frame|antiAliasing|(main|story|hero|trail)Btn)$", RegexOptions.IgnoreCase)]
    private static partial Regex LeadsAway();
}
