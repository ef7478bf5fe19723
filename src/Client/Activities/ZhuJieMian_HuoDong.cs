using Main;
using R3;
using Toybox.Client;

namespace Shop;

/// <summary>The panel with buttons to all activities. It reads only cached data, and stays open below the screens it opens.</summary>
public partial class ZhuJieMian_HuoDong
{
    private const int PollMs = 1000, ClickMs = 1000;
    private const float Gap = 35, Top = 110;

    /// <summary>False for a moment after a tap, so that two activities don't open at once.</summary>
    public readonly ReactiveProperty<bool> canClick = new(true);

    private (ZhuJieMian_HuoDongAnNiu Button, Action Show)[] doors = [];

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
        panel.layout();
        foreach (var (i, door) in panel.doors.Index()) door.Button.Play(UiAnimation.Pop, i * .04);
    }

    public override void onStart()
    {
        doors =
        [
            (m_btn七日福利, showQiRiFuLi), (m_btn超值月卡, showChaoZhiYueKa), (m_btnDailyGift, showDailyGift), (m_btn成长助力, showGrowth),
            (m_btn关卡竞速, showLevelRank), (m_btn灵魂召唤, showSoulCall), (m_btnNewbeeSeven, showNewbeeSeven),
        ];
        foreach (var (button, show) in doors) canClick.BindToButtonOnClick(button, _ => Enter(show).Forget("an activity")).AddTo(this);
        m_closeBtn.onClick.Add(this.HideParentWin);
        checkRed();
        this.Every(PollMs, checkRed);
        EventMgr.Ins.OnceAFrame(this, checkRed, E_UIEvent.CloseView);
    }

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
        var buttons = doors.Select(static door => door.Button).Where(static button => button.visible).ToList();
        var step = buttons[0].Size + new Vector2(Gap);
        var block = step * new Vector2(2, (buttons.Count + 1) / 2) - new Vector2(Gap);
        var corner = (Size + new Vector2(0, Top) - block) / 2;
        foreach (var (i, button) in buttons.Index()) button.SetPosition(corner.X + i % 2 * step.X, corner.Y + i / 2 * step.Y);
    }

    public static void showQiRiFuLi()
    {
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.QiRi)) QiRiFuLi.Open();
    }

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

    private async Task Enter(Action show)
    {
        canClick.Value = false;
        show();
        await GameTask.Delay(ClickMs);
        canClick.Value = true;
    }
}
