using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Raises one of the player's heroes: his level and rank, and what he wears.</summary>
public partial class HeroGrowthUI
{
    private const string Tap = "Eff_UIclickup", Rise = "Eff_UIUpgrade";

    /// <summary>The list that the screen was opened with; its order is that of the arrows.</summary>
    public List<HttpRoleInfo> m_rolesList = [];
    public int curSelectID;
    public RoleInfo m_roleInfo = null!;
    public RenderImage? m_renderImage;

    private HeroStep step = new(0, null, []);
    private bool isAsking;

    private HttpRoleInfo Hero => m_roleInfo.m_httpInfo!;
    private int HighestLevel => CfgMgr.inst.heroStarCfg.getItem(Hero.star).lv;
    private mButton[] TabButtons => [m_upgradeTag, m_upstarTag, m_equipTag, m_talentTag];

    public override void onStart()
    {
        m_backBtn.onClick.Add(close);
        m_leftBtn.onClick.Add(leftBtnOnClick);
        m_rightBtn.onClick.Add(rightBtnOnClick);
        m_upgradeTag.onClick.Add(upgradeTagBtnOnClick);
        m_upstarTag.onClick.Add(upstarTagOnClick);
        m_equipTag.onClick.Add(equipTagBtnOnClick);
        m_talentTag.onClick.Add(talentTagBtnOnClick);
        m_upgradeBtn.onClick.Add(upgradeBtnOnClick);
        BindGear();
    }

    /// <summary>The heroes to choose from, and the position of the one to show.</summary>
    public void onOpened(List<HttpRoleInfo> heroes, int index)
    {
        (m_rolesList, curSelectID) = (heroes, index);
        EventMgr.Ins.OnceAFrame(this, refreshRole, E_HttpEvent.REFRESH_ROLE_SINGLE, E_HttpEvent.REFRESH_ALL_ROLE, E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ALL_ITEM);
        Show(curSelectID);
        Select(0);
    }

    public override void onClosed() => m_heroQua.destoryVfx();

    public void leftBtnOnClick() => Turn(-1);
    public void rightBtnOnClick() => Turn(1);

    public void upgradeTagBtnOnClick() => Select(0, E_SYSTEM_TYPE.HeroUpgrade);
    public void upstarTagOnClick() => Select(1, E_SYSTEM_TYPE.HeroUpStar);
    public void equipTagBtnOnClick() => Select(2, E_SYSTEM_TYPE.HeroEquip);
    public void talentTagBtnOnClick() => Select(3, E_SYSTEM_TYPE.HeroTalent);

    /// <summary>Heroes or their costs have changed.</summary>
    public void refreshRole()
    {
        string uid = Hero.id;
        var player = NetworkMgr.inst;
        m_rolesList.RemoveAll(hero => !string.IsNullOrEmpty(hero.id) && player.getRoleInfo(hero.id) == null);
        for (int i = 0; i < m_rolesList.Count; i++)
            if (!string.IsNullOrEmpty(m_rolesList[i].id)) m_rolesList[i] = player.getRoleInfo(m_rolesList[i].id)!;
        curSelectID = m_rolesList.FindIndex(hero => hero.id == uid);
        // The hero himself may have gone.
        if (curSelectID < 0 && (curSelectID = m_rolesList.FindIndex(static hero => hero.heroId > 0)) < 0) close();
        else Show(curSelectID);
    }

    public async Task upgradeBtnOnClick()
    {
        if (Hero.sync > 0)
        {
            UIMgr.Ins.showToast("该英雄正在习武中");
            return;
        }
        if (step.Rank == null && Hero.level >= HighestLevel)
        {
            upstarTagOnClick();
            return;
        }
        if (step.Lacking is > 0 and var item && step.Levels == 0)
        {
            UIMgr.Ins.openFromWindow(item);
            return;
        }
        if (isAsking) return;
        isAsking = true;
        try
        {
            var before = new RoleInfo(Hero.clone());
            string uid = Hero.id;
            bool isRank = step.Rank != null;
            if (!(isRank ? await NetworkMgr.inst.heroRankUp(uid) : await NetworkMgr.inst.heroLvUp(uid, step.Levels)) || isDisposed) return;
            Celebrate();
            NetworkMgr.inst.calculatePropChange(before, new(NetworkMgr.inst.getRoleInfo(uid)!), true);
        }
        finally
        {
            isAsking = false;
        }
    }

    private void Turn(int by)
    {
        int next = curSelectID;
        do next = (next + by + m_rolesList.Count) % m_rolesList.Count;
        while (m_rolesList[next].heroId <= 0);
        Show(next);
    }

    private void Select(int page, E_SYSTEM_TYPE feature = E_SYSTEM_TYPE.None)
    {
        if (feature != E_SYSTEM_TYPE.None && !UsefulStuff.tryOpen((int)feature)) return;
        m_growthState.selectedIndex = page;
        for (int i = 0; i < TabButtons.Length; i++) TabButtons[i].m_selectState.selectedIndex = i == page ? 1 : 0;
    }

