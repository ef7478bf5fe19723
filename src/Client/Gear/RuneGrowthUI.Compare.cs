using Toybox.Client;

namespace Main;

// The pages for tempering (淬炼) and remaking (重铸): both show the rune as it is now beside the result. Tempering has three levels, stored in
// "evolve": the first one adds a third stat, the second and third ones each improve an ability. Remaking replaces the stats and abilities.
public partial class RuneGrowthUI
{
    /// <summary>The preference that remembers whether the question before a second remake is still wanted today.</summary>
    private const string RemakeKey = "Rune_Remake_Check";
    private const int LastTemper = 3;
    /// <summary>The left edge of the remake button, by itself and to the right of the save button.</summary>
    private const float RemakeAlone = 235, RemakeBesideSave = 376;

    /// <summary>How many times a rune of this quality can be tempered.</summary>
    public int m_maxLv => m_cfg.Tempers;

    private bool CanBeTempered => m_runeInfo.evolve < m_maxLv;
    private Cost TemperGold => Cost.AllOf(CfgMgr.inst.TemperCosts(m_runeInfo)).ElementAtOrDefault(0);
    private Cost TemperStones => Cost.AllOf(CfgMgr.inst.TemperCosts(m_runeInfo)).ElementAtOrDefault(1);
    /// <summary>Whether the next tempering is free, because the ability that it would improve is already a great one.</summary>
    private bool IsTemperingFree => CanBeTempered && TemperGold.Item == 0;
    private rPropLine[] NextStats => [m_nextProp1, m_nextProp2, m_nextProp3];

    /// <summary>Shows the rune as it is now.</summary>
    public void setCurInfo()
    {
        m_curTitle.text = m_growthState.selectedIndex == TemperPage ? "淬炼前" : "重铸前";
        m_curRank.Url = Badge(m_runeInfo.evolve);
        ShowRune(m_runeInfo, [m_curProp1, m_curProp2, m_curProp3], m_curAbility1, m_curAbility2);
    }

    /// <summary>Shows the rune after the next tempering.</summary>
    public void setNextRankInfo()
    {
        m_nextTitle.text = CanBeTempered ? "淬炼后" : "已满级";
        m_nextRank.Url = Badge(m_runeInfo.evolve + (CanBeTempered ? 1 : 0));
        ShowRune(m_runeInfo, NextStats, m_nextAbility1, m_nextAbility2);
        if (!CanBeTempered || IsTemperingFree) return;
        if (m_runeInfo.evolve == 0) ShowUnknown(m_nextProp3, "获得一条特殊属性");
        else if (m_runeInfo.evolve < LastTemper)
        {
            var improvedAbility = m_runeInfo.evolve == 1 ? m_nextAbility1 : m_nextAbility2;
            ShowUnknown(improvedAbility, "随机高级技能", "提升为随机高级技能，如已经是高级技能，则不受影响。");
        }
    }

    /// <summary>Shows the rune after remaking: the unsaved result or, before that, what can change.</summary>
    public void setRemakeInfo()
    {
        var unsavedResult = m_runeInfo.rebuildStatus;
        m_nextTitle.text = "重铸后";
        m_nextRank.Url = Badge(m_runeInfo.evolve);
        m_saveBtn.visible = unsavedResult != null;
        m_remakeBtn.x = unsavedResult != null ? RemakeBesideSave : RemakeAlone;
        ShowRune(unsavedResult ?? m_runeInfo, NextStats, m_nextAbility1, m_nextAbility2);
        if (unsavedResult != null) return;

        // The result isn't known yet, but it has as many stats and abilities as the rune has now.
        foreach (var line in NextStats)
            if (line.visible) ShowUnknown(line, line == m_nextProp3 ? "随机特殊属性" : "随机基础属性");
        runeLine[] abilities = [m_nextAbility1, m_nextAbility2];
        foreach (var line in abilities)
            if (line.visible) ShowUnknown(line, "随机技能", description: "");
    }

    public void setUprankCost()
    {
        TemperGold.Show(m_uprankNeed1);
        TemperStones.Show(m_uprankNeed2);
        m_uprankTip.visible = CanBeTempered;
        m_uprankTip.text = m_runeInfo.evolve == 0 ? "淬炼后获得一条特殊属性"
            : IsTemperingFree ? "已经是高级技能，本次淬炼免费"
            : "淬炼后强化一个高级技能";
        m_rankMaxTip.visible = m_uprankBtn.greyed = !CanBeTempered;
        // From level 2 on, this text says that the last level is reached, although a better quality may allow a third. The button's message
        // is exact.
        m_rankMaxTip.text = m_runeInfo.evolve < 2 ? "提升法宝品质可进行淬炼" : "已达最大淬炼等级";
    }

