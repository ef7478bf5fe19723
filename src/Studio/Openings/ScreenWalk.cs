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

/// <summary>
/// Opens all features of the game, taps the buttons there, fights, and measures for ./dev bench how long each new screen takes to appear.
/// </summary>
internal sealed partial class ScreenWalk(GameProgram program, GameWindow window, FirstOpenings openings)
{
    private const double SecondsPerFrame = .1;
    private const int MaxButtonsPerView = 16;

    /// <summary>What a player taps during a fight. Of the visible buttons, the first one in this list is tapped.</summary>
    private static readonly string[] FightButtons =
    [
        "ccWindow.m_confirmBtn", "GuidePlotUI", "PlayerLevelUpUI.m_closeButton", "ReadyUI.m_fightBtn", "MapRewardUI.m_okBtn",
    ];

    /// <summary>The buttons that were already tapped.</summary>
    private readonly HashSet<string> tappedButtons = [];

    /// <summary>How the next screens are reached, for the results.</summary>
    private string way = "by a walk";

    /// <summary>The camera in the last picture. Another one means that the scene has changed.</summary>
    private Camera? drawnCamera;

    /// <summary>Taps the next button of a fight, if one is visible. Repeated calls lead from the formation screen to the hub.</summary>
    public static void TapThroughFight()
    {
        var button = FightButtons.Select(UiPath.FindOrNull).FirstOrDefault(static button => button != null && UiReader.IsVisible(button));
        button?.SimulateClick();
    }

    private static StartUI Hub => UIMgr.Ins.getView<StartUI>()!;

    /// <summary>From the program's start to the hub.</summary>
    public void LogIn(string name)
    {
        using var entered = program.Host.Enter();
        Await<LoginUI>();
        // About the time that a player needs to type a name.
        program.Pass(ms: 3000);
        UIMgr.Ins.getView<LoginUI>()!.startBtnOnClick(name);
        Await<StartUI>();

        void Await<T>() where T : UiComponent
        {
            for (int frame = 0; !UIMgr.Ins.isOpen<T>(); frame++)
            {
                if (frame > 5000) throw new TimeoutException($"{typeof(T).Name} doesn't open.");
                Do(() => program.Host.Frame(1 / 60.0), SecondsPerFrame);
            }
        }
    }

    /// <summary>Visits the tabs of the hub and all features, and fights once.</summary>
    public void Walk()
    {
        using var entered = program.Host.Enter();
        foreach (var tab in (UiObject[])[Hub.m_storyBtn, Hub.m_heroBtn, Hub.m_trailBtn, Hub.m_mainBtn])
        {
            Do(tab.SimulateClick, seconds: 2, page: "StartUI." + tab.Name);
            foreach (var button in ButtonsToTap(Hub).Where(button => tappedButtons.Add(button.Path)).ToList())
            {
                // Coming back from the last button may have led to another tab.
                if (!UiReader.IsVisible(button)) Do(tab.SimulateClick, seconds: 2);
                VisitFeature(button.SimulateClick);
            }
        }
        foreach (var feature in Enum.GetValues<E_SYSTEM_TYPE>().Where(static feature => FeatureWays.Exists((int)feature)))
            VisitFeature(() => UIMgr.Ins.jumpSystem((int)feature));
        Do(static () => StartMgr.inst.LoadBattleScene("map1", E_BATTLE_STAGE.Story), seconds: 3);
        for (int i = 0; i < 300 && !UIMgr.Ins.isOpen<StartUI>(); i++) Do(TapThroughFight, seconds: 1);
    }

    /// <summary>Opens the screens that nothing else has reached. They are empty, because only the game fills them with data.</summary>
    public void OpenRemainingScreens()
    {
        using var entered = program.Host.Enter();
        way = "without data";
        window.Layer = new StageLayer();
        UiStage.Current.RepaintAll();
        window.Frame(program.Host, seconds: 0);
        foreach (string address in Screens.Where(address => !openings.WasOpened(Path.GetFileName(address)))) OpenEmpty(address);
    }