    private void Show(int index)
    {
        int shown = m_roleInfo?.m_roleID ?? 0;
        curSelectID = index;
        m_roleInfo = new(m_rolesList[index]);
        if (shown != m_roleInfo.m_roleID) createModel(m_roleInfo.cfg).Forget("the model of a hero");
        setBaseInfo();
        ShowStep();
        ShowGear();
        refreshRed();
    }

    public async Task createModel(RoleProperties cfg) => m_renderImage = await HeroModel.Show(cfg, m_actorRoot3D, m_actorBtn);

    public void setBaseInfo()
    {
        var row = m_roleInfo.cfg;
        m_racebg.selectedIndex = (int)row.Camp - 1;
        m_raceCell.m_raceState.selectedIndex = (int)row.Camp;
        m_heroName.init(Hero.heroId);
        m_heroQua.m_quality.selectedIndex = (int)row.Quality - 1;
        m_heroQua.showVfx();
        m_starRoot.setStar(Hero.star, true);
        m_heroCEText.text = Text((long)m_roleInfo.roleCE);
        m_heroType.text = row.Type.ToString();
        m_levelText.text = Text(m_roleInfo.m_level);
        m_lvLimitText.text = "/" + Text(HighestLevel);
        m_rankLine.setRank(m_roleInfo.m_rank);
        m_skillRoot.init(m_roleInfo);
    }

    /// <summary>What the large button does, and what that costs and brings.</summary>
    private void ShowStep()
    {
        step = HeroStep.Of(Hero);
        bool isResonant = Hero.sync > 0, isFull = !isResonant && step.Rank == null && Hero.level >= HighestLevel;
        var after = Hero.clone();
        if (step.Rank != null) after.advance++;
        else after.level += Math.Max(1, step.Levels);
        var next = isResonant || isFull ? m_roleInfo : new RoleInfo(after);
        ShowStat(m_HPText, m_HPGain, m_roleInfo.totalHp, next.totalHp);
        ShowStat(m_atkText, m_atkGain, m_roleInfo.totalAtk, next.totalAtk);
        ShowStat(m_defText, m_defGain, m_roleInfo.totalDef, next.totalDef);
        ShowStat(m_spdText, m_spdGain, m_roleInfo.totalSpd, next.totalSpd);

        resNeed[] lines = [m_resNeed1, m_resNeed2, m_resNeed3];
        int costs = isResonant || isFull ? 0 : step.Costs.Count;
        m_needCount.selectedIndex = costs;
        for (int i = 0; i < costs; i++)
        {
            var (item, count) = step.Costs[i];
            long held = NetworkMgr.inst.getItemCount(item);
            lines[i].m_icon.url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
            lines[i].m_title.text = $"[color={(held < count ? "#FF0000" : "#00FF00")}]{UsefulStuff.ToUnit(held)}[/color]/{UsefulStuff.ToUnit(count)}";
        }
        m_maxLvTip.text = isResonant ? "共鸣中的英雄和共鸣等级一起成长" : isFull ? "等级已到上限，升星后可以继续升级" : "";
        m_upgradeBtn.title = isResonant ? "共鸣中" : isFull ? "升星" : step.Rank != null ? "进阶" : "升级";
        m_upgradeBtn.m_typeState.selectedPage = !isResonant && !isFull && step.Rank == null ? "count" : "plain";
        m_upgradeBtn.m_meat.text = "×" + Text(Math.Max(1, step.Levels));
        m_upgradeBtn.m_red.visible = UsefulStuff.checkRoleUpgradeRed(Hero.id);
    }

    public void refreshRed()
    {
        void Mark(mButton tab, E_SYSTEM_TYPE feature, bool isRed) => tab.m_rednewState.selectedIndex = UsefulStuff.checkTagState((int)feature, isRed ? 1 : 0);
        Mark(m_upgradeTag, E_SYSTEM_TYPE.HeroUpgrade, UsefulStuff.checkRoleUpgradeRed(Hero.id));
        Mark(m_upstarTag, E_SYSTEM_TYPE.HeroUpStar, !UsefulStuff.checkRoleUpStarRed(Hero.id).Contains('0'));
        Mark(m_equipTag, E_SYSTEM_TYPE.HeroEquip, UsefulStuff.checkRoleEquipRed(Hero.id));
        Mark(m_talentTag, E_SYSTEM_TYPE.HeroTalent, UsefulStuff.checkRoleTalentRed(Hero.id));
    }

    private void Celebrate()
    {
        UIMgr.Ins.CreateVFX(Tap, m_upgradeBtn, Vector3.One, new(m_upgradeBtn.width / 2, m_upgradeBtn.height / 2 - 12.5f), 1000).Forget("an effect");
        if (m_renderImage is { isGone: false } image) UIMgr.Ins.CreateVFX3D(Rise, Vector3.Zero, Vector3.One, image, 1000).Forget("an effect");
    }

    private static void ShowStat(UiText value, UiText gain, double now, double next)
    {
        value.text = Text((long)now);
        long more = (long)next - (long)now;
        gain.text = more > 0 ? "+" + Text(more) : "";
    }

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);
}
