using Toybox.Client;
using static Toybox.Config.E_BATTLE_STAGE;

namespace Main;

/// <summary>The formation editor: arranges the line-up of one mode at a time, on a battlefield without enemies.</summary>
public partial class HeroFormationUI
{
    // Each has a tab, and all of them can be given the same line-up at once. PVP is the
    // line-up for attacks in the arena, PVP_D the one that defends the player there.
    private static readonly E_BATTLE_STAGE[] EditableModes = [Story, PVP, Stuff, Tower, Boss, PVP_D];

    private const string Battlefield = "map2";

    private LineUpBoard board = null!;

    /// <summary>The mode whose line-up is edited. The tabs' pages are named after the numbers of the modes.</summary>
    public E_BATTLE_STAGE m_battleStage => (E_BATTLE_STAGE)PubUtils.ToInt(m_status.SelectedPage);

    /// <summary>The selected arrangement of the seats.</summary>
    public int selectFormId => board.selectFormId;
    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public string[] selectUids => m_heroSelect.selectUids;

    /// <summary>Opens the battlefield with the editor on it.</summary>
    /// <param name="back">Opens the screen to which the editor returns; null for the hub.</param>
    public static void Enter(E_BATTLE_STAGE mode, Action? back = null)
    {
        var scenes = StartMgr.inst;
        scenes.BackFromEditor = back;
        // "From" in these names means "form", the formation: enterFrom opens the editor for this mode.
        scenes.enterFromStage = mode;
        scenes.LoadBattleScene(Battlefield, E_BATTLE_STAGE.Formation, scenes.enterFrom);
    }

    public override void onStart()
    {
        board = new(m_heroSelect.Picker, m_formSelect) { Changed = ShowPower };
        m_status.Changed.Add(refreshForm);
        m_saveBtn.onClick.Add(SaveBtnOnClick);
        m_synchroBtn.onClick.Add(SynchroBtnOnClick);
        m_okformBtn.onClick.Add(okformBtnOnClick);
        m_raceStrongerBtn.onClick.Add(raceStrongerBtnOnClick);
        m_returnBtn.onClick.Add(returnBtnOnClick);
    }

    /// <param name="firstMode">The mode to begin with. The story's line-up is shown for a mode that can't be edited here.</param>
    public void onOpened(E_BATTLE_STAGE firstMode)
    {
        PubUtils.OpenMaxDialog(this);
        BattleCameraControl.onChangeStatus(BattleStatus.Ready);
        board.Open();
        m_heroSelect.init();
        var mode = EditableModes.Contains(firstMode) ? firstMode : Story;
        // Another page loads its line-up by itself.
        if (mode == m_battleStage) refreshForm();
        else m_status.SelectedPage = $"{(int)mode}";
    }

    public override void onClosed()
    {
        base.onClosed();
        board.Close();
    }

    public void refreshForm() => board.Load(m_battleStage).Forget("the line-up");

    public bool isEmptyForm() => selectUids.All(static uid => uid.Length == 0);

    private async Task SaveBtnOnClick()
    {
        if (IsEmptyAndTell()) return;
        bool isSaved = await NetworkMgr.inst.CommitFormation(selectFormId, [.. selectUids], m_battleStage);
        if (isSaved) MessageUI.Ins.AddMessage("阵容已保存");
    }

    /// <summary>Saves the line-up for all modes.</summary>
    private async Task SynchroBtnOnClick()
    {
        if (IsEmptyAndTell()) return;
        int[] modes = [.. EditableModes.Select(static mode => (int)mode)];
        bool isSynced = await NetworkMgr.inst.SyncFormation(selectFormId, [.. selectUids], modes);
        if (isSynced) MessageUI.Ins.AddMessage("阵容已同步");
    }

    /// <summary>Picks the strongest heroes.</summary>
    private void okformBtnOnClick()
    {
        m_heroSelect.oneKeyHeros();
        // Shows the picked heroes on the battlefield.
        board.InitBattle();
    }

    /// <summary>Shows which camp has an advantage over which.</summary>
    private static void raceStrongerBtnOnClick() => UIMgr.Ins.openDialog<RaceStrongerUI>();

    private static void returnBtnOnClick() => StartMgr.inst.EndBattle(StartMgr.inst.BackFromEditor);

    /// <summary>Whether the line-up is empty. If so, a message tells the player that it can't be saved.</summary>
    private bool IsEmptyAndTell()
    {
        if (isEmptyForm()) UIMgr.Ins.showToast("阵容不能为空");
        return isEmptyForm();
    }

    /// <summary>Shows the combat power (CE) of all heroes together.</summary>
    private void ShowPower()
    {
        long power = board.Team().Seats.Sum(static hero => (long)(hero?.Info?.roleCE ?? 0));
        m_power.text = UsefulStuff.ToUnit(power);
    }
}
