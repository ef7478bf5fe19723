using Toybox.Client;

namespace Main;

/// <summary>The last moment before a fight: who fights, in which layout, and with which beast.</summary>
public partial class ReadyUI
{
    private const int HintStage = 16, UnlockLevels = 119;

    private E_BATTLE_STAGE battleMode;
    private bool isStarting;

    /// <summary>Number of the layout, from 0.</summary>
    public int selectFormId { get; private set; }

    /// <summary>1 to 3, or 0 for none.</summary>
    public int selectBeastId { get; private set; }

    public string[] selectUids => m_heroSelect.selectUids;

    /// <summary>Under which the line-up is stored: the phantom realms of a camp have their own.</summary>
    public E_BATTLE_STAGE m_battleStage { get; private set; }

    private formBtn[] Forms => [m_formSelect.m_form1, m_formSelect.m_form2, m_formSelect.m_form3, m_formSelect.m_form4, m_formSelect.m_form5, m_formSelect.m_form6];
    private beastBtn[] Beasts => [m_beastSelect.m_beast1, m_beastSelect.m_beast2, m_beastSelect.m_beast3];

    /// <summary>The only camp that may fight; 0 for all.</summary>
    private int Camp => m_battleStage >= E_BATTLE_STAGE.Phantom_Camp1 ? m_battleStage - E_BATTLE_STAGE.Phantom_Camp1 + 1 : 0;

