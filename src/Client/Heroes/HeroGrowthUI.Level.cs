using Toybox.Client;

namespace Main;

// The page "level" (升级): one large button buys levels, and the ranks that the hero needs between them.
public partial class HeroGrowthUI
{
    private const int UpgradeEffectMs = 1000;

    /// <summary>The upgrade that the large button buys next: some levels, or a rank.</summary>
    private HeroStep step = new(Levels: 0, Rank: null, Costs: []);

    /// <summary>Whether the hero is in a resonance slot ("sync"). He has the resonance level then, and his own can't be raised.</summary>
    private bool IsInResonance => Hero.sync > 0;
    /// <summary>Whether the hero has the highest level that his stars allow.</summary>
    private bool IsAtLevelCap => step.Rank == null && Hero.level >= m_roleInfo.starCfg.lv;

    public async Task upgradeBtnOnClick()
    {
        if (IsInResonance) UIMgr.Ins.showToast("该英雄正在共鸣中");
        else if (step.Rank != null) PreviewRank();
        // More levels need more stars.
        else if (IsAtLevelCap) upstarTagOnClick();
        // openFromWindow shows where the player can get an item.
        else if (step.MissingItem > 0) UIMgr.Ins.openFromWindow(step.MissingItem);
        else await BuyLevels();
    }

    /// <summary>Buys the next rank, which the player has confirmed in the preview.</summary>
    public async Task uprankReq()
    {
        if (step.MissingItem > 0)
        {
            UIMgr.Ins.openFromWindow(step.MissingItem);
            return;
        }
        // Kept, because the screen may show another hero when the reply arrives.
        string uid = Hero.id;
        var before = Snapshot(uid);
        bool hasGrown = await NetworkMgr.inst.heroRankUp(uid);
        if (!hasGrown || IsDisposed) return;
        UIMgr.Ins.openDialog<HeroUpRankUI>(view => view.onOpened(before, Snapshot(uid)));
        Celebration.WhenSeen(this, CelebrateLevel);
    }

    private async Task BuyLevels()
    {
        string uid = Hero.id;
        var before = Snapshot(uid);
        bool hasGrown = await NetworkMgr.inst.heroLvUp(uid, step.Levels);
        if (!hasGrown || IsDisposed) return;
        CelebrateLevel();
        // Shows by how much the main stats have increased.
        NetworkMgr.inst.calculatePropChange(before, Snapshot(uid), onlyBase: true);
    }

    private void PreviewRank()
    {
        var preview = UIMgr.Ins.openDialog<HeroUpRankPreUI>(view => view.onOpened(Snapshot(Hero.id), AfterStep()));
        preview.m_uprankBtn.onClick.Add(uprankReq);
    }

    /// <summary>The hero as he will be after the next upgrade. When the player can't pay for any level, this is one level more.</summary>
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
        var (buttonTitle, obstacle) = DescribeStep();
        bool canGrow = obstacle.Length == 0, buysLevels = canGrow && step.Rank == null;
        new StatTexts(m_HPGain, m_atkGain, m_defGain, m_spdGain).ShowGains(m_roleInfo, canGrow ? AfterStep() : m_roleInfo);
        ShowCosts(canGrow ? step.Costs : []);
        m_maxLvTip.text = obstacle;
        m_upgradeBtn.title = buttonTitle;
        m_upgradeBtn.greyed = IsInResonance || (IsAtLevelCap && IsFullStar);
        m_upgradeBtn.m_typeState.SelectedPage = buysLevels ? "count" : "plain";
        // The number of levels that one tap buys.
        m_upgradeBtn.m_meat.text = $"×{Math.Max(1, step.Levels)}";
        // A red dot for levels appears only when one tap buys the largest number of them.
        bool isAffordable = buysLevels ? step.Levels == HeroStep.MaxLevels : step.MissingItem == 0;
        m_upgradeBtn.m_red.visible = canGrow && isAffordable;
    }

    /// <summary>The button's title, and the reason why the hero can't get a level or a rank now; empty when he can.</summary>
    private (string ButtonTitle, string Obstacle) DescribeStep()
    {
        if (IsInResonance) return ("共鸣中", "共鸣中的英雄和共鸣等级一起成长");
        if (step.Rank != null) return ("进阶", "");
        if (!IsAtLevelCap) return ("升级", "");
        return IsFullStar ? ("已满级", "等级和星级都到顶了") : ("升星", "等级已到上限，升星后可以继续升级");
    }

    private void ShowCosts(IReadOnlyList<(int Item, int Count)> costs)
    {
        resNeed[] lines = [m_resNeed1, m_resNeed2, m_resNeed3];
        // The layout's pages are for one, two and three costs.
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
            UIMgr.Ins.CreateVFX3D("Eff_UIUpgrade", Vector3.Zero, Vector3.One, image, UpgradeEffectMs).Forget("an effect");
    }
}
