using Main;

namespace Toybox.Client;

/// <summary>
/// Runs the forced guide, which leads a new player through eleven nodes of a few steps, and the weak guides, which show
/// a feature when it is unlocked. It knows no screens: each screen asks whether its step is due, and passes the element to point at.
/// </summary>
public sealed partial class GuideManager
{
    /// <summary>Stands for a step while none of the node's steps has been shown.</summary>
    public const int NotBegun = -1;

    /// <summary>A node whose goal is missed this many times is skipped, so that the player isn't stuck in a loop.</summary>
    private const int MaxAttempts = 4;

    /// <summary>The current node of the forced guide, from <see cref="ForcedGuide"/>.</summary>
    public int guideNodeIndex = ForcedGuide.Name;

    /// <summary>The step of the node that was shown last, as an index into <see cref="guideMessages"/>.</summary>
    public int guideDetailsIndex = NotBegun;

    /// <summary>The step in the stored progress.</summary>
    public int serverGuideDetailsIndex;

    /// <summary>Whether the player is still in the forced guide.</summary>
    public bool isGuideForced;

    /// <summary>Whether a weak step is scheduled or on the screen.</summary>
    public bool isWeakGuides;

    /// <summary>The weak guides that have been started; a guide has one entry for each step shown. Null until the progress is loaded.</summary>
    public List<int>? weakGuides;

    /// <summary>The running weak guide, and the step that it showed last; both are 0 when none is running.</summary>
    public int[] curweakGuidesIndex = [0, 0];

    /// <summary>The names from which the name dialog proposes one.</summary>
    public List<GuideNameInfo> nameList = [];

    /// <summary>How often each node was started, by node.</summary>
    private readonly int[] attempts = new int[ForcedGuide.LastFight + 1];
    private GuideUI? guideUI;

    /// <summary>Called when the player has done the step that is shown.</summary>
    private Action? guideCallBack;

    /// <summary>The number of steps that will be shown after their delay.</summary>
    private int scheduled;

    public static GuideManager inst => GameContext.Current.Get<GuideManager>();

    private int WeakGuideId => curweakGuidesIndex[0];
    private int WeakStep => curweakGuidesIndex[1];

    /// <summary>Whether a step of either guide is scheduled or on the screen.</summary>
    public bool IsLeading => scheduled > 0 || guideUI != null;

    /// <summary>Whether this step of the forced guide was shown last; with <see cref="NotBegun"/>, whether the node is next.</summary>
    public bool CheckForcedGuide(int nodeId, int detailsId) => isGuideForced && guideNodeIndex == nodeId && guideDetailsIndex == detailsId;

    /// <summary>Whether a weak guide can start: its feature is unlocked, and it was never shown.</summary>
    public bool CheckWeakGuide(int id) =>
        !isGuideForced && weakGuides?.Contains(id) == false && guideMessages2.ContainsKey(id) && UsefulStuff.checkOpen(id);

    /// <summary>Whether the weak guide is running and hasn't reached this step yet.</summary>
    public bool CheckWeakGuideNext(int guideId, int guideDetailsIndex) =>
        !isGuideForced && WeakGuideId == guideId && WeakStep < guideDetailsIndex;

    /// <summary>
    /// Continues with the first node whose goal isn't reached. After a restart this skips
    /// finished nodes, and after a lost fight or connection it repeats the unfinished one.
    /// </summary>
    public void Resume(Func<int, bool> isDone)
    {
        int node = ForcedGuide.Name;
        while (node <= ForcedGuide.LastFight && (attempts[node] >= MaxAttempts || isDone(node))) node++;
        if (node <= ForcedGuide.LastFight) attempts[node]++;
        if (node != guideNodeIndex) MoveTo(node);
        guideDetailsIndex = NotBegun;
    }

