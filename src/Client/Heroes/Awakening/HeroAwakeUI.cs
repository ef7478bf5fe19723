using Toybox.Client;

namespace Main;

/// <summary>
/// The awakening page (觉醒) of the growth screen: a tree of points (穴位) that can be raised, and the bonuses and costs of the selected point.
/// </summary>
public partial class HeroAwakeUI
{
    public RoleInfo? m_roleinfo;
    /// <summary>The rows of the tree's points, in their order.</summary>
    public List<AwakePropCfg> m_cfgs = [];
    /// <summary>The ids of the heroes and tokens that are picked to pay for the selected point.</summary>
    public string[] costHeros = [];

    public int selectPointIndex => m_awakeTree.m_c1.selectedIndex;

    private HttpRoleInfo Hero => m_roleinfo!.m_httpInfo!;
    /// <summary>The selected point, and the level that it has now.</summary>
    private AwakePropCfg Point => m_cfgs[selectPointIndex];
    private int Level => Hero.getPointLv(Point.pointID);

    public override void onStart()
    {
        m_upgradeBtn.onClick.Add(upgradeBtnOnClick);
        m_rollbackBtn.onClick.Add(rollbackBtnOnClick);
        m_nikeBtn1.onClick.Add(nikeBtnOnClick);
        m_nikeBtn2.onClick.Add(nikeBtnOnClick);
        m_heroNeed1.onClick.Add(heroNeedOnClick);
        m_awakeTree.m_c1.Changed.Add(refreshSelectPoint);
    }

    public void init(RoleInfo info)
    {
        m_roleinfo = info;
        refreshRoleInfo();
    }

    public void refreshRoleInfo()
    {
        if (m_roleinfo == null || NetworkMgr.inst.getRoleInfo(Hero.id) is not { } hero) return;
        m_roleinfo = new(hero);
        refreshBaseInfo();
        initAwakeTree();
        refreshSelectPoint();
    }

    private void refreshBaseInfo()
    {
        m_cfgs = [.. CfgMgr.inst.awakePropCfg.getGroup((int)m_roleinfo!.cfg.Camp)!.OrderBy(static row => row.pointID)];
        m_awakeLv.text = $"{Hero.getTotalLv()}/{m_cfgs.Sum(static row => row.MaxLevel)}";
    }

    private void initAwakeTree() => m_awakeTree.Show(Hero, m_roleinfo!.cfg.Camp, m_cfgs);

    public void refreshSelectPoint()
    {
        costHeros = [];
        m_pointLv.text = $"{Level}/{Point.MaxLevel}";
        m_pState.SelectedPage = Point.isSkill > 0 ? "skill" : "stat";
        if (Point.isSkill > 0) ShowSkills();
        ShowStat(m_propTip1, entry: 0);
        ShowStat(m_propTip2, entry: 1);
        string? obstacle = Point.RefusalReason(Hero, NetworkMgr.inst.m_syncInfo?.sync_lv ?? 0);
        m_frontTip.text = obstacle ?? "";
        m_frontTip.visible = obstacle != null;
        m_costRoot.visible = obstacle == null;
        if (obstacle == null) ShowCosts();
    }

    /// <summary>Opens the list of heroes that can pay for the selected point.</summary>
    public void heroNeedOnClick()
    {
        var heroCost = Point.Costs(Level).Find(static cost => cost.IsHeroes)!;
        MaterialPicks.Pick(heroCost, m_roleinfo!, costHeros, pickedElsewhere: [], picked =>
        {
            if (IsDisposed) return;
            costHeros = picked;
            ShowCosts();
        });
    }

    public void upgradeBtnOnClick()
    {
        var material = MaterialPicks.Of(costHeros);
        var costs = Point.Costs(Level);
        if (material.CheckCosts(costs)) material.ConfirmLoss(Hero, costs, () => Awaken(material).Forget());
    }

