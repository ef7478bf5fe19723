using Toybox.Client;

namespace Main;

// Levels, and the ranks that are needed between them.
public partial class HeroGrowthUI
{
    private HeroStep step = new(0, null, []);

    private bool IsAtLevelCap => step.Rank == null && Hero.level >= m_roleInfo.starCfg.lv;

    public async Task upgradeBtnOnClick()
    {
        if (Hero.sync > 0) UIMgr.Ins.showToast("该英雄正在习武中");
        else if (step.Rank != null) PreviewRank();
        else if (IsAtLevelCap) upstarTagOnClick();
        else if (step.Levels == 0) UIMgr.Ins.openFromWindow(step.MissingItem);
        else await BuyLevels();
    }

    public async Task uprankReq()
    {
        if (step.MissingItem > 0)
        {
            UIMgr.Ins.openFromWindow(step.MissingItem);
            return;
        }
        var before = Snapshot(Hero.id);
        bool hasGrown = await NetworkMgr.inst.heroRankUp(Hero.id);
        if (!hasGrown || IsDisposed) return;
        UIMgr.Ins.openDialog<HeroUpRankUI>(view => view.onOpened(before, Snapshot(before.m_httpInfo!.id)));
        Celebration.WhenSeen(this, CelebrateLevel);
    }

    private async Task BuyLevels()
    {
        var before = Snapshot(Hero.id);
        bool hasGrown = await NetworkMgr.inst.heroLvUp(Hero.id, step.Levels);
        if (!hasGrown || IsDisposed) return;
        CelebrateLevel();
        NetworkMgr.inst.calculatePropChange(before, Snapshot(before.m_httpInfo!.id), true);
    }

    private void PreviewRank()
    {
        var preview = UIMgr.Ins.openDialog<HeroUpRankPreUI>(view => view.onOpened(Snapshot(Hero.id), AfterStep()));
        preview.m_uprankBtn.onClick.Add(uprankReq);
    }

    private RoleInfo AfterStep()
    {
        var after = Hero.clone();
        if (step.Rank != null) after.advance++;
        else after.level += Math.Max(1, step.Levels);
        return new(after);
    }

    /// <summary>Shows what the large button does, its cost and its result.</summary>
    private void setResNeed()
    {
        step = HeroStep.Of(Hero);
        var (title, tip) = Hero.sync > 0 ? ("共鸣中", "共鸣中的英雄和共鸣等级一起成长")
            : step.Rank != null ? ("进阶", "")
            : !IsAtLevelCap ? ("升级", "")
            : IsFullStar ? ("已满级", "等级和星级都到顶了")
            : ("升星", "等级已到上限，升星后可以继续升级");
        bool canGrow = tip.Length == 0, buysLevels = canGrow && step.Rank == null;
        new StatTexts(m_HPGain, m_atkGain, m_defGain, m_spdGain).ShowGains(m_roleInfo, canGrow ? AfterStep() : m_roleInfo);
        ShowCosts(canGrow ? step.Costs : []);
        m_maxLvTip.text = tip;
        m_upgradeBtn.title = title;
        m_upgradeBtn.greyed = Hero.sync > 0 || IsAtLevelCap && IsFullStar && step.Rank == null;
        m_upgradeBtn.m_typeState.SelectedPage = buysLevels ? "count" : "plain";
        m_upgradeBtn.m_meat.text = $"×{Math.Max(1, step.Levels)}";
        m_upgradeBtn.m_red.visible = canGrow && (buysLevels ? step.Levels == HeroStep.MaxLevels : step.MissingItem == 0);
    }

    private void ShowCosts(IReadOnlyList<(int Item, int Count)> costs)
    {
        resNeed[] lines = [m_resNeed1, m_resNeed2, m_resNeed3];
        m_needCount.selectedIndex = Math.Max(0, costs.Count - 1);
        m_resNeed1.visible = costs.Count > 0;
        foreach (var (line, (item, count)) in lines.Zip(costs)) ShowCost(line, item, count);
    }

    private static void ShowCost(resNeed line, int item, int count)
    {
        line.m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        line.m_title.text = NumberTexts.OwnedAndNeeded(item, count);
    }

    private void CelebrateLevel()
    {
        Celebration.Burst(m_upgradeBtn, "Eff_UIclickup");
        if (m_renderImage is { IsGone: false } image)
            UIMgr.Ins.CreateVFX3D("Eff_UIUpgrade", Vector3.Zero, Vector3.One, image, 1000).Forget("an effect");
    }
}
