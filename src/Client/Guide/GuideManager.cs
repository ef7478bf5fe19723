using Main;

namespace Toybox.Client;

/// <summary>
/// Runs the forced guide (eleven nodes of a few steps) and the weak guides (a short tour for each feature).
/// It knows no screens: each screen asks whether its step is due, and passes the control to point at.
/// </summary>
public sealed partial class GuideManager
{
    public const int NameNode = 1, LastNode = 11, NotBegun = -1;

    /// <summary>A node whose goal is missed this many times is skipped, so that the player isn't stuck in a loop.</summary>
    private const int MaxAttempts = 4;

    public int guideNodeIndex = NameNode;

    /// <summary>The step of the node that was shown last.</summary>
    public int guideDetailsIndex = NotBegun;

    /// <summary>The step in the stored progress.</summary>
    public int serverGuideDetailsIndex;

    public bool isGuideForced;

    /// <summary>A weak step is scheduled or on the screen.</summary>
    public bool isWeakGuides;

    /// <summary>The weak guides that have been started; a guide has one entry for each step shown. Null until the progress is loaded.</summary>
    public List<int>? weakGuides;

    /// <summary>The running weak guide, and the step that it showed last.</summary>
    public int[] curweakGuidesIndex = [0, 0];

    public List<GuideNameInfo> nameList = [];

    private readonly int[] attempts = new int[LastNode + 1];
    private GuideUI? guideUI;
    private Action? guideCallBack;
    private int scheduled;

    public static GuideManager inst => GameContext.Current.Get<GuideManager>();

    /// <summary>A step of either kind is scheduled or on the screen.</summary>
    public bool IsLeading => scheduled > 0 || guideUI != null;

    /// <summary>Whether this is the forced step that was shown last; with -1, whether the node is due.</summary>
    public bool CheckForcedGuide(int nodeId, int detailsId) => isGuideForced && guideNodeIndex == nodeId && guideDetailsIndex == detailsId;

    public bool CheckWeakGuide(int id) =>
        !isGuideForced && weakGuides?.Contains(id) == false && guideMessages2.ContainsKey(id) && UsefulStuff.checkOpen(id);

    /// <summary>Whether the weak guide is running and hasn't reached this step yet.</summary>
    public bool CheckWeakGuideNext(int guideId, int guideDetailsIndex) =>
        !isGuideForced && curweakGuidesIndex[0] == guideId && curweakGuidesIndex[1] < guideDetailsIndex;

    /// <summary>
    /// Continues with the first node whose goal isn't reached. After a restart this skips
    /// finished nodes, and after a lost fight or connection it repeats the unfinished one.
    /// </summary>
    public void Resume(Func<int, bool> isDone)
    {
        int node = NameNode;
        while (node <= LastNode && (attempts[node] >= MaxAttempts || isDone(node))) node++;
        if (node <= LastNode) attempts[node]++;
        if (node != guideNodeIndex) MoveTo(node);
        guideDetailsIndex = NotBegun;
    }