    private async Task Awaken(MaterialPicks material)
    {
        int index = selectPointIndex;
        bool hasGrown = await NetworkMgr.inst.upgradeAwakePoint(Hero.id, index, material.Heroes, material.Tokens);
        if (hasGrown && !IsDisposed) Celebration.Burst(m_awakeTree.PointAt(index).m_picture, "Eff_UISphereBurst3", "ui_unlock");
    }

    /// <summary>重置: asks whether to set all points back to level 0.</summary>
    public void rollbackBtnOnClick()
    {
        string uid = Hero.id;
        if (Hero.getTotalLv() == 0) UIMgr.Ins.showToast("还没有觉醒过");
        else UIMgr.Ins.openCCWindow("所有穴位将回到0级，材料全部返还\n是否重置？",
            confirmCb: () => NetworkMgr.inst.rollbackAwakeLevel(uid).Forget("a reset of the awakening"));
    }

    /// <summary>A tap on one of the two check marks ("nike") chooses the skill that the selected point gives.</summary>
    public async Task nikeBtnOnClick()
    {
        // In the layout, each button selects its own page of this controller before it calls this method.
        int choice = m_skillState.selectedIndex;
        bool isSet = await NetworkMgr.inst.setAwakeSkill(Hero.id, Point.SkillSlot, choice);
        if (IsDisposed) return;
        if (isSet) Celebration.Burst(choice == 0 ? m_skillcell1 : m_skillcell2, "Eff_FuWenBurst", "ui_ok");
        // Shows the earlier choice again.
        else refreshRoleInfo();
    }

    private void ShowSkills()
    {
        var row = m_roleinfo!.cfg;
        // The options are two skill ids, joined by ":". The choice is 0 or 1.
        var (options, chosen) = Point.SkillSlot == 1 ? (row.awake_skill_1, Hero.awake_skill_1) : (row.awake_skill_2, Hero.awake_skill_2);
        ShowSkill(m_skillcell1, m_skillName1, UsefulStuff.toCfgInt(options, 0, ':'));
        ShowSkill(m_skillcell2, m_skillName2, UsefulStuff.toCfgInt(options, 1, ':'));
        m_skillState.selectedIndex = chosen;
    }

    private static void ShowSkill(skillCell cell, UiText name, int skill)
    {
        // With the index 0, the skill's explanation doesn't say how it grows.
        cell.init(skill, skillIndex: 0);
        name.text = CfgMgr.inst.skillCfg.getItem(skill).name;
    }

    /// <summary>Shows a stat of the selected point, now and at its next level.</summary>
    /// <param name="entry">The position of the stat in the point's row, counted from 0.</param>
    private void ShowStat(statChange line, int entry)
    {
        int stat = UsefulStuff.toCfgInt(Point.propID, entry, ':');
        line.visible = stat > 0;
        if (stat <= 0) return;
        float atLevel1 = UsefulStuff.toCfgFlt(Point.propBase, entry, ':');
        float eachLevel = UsefulStuff.toCfgFlt(Point.propGrow, entry, ':');
        string percentSign = UsefulStuff.isPerProp(stat);
        string Value(int level) => level <= 0 ? "0" : FormattableString.Invariant($"{atLevel1 + eachLevel * (level - 1):0.###}{percentSign}");
        var row = UsefulStuff.toPropCfg(stat);
        line.title = row.name;
        line.icon = UsefulStuff.toKitUrl(row.icon);
        line.m_before.text = Value(Level);
        line.m_after.text = Level < Point.MaxLevel ? Value(Level + 1) : "已满";
    }

    private void ShowCosts()
    {
        var costs = Point.Costs(Level);
        var heroes = costs.Find(static cost => cost.IsHeroes);
        var item = costs.Find(static cost => cost.Kind == CostKind.Item);
        m_costState.SelectedPage = (heroes != null, item != null) switch
        {
            (true, true) => "both",
            (true, false) => "heroes",
            (false, true) => "item",
            (false, false) => "free",
        };
        if (heroes != null) m_heroNeed1.Show(heroes, m_roleinfo!.cfg, costHeros);
        if (item != null) m_itemCost1.init(item.Id, item.Count);
    }
}
