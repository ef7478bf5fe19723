using Toybox.Client;

namespace Main;

/// <summary>
/// The four material instances ("stuff"), each with a list of stages. The player turns a carousel to go from one instance to the next.
/// </summary>
public partial class StuffUI
{
    /// <summary>How far the finger must move to turn the carousel, in canvas units.</summary>
    private const float SwipeDistance = 50;

    /// <summary>Seconds between the appearance of one card and the next.</summary>
    private const double CardDelay = .05;

    /// <summary>How much smaller an instance at the side is than the one in the middle.</summary>
    private const float ShrinkAtSide = .5f;

    private static readonly StuffType[] Types = Enum.GetValues<StuffType>();

    /// <summary>Whether closing returns to the adventure hub.</summary>
    public bool isAventure;

    private Vector2 startPoint;
    private bool hasSwiped;

    /// <summary>The index of the selected instance in <see cref="Types"/>.</summary>
    public int selected { get; private set; }

    private static NetworkInstance Service => NetworkInstance.inst;
    private IEnumerable<StuffListNode> Tabs => m_pageList._children.OfType<StuffListNode>();

    public static StuffUI Open(StuffType page) => UIMgr.Ins.OpenView<StuffUI>(view => view.onOpened(page));

    /// <summary>Jumps from an item's source list to the instance that gives the item.</summary>
    [Feature(E_SYSTEM_TYPE.Stuff, E_SYSTEM_TYPE.Stuff1, E_SYSTEM_TYPE.Stuff2, E_SYSTEM_TYPE.Stuff3, E_SYSTEM_TYPE.Stuff4)]
    public static void Jump(E_SYSTEM_TYPE feature)
    {
        // Stuff1 to Stuff4 follow Stuff. Stuff itself names no instance, and opens the first.
        int type = feature - E_SYSTEM_TYPE.Stuff;
        Open(type == 0 ? StuffType.Coin : (StuffType)type);
    }

    public override void onStart()
    {
        m_touchView.TouchStarted.Add(OnTouchBegin);
        m_touchView.TouchMoved.Add(OnTouchMove);
        m_touchView.onClick.Add(OnItemClick);
        m_turnLeft.onClick.Add(TurnLeft);
        m_turnRight.onClick.Add(TurnRight);
        m_pageList.Show<StuffListNode, StuffType>(Types, static (tab, type) => tab.Init(type));
        m_pageList.scrollPane!.Scrolled.Add(DoSpecialEffect);
        m_pagePointList.numItems = Types.Length;
    }

    public void onOpened(StuffType page)
    {
        PubUtils.OpenMaxDialog(this);
        m_view.onClose = () => AdventureUI.Leave(this, isAventure);
        Service.onStuffRefreshList.On(this, RefreshStuffList);
        m_playerCE.text = $"{NetworkMgr.inst.UserCE}";
        OnChoseIndex(Array.IndexOf(Types, page), isAnimated: false);
        CheckGuide();
    }

    private void OnChoseIndex(int index, bool isAnimated)
    {
        // For a locked instance, this shows a message that says when it will be unlocked. The player can still look at its stages.
        UsefulStuff.tryOpen((int)NetworkInstance.FeatureOf(Types[index]));
        selected = m_status.selectedIndex = m_pagePointList.selectedIndex = index;
        m_pageList.scrollPane!.ScrollTo(new(index * Tabs.First().width, 0), isAnimated);
        DoSpecialEffect();
        m_turnLeft.visible = index > 0;
        m_turnRight.visible = index < Types.Length - 1;
        RefreshStuffList();
        ScrollToNextStage();
    }

    private void RefreshStuffList()
    {
        var type = Types[selected];
        var record = Service.RecordOf(type);
        m_freeCount.text = $"{record.freeChallengeCount}";
        m_stuffList.Show<StuffNode, StuffInfo>(JsonManager.stuffInfos[type], (card, row) =>
        {
            var stageRecord = record.stage.Find(stage => stage.id == row.id);
            card.Init(row, stageRecord ?? new());
        });
        foreach (var (index, tab) in Tabs.Index()) tab.m_red.visible = index == selected && Service.HasFreeChallenge(type);
        // The arrows show that there are free attempts further to the left or right.
        m_leftRed.visible = Types.Take(selected).Any(Service.HasFreeChallenge);
        m_rightRed.visible = Types.Skip(selected + 1).Any(Service.HasFreeChallenge);
    }

    /// <summary>Scrolls so that the highest stage to sweep is at the top, with the next one to fight below it.</summary>
    private void ScrollToNextStage()
    {
        int top = Math.Max(0, Service.RecordOf(Types[selected]).stage.FindLastIndex(static stage => stage.passed == 1));
        m_stuffList.ScrollToItem(top, first: true);
        OnPlayItemAni(top);
    }

    /// <summary>Lets the cards appear one after another, beginning with the one at the top.</summary>
    private void OnPlayItemAni(int top)
    {
        foreach (var (index, card) in m_stuffList._children.OfType<StuffNode>().Index())
            card.Appear(card.m_show, delay: Math.Max(0, index - top) * CardDelay);
    }

    private void TurnLeft() => TurnTo(selected - 1);
    private void TurnRight() => TurnTo(selected + 1);

    private void TurnTo(int index)
    {
        if (index == selected || index < 0 || index >= Types.Length) return;
        foreach (var tab in Tabs) tab.OnPlayMove(turnLeft: index < selected);
        OnChoseIndex(index, isAnimated: true);
    }

    private void OnTouchBegin(UiEventArgs args)
    {
        startPoint = args.Position;
        hasSwiped = false;
        // The swipe continues even if the finger leaves the carousel.
        args.FollowTouch();
    }

    /// <summary>One swipe turns one page, however long it is.</summary>
    private void OnTouchMove(UiEventArgs args)
    {
        float moved = args.X - startPoint.X;
        if (hasSwiped || MathF.Abs(moved) <= SwipeDistance) return;
        hasSwiped = true;
        // A swipe to the right shows the instance on the left.
        TurnTo(selected - Math.Sign(moved));
    }

    /// <summary>Turns to the tapped instance. The end of a swipe is also a click, but must not turn the carousel again.</summary>
    private void OnItemClick(UiEventArgs args)
    {
        if (hasSwiped) return;
        int tapped = Tabs.ToList().FindIndex(tab => tab.CanvasBox.Contains(args.X, args.Y));
        if (tapped >= 0) TurnTo(tapped);
    }

    /// <summary>Makes the instances smaller, the further they are from the middle of the carousel.</summary>
    private void DoSpecialEffect()
    {
        float halfWidth = m_pageList.width / 2;
        foreach (var (index, tab) in Tabs.Index())
        {
            float distanceFromMiddle = MathF.Abs(index * tab.width - m_pageList.scrollPane!.ScrollX);
            float scale = 1 - ShrinkAtSide * MathF.Min(1, distanceFromMiddle / halfWidth);
            tab.m_pageIcon.SetScale(scale, scale);
        }
    }
}