    /// <summary>Shows a step of the forced guide after a delay in milliseconds: the player must tap an element.</summary>
    public void laterCreateGuide(int delay, int guideId, int guideDetailsIndex, UiObject? button, bool isForced, GuideHandStatus handStatus,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        Later(delay, () => CreateGuide(guideId, guideDetailsIndex, button, isForced, handStatus, tipStatus, callBack));

    /// <summary>The same for a drag, from the first position to the second one.</summary>
    public void laterCreateGuide(int delay, int guideId, int guideDetailsIndex, Vector2[] position, bool isForced,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        Later(delay, () => CreateGuide(guideId, guideDetailsIndex, position, isForced, tipStatus, callBack));

    public void CreateGuide(int guideId, int guideDetailsIndex, UiObject? button, bool isForced, GuideHandStatus handStatus, GuideTipStatus tipStatus,
        Action? callBack = null)
    {
        // The server may refuse the name, so the dialog ends this step itself.
        Action? onTap = guideId == ForcedGuide.Name ? null : CloseGuide;
        ShowForced(guideId, guideDetailsIndex,
            new() { button = button, isForced = isForced, handStatus = handStatus, tipStatus = tipStatus, onTouchClick = onTap }, callBack);
    }

    /// <summary>A drag step. The screen that owns the drag ends it with <see cref="CloseGuide"/>.</summary>
    public void CreateGuide(int guideId, int guideDetailsIndex, Vector2[] position, bool isForced,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        ShowForced(guideId, guideDetailsIndex,
            new() { type = GuideType.Move, movePosition = position, isForced = isForced, tipStatus = tipStatus }, callBack);

    /// <summary>Points at the button back to the hub, between two nodes.</summary>
    public void LaterShowWayBack(int delayMs, UiObject button)
    {
        var step = new GuideInfo { button = button, isForced = true, handStatus = GuideHandStatus.LeftDown, onTouchClick = Hide, OnLost = Hide };
        Later(delayMs, () => Show(step, callBack: null));
    }

    /// <summary>Ends the step of the forced guide that is shown, because the player has done it.</summary>
    public void CloseGuide()
    {
        var callBack = RemoveStep();
        // The whole guide has ended.
        if (guideNodeIndex > ForcedGuide.LastFight) return;
        if (guideDetailsIndex + 1 >= guideMessages[guideNodeIndex].Length) MoveTo(guideNodeIndex + 1);
        callBack?.Invoke();
    }

    /// <summary>
    /// Shows a step of a weak ("Meak") guide after a delay in milliseconds. The guide counts as finished as soon as its first step is
    /// scheduled, but this is saved only when the step appears: if the program ends before, the guide comes after the next start.
    /// </summary>
    public void laterCreateMeakGuide(int delay, int guideId, int guideDetailsIndex, UiObject? button, bool isForced, bool isArbit,
        GuideHandStatus handStatus, GuideTipStatus tipStatus, Action? callBack = null)
    {
        weakGuides!.Add(guideId);
        isWeakGuides = true;
        Later(delay, () => CreateWeakGuide(guideId, guideDetailsIndex, button, isForced, isArbit, handStatus, tipStatus, callBack));
    }

    public void CreateWeakGuide(int guideId, int guideDetailsIndex, UiObject? button, bool isForced, bool isArbit, GuideHandStatus handStatus,
        GuideTipStatus tipStatus, Action? callBack = null)
    {
        curweakGuidesIndex = [guideId, guideDetailsIndex];
        Save();
        var step = new GuideInfo
        {
            button = button, message = guideMessages2[guideId][guideDetailsIndex], isForced = isForced, isArbitClick = isArbit,
            handStatus = handStatus, tipStatus = tipStatus, onTouchClick = CloseMeakGuide, OnLost = EndWeakGuide,
        };
        Show(step, callBack);
    }

    /// <summary>Ends the step of the weak guide that is shown, because the player has done it.</summary>
    public void CloseMeakGuide()
    {
        var callBack = RemoveStep();
        // The tap may have opened a screen that has already scheduled its step.
        isWeakGuides = scheduled > 0;
        bool isLastStep = guideMessages2.TryGetValue(WeakGuideId, out var steps) && WeakStep + 1 >= steps.Length;
        if (isLastStep) EndWeakGuide();
        callBack?.Invoke();
    }

    private void EndWeakGuide()
    {
        RemoveStep();
        isWeakGuides = false;
        curweakGuidesIndex = [0, 0];
        Save();
    }

    /// <summary>Skips the rest of the node, because the target of its step can't be reached.</summary>
    private void SkipNode()
    {
        RemoveStep();
        MoveTo(guideNodeIndex + 1);
    }

    private void MoveTo(int node)
    {
        (guideNodeIndex, guideDetailsIndex) = (node, NotBegun);
        if (node > ForcedGuide.LastFight) isGuideForced = false;
        Save();
    }

    private void ShowForced(int node, int step, GuideInfo info, Action? callBack)
    {
        (guideNodeIndex, guideDetailsIndex) = (node, step);
        // The player may want to change the proposed name first, so no hand points at the button of that dialog.
        Show(info with { message = guideMessages[node][step], OnLost = SkipNode }, callBack, hasHand: node != ForcedGuide.Name);
        TrakMgr.inst.traceEvent("newhand", $"{node}_{step}");
    }

    private void Show(GuideInfo info, Action? callBack, bool hasHand = true)
    {
        Hide();
        guideCallBack = callBack;
        guideUI = UIMgr.Ins.OpenView<GuideUI>();
        guideUI.ShowGuide(info, hasHand);
    }

    private void Hide()
    {
        guideUI?.CloseGuide();
        guideUI = null;
    }

    /// <summary>Removes the step from the screen, and returns the callback that follows it.</summary>
    private Action? RemoveStep()
    {
        Hide();
        var callBack = guideCallBack;
        guideCallBack = null;
        return callBack;
    }

    /// <summary>Shows a step after a delay, and blocks touches until then.</summary>
    private void Later(int delayMs, Action show)
    {
        Wait().Forget("a step of the guide");

        async Task Wait()
        {
            scheduled++;
            using (UiRoot.Ins.BlockTouches("the guide's next step")) await GameTask.Delay(delayMs);
            scheduled--;
            show();
        }
    }
}
