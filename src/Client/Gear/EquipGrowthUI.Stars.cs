using Toybox.Client;

namespace Main;

// The first page: raises the stars by feeding stones and unused pieces.
public partial class EquipGrowthUI
{
    /// <summary>What can be fed: stacks of stones (HttpItemInfo), then free pieces (HttpEquipInfo).</summary>
    public List<object> m_EquipResList = [];

    /// <summary>The chosen count of each of them.</summary>
    public List<int> m_EquipCountList = [];

    /// <summary>The chosen material is enough for the highest star of the rank.</summary>
    public bool isExpOver;

    public long upstarNeedGold;

    private listArrow arrows = null!;

    private int ExpToNextStar => Level.ExpToNextStar(Target);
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
        long fed = Chosen<object>().Sum(static choice => GearFood.ExpOf(choice.Material, choice.Count));
        long reached = fed + Target.exp;
        int need = ExpToNextStar;
        m_expPro.value = HasAllStars ? 100 : Math.Min(100, 100.0 * reached / Math.Max(1, need));
        m_expProText.text = HasAllStars ? "已满" : $"{reached}/{need}";
        upstarNeedGold = Level.FeedGold(fed);
        m_starNeedGold.text = NumberTexts.CostText(Player.getItemCount(E_ITEM_EASY.gold), upstarNeedGold);
        isExpOver = fed >= GearRules.MissingExp(CfgMgr.inst, Target);
    }

    public void renderEquipResList(int index, UiObject go)
    {
        if (go is not itemChooseCell cell) return;
        if (m_EquipResList[index] is HttpEquipInfo piece) cell.init(piece);
        else cell.init((HttpItemInfo)m_EquipResList[index]);
        cell.IsFull = () => isExpOver;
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

    public void okSelectBtnOnClick()
    {
        m_EquipCountList = GearFood.ForOneStar(Target, m_EquipResList);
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
        m_curStar.setStar(Target.star, true);
        m_noStarText.visible = Target.star == 0;
        m_nextStar.setStar(Target.star + 1, true);
        ShowStat(piece.prop1, m_curSProp1Name, m_curSProp1);
        ShowStat(piece.prop2, m_curSProp2Name, m_curSProp2);
        ShowStat(piece.getProp1(Target.star + 1, Target.advance), null, m_nextSProp1);
        ShowStat(piece.getProp2(Target.star + 1, Target.advance), null, m_nextSProp2);
        m_secondWell.visible = m_secondArrow.visible = piece.prop2 != null;
        ShowBonus(5, piece.star5Prop, m_m_starRoot5, m_star5Need, m_star5PName, m_star5PValue);
        ShowBonus(10, piece.star10Prop, m_m_starRoot10, m_star10Need, m_star10PName, m_star10PValue);
        ShowBonus(15, piece.star15Prop, m_m_starRoot15, m_star15Need, m_star15PName, m_star15PValue);
    }

    private void ShowBonus(int star, PropBase? bonus, UiObject root, UiText condition, UiText name, UiText value)
    {
        bool isReached = Target.star >= star;
        root.visible = bonus != null;
        root.alpha = isReached ? 1 : .7f;
        condition.text = isReached ? $"{star}星 已解锁" : $"{star}星解锁";
        ShowStat(bonus, name, value);
    }

    private IEnumerable<(T Material, int Count)> Chosen<T>() =>
        m_EquipResList.Zip(m_EquipCountList).Where(static entry => entry is (T, > 0)).Select(static entry => ((T)entry.First, entry.Second));
}
