using Toybox.Client;

namespace Main;

/// <summary>The story page of the hub: the next stage, the idle rewards, and the globe behind them.</summary>
public partial class MapUI
{
    private const int ManySeconds = 7200, FirstMinute = 60;
    private const float FullBar = 90;

    /// <summary>The stage to fight next.</summary>
    public MapCfg m_cfg = new();

    /// <summary>The hub that holds the page.</summary>
    public StartUI? startUI;

    public MapCfg cfg => m_cfg = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);

    private bool IsOpenToPlayer => NetworkMgr.inst.UserLv >= cfg.lv_limit;

    /// <summary>The last stage is won. The player can fight it again, but nothing reminds him to.</summary>
    private static bool IsOver => NetworkMgr.inst.m_HttpAfkCheck!.finished;

    public override void onStart()
    {
        m_quickBtn.icon = UsefulStuff.toKitUrl("hourglass");
        m_searchBtn.icon = UsefulStuff.toKitUrl("balloon");
        m_customButton.icon = UsefulStuff.toKitUrl("medal");
        m_fightBtn.onClick.Add(fightBtnOnClick);
        m_afkBtn.onClick.Add(afkBtnOnClick);
        m_quickBtn.onClick.Add(quickBtnOnClick);
        m_searchBtn.onClick.Add(searchBtnOnClick);
        m_customButton.onClick.Add(OnCustomClick);
        m_titleBg.onClick.Add(OnTitleClick);
        m_levelList.RowTapped.Add(OnLevelItemClick);
        m_levelList.visible = false;
        m_touchNode.TouchStarted.Add(OnTouchBegin);
        m_touchNode.TouchMoved.Add(OnTouchMove);
        m_touchNode.TouchEnded.Add(OnTouchEnd);
    }

    /// <summary>Called when the hub has opened.</summary>
    public void initUI()
    {
        EventMgr.Ins.RemoveAll(this);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, UpdateLevel);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_USERINFO, this, ShowLimit);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, ShowOpenFeatures);
        UpdateLevel();
        ShowOpenFeatures();
    }

    private void ShowOpenFeatures()
    {
        m_afkBtn.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Afk);
        m_quickRoot.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.AfkQuick);
        m_searchBtn.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Search);
        m_customButton.visible = m_customTips.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Customs);
    }

    /// <summary>Called when the player comes to this page.</summary>
    public void InitCityTitle()
    {
        CheckMeakGuide();
        ShowGlobe();
        ShowLimit();
        showAfkReward().Forget("the new yields");
    }

    public void UpdateLevel()
    {
        m_journey.SelectedPage = IsOver ? "over" : "on";
        m_levelID.text = cfg.num;
        m_levelName.text = IsOver ? "你已经走完了全部旅程" : m_cfg.name;
        m_titleIcon.Url = UsefulStuff.toKitUrl($"chapter{(m_cfg.chapter + 3) / 4}");
        UpdateLevelTitle();
        ShowLimit();
        showAfkReward().Forget("the new yields");
    }

    /// <summary>Shows how many victories, including the current stage, are left until the next grand prize.</summary>
    public void UpdateLevelTitle()
    {
        if (IsOver)
        {
            m_customTips.title = "全部通关";
            return;
        }
        var stages = JsonManager.mapCfgs;
        int here = stages.FindIndex(row => row.id == m_cfg.id);
        if (here < 0) return;
        int prize = stages.FindIndex(here, static row => row.isGrandPrize == 1);
        if (prize >= 0) m_customTips.title = $"{prize - here + 1}关后有大奖";
    }

    public override void OnUpdate()
    {
        if (NetworkMgr.inst.m_HttpAfkCheck is not { } idle) return;
        FollowGlobe();
        CheckGuideHand();
        int seconds = NetworkMgr.inst.checkAfkTime();
        float full = seconds / (float)Math.Max(1, idle.maxHangOnTime);
        m_afkBtn.m_afkTime.text = UsefulStuff.formatHMS(seconds);
        m_afkBtn.m_afkRed.visible = seconds > ManySeconds;
        m_afkBtn.m_afkRewardPro.width = full * FullBar;
        m_afkBtn.m_state.selectedIndex = seconds < FirstMinute ? 0 : full <= .5f ? 1 : full < 1 ? 2 : 3;
        m_afkQuickRed.visible = NetworkMgr.inst.checkAfkFreeCount() > 0;
    }

    /// <summary>After a victory, shows the new idle rewards per minute, as soon as the player sees the page.</summary>
    public async Task showAfkReward()
    {
        m_rewardShow.visible = false;
        await GameTask.NextFrame();
        if (IsDisposed || !NetworkMgr.inst.enterNewStage || !IsSeen || IsOver) return;
        // For a new chapter, the globe plays its own animation instead.
        if (CfgMgr.inst.mapCfg.getItem(cfg.id - 1).chapter != m_cfg.chapter) return;
        NetworkMgr.inst.enterNewStage = false;
        if (!m_rewardShow.Init()) return;
        m_rewardShow.visible = true;
        m_rewardShow.m_show.Play(HideYields);
    }

    public override void Dispose()
    {
        base.Dispose();
        EventMgr.Ins.RemoveAll(this);
        KillInertance();
    }

    private bool IsSeen
    {
        get
        {
            if (!IsOnStage) return false;
            for (UiObject? o = this; o != null; o = o.Parent)
                if (!o.IsShown) return false;
            return true;
        }
    }

    private void HideYields() => m_rewardShow.visible = false;

    /// <summary>Shows the player level that the next fight requires.</summary>
    private void ShowLimit()
    {
        m_needPlayerLv.text = $"{cfg.lv_limit}";
        m_limitRoot.visible = m_fightBtn.greyed = !IsOpenToPlayer;
    }

    private void fightBtnOnClick()
    {
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.StroyBattle)) return;
        if (!IsOpenToPlayer) UIMgr.Ins.RefuseTap(m_cfg.lv_limit + "级解锁");
        else if (m_cfg.sort > 1) UIMgr.Ins.OpenView<MapInfoUI>();
        else
        {
            StartMgr.inst.LoadBattleScene(m_cfg.scence, E_BATTLE_STAGE.Story);
            UIMgr.Ins.CloseView<StartUI>();
        }
    }

    private void afkBtnOnClick()
    {
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.Afk)) UIMgr.Ins.OpenView<AfkInfoUI>();
    }

    private void quickBtnOnClick()
    {
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.AfkQuick)) UIMgr.Ins.OpenView<AfkQuickUI>();
    }

    private void searchBtnOnClick() => UIMgr.Ins.OpenView<SearchUI>();

    private void OnCustomClick() => UIMgr.Ins.openDialog<CustomsUI>();
}
