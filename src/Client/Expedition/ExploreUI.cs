using Toybox.Client;

namespace Main;

/// <summary>
/// The map of the expedition (迷城, "explore"): floors of islands, climbed from the bottom. A run is one visit to the maze, which ends after some
/// days; a node is an island with a fight, a chest, a merchant or something else.
/// </summary>
[Feature(E_SYSTEM_TYPE.Explore)]
public partial class ExploreUI
{
    private const string NotConnected = "还没有连上迷城，请稍后再试";
    /// <summary>The id of the help text.</summary>
    private const int HelpText = 901;
    /// <summary>Where the next floor is placed when the map scrolls to the party: this share of the screen's height from the top.</summary>
    private const float NextFloorAt = .3f;

    /// <summary>Whether closing the map opens the adventure hub.</summary>
    public bool isAventure;

    private bool isLoading, isLoaded;

    /// <summary>The party's place to which the list was last scrolled. The run is identified by its end.</summary>
    private (long? RunEnd, int? NodeId) scrolledTo;

    /// <summary>Checks whether the content of the open dialog still exists in the run. If not, the dialog must close.</summary>
    private Func<bool> isDialogCurrent = static () => true;

    /// <summary>The open map; null when it is closed.</summary>
    public static ExploreUI? inst => UIMgr.Ins.getView<ExploreUI>();

    /// <summary>Redraws the open map.</summary>
    public static Action? onRefresh => inst is { } map ? map.RefreshList : null;

    private static NetworkExplore Service => NetworkExplore.inst;

    private UiComponent? OpenDialog => m_dialogBox.ChildCount > 0 ? (UiComponent)m_dialogBox.ChildAt(0) : null;

    /// <summary>Called when a node is finished: shows what is at the next ones.</summary>
    public static async Task MoveOn()
    {
        await Service.GetNeedEvent(wait: true);
        onRefresh?.Invoke();
    }