    public void setRemakeCost()
    {
        var costs = Cost.AllOf(m_cfg.RemakeCosts);
        resNeed[] lines = [m_remakeNeed1, m_remakeNeed2, m_remakeNeed3];
        for (int i = 0; i < lines.Length; i++) costs.ElementAtOrDefault(i).Show(lines[i]);
        m_remakeBtn.greyed = costs.Length == 0;
    }

    /// <summary>Tempers the rune.</summary>
    public async Task uprankBtnOnClick()
    {
        if (!CanBeTempered)
        {
            UIMgr.Ins.showToast(m_maxLv == LastTemper ? "已达最大淬炼等级" : "合成法宝继续淬炼");
            return;
        }
        if (!TemperGold.Check() || !TemperStones.Check()) return;
        if (!await GrowthScreens.RunRequest(this, () => Player.uprankRune(m_runeInfo.id))) return;
        Celebration.Burst(m_uprankBtn, "Eff_UIclickup");
        CelebrateResult();
    }

    public void remakeBtnOnClick()
    {
        var costs = Cost.AllOf(m_cfg.RemakeCosts);
        if (costs.Length == 0)
        {
            UIMgr.Ins.showToast("该法宝无法重铸");
            return;
        }
        if (!costs.All(static cost => cost.Check())) return;
        bool losesResult = HasUnsavedResult(m_runeInfo);
        if (losesResult && ShopCheckUI.AsksToday(RemakeKey)) AskBeforeRemake();
        else Remake().Forget();
    }

    /// <summary>
    /// Asks whether to replace the unsaved result. The player can switch this question off for the rest of the day. The dialog is the shop's, which
    /// has the box for that.
    /// </summary>
    private void AskBeforeRemake() => ShopCheckUI.OpenWithBox().Init("上次重铸的结果还没有保存\n是否换成新的结果？",
        onConfirm: () => Remake().Forget(), recordCheck: static asks => ShopCheckUI.Record(RemakeKey, asks));

    private async Task Remake()
    {
        if (await GrowthScreens.RunRequest(this, () => Player.remakeRune(m_runeInfo.id))) CelebrateResult();
    }

    public void saveBtnOnClick() => GrowthScreens.RunRequest(this, () => Player.saveRemakeRune(m_runeInfo.id)).Forget();

    private void ShowBeforeAndAfter()
    {
        setCurInfo();
        if (m_growthState.selectedIndex == TemperPage) setNextRankInfo();
        else setRemakeInfo();
    }

    private void CelebrateResult() => Celebration.Burst(m_nextAbility1, "Eff_FuWenBurst2", "ui_level");

    /// <summary>The picture for a tempering level.</summary>
    private static string Badge(int temper) => UsefulStuff.toKitUrl($"T{temper}");

    private static void ShowRune(HttpRuneInfo rune, rPropLine[] stats, runeLine first, runeLine second)
    {
        ShowStat(stats[0], rune.baseProp1, rune.basePropValue1);
        ShowStat(stats[1], rune.baseProp2, rune.basePropValue2);
        ShowStat(stats[2], rune.baseProp3, rune.basePropValue3);
        ShowAbility(first, rune.baseAbility1);
        ShowAbility(second, rune.baseAbility2);
    }

    private static void ShowStat(rPropLine line, int stat, int value)
    {
        line.visible = stat > 0;
        line.m_state.SelectedPage = "value";
        line.m_propName.text = UsefulStuff.toPropCfg(stat).name;
        line.m_propValue.text = new PropBase(stat, value).pValueStr();
    }

    private static void ShowAbility(runeLine line, int ability)
    {
        line.init(ability);
        line.visible = ability > 0;
    }

    /// <summary>Describes a stat that will be chosen at random.</summary>
    private static void ShowUnknown(rPropLine line, string description)
    {
        line.visible = true;
        line.m_state.SelectedPage = "tip";
        line.m_propName.text = "";
        line.m_propTips.text = description;
    }

    /// <summary>Describes an ability that will be chosen at random.</summary>
    private static void ShowUnknown(runeLine line, string name, string description)
    {
        line.visible = line.m_skillCell.visible = true;
        line.initTip(name, description);
        line.m_skillCell.m_skillIcon.Url = UsefulStuff.toKitUrl("unknown");
        line.m_skillCell.m_skillLv.text = "?";
        line.m_skillCell.onClick.Clear();
    }
}
