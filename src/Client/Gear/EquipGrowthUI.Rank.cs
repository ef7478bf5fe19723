using Toybox.Client;

namespace Main;

// The second page: raises the rank, using copies of the piece or the item that replaces them.
public partial class EquipGrowthUI
{
    public int uprankNeedGold;

    /// <summary>The chosen copies, one record for each.</summary>
    public List<HttpEquipInfo> m_rankSelectList = [];

    private bool HasLastRank => !Level.HasNextRank(Target);
    private int CopiesNeeded => Level.RankCopies(Target);
    private int RankItem => Target.RankItem();

    private void BindRankPage()
    {
        m_rankEquipCell.onClick.Add(rankResOnClick);
        m_uprankBtn.onClick.Add(uprankBtnOnClick);
        m_uprankBtn.IsCostly = true;
    }

    public void setUprankPreview()
    {
        m_rankPropPreview.visible = !HasLastRank;
        m_maxRankText.visible = HasLastRank;
        if (HasLastRank) return;
        var piece = m_equipInfo;
        int next = Target.advance + 1;
        m_curRank.Url = UsefulStuff.toKitUrl($"T{Target.advance}");
        m_nextRank.Url = UsefulStuff.toKitUrl($"T{next}");
        m_curStarMax.setStar(piece.maxStar, true);
        m_nextStarMax.setStar(piece.getMaxStar(next), true);
        ShowStat(piece.prop1, m_RPropName1, m_curRProp1);
        ShowStat(piece.prop2, m_RPropName2, m_curRProp2);
        ShowStat(piece.getProp1(Target.star, next), null, m_nextRProp1);
        ShowStat(piece.getProp2(Target.star, next), null, m_nextRProp2);
        m_secondRankArrow.visible = piece.prop2 != null;
    }

    public void setUprankRoot()
    {
        m_rankSelectList = [];
        m_rankCostRoot.visible = !HasLastRank;
        if (HasLastRank) return;
        // Each rank costs more than the one before, so a double tap must not buy two.
        if (uprankNeedGold != Level.RankGold(Target)) m_uprankBtn.MarkAsNew();
        uprankNeedGold = Level.RankGold(Target);
        m_rankNeedGold.text = $"{UsefulStuff.ToUnit(Player.getItemCount(E_ITEM_EASY.gold))}/{UsefulStuff.ToUnit(uprankNeedGold)}";
        m_rEquipName.text = m_equipInfo.getName();
        m_rankEquipCell.init(m_equipInfo.cfg);
        ShowRankMaterial();
    }

    public void rankResOnClick()
    {
        m_rankCostType.SelectedPage = "copies";
        UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(m_equipInfo, CopiesNeeded), closeEvent: refreshRankRoot);
    }

    public void refreshRankRoot(object? deadMsg)
    {
        if (IsDisposed || deadMsg is not List<HttpEquipInfo> copies) return;
        m_rankSelectList = copies;
        ShowRankMaterial();
    }

    public void uprankBtnOnClick()
    {
        if (HasLastRank || !GrowthScreens.CheckCost(E_ITEM_EASY.gold, uprankNeedGold)) return;
        bool paysCopies = m_rankCostType.SelectedPage == "copies";
        bool hasEnough = paysCopies ? m_rankSelectList.Count >= CopiesNeeded : Player.getItemCount(RankItem) > 0;
        HttpEquipInfo[]? copies = paysCopies ? [.. m_rankSelectList] : null;
        if (!hasEnough) UIMgr.Ins.showToast("没有足够的进阶道具");
        else GrowthScreens.ConfirmLoss(FeedingLoss(copies ?? []), () => Grow(() => Player.addEquipRank(TargetKey, copies)).Forget());
    }

    private void ShowRankMaterial()
    {
        long held = Player.getItemCount(RankItem);
        m_rEquipCount.text = NumberTexts.CostText(m_rankSelectList.Count, CopiesNeeded);
        m_rankEquipCell.m_red.visible = m_rankSelectList.Count < CopiesNeeded && GearBadges.CanRiseRank(Target);
        m_iEquipCount.text = NumberTexts.CostText(held, 1);
        m_iEquipName.text = UsefulStuff.toItemCfg(RankItem).name;
        m_itemEquipCell.init(RankItem, held);
    }
}
