using Toybox.Client;

namespace Main;

/// <summary>The story page of the hub: the next stage, the idle rewards, and the globe behind them.</summary>
public partial class MapUI
{
    /// <summary>Seconds of idle rewards: from when the button shows any, and from when it has a red dot.</summary>
    private const int FirstMinute = 60, RedDotSeconds = 7200;
    /// <summary>The width of the bar for the idle rewards when it is full, in pixels.</summary>
    private const float FullBarWidth = 90;

    /// <summary>The stage to fight next, as last read through <see cref="cfg"/>.</summary>
    public MapCfg m_cfg = new();

    /// <summary>The hub that contains this page.</summary>
    public StartUI? startUI;

    /// <summary>
    /// The stage to fight next. Reading it also updates <see cref="m_cfg"/>. The record of the idle rewards contains it, because their amount
    /// depends on the stage.
    /// </summary>
    public MapCfg cfg => m_cfg = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);

    private bool HasNeededLevel => NetworkMgr.inst.UserLv >= cfg.lv_limit;

    /// <summary>Whether the last stage is won. The player can still fight it again.</summary>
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
        // The list of chapters is never shown, but must stay.
        m_levelList.visible = false;
        m_levelList.RowTapped.Add(OnLevelItemClick);
        m_touchNode.TouchStarted.Add(OnTouchBegin);
        m_touchNode.TouchMoved.Add(OnTouchMove);
        m_touchNode.TouchEnded.Add(OnTouchEnd);
    }

    /// <summary>Called each time the hub opens.</summary>
    public void initUI()
    {
        // The page may still be subscribed from the last time.
        EventMgr.Ins.RemoveAll(this);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, UpdateLevel);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_USERINFO, this, ShowLimit);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, ShowOpenFeatures);
        UpdateLevel();
        ShowOpenFeatures();
    }

    /// <summary>Shows the buttons of the features that are unlocked.</summary>
    private void ShowOpenFeatures()
    {
        m_afkBtn.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Afk);
        m_quickRoot.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.AfkQuick);
        m_searchBtn.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Search);
        m_customButton.visible = m_customTips.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.Customs);
    }

    /// <summary>Called when the player opens this page of the hub.</summary>
    public void InitCityTitle()
    {
        CheckMeakGuide();
        ShowGlobe();
        ShowLimit();
        showAfkReward().Forget("the new idle rewards");
    }

    /// <summary>Shows the next stage.</summary>
    public void UpdateLevel()
    {
        var stage = cfg;
        m_journey.SelectedPage = IsOver ? "over" : "on";
        m_levelID.text = stage.num;
        m_levelName.text = IsOver ? "你已经走完了全部旅程" : stage.name;
        // Four chapters share a picture: 1 to 4 have the first one.
        int picture = (stage.chapter + 3) / 4;
        m_titleIcon.Url = UsefulStuff.toKitUrl($"chapter{picture}");
        UpdateLevelTitle();
        ShowLimit();
        showAfkReward().Forget("the new idle rewards");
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
        int currentIndex = stages.FindIndex(row => row.id == m_cfg.id);
        if (currentIndex < 0) return;
        int prizeIndex = stages.FindIndex(currentIndex, static row => row.isGrandPrize == 1);
        if (prizeIndex >= 0) m_customTips.title = $"{prizeIndex - currentIndex + 1}关后有大奖";
    }

    public override void OnUpdate()
    {
        if (NetworkMgr.inst.m_HttpAfkCheck is not { } idle) return;
        ShowGlobeOnceLoaded();
        CheckGuideHand();
        int seconds = NetworkMgr.inst.checkAfkTime();
        float fullShare = seconds / (float)Math.Max(1, idle.maxHangOnTime);
        m_afkBtn.m_afkTime.text = UsefulStuff.formatHMS(seconds);
        m_afkBtn.m_afkRed.visible = seconds > RedDotSeconds;
        m_afkBtn.m_afkRewardPro.width = fullShare * FullBarWidth;
        m_afkBtn.m_state.SelectedPage = seconds < FirstMinute ? "empty" : fullShare switch { <= .5f => "some", < 1 => "much", _ => "full" };
        m_afkQuickRed.visible = NetworkMgr.inst.checkAfkFreeCount() > 0;
    }

    /// <summary>After a victory, shows the new idle rewards per minute, as soon as the player sees the page.</summary>
    public async Task showAfkReward()
    {
        m_rewardShow.visible = false;
        // The hub makes this page visible only after it has called the page.
        await GameTask.NextFrame();
        if (IsDisposed || !NetworkMgr.inst.enterNewStage || !IsSeen || IsOver) return;
        var stage = cfg;
        var previousStage = CfgMgr.inst.mapCfg.getItem(stage.id - 1);
        // For a new chapter, the globe plays its own animation instead. enterNewStage stays true then, which has no effect until the next victory.
        if (previousStage.chapter != stage.chapter) return;
        NetworkMgr.inst.enterNewStage = false;
        bool hasMoreRewards = m_rewardShow.Init();
        if (!hasMoreRewards) return;
        m_rewardShow.visible = true;
        m_rewardShow.m_show.Play(HideNewRewards);
    }

    public override void Dispose()
    {
        base.Dispose();
        EventMgr.Ins.RemoveAll(this);
        KillInertance();
    }

    /// <summary>Whether this page and everything that contains it are shown.</summary>
    private bool IsSeen
    {
        get
        {
            if (!IsOnStage) return false;
            for (UiObject? element = this; element != null; element = element.Parent)
                if (!element.IsShown) return false;
            return true;
        }
    }

    private void HideNewRewards() => m_rewardShow.visible = false;

    /// <summary>Shows the player level that the next fight requires.</summary>
    private void ShowLimit()
    {
        m_needPlayerLv.text = $"{cfg.lv_limit}";
        m_limitRoot.visible = m_fightBtn.greyed = !HasNeededLevel;
    }

    private void fightBtnOnClick()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.StroyBattle)) return;
        var stage = cfg;
        // Stages with a boss have a preview. The player starts the fight there.
        bool hasPreview = stage.sort > 1;
        if (!HasNeededLevel) UIMgr.Ins.RefuseTap(stage.lv_limit + "级解锁");
        else if (hasPreview) UIMgr.Ins.OpenView<MapInfoUI>();
        else
        {
            StartMgr.inst.LoadBattleScene(stage.scence, E_BATTLE_STAGE.Story);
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

    /// <summary>Opens the errands (探索任务).</summary>
    private void searchBtnOnClick() => UIMgr.Ins.OpenView<SearchUI>();

    /// <summary>Opens the rewards for won stages (通关).</summary>
    private void OnCustomClick() => UIMgr.Ins.openDialog<CustomsUI>();
}