    public override void onStart()
    {
        m_list.FillRow = RenderFloor;
        m_list.scrollPane!.Scrolled.Add(OnListScroll);
        m_closeButton.onClick.Add(DoClose);
        m_partner.onClick.Add(() => ShowDialog(ExplorePartner.CreateInstance));
        m_buff.onClick.Add(() => ShowDialog(ExploreBuffs.CreateInstance));
        m_shop.onClick.Add(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop7));
        m_tips.onClick.Add(() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(HelpText)));
    }

    public override void onOpened()
    {
        CoverCanvas();
        PubUtils.OpenMaxDialog(this);
        EventMgr.Ins.On(E_ExploreEvent.RUN_REPLACED, this, Load);
        // Loads the next run when this one ends, and tries again each second if the server didn't answer.
        this.Every(ms: 1000, () =>
        {
            if (Service.IsExpired || !isLoaded) Load();
        });
        // Shows the cached run immediately, and updates it when the server has answered.
        // Forgets the last position, so that the map opens where the party is.
        scrolledTo = default;
        ShowFloors();
        Load();
    }

    public override void onClosed()
    {
        // Other screens look up only the player's own heroes again, see Init.
        if (StartMgr.inst.stage == E_BATTLE_STAGE.Explore) StartMgr.inst.stage = E_BATTLE_STAGE.None;
        UIMgr.Ins.CloseView<ExploreBuffSelect>();
    }

    public override void OnUpdate()
    {
        long runEnd = Service.exploreInfo?.expireAt ?? 0;
        var left = TimeSpan.FromMilliseconds(Math.Max(0, runEnd - ServerCalendar.inst.Now));
        m_day.text = $"{left.Days}";
        m_hour.text = $"{left.Hours}";
        m_minute.text = $"{left.Minutes}";
        m_second.text = $"{left.Seconds}";
        m_hud.touchable = OpenDialog == null;
        // A map below an opaque dialog is hidden, so that its 3D figures aren't rendered.
        bool isCovered = OpenDialog is { HidesViewsBelow: true, alpha: 1 };
        m_bg.visible = m_list.visible = m_hud.visible = !isCovered;
    }

    /// <summary>Called when the party has moved: updates the nodes and the bridges between them.</summary>
    public void RefreshList()
    {
        foreach (var node in Service.mapDictionary.Values) node.onRefresh?.Invoke();
        foreach (var row in m_list._children.Cast<ExploreAltarList>()) row.RefreshWays();
        ShowProgress();
        ScrollToParty(animated: true);
        OfferBuff();
    }

    /// <summary>Opens the dialog of a node that the party can enter.</summary>
    public async Task Enter(ExploreMapInfo node)
    {
        if (!Service.CanEnter(node)) return;
        if (isLoading)
        {
            UIMgr.Ins.showToast(NotConnected);
            return;
        }
        if (OfferBuff()) return;
        // An earlier request for the node's content has failed.
        if (node.nodeInfo == null) await MoveOn();
        if (node.nodeInfo != null && !IsDisposed) ShowDialog(() => DialogOf(node), node.nodeInfo);
    }

    /// <summary>Closes the open dialog; if there is none, the map.</summary>
    public void DoClose()
    {
        if (OpenDialog is { } dialog)
        {
            dialog.onClosed();
            // The button now closes the map, so the rest of a double tap must not count.
            m_closeButton.MarkAsNew();
        }
        else AdventureUI.Leave(this, isAventure);
    }

    private void Load() => Init().Forget("the expedition's map");

    private async Task Init()
    {
        if (isLoading) return;
        isLoading = true;
        try
        {
            isLoaded = await Service.OnChooseMap(NetworkExplore.MapId, isRefresh: false);
            if (!isLoaded) return;
            await Service.GetNeedEvent();
            await Service.GetHeroStatus();
        }
        finally
        {
            isLoading = false;
        }
        if (IsDisposed) return;
        // Screens look up a rescued hero in the current mode, because he isn't one of the player's own heroes.
        StartMgr.inst.stage = E_BATTLE_STAGE.Explore;
        if (!isDialogCurrent()) OpenDialog?.Dispose();
        bool isChoiceOutdated = UIMgr.Ins.getView<ExploreBuffSelect>() is { } choice && !Service.Holds(choice.monsterInfo);
        if (isChoiceOutdated) UIMgr.Ins.CloseView<ExploreBuffSelect>();
        ShowFloors();
        OfferBuff();
        CheckGuide();
    }

    private void ShowFloors()
    {
        m_list.numItems = Service.exploreInfo?.map.Count ?? 0;
        ShowProgress();
        var party = (Service.exploreInfo?.expireAt, Service.exploreInfo?.curMapNodeId);
        // Don't scroll when only the request has finished: the player may have scrolled since.
        if (party != scrolledTo) ScrollToParty(animated: false);
        scrolledTo = party;
        OnListScroll();
    }

    private void RenderFloor(int index, UiObject item)
    {
        var map = Service.exploreInfo!.map;
        // The list begins with the top floor.
        int floor = map.Count - 1 - index;
        var row = (ExploreAltarList)item;
        row.exploreUI = this;
        row.Init(map[floor], floor);
    }

    private void ShowProgress()
    {
        int floors = m_list.numItems;
        // Before the run has begun, the party is on no node (floor -1), and can go on.
        bool isNodePassed = Service.CurrentNode?.nodeInfo?.passed ?? true;
        int floorToPass = Service.curFloor + (isNodePassed ? 1 : 0);
        bool isFinished = floorToPass >= floors;
        if (!isFinished) m_progress.text = $"第{floorToPass + 1}层 / 共{floors}层";
        else m_progress.text = floors > 0 ? "迷城已通关" : "";
        m_hint.text = HintText(isFinished, isNodePassed);
    }

    /// <summary>What the player can do next.</summary>
    private static string HintText(bool isFinished, bool isNodePassed)
    {
        if (isFinished) return "倒计时结束后会有新的迷城";
        if (isNodePassed) return "选一座发光的岛继续前进";
        return Service.IsAnybodyAlive ? "先把这里的事办完" : "用还魂铃救人，或等新的迷城";
    }

    /// <summary>Scrolls so that the floor above the party is in view.</summary>
    private void ScrollToParty(bool animated)
    {
        if (m_list.numItems == 0) return;
        int topRow = 0, bottomRow = m_list.numItems - 1;
        int partyRow = bottomRow - Service.curFloor;
        var row = m_list.ChildAt(Math.Clamp(partyRow - 1, topRow, bottomRow));
        var pane = m_list.scrollPane!;
        pane.ScrollTo(new(0, row.y + pane.Padding.Top - height * NextFloorAt), animated);
    }

    /// <summary>Moves the background with the list, so that both reach their ends together.</summary>
    private void OnListScroll() => m_bg.y = -MathF.Round(Math.Clamp(m_list.scrollPane!.percY, 0, 1) * (m_bg.height - height));

    /// <summary>Opens the choice of a buff if the guards of the party's node are beaten and no buff is chosen yet.</summary>
    /// <returns>Whether the player must choose a buff before the party can go on.</returns>
    private static bool OfferBuff()
    {
        if (Service.CurrentNode is not { nodeInfo: ExploreMonsterInfo guards } node) return false;
        bool mustChoose = guards is { passed: false, buffList.Count: > 0 } && guards.IsBeaten();
        if (!mustChoose) return false;
        if (!UIMgr.Ins.isOpen<ExploreBuffSelect>()) UIMgr.Ins.OpenView<ExploreBuffSelect>().Init(node);
        return true;
    }

    /// <param name="nodeEvent">The content of the dialog's node, if it belongs to one.</param>
    private void ShowDialog(Func<UiComponent> create, ExploreNodeInfo? nodeEvent = null)
    {
        if (!isLoaded)
        {
            UIMgr.Ins.showToast(NotConnected);
            return;
        }
        OpenDialog?.Dispose();
        int openedInRun = RunId();
        isDialogCurrent = () => nodeEvent == null ? RunId() == openedInRun : Service.Holds(nodeEvent);
        var dialog = create();
        dialog.CoverCanvas();
        CostlyDialogs.MoveFromLastTap(dialog);
        dialog.onOpened();
        m_dialogBox.AddChild(dialog);

        // Each run has new node ids, so its first node identifies it.
        static int RunId() => Service.exploreInfo!.map[0][0].id;
    }

    private static UiComponent DialogOf(ExploreMapInfo node)
    {
        IExploreDialog dialog = (ExploreMapType)node.type switch
        {
            ExploreMapType.Monster or ExploreMapType.Elite => ExploreMonster.CreateInstance(),
            ExploreMapType.Boss => ExploreBoss.CreateInstance(),
            // The camp with the survivors.
            ExploreMapType.Camo => ExploreSurvivor.CreateInstance(),
            ExploreMapType.Hospital => ExploreHospital.CreateInstance(),
            ExploreMapType.Cemetery => ExploreRevive.CreateInstance(),
            ExploreMapType.Shop => ExploreMerchant.CreateInstance(),
            _ => ExploreTreasure.CreateInstance(),
        };
        dialog.Init(node);
        return (UiComponent)dialog;
    }
}