    public void laterCreateGuide(int delay, int guideId, int guideDetailsIndex, UiObject? button, bool isForced, GuideHandStatus handStatus,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        Later(delay, () => CreateGuide(guideId, guideDetailsIndex, button, isForced, handStatus, tipStatus, callBack));

    public void laterCreateGuide(int delay, int guideId, int guideDetailsIndex, Vector2[] position, bool isForced,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        Later(delay, () => CreateGuide(guideId, guideDetailsIndex, position, isForced, tipStatus, callBack));

    public void CreateGuide(int guideId, int guideDetailsIndex, UiObject? button, bool isForced, GuideHandStatus handStatus, GuideTipStatus tipStatus,
        Action? callBack = null)
    {
        // The server may refuse the name, so the dialog ends this step itself.
        Action? onTap = guideId == NameNode ? null : CloseGuide;
        ShowForced(guideId, guideDetailsIndex,
            new() { button = button, isForced = isForced, handStatus = handStatus, tipStatus = tipStatus, onTouchClick = onTap }, callBack);
    }

    /// <summary>A drag step. The screen that owns the drag ends it with <see cref="CloseGuide"/>.</summary>
    public void CreateGuide(int guideId, int guideDetailsIndex, Vector2[] position, bool isForced,
        GuideTipStatus tipStatus, Action? callBack = null) =>
        ShowForced(guideId, guideDetailsIndex,
            new() { type = GuideType.Move, movePosition = position, isForced = isForced, tipStatus = tipStatus }, callBack);

    /// <summary>Points at the button back to the hub, between two nodes.</summary>
    public void LaterShowWayBack(int delay, UiObject button) =>
        Later(delay, () => Show(new()
        {
            button = button, isForced = true, handStatus = GuideHandStatus.LeftDown,
            onTouchClick = Hide, OnLost = Hide
        }, null));

    public void CloseGuide()
    {
        var callBack = TakeStep();
        if (guideNodeIndex > LastNode) return;
        if (guideDetailsIndex + 1 >= guideMessages[guideNodeIndex].Length) MoveTo(guideNodeIndex + 1);
        callBack?.Invoke();
    }

    /// <summary>A weak guide counts as finished as soon as its first step is scheduled.</summary>
    public void laterCreateMeakGuide(int delay, int guideId, int guideDetailsIndex, UiObject? button, bool isForced, bool isArbit,
        GuideHandStatus handStatus, GuideTipStatus tipStatus, Action? callBack = null)
    {
        weakGuides!.Add(guideId);
        isWeakGuides = true;
        Save();
        Later(delay, () => CreateWeakGuide(guideId, guideDetailsIndex, button, isForced, isArbit, handStatus, tipStatus, callBack));
    }

    public void CreateWeakGuide(int guideId, int guideDetailsIndex, UiObject? button, bool isForced, bool isArbit, GuideHandStatus handStatus,
        GuideTipStatus tipStatus, Action? callBack = null)
    {
        curweakGuidesIndex = [guideId, guideDetailsIndex];
        var step = new GuideInfo
        {
            button = button, message = guideMessages2[guideId][guideDetailsIndex], isForced = isForced, isArbitClick = isArbit,
            handStatus = handStatus, tipStatus = tipStatus, onTouchClick = CloseMeakGuide, OnLost = EndWeakGuide,
        };
        Show(step, callBack);
    }

    public void CloseMeakGuide()
    {
        var callBack = TakeStep();
        // The tap may have opened a screen that has already scheduled its step.
        isWeakGuides = scheduled > 0;
        if (guideMessages2.TryGetValue(curweakGuidesIndex[0], out var steps) && curweakGuidesIndex[1] + 1 >= steps.Length) EndWeakGuide();
        callBack?.Invoke();
    }

    private void EndWeakGuide()
    {
        TakeStep();
        isWeakGuides = false;
        curweakGuidesIndex = [0, 0];
        Save();
    }

    private void EndNode()
    {
        TakeStep();
        MoveTo(guideNodeIndex + 1);
    }

    private void MoveTo(int node)
    {
        (guideNodeIndex, guideDetailsIndex) = (node, NotBegun);
        if (node > LastNode) isGuideForced = false;
        Save();
    }

    private void ShowForced(int node, int step, GuideInfo info, Action? callBack)
    {
        (guideNodeIndex, guideDetailsIndex) = (node, step);
        Show(info with { message = guideMessages[node][step], OnLost = EndNode }, callBack, isHand: node != NameNode);
        TrakMgr.inst.traceEvent("newhand", $"{node}_{step}");
    }

    private void Show(GuideInfo info, Action? callBack, bool isHand = true)
    {
        Hide();
        guideCallBack = callBack;
        guideUI = UIMgr.Ins.OpenView<GuideUI>();
        guideUI.ShowGuide(info, isHand);
    }

    private void Hide()
    {
        guideUI?.CloseGuide();
        guideUI = null;
    }

    /// <summary>Removes the step from the screen, and returns the callback that follows it.</summary>
    private Action? TakeStep()
    {
        Hide();
        var callBack = guideCallBack;
        guideCallBack = null;
        return callBack;
    }

    /// <summary>Blocks touches between two steps.</summary>
    private void Later(int delay, Action show)
    {
        Wait().Forget("a step of the guide");

        async Task Wait()
        {
            scheduled++;
            using (UiRoot.Ins.BlockTouches("the guide's next step")) await GameTask.Delay(delay);
            scheduled--;
            show();
        }
    }
}
