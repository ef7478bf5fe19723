using Toybox.Client;

namespace Main;

// The first page (升星): raises the stars of the piece. Stones and unused pieces are fed to it and give it experience.
public partial class EquipGrowthUI
{
    /// <summary>What can be fed: stacks of stones (HttpItemInfo), then unused pieces (HttpEquipInfo).</summary>
    public List<object> m_EquipResList = [];

    /// <summary>For each entry of <see cref="m_EquipResList"/>, how many the player has chosen.</summary>
    public List<int> m_EquipCountList = [];

    /// <summary>Whether the chosen material is enough for the highest star of the piece's rank.</summary>
    public bool isExpOver;

    /// <summary>The gold that it costs to feed the chosen material.</summary>
    public long upstarNeedGold;

    /// <summary>The arrows at both ends of the material list.</summary>
    private listArrow arrows = null!;

    private int ExpToNextStar => Grade.ExpToNextStar(Target);
    private bool HasAllStars => Target.star >= m_equipInfo.maxStar;

    private void BindStarPage()
    {
        m_okSelectBtn.onClick.Add(okSelectBtnOnClick);
        m_upstarBtn.onClick.Add(upstarBtnOnClick);
        m_equipList.FillRow = renderEquipResList;
        arrows = new(m_equipList, m_leftArrow, m_rightArrow);
    }

    public void initEquipResList()
    {
        m_EquipResList = GearFood.For(Target);
        m_EquipCountList = m_EquipResList.ConvertAll(static _ => 0);
        m_equipList.numItems = m_EquipResList.Count;
        m_noMaterialText.visible = m_EquipResList.Count == 0;
        arrows.onPositionChanged();
    }

    public void refreshEquipExp()
    {
        long fedExp = Chosen<object>().Sum(static choice => GearFood.ExpOf(choice.Material, choice.Count));
        long reachedExp = Target.exp + fedExp;
        int neededExp = ExpToNextStar;
        double percent = 100.0 * reachedExp / Math.Max(1, neededExp);
        m_expPro.value = HasAllStars ? 100 : Math.Min(100, percent);
        m_expProText.text = HasAllStars ? "已满" : $"{reachedExp}/{neededExp}";
        upstarNeedGold = Grade.FeedGold(fedExp);
        m_starNeedGold.text = NumberTexts.CostText(Player.getItemCount(E_ITEM_EASY.gold), upstarNeedGold);
        isExpOver = fedExp >= GearRules.MissingExp(CfgMgr.inst, Target);
    }

    public void renderEquipResList(int index, UiObject go)
    {
        if (go is not itemChooseCell cell) return;
        if (m_EquipResList[index] is HttpEquipInfo piece) cell.init(piece);
        else cell.init((HttpItemInfo)m_EquipResList[index]);
        cell.IsFull = () => isExpOver;
        // The cell's own handlers, which "init" has set, change its number. These change the list of counts.
        cell.m_addBtn.onClick.Add(() => addBtnOnClick(index));
        cell.m_reduceBtn.onClick.Add(() => reduceBtnOnClick(index));
        cell.Show(m_EquipCountList[index]);
    }

    public void addBtnOnClick(int index)
    {
        if (isExpOver)
        {
            UIMgr.Ins.showToast("经验已满！");
            return;
        }
        if (m_EquipCountList[index] < GearFood.CountOf(m_EquipResList[index])) m_EquipCountList[index]++;
        refreshEquipExp();
    }

    public void reduceBtnOnClick(int index)
    {
        if (m_EquipCountList[index] > 0) m_EquipCountList[index]--;
        refreshEquipExp();
    }

    /// <summary>一键选择: one tap selects enough material for the next star.</summary>
    public void okSelectBtnOnClick()
    {
        m_EquipCountList = GearFood.CountsForOneStar(Target, m_EquipResList);
        if (m_EquipCountList.TrueForAll(static count => count == 0)) UIMgr.Ins.showToast("没有可以一键选择的材料");
        m_equipList.RefreshRows();
        refreshEquipExp();
    }

    public void upstarBtnOnClick()
    {
        if (!GrowthScreens.CheckCost(E_ITEM_EASY.gold, upstarNeedGold)) return;
        HttpEquipInfo[] pieces = [.. Chosen<HttpEquipInfo>().Select(static choice => choice.Material.WithCount(choice.Count))];
        HttpItemInfo[] stones = [.. Chosen<HttpItemInfo>()
            .Select(static choice => new HttpItemInfo { id = choice.Material.id, count = choice.Count })];
        GrowthScreens.ConfirmLoss(FeedingLoss(pieces), () => Grow(() => Player.addEquipExp(TargetKey, pieces, stones)).Forget());
    }

    public void setUpstarPreview()
    {
        var piece = m_equipInfo;
        m_SPropPreview.visible = !HasAllStars;
        m_maxStarText.visible = m_upstarBtn.greyed = HasAllStars;
        m_maxStarText.text = Target.advance < piece.maxRank ? "升阶后可以继续升星" : "已达最高星级";
        m_curStar.setStar(Target.star, isMiddle: true);
        m_noStarText.visible = Target.star == 0;
        m_nextStar.setStar(Target.star + 1, isMiddle: true);
        ShowStat(piece.prop1, m_curSProp1Name, m_curSProp1);
        ShowStat(piece.prop2, m_curSProp2Name, m_curSProp2);
        ShowStat(piece.getProp1(Target.star + 1, Target.advance), name: null, m_nextSProp1);
        ShowStat(piece.getProp2(Target.star + 1, Target.advance), name: null, m_nextSProp2);
        m_secondWell.visible = m_secondArrow.visible = piece.prop2 != null;
        ShowBonus(star: 5, piece.star5Prop, m_m_starRoot5, m_star5Need, m_star5PName, m_star5PValue);
        ShowBonus(star: 10, piece.star10Prop, m_m_starRoot10, m_star10Need, m_star10PName, m_star10PValue);
        ShowBonus(star: 15, piece.star15Prop, m_m_starRoot15, m_star15Need, m_star15PName, m_star15PValue);
    }

    /// <summary>Shows the extra stat that the piece gets when it reaches this star.</summary>
    private void ShowBonus(int star, PropBase? bonus, UiObject root, UiText condition, UiText name, UiText value)
    {
        bool isReached = Target.star >= star;
        root.visible = bonus != null;
        root.alpha = isReached ? 1 : .7f;
        condition.text = isReached ? $"{star}星 已解锁" : $"{star}星解锁";
        ShowStat(bonus, name, value);
    }

    /// <summary>The chosen material of one type, for example only the stones, with the count of each.</summary>
    private IEnumerable<(T Material, int Count)> Chosen<T>()
    {
        for (int i = 0; i < m_EquipResList.Count; i++)
            if (m_EquipCountList[i] > 0 && m_EquipResList[i] is T material) yield return (material, m_EquipCountList[i]);
    }
}
