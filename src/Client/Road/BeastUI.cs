using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The divine beasts: tasks wake them, levels make all heroes stronger.</summary>
public partial class BeastUI
{
    private const int BeastStars = 5;

    public List<HttpBeastInfo> m_httpBeastInfo = [];
    public int curSelectIndex;
    public int modelID;

    // Beasts for which waking was already requested: a failed request isn't repeated at every redraw.
    private readonly HashSet<int> requestedUnlocks = [];
    private RenderImage? preview;

    private mButton[] Tabs => [m_beastBtn1, m_beastBtn2, m_beastBtn3, m_beastBtn4];
    private HttpBeastInfo Beast => m_httpBeastInfo[curSelectIndex];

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
        requestedUnlocks.Remove(Beast.beast_id);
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
        foreach (var (tab, beast) in Tabs.Zip(m_httpBeastInfo)) tab.m_rednewState.SelectedPage = new BeastStep(beast).IsDue ? "red" : "normal";
    }

    public void initBeastInfo()
    {
        setBeastBase();
        if (Beast.level <= 0) setBeastTask();
        else setBeastUpgrade();
    }

    public void setBeastBase()
    {
        var role = RoleOf(Beast);
        var skill = CfgMgr.inst.skillCfg[new RoleInfo(Beast).baseSkillIDs[0]];
        m_ground.selectedIndex = curSelectIndex % m_ground.PageCount;
        m_beastName.init(role.id);
        m_beastLock.visible = Beast.level <= 0;
        m_eggs.Init(new BeastStep(Beast).Costs[^1].Item);
        m_skillCell.init(skill.id, -1);
        m_skillName.text = skill.name;
        m_skillDesc.text = skill.des;
        createModel(role).Forget("the beast's model");
    }

    public void setBeastTask()
    {
        var beast = Beast;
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

    public void setPropRoot()
    {
        // The beast's stats include the bonuses that all of the player's heroes get.
        var build = new RoleInfo(new HttpRoleInfo { heroId = RoleOf(Beast).id, level = Beast.level, star = BeastStars });
        var row = CfgMgr.inst.beastLvCfg[Beast.level];
        m_levelText.text = $"{Beast.level}";
        m_prop1Value.text = $"{build.totalAtk}";
        m_prop2Value.text = $"{build.totalHp}";
        m_prop3Value.text = Percent(build.crt * 100);
        m_prop4Value.text = $"{build.totalSpd}";
        m_propAll1Value.text = Percent(row.getAtkAdd(Beast.beast_id));
        m_propAll2Value.text = Percent(row.getHpAdd(Beast.beast_id));
    }

    public void setCostRoot()
    {
        var step = new BeastStep(Beast);
        m_costRoot.visible = !step.IsTop;
        m_upgradeBtn.greyed = step.IsTop;
        m_upgradeBtn.title = step.IsTop ? "已满级" : "升级";
        m_upgradeBtn.m_red.visible = step.IsDue;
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
        var step = new BeastStep(Beast);
        if (step.IsTop) UIMgr.Ins.showToast("神兽已满级");
        else if (step.Lacking > 0) UIMgr.Ins.openFromWindow(step.Lacking);
        else if (await NetworkMgr.inst.UpgradeBeast(Beast.beast_id)) await Celebrate();
    }

    public void backBtnOnClick()
    {
        close();
        StartUI.Open(1);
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
        await UIMgr.Ins.CreateVFX3D("Eff_UIUpgrade", Vector3.Zero, Vector3.One, preview, 1500);
    }

    private static RoleProperties RoleOf(HttpBeastInfo beast) => UsefulStuff.toRoleCfg(CfgMgr.inst.beastCfg[beast.beast_id].beastId);

    private static string Percent(float value) => value.ToString("0.##", CultureInfo.InvariantCulture) + "%";
}
