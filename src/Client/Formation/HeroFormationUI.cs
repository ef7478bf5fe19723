using Toybox.Client;
using static Toybox.Config.E_BATTLE_STAGE;

namespace Main;

/// <summary>The formation editor: arranges the line-up of one mode at a time, on a battlefield without enemies.</summary>
public partial class HeroFormationUI
{
    private static readonly E_BATTLE_STAGE[] SyncedModes = [Story, PVP, Stuff, Tower, Boss, PVP_D];

    private LineUpBoard board = null!;

    /// <summary>The mode whose line-up is edited.</summary>
    public E_BATTLE_STAGE m_battleStage => (E_BATTLE_STAGE)PubUtils.ToInt(m_status.SelectedPage);

    public int selectFormId => board.selectFormId;
    public string[] selectUids => m_heroSelect.selectUids;

    /// <summary>Opens the battlefield with the editor on it.</summary>
    /// <param name="back">Opens the screen that the editor returns to, in place of the hub.</param>
    public static void Enter(E_BATTLE_STAGE mode, Action? back = null)
    {
        var scenes = StartMgr.inst;
        scenes.BackFromEditor = back;
        scenes.enterFromStage = mode;
        scenes.LoadBattleScene("map2", E_BATTLE_STAGE.Formation, scenes.enterFrom);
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

    /// <param name="given">The mode to begin with.</param>
    public void onOpened(E_BATTLE_STAGE given)
    {
        PubUtils.OpenMaxDialog(this);
        BattleCameraControl.onChangeStatus(BattleStatus.Ready);
        board.Open();
        m_heroSelect.init();
        var mode = SyncedModes.Contains(given) ? given : Story;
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
        if (RefusesEmpty()) return;
        bool isSaved = await NetworkMgr.inst.CommitFormation(selectFormId, [.. selectUids], m_battleStage);
        if (isSaved) MessageUI.Ins.AddMessage("战阵已保存");
    }

    private async Task SynchroBtnOnClick()
    {
        if (RefusesEmpty()) return;
        bool isSynced = await NetworkMgr.inst.SyncFormation(selectFormId, [.. selectUids], [.. SyncedModes.Select(static mode => (int)mode)]);
        if (isSynced) MessageUI.Ins.AddMessage("战阵已同步");
    }

    private void okformBtnOnClick()
    {
        m_heroSelect.oneKeyHeros();
        board.InitBattle();
    }

    private static void raceStrongerBtnOnClick() => UIMgr.Ins.openDialog<RaceStrongerUI>();

    private static void returnBtnOnClick() => StartMgr.inst.EndBattle(StartMgr.inst.BackFromEditor);

    private bool RefusesEmpty()
    {
        if (isEmptyForm()) UIMgr.Ins.showToast("阵容不能为空");
        return isEmptyForm();
    }

    private void ShowPower() => m_power.text = UsefulStuff.ToUnit(board.Team().Seats.Sum(static build => (long)(build?.Info?.roleCE ?? 0)));
}
