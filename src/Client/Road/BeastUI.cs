using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The screen of the divine beasts (神兽): tasks wake them, and their levels make all heroes stronger.</summary>
public partial class BeastUI
{
    /// <summary>Beasts have no stars of their own. Their stats are calculated as for a hero with this many.</summary>
    private const int BeastStars = 5;

    private const int GrowthEffectMs = 1500;

    public List<HttpBeastInfo> m_httpBeastInfo = [];

    /// <summary>The index of the beast that is shown, from 0.</summary>
    public int curSelectIndex;

    /// <summary>The id of the role whose model is shown.</summary>
    public int modelID;

    /// <summary>The ids of the beasts for which waking was already requested: a failed request isn't repeated at every redraw.</summary>
    private readonly HashSet<int> requestedUnlocks = [];
    private RenderImage? preview;

    /// <summary>A tab for each beast. The last one has no beast yet.</summary>
    private mButton[] Tabs => [m_beastBtn1, m_beastBtn2, m_beastBtn3, m_beastBtn4];
    private HttpBeastInfo SelectedBeast => m_httpBeastInfo[curSelectIndex];

    public override void onStart()
    {
        m_backBtn.onClick.Add(backBtnOnClick);
        m_upgradeBtn.onClick.Add(upgradeBtnOnClick);
        m_upgradeBtn.TakesQuickTaps = true;
        foreach (var (index, tab) in Tabs.Index()) tab.onClick.Add(() => beastBtnOnClick(index + 1));
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        m_httpBeastInfo = NetworkMgr.inst.m_httpBeastInfo!;
        foreach (var (tab, beast) in Tabs.Zip(m_httpBeastInfo))
        {
            tab.title = RoleOf(beast).name;
            tab.icon = UsefulStuff.toKitUrl(RoleOf(beast).icon);
        }
        beastBtnOnClick(1);
        refreshRed();
        EventMgr.Ins.OnceAFrame(this, refreshBeastInfo, E_HttpEvent.REFRESH_BEASTINFO, E_HttpEvent.REFRESH_ITEMS);
        // The player may have completed a task on a screen above this one.
        EventMgr.Ins.OnceAFrame(this, ReadAgain, E_UIEvent.CloseView);
        ReadAgain();
    }

    /// <param name="index">Counted from 1.</param>
    public void beastBtnOnClick(int index)
    {
        if (index > m_httpBeastInfo.Count)
        {
            UIMgr.Ins.showToast("敬请期待");
            return;
        }
        curSelectIndex = index - 1;
        // Opening a beast's page again retries a failed request.
        requestedUnlocks.Remove(SelectedBeast.beast_id);
        for (int i = 0; i < m_httpBeastInfo.Count && i < Tabs.Length; i++)
            Tabs[i].m_selectState.SelectedPage = i == curSelectIndex ? "selected" : "normal";
        initBeastInfo();
    }

    public void refreshBeastInfo()
    {
        m_httpBeastInfo = NetworkMgr.inst.m_httpBeastInfo!;
        initBeastInfo();
        refreshRed();
    }

    public void refreshRed()
    {
        foreach (var (tab, beast) in Tabs.Zip(m_httpBeastInfo)) tab.m_rednewState.SelectedPage = new BeastStep(beast).CanAdvance ? "red" : "normal";
    }

    public void initBeastInfo()
    {
        setBeastBase();
        if (SelectedBeast.level <= 0) setBeastTask();
        else setBeastUpgrade();
    }

    public void setBeastBase()
    {
        var role = RoleOf(SelectedBeast);
        var skill = CfgMgr.inst.skillCfg[new RoleInfo(SelectedBeast).baseSkillIDs[0]];
        // Each beast has a background of its own. They repeat if there are more beasts.
        m_ground.selectedIndex = curSelectIndex % m_ground.PageCount;
        m_beastName.init(role.id);
        m_beastLock.visible = SelectedBeast.level <= 0;
        var (eggs, _) = new BeastStep(SelectedBeast).Costs[1];
        m_eggs.Init(eggs);
        // The index is -1 for skills that don't grow.
        m_skillCell.init(skill.id, skillIndex: -1);
        m_skillName.text = skill.name;
        m_skillDesc.text = skill.des;
        createModel(role).Forget("the beast's model");
    }

