using Toybox.Client;

namespace Main;

/// <summary>The growth screen for one piece of gear: its stars, its rank, and its exclusive hero. Each page has its own file.</summary>
public partial class EquipGrowthUI
{
    /// <summary>The pages of the layout.</summary>
    private const int StarPage = 0, RankPage = 1, RemakePage = 2;

    /// <summary>The piece that grows.</summary>
    public EquipInfo m_equipInfo = null!;

    /// <summary>
    /// True during a request. It separates a piece from its stack, and until the event <c>REFRESH_EQUIP_SINGLE</c> brings the new id, the screen
    /// wouldn't find the piece.
    /// </summary>
    private bool isGrowing;

    private static NetworkMgr Player => NetworkMgr.inst;
    private HttpEquipInfo Target => m_equipInfo.m_httpInfo;
    /// <summary>The growth rules for the grade of the piece.</summary>
    private EquipLvCfg Grade => GearRules.LevelOf(CfgMgr.inst, Target);
    private string TargetKey => NetworkMgr.KeyOf(Target);

    public override void onStart()
    {
        m_backBtn.onClick.Add(close);
        m_upstarTagBtn.onClick.Add(upstarTagBtnOnClick);
        m_uprankTagBtn.onClick.Add(uprankTagBtnOnClick);
        m_remakeTagBtn.onClick.Add(remakeTagBtnOnClick);
        BindStarPage();
        BindRankPage();
        BindRemakePage();
    }

    public void onOpened(EquipInfo target)
    {
        m_equipInfo = target;
        EventMgr.Ins.On(E_HttpEvent.REFRESH_ALL_EQUIP, this, refreshUI);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_ALL_ITEM, this, refreshUI);
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, refreshRes);
        // Sent only after this screen's own requests, with the key of the changed piece.
        EventMgr.Ins.On(E_HttpEvent.REFRESH_EQUIP_SINGLE, this, refreshTarget);
        initUI();
        PubUtils.OpenMaxDialog(this);
    }

    public void initUI()
    {
        Mark(m_upstarTagBtn, E_SYSTEM_TYPE.EquipUpStar, Grade.maxStar, GearBadges.CanRiseStar(Target));
        Mark(m_uprankTagBtn, E_SYSTEM_TYPE.EquipUpRank, Grade.needCount, GearBadges.CanRiseRank(Target));
        // A piece can be remade if its grade has ranks.
        Mark(m_remakeTagBtn, E_SYSTEM_TYPE.EquipRemake, Grade.needCount, isRed: false);
        setBaseInfo();
        initEquipResList();
        refreshEquipExp();
        setUpstarPreview();
        setUprankPreview();
        setUprankRoot();
        setWishRoot();
        setRemakeRoot();
        refreshRes();
    }

    /// <summary>Called when any gear or item of the player has changed.</summary>
    public void refreshUI()
    {
        if (!isGrowing) refreshTarget(TargetKey);
    }

    /// <summary>Shows the piece with this key. Closes the screen if the player no longer has the piece.</summary>
    public void refreshTarget(object? uid)
    {
        if (!Player.m_httpEquipInfoDic!.TryGetValue($"{uid}", out var piece))
        {
            close();
            return;
        }
        m_equipInfo = new(piece);
        initUI();
    }

    public void setBaseInfo()
    {
        m_equipCell.init(Target);
        m_eName.text = m_equipInfo.getName();
    }

    public void refreshRes() => GrowthScreens.ShowMoney(m_goldRes, m_gemRes);

    public void upstarTagBtnOnClick()
    {
        // Also for a piece that can't get stars, because the screen opens with this page.
        if (UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.EquipUpStar)) SelectTab(StarPage);
    }

    public void uprankTagBtnOnClick() => SelectTabIfUnlocked(RankPage, m_uprankTagBtn, E_SYSTEM_TYPE.EquipUpRank);
    public void remakeTagBtnOnClick() => SelectTabIfUnlocked(RemakePage, m_remakeTagBtn, E_SYSTEM_TYPE.EquipRemake);

    private void SelectTabIfUnlocked(int page, mButton tab, E_SYSTEM_TYPE feature)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (!UsefulStuff.tryOpen((int)feature)) return;
        if (tab.m_rednewState.selectedIndex == GrowthScreens.LockedTab) UIMgr.Ins.showToast($"这件装备不能{tab.title}");
        else SelectTab(page);
    }

    private void SelectTab(int page) => GrowthScreens.SelectTab(m_growState, page, m_upstarTagBtn, m_uprankTagBtn, m_remakeTagBtn);

    /// <summary>Shows a lock or a red dot on a tab.</summary>
    /// <param name="cell">A table cell that the page needs for the grade of the piece. When it is empty, the grade doesn't have this page.</param>
    private static void Mark(mButton tab, E_SYSTEM_TYPE feature, string cell, bool isRed)
    {
        bool hasPage = UsefulStuff.isNotNullCfgValue(cell);
        tab.m_rednewState.selectedIndex = hasPage ? UsefulStuff.checkTagState((int)feature, isRed ? 1 : 0) : GrowthScreens.LockedTab;
    }

    /// <summary>
    /// What the player would lose if he spent these pieces; null when there is nothing to lose. The experience of the pieces isn't lost.
    /// </summary>
    private static string? FeedingLoss(HttpEquipInfo[] spentPieces)
    {
        bool hasUnsavedRemake = spentPieces.Any(static piece => piece.newExclusive > 0);
        bool hasRank = spentPieces.Any(static piece => piece.advance > 0);
        if (hasUnsavedRemake) return "没保存的重铸结果会消失";
        return hasRank ? "材料里有升过阶的装备" : null;
    }

    /// <summary>Sends a request that may separate the piece from its stack. When the server refuses, the chosen material stays selected.</summary>
    private async Task Grow(Func<Task<bool>> request)
    {
        if (isGrowing) return;
        isGrowing = true;
        bool hasGrown;
        try
        {
            hasGrown = await GrowthScreens.RunRequest(this, request);
        }
        finally
        {
            isGrowing = false;
        }
        if (!hasGrown) return;
        Celebration.Burst(m_equipCell, "Eff_UIBurst", "ui_star");
        refreshUI();
    }

    /// <param name="name">The text for the stat's name; null where the name is already shown beside the old value.</param>
    private static void ShowStat(PropBase? stat, UiText? name, UiText value)
    {
        name?.text = stat?.pName() ?? "";
        value.text = stat?.pValueStr() ?? "";
    }
}