    public override void onStart()
    {
        base.onStart();
        m_fightBtn.onClick.Add(fightBtnOnClick);
        m_returnBtn.onClick.Add(returnBtnOnClick);
        m_okformBtn.onClick.Add(okformBtnOnClick);
        m_raceStrongerBtn.onClick.Add(() => UIMgr.Ins.openDialog<RaceStrongerUI>());
        m_formSelect.m_formBtn.onClick.Add(() => Toggle(m_formSelect.m_state, m_beastSelect.m_state));
        m_beastSelect.m_beastSelectBtn.onClick.Add(() => Toggle(m_beastSelect.m_state, m_formSelect.m_state));
        for (int i = 0; i < Forms.Length; i++)
        {
            int form = i;
            Forms[i].m_picture.icon = $"form{i + 1}";
            Forms[i].onClick.Add(() => OnFormationClick(form));
        }
        for (int i = 0; i < Beasts.Length; i++)
        {
            int beast = i + 1;
            Beasts[i].m_beast.url = $"head_beast{beast}";
            Beasts[i].onClick.Add(() => beastBtnOnClick(beast));
        }
        m_heroSelect.Changed = InitBattle;
    }

    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        battleMode = customData is E_BATTLE_STAGE given ? given : StartMgr.inst.stage;
        var mode = BattleModes.Ins[battleMode];
        m_battleStage = (mode as IBattleKey)?.LineUpKey ?? battleMode;
        isStarting = false;
        touchable = true;
        m_stageName.text = (mode as IBattleKey)?.Title ?? "";
        PubUtils.OpenMaxDialog(this);
        BattleCameraControl.ChangeStatus(BattleStatus.Ready);
        BattleControl.Inst.InitEnemyFormation();
        ShowLocks();
        m_heroSelect.init(mode as IBattleRoster, Camp);
        refreshForm().Forget("the line-up");
        if (battleMode == E_BATTLE_STAGE.Story) TrakMgr.inst.traceEvent("war_ready_ui", $"{NetworkMgr.inst.m_HttpAfkCheck?.stageId}");
    }

    public override void onClosed()
    {
        base.onClosed();
        Save().Forget("saving the line-up");
    }

    /// <summary>A line-up that can't be stored now is still fought with.</summary>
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

    public void setFormID(int formID)
    {
        selectFormId = Math.Clamp(formID, 0, FieldPlan.Formations.Length - 1);
        m_formSelect.m_formBtn.icon = $"form{selectFormId + 1}";
        for (int i = 0; i < Forms.Length; i++) Forms[i].selected = i == selectFormId;
        InitBattle();
    }

    /// <summary>Two heroes change places, or one moves to a free seat.</summary>
    public void ExchangeSeat(SeatControl from, SeatControl to)
    {
        int a = PositionOf(from), b = PositionOf(to);
        if (a < 0 || b < 0) return;
        (selectUids[a], selectUids[b]) = (selectUids[b], selectUids[a]);
        from.Exchange(to);
    }

    /// <summary>Takes the hero on a seat out of the line-up.</summary>
    public void Leave(SeatControl seat)
    {
        if (isStarting || PositionOf(seat) is not (>= 0 and var position)) return;
        string[] left = [.. selectUids];
        left[position] = "";
        m_heroSelect.setFormation(left);
        InitBattle();
    }

    public void CloseStrips() => m_formSelect.m_state.selectedPage = m_beastSelect.m_state.selectedPage = "closed";

    private async Task refreshForm()
    {
        // A camp's realm always begins with an empty field.
        if (Camp > 0)
        {
            setFormID(0);
            return;
        }
        var stored = await NetworkMgr.inst.getFormation((int)m_battleStage);
        m_heroSelect.setFormation(stored.heros);
        setFormID(stored.formationId - 1);
    }

    private void InitBattle() => BattleControl.Inst.Place(TeamSide.OwnSide, Team().Seats, selectFormId);

    private LineUpOnField Team()
    {
        var team = LineUpOnField.ByPosition([.. selectUids.Select(Build)], selectFormId);
        if (NetworkMgr.inst.m_httpBeastInfo?.ElementAtOrDefault(selectBeastId - 1) is { level: > 0 } beast) team.Bless(new RoleInfo(beast));
        return team;
    }

    private FighterBuild? Build(string uid) => m_heroSelect.Find(uid) is { } hero ? FighterBuild.Of(new RoleInfo(hero, NetworkMgr.inst)) : null;

    private int PositionOf(SeatControl seat) => Array.IndexOf(FieldPlan.Formations[selectFormId], seat.seatId + 1);

    private void OnFormationClick(int form)
    {
        if (Forms[form].m_lockState.selectedPage == "locked")
        {
            NetworkScreens.Ins.ShowToast($"{UnlockLevel(form)}级解锁阵型");
            return;
        }
        setFormID(form);
        m_formSelect.m_state.selectedPage = "closed";
    }

    private void beastBtnOnClick(int beast)
    {
        if (Beasts[beast - 1].m_lock.visible)
        {
            NetworkScreens.Ins.ShowToast("神兽尚未解锁");
            return;
        }
        selectBeastId = selectBeastId == beast ? 0 : beast;
        for (int i = 0; i < Beasts.Length; i++) Beasts[i].m_select.visible = i + 1 == selectBeastId;
    }

    private void okformBtnOnClick()
    {
        string[] before = [.. selectUids];
        m_heroSelect.oneKeyHeros(Camp);
        if (before.SequenceEqual(selectUids)) NetworkScreens.Ins.ShowToast("已上阵完毕");
        InitBattle();
    }

    private void fightBtnOnClick()
    {
        int placed = selectUids.Count(static uid => uid.Length > 0);
        if (isStarting) return;
        if (placed == 0) NetworkScreens.Ins.ShowToast("阵容不能为空");
        else if (placed < selectUids.Length && UsefulStuff.toGlobalInt(HintStage) < (NetworkMgr.inst.m_HttpAfkCheck?.stageId ?? 0) && NetworkMgr.inst.m_httpRoleInfo!.Count > 4)
            NetworkScreens.Ins.Confirm("上阵不足5人,是否开始战斗?", static () => { }, readyStart);
        else readyStart();
    }

    private void readyStart()
    {
        if (isStarting) return;
        var team = Team();
        isStarting = true;
        touchable = false;
        BattleCameraControl.ChangeStatus(BattleStatus.Battle);
        BattleControl.Inst.ReadyStart(team, Dice.Global.Next());
        close();
    }

    private void returnBtnOnClick()
    {
        if (!isStarting) StartMgr.inst.EndBattle();
    }

    private void ShowLocks()
    {
        for (int i = 0; i < Forms.Length; i++) Forms[i].m_lockState.selectedPage = NetworkMgr.inst.UserLv >= UnlockLevel(i) ? "open" : "locked";
        for (int i = 0; i < Beasts.Length; i++) Beasts[i].m_lock.visible = NetworkMgr.inst.m_httpBeastInfo?.ElementAtOrDefault(i) is not { level: > 0 };
    }

    private static int UnlockLevel(int form) => UsefulStuff.toCfgInt(UsefulStuff.toGlobalCfg(UnlockLevels).parameter, form, ':');

    private static void Toggle(Controller own, Controller other)
    {
        own.selectedPage = own.selectedPage == "open" ? "closed" : "open";
        other.selectedPage = "closed";
    }
}

/// <summary>A mode that stores its line-up elsewhere, or says what is being fought.</summary>
public interface IBattleKey
{
    E_BATTLE_STAGE LineUpKey { get; }
    string Title { get; }
}
