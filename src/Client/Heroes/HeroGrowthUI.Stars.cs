using Toybox.Client;

namespace Main;

// Stars, paid with other heroes.
public partial class HeroGrowthUI
{
    private const int LastStar = 15;

    /// <summary>The heroes and tokens picked for each material slot.</summary>
    private readonly string[][] picks = [[], [], []];

    private bool IsFullStar => m_roleInfo.m_star >= LastStar;
    private heroNeed[] MaterialSlots => [m_heroNeed1, m_heroNeed2, m_heroNeed3];
    private List<MaterialCost> StarCosts => MaterialCost.Parse(m_roleInfo.starCfg.costhero);

    public void upstarBtnOnClick()
    {
        if (IsFullStar)
        {
            UIMgr.Ins.showToast("当前英雄已满星");
            return;
        }
        var material = MaterialPicks.Of(picks.SelectMany(static slot => slot));
        if (material.TryCover(StarCosts)) material.Spend(Hero, StarCosts, () => RaiseStar(material).Forget());
    }

    private async Task RaiseStar(MaterialPicks material)
    {
        string uid = Hero.id;
        var before = Snapshot(uid);
        bool hasGrown = await NetworkMgr.inst.heroStarUp(uid, material.Heroes, material.Tokens);
        if (!hasGrown || IsDisposed) return;
        refreshRole();
        UIMgr.Ins.openDialog<HeroUpStarUI>(view => view.onOpened(before, Snapshot(uid)));
    }

    public void heroNeedOnClick(int slot, MaterialCost cost)
    {
        string[] others = [.. picks.Where((_, index) => index != slot).SelectMany(static other => other)];
        MaterialPicks.Pick(cost, m_roleInfo, picks[slot], others, picked =>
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
        var next = stars.getItem(m_roleInfo.m_star + 1);
        m_starState.SelectedPage = IsFullStar ? "full" : "growing";
        m_curStar.setStar(m_roleInfo.m_star, true);
        m_curLvLimit.ShowNumber(m_roleInfo.starCfg.lv);
        m_nextStar.setStar(next.id, true);
        m_nextLvLimit.ShowNumber(next.lv);
        var (atk, hp) = IsFullStar ? (stars.cfgData.Sum(static row => row.atk), stars.cfgData.Sum(static row => row.hp)) : (next.atk, next.hp);
        m_nextBaseUp.text = FormattableString.Invariant($"{atk}%/{hp}%");
        m_upstarBtn.greyed = IsFullStar;
    }

    private void ShowStarCosts()
    {
        var costs = StarCosts;
        var item = costs.FindLast(static cost => cost.Kind == CostKind.Item);
        m_starItemNeed.visible = item != null;
        if (item != null) ShowCost(m_starItemNeed, item.Id, item.Count);
        var heroCosts = costs.FindAll(static cost => cost.IsHeroes);
        m_upstarHero.visible = heroCosts.Count > 0;
        m_heroNeedCount.selectedIndex = Math.Max(0, heroCosts.Count - 1);
        bool canRise = HeroBadges.CanPayStar(Hero.id);
        foreach (var (index, (slot, cost)) in MaterialSlots.Zip(heroCosts).Index())
        {
            picks[index] = Array.FindAll(picks[index], MaterialPicks.IsStillThere);
            slot.Show(cost, m_roleInfo.cfg, picks[index]);
            slot.m_red.visible = canRise && picks[index].Length < cost.Count;
            slot.onClick.Set(() => heroNeedOnClick(index, cost));
        }
    }
}
