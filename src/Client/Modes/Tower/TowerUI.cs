using Toybox.Client;

namespace Main;

/// <summary>
/// The screen over the tower's shaft: the list of all floors, and the button that starts the current one. "Fright" in names means "fight".
/// </summary>
public partial class TowerUI
{
    private const double FadeSeconds = .35;

    /// <summary>Sorted from the top floor down.</summary>
    private readonly List<TowerInfo> floors = JsonManager.towerInfos;
    private TowerShaft shaft = null!;

    /// <summary>1 while the lower arrow is held, -1 while the upper one is, otherwise 0.</summary>
    private int scrollDir;

    /// <summary>
    /// Whether closing the screen must also leave the tower's scene. False when a fight needs the scene, or when it is being left anyway.
    /// </summary>
    private bool leavesScene = true;

    private static NetworkTower Service => NetworkTower.inst;

    public override void onStart()
    {
        foreach (var arrow in (UiButton[])[m_turnUp, m_turnDown])
        {
            arrow.TouchStarted.Add(args => OnListBegin(arrow, args));
            arrow.TouchEnded.Add(OnListEnd);
        }
        m_towerList.FillRow = (index, row) => ((TowerNode)row).Init(floors[index], Service.selfTowerStatus?.curStageId ?? 0);
        m_fright.onClick.Add(DoFright);
        m_shop.onClick.Add(static () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop));
        m_rank.onClick.Add(static () => RankInfoUI.Open(Board.Tower));
        m_closeButton.onClick.Add(DoClose);
    }

    public void onOpened(bool isAfterFight)
    {
        CoverCanvas();
        m_start.Play();
        shaft = new();
        if (isAfterFight) shaft.PlayCamera(TowerPlan.Return);
        // Hides the tiles on which the fighters stand.
        TeamGirdControl.onSetAlpha(isShow: false, isAni: isAfterFight);
        Service.challengeTower = null;
        // The hub, which is closed now, checks its red dots when it opens again.
        Service.isRed = false;
        // If the reply to a report was lost, its result appears here after reconnecting.
        Service.onRefresh.On(this, ShowFloor);
        ShowFloor();
        CheckGuide();
    }

    public override void onClosed()
    {
        base.onClosed();
        shaft.Dispose();
        // Removes only unused cabins. Those in the shaft belong to the scene, which stays loaded for a fight.
        TowerElevatorControl.ClearPool();
        // The player jumps to another screen, which opens by itself. So the empty action keeps the hub from opening.
        if (leavesScene) StartMgr.inst.EndBattle(openScreen: static () => { });
    }

    public override void OnUpdate()
    {
        var pane = m_towerList.scrollPane!;
        if (scrollDir != 0) pane.ScrollDown(scrollDir * StartMgr.inst.scrollValue, animated: false);
        m_turnUp.visible = pane.ScrollY > 0;
        m_turnDown.visible = pane.ScrollY < pane.ContentHeight - pane.ViewHeight;
        // An arrow disappears at its end of the list, which also ends the scrolling.
        var heldArrow = scrollDir < 0 ? m_turnUp : m_turnDown;
        if (!heldArrow.visible) scrollDir = 0;
    }

    public void DoClose()
    {
        Service.isChallengeRed = leavesScene = false;
        close();
        StartMgr.inst.EndTower();
    }

    private void ShowFloor()
    {
        var floor = Service.CurrentFloor;
        m_towerList.numItems = floors.Count;
        m_towerList.scrollPane!.ScrollY = floor == null ? 0 : ScrollToCentre(floor);
        m_floorText.text = FloorText(floor);
        m_fright.title = Service.IsOver ? "再战" : "挑战";
        m_fright.greyed = floor == null;
        m_fright.m_red.visible = floor != null && !Service.IsOver && Service.isChallengeRed;
        shaft.InitSceneFloor(Service.selfTowerStatus?.curLv ?? 0, Service.isNext);
        Service.isNext = false;
    }

    /// <summary>The scroll position at which a floor is in the middle of the list.</summary>
    private float ScrollToCentre(TowerInfo floor)
    {
        var pane = m_towerList.scrollPane!;
        float rowCentre = (floors.IndexOf(floor) + .5f) * pane.ContentHeight / floors.Count;
        return rowCentre - pane.ViewHeight / 2;
    }

    private static string FloorText(TowerInfo? floor)
    {
        if (Service.IsOver) return "已经登上塔顶了";
        return floor == null ? "" : $"第{floor.lv}层  推荐战力 {UsefulStuff.ToUnit(floor.power)}";
    }

    private void OnListBegin(UiButton arrow, UiEventArgs args)
    {
        // The layout gives each arrow its direction as data: -1 or 1.
        scrollDir = PubUtils.ToInt(arrow.baseUserData!);
        // The end of the touch must stop the scrolling even if the finger has left the arrow.
        args.FollowTouch();
    }

    private void OnListEnd() => scrollDir = 0;

    private async Task DoFright()
    {
        Service.challengeTower = Service.CurrentFloor;
        if (Service.challengeTower == null || !ChallengeBattle.Of<TowerBattle>().CanStart()) return;
        touchable = Service.isChallengeRed = m_fright.m_red.visible = false;
        // The screen fades out while the camera moves to the place of the fight.
        AnimateAlpha(0, FadeSeconds);
        shaft.PlayCamera(TowerPlan.Dive);
        await GameTask.Delay(TowerPlan.DiveSeconds * 1000);
        if (!IsOnStage) return;
        leavesScene = false;
        close();
        // A sweep shown above the tower may have changed the stage.
        StartMgr.inst.stage = E_BATTLE_STAGE.Tower;
        TeamGirdControl.onSetAlpha(isShow: true, isAni: true);
        StartMgr.inst.enterReady();
    }
}

/// <summary>A floor in the list, with the first of its rewards.</summary>
public partial class TowerNode
{
    public void Init(TowerInfo floor, int curStageId)
    {
        // "moreItem" would add empty places to the rewards.
        var reward = UsefulStuff.toRewardBoxCfg(floor.reward).rewards(moreItem: 0).FirstOrDefault();
        bool isItem = reward is { Type: rewardItem.RewardType.道具1 };
        icon = isItem ? UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(reward!.id).icon) : "";
        title = $"{floor.lv}";
        // The ids ascend with the floors.
        m_status.SelectedPage = floor.id.CompareTo(curStageId) switch { > 0 => "ahead", 0 => "current", _ => "passed" };
        m_isElite.SelectedPage = TowerPlan.IsElite(floor.lv) ? "yes" : "no";
    }
}
