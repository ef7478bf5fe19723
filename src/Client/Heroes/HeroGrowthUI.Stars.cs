using Toybox.Client;

namespace Main;

// The page "star" (升星): more stars, paid with other heroes.
public partial class HeroGrowthUI
{
    private const int LastStar = 15;

    /// <summary>For each material slot, the ids of the picked heroes, and of the tokens that replace heroes.</summary>
    private readonly string[][] picks = [[], [], []];

    private bool IsFullStar => m_roleInfo.m_star >= LastStar;
    private heroNeed[] MaterialSlots => [m_heroNeed1, m_heroNeed2, m_heroNeed3];
    /// <summary>What the next star costs: heroes and items.</summary>
    private List<MaterialCost> StarCosts => MaterialCost.Parse(m_roleInfo.starCfg.costhero);

    public void upstarBtnOnClick()
    {
        if (IsFullStar)
        {
            UIMgr.Ins.showToast("当前英雄已满星");
            return;
        }
        var material = MaterialPicks.Of(picks.SelectMany(static slot => slot));
        if (material.CheckCosts(StarCosts)) material.ConfirmLoss(Hero, StarCosts, () => RaiseStar(material).Forget());
    }

    private async Task RaiseStar(MaterialPicks material)
    {
        string uid = Hero.id;
        var before = Snapshot(uid);
        bool hasGrown = await NetworkMgr.inst.heroStarUp(uid, material.Heroes, material.Tokens);
        if (!hasGrown || IsDisposed) return;
        // The event that refreshes this screen comes only after all heroes have been loaded again.
        refreshRole();
        UIMgr.Ins.openDialog<HeroUpStarUI>(view => view.onOpened(before, Snapshot(uid)));
    }

    /// <summary>Opens the list of heroes that can fill a material slot, counted from 0.</summary>
    public void heroNeedOnClick(int slot, MaterialCost cost)
    {
        string[] pickedElsewhere = [.. picks.Where((_, index) => index != slot).SelectMany(static picked => picked)];
        MaterialPicks.Pick(cost, m_roleInfo, picks[slot], pickedElsewhere, picked =>
        {
            if (IsDisposed) return;
            picks[slot] = picked;
            ShowStarCosts();
        });
    }

    private void ClearPicks() => Array.Fill(picks, []);

    private void setUpstarPreView()
    {
        var stars = CfgMgr.inst.heroStarCfg;
        // After the last star, this is an empty row.
        var next = stars.getItem(m_roleInfo.m_star + 1);
        m_starState.SelectedPage = IsFullStar ? "full" : "growing";
        m_curStar.setStar(m_roleInfo.m_star, isMiddle: true);
        m_curLvLimit.ShowNumber(m_roleInfo.starCfg.lv);
        m_nextStar.setStar(next.id, isMiddle: true);
        m_nextLvLimit.ShowNumber(next.lv);
        // The bonus of the next star, or of all stars together when the hero has them all.
        float attack = IsFullStar ? stars.cfgData.Sum(static row => row.atk) : next.atk;
        float health = IsFullStar ? stars.cfgData.Sum(static row => row.hp) : next.hp;
        m_nextBaseUp.text = FormattableString.Invariant($"{attack}%/{health}%");
        m_upstarBtn.greyed = IsFullStar;
    }

    private void ShowStarCosts()
    {
        var costs = StarCosts;
        var item = costs.Find(static cost => cost.Kind == CostKind.Item);
        m_starItemNeed.visible = item != null;
        if (item != null) ShowCost(m_starItemNeed, item.Id, item.Count);
        var heroCosts = costs.FindAll(static cost => cost.IsHeroes);
        m_upstarHero.visible = heroCosts.Count > 0;
        // The layout's pages are for one, two and three slots.
        m_heroNeedCount.selectedIndex = Math.Max(0, heroCosts.Count - 1);
        bool canPayStar = HeroBadges.CanPayStar(Hero.id);
        for (int i = 0; i < Math.Min(MaterialSlots.Length, heroCosts.Count); i++) ShowMaterialSlot(i, heroCosts[i], canPayStar);
    }

    private void ShowMaterialSlot(int index, MaterialCost cost, bool canPayStar)
    {
        var slot = MaterialSlots[index];
        picks[index] = Array.FindAll(picks[index], MaterialPicks.IsStillThere);
        slot.Show(cost, m_roleInfo.cfg, picks[index]);
        slot.m_red.visible = canPayStar && picks[index].Length < cost.Count;
        slot.onClick.Set(() => heroNeedOnClick(index, cost));
    }
}