    /// <summary>Opens a feature from the hub, taps the buttons there, and comes back.</summary>
    private void VisitFeature(Action open)
    {
        Do(open, seconds: 1.5);
        TapButtonsOfNewViews([Hub]);
        for (int i = 0; i < 5 && !UIMgr.Ins.isOpen<StartUI>(); i++)
            Do(static () => VisibleViews.ForEach(static view => BackButton(view)?.SimulateClick()), seconds: 2);
        // If the back buttons didn't lead to the hub, the story does, because it is one of its tabs.
        if (!UIMgr.Ins.isOpen<StartUI>()) Do(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Story), seconds: 2);
    }

    /// <summary>Taps the buttons of the views that weren't there before, and closes these views.</summary>
    private void TapButtonsOfNewViews(List<UiComponent> viewsBefore)
    {
        // The topmost view comes first.
        var newViews = VisibleViews.Except(viewsBefore).Reverse().Where(static view => view is UiWindow || UIMgr.Ins.UIPool.ContainsValue(view));
        foreach (var view in newViews)
        {
            for (int i = 0; i < MaxButtonsPerView && view.IsOnStage; i++)
            {
                var next = ButtonsToTap(view).FirstOrDefault(button => tappedButtons.Add(view.LayoutName + PathInView(button)));
                if (next == null) break;
                var viewsBeforeTap = VisibleViews;
                Do(next.SimulateClick, seconds: .5);
                TapButtonsOfNewViews([.. viewsBeforeTap, Hub]);
            }
            if (view.IsOnStage && BackButton(view) is { } back) Do(back.SimulateClick, seconds: .5);
            // Views without a back button, or with one that does something else.
            if (view.IsOnStage && view is not LoadingUI) Do(view.close, seconds: .3);
        }
    }

    /// <summary>Runs the game for some seconds after an action, and measures the frames in which new screens appear.</summary>
    /// <param name="page">A name for what the action shows, if that isn't a screen of its own.</param>
    private void Do(Action action, double seconds, string? page = null)
    {
        for (double passed = 0; passed < seconds; passed += SecondsPerFrame)
        {
            long startedAt = Stopwatch.GetTimestamp();
            if (passed == 0) Guard.Run("the walk", action);
            else program.Host.Frame(SecondsPerFrame);
            string[] newScreens = openings.TakeNew(page);
            if (newScreens.Length > 0)
            {
                // A screen that fades in is visible only one frame later.
                window.Frame(program.Host, 1 / 60.0);
                window.WaitForDrawing();
                openings.Add(newScreens, way, startedAt);
                // Leaves the new screens time to load what they show.
                seconds = Math.Max(seconds, passed + .5);
                continue;
            }
            // Gives the server a few milliseconds to answer, because the game's clock runs faster here than the real one. The replies are
            // handled, and measured, in the next frame.
            SpinWait.SpinUntil(static () => ExternalWork.Current.Count == 0, millisecondsTimeout: 3);
            // Most frames show nothing new, and drawing them all would take many minutes.
            bool isLastFrame = passed + SecondsPerFrame >= seconds;
            if (!isLastFrame && Camera.Main == drawnCamera) continue;
            drawnCamera = Camera.Main;
            window.Show(program.Host);
            window.WaitForDrawing();
        }
    }

    private void OpenEmpty(string address)
    {
        UiComponent? view = null;
        Do(() => UiRoot.Ins.AddChild(view = UiFactory.Current.Create(address)), SecondsPerFrame);
        Do(() => view?.Dispose(), SecondsPerFrame);
    }

    /// <summary>The names of the elements around a button. All rows of a list have the same path, so that only one of them is tapped.</summary>
    private static string PathInView(UiObject element)
    {
        if (element.Parent is not { } parent || parent == UiRoot.Ins) return "";
        return PathInView(parent) + (parent is UiList ? "[]" : "." + element.Name);
    }

    private static IEnumerable<UiObject> ButtonsToTap(UiComponent view) => AllButtons(view).Where(static button => !LeadsAway().IsMatch(button.Name));

    private static UiObject? BackButton(UiComponent view) => AllButtons(view).LastOrDefault(static button => LeadsBack().IsMatch(button.Name));

    private static IEnumerable<UiObject> AllButtons(UiComponent view) =>
        view._children.Where(static child => child is { IsShown: true, touchable: true }).SelectMany(static child => child switch
    {
        UiButton button => AllButtons(button).Prepend(button),
        UiComponent inner => AllButtons(inner),
        _ => [],
    });

    /// <summary>The names of buttons that close a view.</summary>
    [GeneratedRegex("close|back|return", RegexOptions.IgnoreCase)]
    private static partial Regex LeadsBack();

    /// <summary>
    /// The names of buttons that the walk doesn't tap. They close a view, end the game, start a fight, or change the window or the hub's tab.
    /// </summary>
    [GeneratedRegex("close|back|return|exit|quit|fight|^(frame|antiAliasing|(main|story|hero|trail)Btn)$", RegexOptions.IgnoreCase)]
    private static partial Regex LeadsAway();
}
