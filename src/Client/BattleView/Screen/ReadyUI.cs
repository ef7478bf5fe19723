using Toybox.Client;

namespace Main;

/// <summary>The formation screen before a fight, where the player chooses his heroes, their formation, and a divine beast.</summary>
public partial class ReadyUI
{
    /// <summary>The global parameter with the last stage that gives no warning about free positions.</summary>
    private const int HintStage = 16;

    /// <summary>The mode of the fight.</summary>
    private E_BATTLE_STAGE battleMode;
    private LineUpBoard board = null!;
    private bool isStarting;

    /// <summary>The number of the formation, from 0.</summary>
    public int selectFormId => board.selectFormId;

    /// <summary>1 to 3, or 0 for none. All screens share the chosen beast, which is stored by the class of the widget.</summary>
    public int selectBeastId => beastSelect.Chosen?.beast_id ?? 0;

    /// <summary>The ids of the heroes by position; an empty string where the position is free.</summary>
    public string[] selectUids => m_heroSelect.selectUids;

    /// <summary>The key under which the line-up is stored. It is the mode, but the phantom realm has a key for each camp.</summary>
    public E_BATTLE_STAGE m_battleStage { get; private set; }

    /// <summary>The only camp that may fight; 0 for all.</summary>
    private int Camp => m_battleStage is >= E_BATTLE_STAGE.Phantom_Camp1 and <= E_BATTLE_STAGE.Phantom_Camp4
        ? m_battleStage - E_BATTLE_STAGE.Phantom_Camp1 + 1
        : 0;

    private bool isEmptyForm => selectUids.All(static uid => uid.Length == 0);
    private bool isFullForm => !selectUids.Contains("");

    /// <summary>Whether to warn about free positions: not in the first stages, and only with enough heroes.</summary>
    private static bool CouldFillForm => NetworkMgr.inst.m_httpRoleInfo!.Count >= FieldPlan.Positions
        && UsefulStuff.toGlobalInt(HintStage) < (NetworkMgr.inst.m_HttpAfkCheck?.stageId ?? 0);

    public override void onStart()
    {
        base.onStart();
        m_fightBtn.onClick.Add(fightBtnOnClick);
        m_returnBtn.onClick.Add(returnBtnOnClick);
        m_okformBtn.onClick.Add(okformBtnOnClick);
        m_raceStrongerBtn.onClick.Add(raceStrongerBtnOnClick);
        m_formSelect.m_formBtn.onClick.Add(m_beastSelect.closeLine);
        m_beastSelect.m_beastSelectBtn.onClick.Add(beastSelectBtnOnClick);
        board = new(m_heroSelect.Picker, m_formSelect) { Touched = m_beastSelect.closeLine };
    }

    /// <param name="isAfterDefeat">Whether the player has just lost this fight, and wants to change his line-up.</param>
    public void onOpened(E_BATTLE_STAGE stage, bool isAfterDefeat)
    {
        battleMode = stage;
        var mode = BattleModes.Ins[battleMode];
        m_battleStage = (mode as IBattleKey)?.LineUpKey ?? battleMode;
        isStarting = false;
        touchable = true;
        m_stageName.text = (mode as IBattleKey)?.Title ?? "";
        // Protects from a double tap on the button that opened this screen, which was at the same place: a world boss uses up an attempt.
        m_fightBtn.IsCostly = stage == E_BATTLE_STAGE.Boss;
        PubUtils.OpenMaxDialog(this);
        BattleCameraControl.onChangeStatus(BattleStatus.Ready);
        BattleControl.Inst.InitEnemyFormation();
        board.Open();
        m_beastSelect.init();
        m_heroSelect.init(mode as IBattleRoster, Camp);
        refreshForm(isAfterDefeat).Forget("the line-up");
        if (battleMode == E_BATTLE_STAGE.Story) TrakMgr.inst.traceEvent("war_ready_ui", $"{NetworkMgr.inst.m_HttpAfkCheck?.stageId}");
        (mode as ChallengeBattle)?.OnReady();
        CheckGuide();
    }

    public override void onClosed()
    {
        base.onClosed();
        board.Close();
        Save().Forget("saving the line-up");
    }

    /// <summary>When saving fails, the fight still uses this line-up, and it is saved later.</summary>
    private async Task Save()
    {
        try
        {
            await NetworkMgr.inst.saveFormation(selectFormId, [.. selectUids], (int)m_battleStage);
        }
        catch (ServerError e)
        {
            Log.Warning("The line-up was not saved: " + e.Message);
        }
    }

    public void setFormID(int formID) => board.setFormID(formID);

    private async Task refreshForm(bool isAfterDefeat)
    {
        // The phantom realm of a camp starts with an empty line-up.
        if (Camp > 0 && !isAfterDefeat) setFormID(formID: 0);
        else await board.Load(m_battleStage);
    }

    /// <summary>The line-up for the fight, with the beast.</summary>
    private LineUpOnField Team()
    {
        var team = board.Team();
        if (beastSelect.Chosen is { } beast) team.AddBeast(new RoleInfo(beast));
        return team;
    }

    /// <summary>The button that fills the line-up with the strongest heroes.</summary>
    private void okformBtnOnClick()
    {
        string[] before = [.. selectUids];
        m_heroSelect.oneKeyHeros(Camp);
        if (before.SequenceEqual(selectUids)) NetworkScreens.Ins.ShowToast(isEmptyForm ? "没有能上阵的英雄" : "已上阵完毕");
        board.InitBattle();
    }

    private void fightBtnOnClick()
    {
        if (isStarting) return;
        if (isEmptyForm) NetworkScreens.Ins.ShowToast("阵容不能为空");
        else if (!isFullForm && CouldFillForm)
            NetworkScreens.Ins.Confirm("上阵不足5人,是否开始战斗?", cancel: static () => { }, confirm: readyStart);
        else readyStart();
    }

    private void readyStart() => Start().Forget("the start of a fight");

    private async Task Start()
    {
        if (isStarting) return;
        isStarting = true;
        touchable = false;
        if (BattleModes.Ins[battleMode] is ChallengeBattle mode && !await mode.MayBegin())
        {
            isStarting = false;
            touchable = true;
            return;
        }
        // The player may have left while the server was asked.
        if (!IsOnStage) return;
        var team = Team();
        BattleCameraControl.onChangeStatus(BattleStatus.Battle);
        BattleControl.Inst.ReadyStart(team, Dice.Global.Next());
        close();
    }

    private static void raceStrongerBtnOnClick() => UIMgr.Ins.openDialog<RaceStrongerUI>();

    private void returnBtnOnClick()
    {
        if (!isStarting) StartMgr.inst.LeaveFight();
    }

    private void beastSelectBtnOnClick()
    {
        if (m_beastSelect.isOpen) m_beastSelect.closeLine();
        else m_beastSelect.openLine();
        m_beastSelect.m_beastSelectBtn.MarkAsNew();
        m_formSelect.closeForms();
    }
}

/// <summary>A battle mode that stores its line-up under another key, or has a title to show.</summary>
public interface IBattleKey
{
    E_BATTLE_STAGE LineUpKey { get; }
    string Title { get; }
}
