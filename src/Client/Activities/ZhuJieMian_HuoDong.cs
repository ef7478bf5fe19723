using Main;
using R3;
using Toybox.Client;

namespace Shop;

/// <summary>
/// The panel with buttons to all activities (主界面_活动, main screen: activities). It reads only cached data, and stays open below the screens that
/// it opens.
/// </summary>
public partial class ZhuJieMian_HuoDong
{
    /// <summary>Milliseconds between two checks of the red dots, and how long the buttons are blocked after a tap.</summary>
    private const int PollMs = 1000, BlockMs = 1000;

    private const int Columns = 2;

    /// <summary>The space between two buttons, and the height of the title, in canvas units.</summary>
    private const float Gap = 35, TitleHeight = 110;

    /// <summary>Seconds between the appearance of one button and the next.</summary>
    private const double ButtonSeconds = .04;

    /// <summary>False for a moment after a tap, so that two activities don't open at once.</summary>
    public readonly ReactiveProperty<bool> canClick = new(true);

    /// <summary>The buttons, and what each opens. "AnNiu" (按钮) means button.</summary>
    private (ZhuJieMian_HuoDongAnNiu Button, Action Open)[] entries = [];

    private static bool IsNewcomerRed => NetworkMgr.inst.m_httpNewbeeSevenInfo is { isChecked: false };
    private static bool IsCalendarRed => NetworkMgr.inst.m_httpDailyGiftInfo is { isChecked: false };
    private static bool IsGrowthRed => NetworkTask.inst.IsGrowthRed() || NetworkShop.inst.IsLevelGoodsRed();
    private static bool IsStageRaceRed => !LevelRankUI.isEnterView;
    private static bool IsSummonRaceRed => NetworkTask.inst.IsSummonRed() || !SoulCallUI.isEnterRankView;

    [RedDot(Dot.Event, E_SYSTEM_TYPE.Event, ByClock = true)]
    public static bool IsRed() => IsNewcomerRed || IsCalendarRed || IsGrowthRed || IsStageRaceRed || IsSummonRaceRed;

    [Feature(E_SYSTEM_TYPE.Event)]
    public static void Open(E_SYSTEM_TYPE _)
    {
        // The jump may come from an activity opened here, so close that first.
        ViewWindowExt.HideWindows();
        var panel = CreateInstance();
        panel.ShowAsWin().CoverCanvas();
        // The panel has its full size only now.
        panel.layout();
        foreach (var (i, entry) in panel.entries.Index()) entry.Button.Play(UiAnimation.Pop, delay: i * ButtonSeconds);
    }

    public override void onStart()
    {
        // In this order: seven-day event, monthly card, calendar, growth gifts, stage race, summoning race, gifts for new players.
        entries =
        [
            (m_btn七日福利, showQiRiFuLi), (m_btn超值月卡, showChaoZhiYueKa), (m_btnDailyGift, showDailyGift), (m_btn成长助力, showGrowth),
            (m_btn关卡竞速, showLevelRank), (m_btn灵魂召唤, showSoulCall), (m_btnNewbeeSeven, showNewbeeSeven),
        ];
        foreach (var (button, open) in entries) canClick.BindToButtonOnClick(button, _ => Enter(open).Forget("opening an activity")).AddTo(this);
        m_closeBtn.onClick.Add(this.HideParentWin);
        checkRed();
        this.Every(PollMs, checkRed);
        // The player may have claimed something on the screen that has closed.
        EventMgr.Ins.OnceAFrame(this, checkRed, E_UIEvent.CloseView);
    }

    /// <summary>
    /// Updates the red dots, and hides the calendar and the gifts for new players while they aren't open. A locked seven-day event stays visible, and
    /// says at a tap that it is locked.
    /// </summary>
    public void checkRed()
    {
        m_btnNewbeeSeven.m_red.visible = IsNewcomerRed;
        m_btnDailyGift.m_red.visible = IsCalendarRed;
        m_btn成长助力.m_red.visible = IsGrowthRed;
        m_btn关卡竞速.m_red.visible = IsStageRaceRed;
        m_btn灵魂召唤.m_red.visible = IsSummonRaceRed;
        m_btnDailyGift.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.DailyGift);
        m_btnNewbeeSeven.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.NewbeeSeven);
        layout();
    }

    /// <summary>Places the visible buttons in two columns, centred in the space below the title.</summary>
    public void layout()
    {
        var buttons = entries.Select(static entry => entry.Button).Where(static button => button.visible).ToList();
        int rows = (buttons.Count + Columns - 1) / Columns;
        var gap = new Vector2(Gap);
        var step = buttons[0].Size + gap;
        var totalSize = step * new Vector2(Columns, rows) - gap;
        var topLeft = (Size + new Vector2(0, TitleHeight) - totalSize) / 2;
        foreach (var (i, button) in buttons.Index())
        {
            int column = i % Columns, row = i / Columns;
            button.SetPosition(topLeft.X + column * step.X, topLeft.Y + row * step.Y);
        }
    }

    /// <summary>Opens the seven-day event (七日福利).</summary>
    public static void showQiRiFuLi()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.QiRi)) QiRiFuLi.Open();
    }

    /// <summary>Opens the monthly card (超值月卡).</summary>
    public static void showChaoZhiYueKa()
    {
        var cards = ChaoZhiYueKa.CreateInstance();
        cards.ShowAsWin(hideBtn: cards.m_closeBtn).CoverCanvas();
    }

    public static void showDailyGift() => UIMgr.Ins.openDialog<DailyGiftUI>();
    public static void showNewbeeSeven() => UIMgr.Ins.openDialog<NewbeeSevenUI>();
    public static void showGrowth() => UIMgr.Ins.OpenView<GrowthUI>();
    public static void showLevelRank() => UIMgr.Ins.OpenView<LevelRankUI>();
    public static void showSoulCall() => UIMgr.Ins.OpenView<SoulCallUI>();

    private async Task Enter(Action open)
    {
        canClick.Value = false;
        open();
        await GameTask.Delay(BlockMs);
        canClick.Value = true;
    }
}