/// <summary>The dialog of a node. The map shows it in its <c>m_dialogBox</c>, and the dialog removes itself in <c>onClosed</c>.</summary>
public interface IExploreDialog
{
    void Init(ExploreMapInfo mapInfo);
}

internal static class ExploreDialogs
{
    /// <summary>Runs the action that finishes a node. On success the map continues; when the server refuses, the dialog stays open.</summary>
    public static async Task<bool> EndNode(this UiComponent dialog, Func<Task<bool>> action)
    {
        if (!await action()) return false;
        dialog.touchable = false;
        await ExploreUI.MoveOn();
        return true;
    }

    /// <summary>Closes a dialog that fills the screen.</summary>
    public static void FadeAway(this UiComponent dialog)
    {
        if (!dialog.IsDisposed) PubUtils.CloseMaxDialog(dialog, dialog.Dispose);
    }

    /// <summary>Closes a framed dialog.</summary>
    public static void ShrinkAway(this UiComponent dialog)
    {
        if (!dialog.IsDisposed) PubUtils.closeDialog(dialog, dialog.Dispose);
    }

    /// <summary>Opens a framed dialog with an animation. Its close button, or a tap beside it, closes it.</summary>
    public static void Grow(this UiComponent dialog) => PubUtils.openDialog(dialog, onClose: dialog.onClosed);

    public static void ShowRewards(this UiList list, List<HttpResultItem> rewards) =>
        list.Show<ExploreItemCell, HttpResultItem>(rewards, static (cell, reward) => cell.m_item.init(reward));
}