    /// <summary>Shows the tasks that wake the beast. When all of them are claimed, it wakes.</summary>
    public void setBeastTask()
    {
        var beast = SelectedBeast;
        int claimed = beast.Tasks.Count(static task => task.rewarded);
        m_bState.SelectedPage = "tasks";
        m_taskPro.text = $"{claimed}/{beast.Tasks.Count}";
        m_taskList.Show<beastTask, HttpTaskInfo>(beast.Tasks, (row, task) => row.init(beast.beast_id, task));
        if (claimed >= beast.Tasks.Count && requestedUnlocks.Add(beast.beast_id)) Wake(beast).Forget("waking a beast");
    }

    public void setBeastUpgrade()
    {
        m_bState.SelectedPage = "growth";
        setPropRoot();
        setCostRoot();
    }

    /// <summary>Shows the beast's stats, and what it adds to those of all heroes.</summary>
    public void setPropRoot()
    {
        // The beast's stats include the bonuses that all of the player's heroes get.
        var stats = new RoleInfo(new HttpRoleInfo { heroId = RoleOf(SelectedBeast).id, level = SelectedBeast.level, star = BeastStars });
        var row = CfgMgr.inst.beastLvCfg[SelectedBeast.level];
        m_levelText.text = $"{SelectedBeast.level}";
        m_prop1Value.text = $"{stats.totalAtk}";
        m_prop2Value.text = $"{stats.totalHp}";
        m_prop3Value.text = Percent(stats.crt * 100);
        m_prop4Value.text = $"{stats.totalSpd}";
        m_propAll1Value.text = Percent(row.getAtkAdd(SelectedBeast.beast_id));
        m_propAll2Value.text = Percent(row.getHpAdd(SelectedBeast.beast_id));
    }

    public void setCostRoot()
    {
        var step = new BeastStep(SelectedBeast);
        m_costRoot.visible = !step.IsTopLevel;
        m_upgradeBtn.greyed = step.IsTopLevel;
        m_upgradeBtn.title = step.IsTopLevel ? "已满级" : "升级";
        m_upgradeBtn.m_red.visible = step.CanAdvance;
        m_resNeed1.Show(step.Costs[0].Item, step.Costs[0].Count);
        m_resNeed2.Show(step.Costs[1].Item, step.Costs[1].Count);
    }

    public async Task createModel(RoleProperties cfg)
    {
        if (modelID == cfg.id) return;
        modelID = cfg.id;
        preview = await HeroModel.Show(cfg, m_actorModel, m_actorBtn);
    }

    public async Task upgradeBtnOnClick()
    {
        var step = new BeastStep(SelectedBeast);
        if (step.IsTopLevel) UIMgr.Ins.showToast("神兽已满级");
        // Shows where the player can win the item.
        else if (step.MissingItem > 0) UIMgr.Ins.openFromWindow(step.MissingItem);
        else if (await NetworkMgr.inst.UpgradeBeast(SelectedBeast.beast_id)) await Celebrate();
    }

    public void backBtnOnClick()
    {
        close();
        StartUI.Open(StartUI.HomeArea);
    }

    private void ReadAgain() => NetworkMgr.inst.InBackground(NetworkMgr.inst.getBeastInfo).Forget("the beasts");

    private async Task Wake(HttpBeastInfo beast)
    {
        if (!await NetworkMgr.inst.UnlockBeast(beast.beast_id)) return;
        // The reward window of the last task may still cover the beast.
        Celebration.WhenSeen(this, () =>
        {
            UIMgr.Ins.showToast(RoleOf(beast).name + "醒来了！");
            Celebrate().Forget("a beast that has woken");
        });
    }

    private async Task Celebrate()
    {
        if (IsDisposed || preview == null) return;
        m_grown.Play();
        await UIMgr.Ins.CreateVFX3D("Eff_UIUpgrade", Vector3.Zero, Vector3.One, preview, GrowthEffectMs);
    }

    /// <summary>The table row with a beast's name, icon and model. Beasts share that table with the heroes.</summary>
    private static RoleProperties RoleOf(HttpBeastInfo beast) => UsefulStuff.toRoleCfg(CfgMgr.inst.beastCfg[beast.beast_id].beastId);

    private static string Percent(float value) => value.ToString("0.##", CultureInfo.InvariantCulture) + "%";
}
