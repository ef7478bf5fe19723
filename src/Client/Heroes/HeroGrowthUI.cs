using Toybox.Client;

namespace Main;

/// <summary>The growth screen for the player's heroes. This file contains the model, the arrows and the tabs; each page has its own file.</summary>
public partial class HeroGrowthUI
{
    private const int MaxGainLines = 5;

    /// <summary>
    /// The list with which the screen was opened; the arrows follow its order. It isn't copied, so the opener's list changes with it. It may hold
    /// empty records, which have no hero and no id.
    /// </summary>
    public List<HttpRoleInfo> m_rolesList = [];
    /// <summary>The position of the shown hero in <see cref="m_rolesList"/>.</summary>
    public int curSelectID;
    /// <summary>The shown hero.</summary>
    public RoleInfo m_roleInfo = null!;
    /// <summary>The picture of the hero's model.</summary>
    public RenderImage? m_renderImage;

    /// <summary>The increased stats that are shown beside the hero, and the time of their frame in seconds.</summary>
    private readonly List<(E_PropID Stat, int Value)> gains = [];
    private double gainsTime = -1;

    /// <summary>The pages, in the order of the layout.</summary>
    private enum Page { Level, Star, Gear, Talent, Awake }

    private HttpRoleInfo Hero => m_roleInfo.m_httpInfo!;
    private Page ShownPage => (Page)m_growthState.selectedIndex;
    /// <summary>The tabs of the first four pages. The page "Awake" is opened with a button of its own.</summary>
    private mButton[] TabButtons => [m_upgradeTag, m_upstarTag, m_equipTag, m_talentTag];
    private bool MayAwaken =>
        UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.HeroAwake) && CfgMgr.inst.MayAwaken(Hero, NetworkMgr.inst.m_syncInfo?.sync_lv ?? 0);

    public override void onStart()
    {
        m_backBtn.onClick.Add(close);
        m_leftBtn.onClick.Add(leftBtnOnClick);
        m_rightBtn.onClick.Add(rightBtnOnClick);
        m_upgradeTag.onClick.Add(upgradeTagBtnOnClick);
        m_upstarTag.onClick.Add(upstarTagOnClick);
        m_equipTag.onClick.Add(equipTagBtnOnClick);
        m_talentTag.onClick.Add(talentTagBtnOnClick);
        m_awakeBtn.onClick.Add(awakeBtnOnClick);
        m_upgradeBtn.onClick.Add(upgradeBtnOnClick);
        // Players buy many levels in a row.
        m_upgradeBtn.TakesQuickTaps = true;
        m_upstarBtn.onClick.Add(upstarBtnOnClick);
        m_talentBookBtn.onClick.Add(talentBookBtnOnClick);
        m_talentShopBtn.onClick.Add(talentShopBtnOnClick);
        BindGear();
    }

    /// <summary>Opens the screen with a list of heroes, and shows the one at the given position.</summary>
    public void onOpened(List<HttpRoleInfo> heroes, int index)
    {
        m_rolesList = heroes;
        EventMgr.Ins.OnceAFrame(this, refreshRole, E_HttpEvent.REFRESH_ROLE_SINGLE, E_HttpEvent.REFRESH_ALL_ROLE,
            E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ALL_ITEM);
        SwitchTo(index);
        Select(Page.Level);
        GuideLevelUp();
        GuideEquip();
    }

    public override void onClosed() => m_heroQua.destoryVfx();

    public void leftBtnOnClick() => SwitchTo(HeroRing.Next(m_rolesList, curSelectID, step: -1));
    public void rightBtnOnClick() => SwitchTo(HeroRing.Next(m_rolesList, curSelectID, step: 1));

    public void upgradeTagBtnOnClick() => TrySelect(Page.Level, E_SYSTEM_TYPE.HeroUpgrade);
    public void upstarTagOnClick() => TrySelect(Page.Star, E_SYSTEM_TYPE.HeroUpStar);
    public void equipTagBtnOnClick() => TrySelect(Page.Gear, E_SYSTEM_TYPE.HeroEquip);
    public void talentTagBtnOnClick() => TrySelect(Page.Talent, E_SYSTEM_TYPE.HeroTalent);
    public void awakeBtnOnClick() => TrySelect(Page.Awake, E_SYSTEM_TYPE.HeroAwake);

    /// <summary>Called when heroes or the player's items have changed.</summary>
    public void refreshRole()
    {
        UpdateList();
        int shownIndex = m_rolesList.FindIndex(hero => hero.id == Hero.id);
        int firstIndex = m_rolesList.FindIndex(static hero => hero.heroId > 0);
        if (shownIndex >= 0) refreshRoleInfo(shownIndex);
        else if (firstIndex >= 0) SwitchTo(firstIndex);
        else close();
    }

    /// <summary>Removes heroes that the player no longer has, and takes the newest records of the others.</summary>
    private void UpdateList()
    {
        var player = NetworkMgr.inst;
        m_rolesList.RemoveAll(hero => !string.IsNullOrEmpty(hero.id) && player.getRoleInfo(hero.id) == null);
        for (int i = 0; i < m_rolesList.Count; i++)
            if (!string.IsNullOrEmpty(m_rolesList[i].id)) m_rolesList[i] = player.getRoleInfo(m_rolesList[i].id)!;
    }

    /// <summary>Shows an increased stat beside the hero. A toast would cover his face.</summary>
    public void ShowGain(E_PropID stat, int value)
    {
        // All increases of one step arrive in the same frame.
        if (GameClock.Current.RealTime != gainsTime) gains.Clear();
        gainsTime = GameClock.Current.RealTime;
        if (gains.Count < MaxGainLines) gains.Add((stat, value));
        m_gainList.Show<gainLine, (E_PropID Stat, int Value)>(gains, static (line, gain) =>
        {
            var row = UsefulStuff.toPropCfg((int)gain.Stat);
            line.m_icon.Url = UsefulStuff.toKitUrl(row.icon);
            string percentSign = UsefulStuff.isPerProp(row.id);
            line.m_words.text = $"{row.name} {UsefulStuff.StrInColor($"+{gain.Value}{percentSign}", "#8BF07A")}";
        });
        m_showGains.Play();
    }

    public async Task createModel(RoleProperties cfg) => m_renderImage = await HeroModel.Show(cfg, m_actorRoot3D, m_actorBtn);

    /// <summary>Updates the red dots of the tabs.</summary>
    public void refreshRed()
    {
        void Mark(mButton tab, E_SYSTEM_TYPE feature, bool isRed) =>
            tab.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)feature, isRed ? 1 : 0);
        Mark(m_upgradeTag, E_SYSTEM_TYPE.HeroUpgrade, UsefulStuff.checkRoleUpgradeRed(Hero.id));
        Mark(m_upstarTag, E_SYSTEM_TYPE.HeroUpStar, HeroBadges.CanPayStar(Hero.id));
        Mark(m_equipTag, E_SYSTEM_TYPE.HeroEquip, UsefulStuff.checkRoleEquipRed(Hero.id));
        Mark(m_talentTag, E_SYSTEM_TYPE.HeroTalent, UsefulStuff.checkRoleTalentRed(Hero.id));
        m_awakeBtn.visible = MayAwaken && ShownPage != Page.Awake;
    }

    /// <summary>Shows another hero of the list.</summary>
    private void SwitchTo(int index)
    {
        // No hero is shown yet when the screen opens.
        int previousRoleId = m_roleInfo?.m_roleID ?? 0;
        curSelectID = index;
        m_roleInfo = new(m_rolesList[index]);
        if (m_roleInfo.m_roleID != previousRoleId) createModel(m_roleInfo.cfg).Forget("the model of a hero");
        ClearPicks();
        m_gainList.numItems = 0;
        m_CEGain.text = "";
        refreshUpgradeUI(isSameHero: false);
        setAwakeUI();
    }

    /// <summary>Shows the changes of the hero who was already shown.</summary>
    private void refreshRoleInfo(int index)
    {
        var before = m_roleInfo;
        curSelectID = index;
        m_roleInfo = new(m_rolesList[index]);
        if (m_roleInfo.m_star != before.m_star) ClearPicks();
        // "CE" is the combat power.
        if (m_roleInfo.roleCE > before.roleCE)
        {
            m_CEGain.text = StatTexts.Gain(before.roleCE, m_roleInfo.roleCE);
            m_showCEGain.Play();
        }
        refreshUpgradeUI(isSameHero: true);
        if (ShownPage == Page.Awake) m_awakeUI.refreshRoleInfo();
    }

    /// <param name="isSameHero">True when the changes are the same hero's growth, which is shown with effects.</param>
    private void refreshUpgradeUI(bool isSameHero)
    {
        if (ShownPage == Page.Awake && !MayAwaken) Select(Page.Level);
        setBaseInfo(countsUp: isSameHero);
        setResNeed();
        setUpstarPreView();
        ShowStarCosts();
        setEquipInfo(celebrates: isSameHero);
        setTalentInfo(celebrates: isSameHero);
        refreshRed();
    }

    private void setBaseInfo(bool countsUp)
    {
        new HeroBanner(m_raceCell, m_heroName, m_heroQua, m_starRoot).Show(m_roleInfo);
        new StatTexts(m_HPText, m_atkText, m_defText, m_spdText).Show(m_roleInfo, countsUp);
        new StatTexts(m_hpValueText, m_atkValueText, m_defValueText, m_spdValueText).Show(m_roleInfo, countsUp);
        // The backgrounds begin with camp 1.
        m_racebg.selectedIndex = (int)m_roleInfo.cfg.Camp - 1;
        m_heroDesc.text = HeroBanner.Description(m_roleInfo.cfg);
        m_heroCEText.ShowNumber(m_roleInfo.roleCE, countsUp);
        m_levelText.ShowNumber(m_roleInfo.m_level, countsUp);
        m_lvLimitText.text = $"/{m_roleInfo.starCfg.lv}";
        m_rankLine.setRank(m_roleInfo.m_rank);
        m_skillRoot.init(m_roleInfo);
    }

    private void TrySelect(Page page, E_SYSTEM_TYPE feature)
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        if (UsefulStuff.tryOpen((int)feature)) Select(page);
    }

    private void Select(Page page)
    {
        m_growthState.SelectPage((int)page);
        for (int i = 0; i < TabButtons.Length; i++) TabButtons[i].m_selectState.selectedIndex = i == (int)page ? 1 : 0;
        refreshRed();
        setAwakeUI();
    }

    private void setAwakeUI()
    {
        if (ShownPage == Page.Awake) m_awakeUI.init(m_roleInfo);
    }

    /// <summary>A copy of the cached hero, which later changes don't affect.</summary>
    private static RoleInfo Snapshot(string uid) => new(NetworkMgr.inst.getRoleInfo(uid)!.clone());
}
