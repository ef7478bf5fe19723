using Toybox.Client;

namespace Main;

// The second page (升阶): raises the rank of the piece. This costs copies of the piece, or one item that replaces them.
public partial class EquipGrowthUI
{
    /// <summary>The gold that the next rank costs.</summary>
    public int uprankNeedGold;

    /// <summary>The chosen copies, one record for each.</summary>
    public List<HttpEquipInfo> m_rankSelectList = [];

    private bool HasLastRank => !Grade.HasNextRank(Target);
    private int NeededCopies => Grade.RankCopies(Target);
    private int RankItem => Target.RankItem();

    private void BindRankPage()
    {
        m_rankEquipCell.onClick.Add(rankResOnClick);
        m_uprankBtn.onClick.Add(uprankBtnOnClick);
        // The button ignores accidental taps, because a rank spends gold and material.
        m_uprankBtn.IsCostly = true;
    }

    /// <summary>Shows the stats and the star limit, now and with the next rank.</summary>
    public void setUprankPreview()
    {
        m_rankPropPreview.visible = !HasLastRank;
        m_maxRankText.visible = HasLastRank;
        if (HasLastRank) return;
        var piece = m_equipInfo;
        int next = Target.advance + 1;
        m_curRank.Url = UsefulStuff.toKitUrl($"T{Target.advance}");
        m_nextRank.Url = UsefulStuff.toKitUrl($"T{next}");
        m_curStarMax.setStar(piece.maxStar, isMiddle: true);
        m_nextStarMax.setStar(piece.getMaxStar(next), isMiddle: true);
        ShowStat(piece.prop1, m_RPropName1, m_curRProp1);
        ShowStat(piece.prop2, m_RPropName2, m_curRProp2);
        ShowStat(piece.getProp1(Target.star, next), name: null, m_nextRProp1);
        ShowStat(piece.getProp2(Target.star, next), name: null, m_nextRProp2);
        m_secondRankArrow.visible = piece.prop2 != null;
    }

    /// <summary>Shows what the next rank costs.</summary>
    public void setUprankRoot()
    {
        m_rankSelectList = [];
        m_rankCostRoot.visible = !HasLastRank;
        if (HasLastRank) return;
        // Each rank costs more than the one before, so a double tap must not buy two.
        if (uprankNeedGold != Grade.RankGold(Target)) m_uprankBtn.MarkAsNew();
        uprankNeedGold = Grade.RankGold(Target);
        // This element can't show a part of its text in red, as the other costs do.
        m_rankNeedGold.text = $"{UsefulStuff.ToUnit(Player.getItemCount(E_ITEM_EASY.gold))}/{UsefulStuff.ToUnit(uprankNeedGold)}";
        m_rEquipName.text = m_equipInfo.getName();
        m_rankEquipCell.init(m_equipInfo.cfg);
        ShowRankMaterial();
    }

    /// <summary>Opens the list of copies that can be spent.</summary>
    public void rankResOnClick()
    {
        // The player can also tap the other way to pay, the page "item".
        m_rankCostType.SelectedPage = "copies";
        UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(m_equipInfo, NeededCopies), closeEvent: refreshRankRoot);
    }

    /// <summary>Called when the list of copies was closed.</summary>
    /// <param name="deadMsg">The chosen copies.</param>
    public void refreshRankRoot(object? deadMsg)
    {
        if (IsDisposed || deadMsg is not List<HttpEquipInfo> copies) return;
        m_rankSelectList = copies;
        ShowRankMaterial();
    }

    public void uprankBtnOnClick()
    {
        if (HasLastRank || !GrowthScreens.CheckCost(E_ITEM_EASY.gold, uprankNeedGold)) return;
        bool paysWithCopies = m_rankCostType.SelectedPage == "copies";
        bool hasEnough = paysWithCopies ? m_rankSelectList.Count >= NeededCopies : Player.getItemCount(RankItem) > 0;
        if (!hasEnough)
        {
            UIMgr.Ins.showToast("没有足够的升阶材料");
            return;
        }
        // Without copies, the request pays with the item.
        HttpEquipInfo[]? copies = paysWithCopies ? [.. m_rankSelectList] : null;
        GrowthScreens.ConfirmLoss(FeedingLoss(copies ?? []), () => Grow(() => Player.addEquipRank(TargetKey, copies)).Forget());
    }

    private void ShowRankMaterial()
    {
        long held = Player.getItemCount(RankItem);
        m_rEquipCount.text = NumberTexts.CostText(m_rankSelectList.Count, NeededCopies);
        m_rankEquipCell.m_red.visible = m_rankSelectList.Count < NeededCopies && GearBadges.CanRiseRank(Target);
        m_iEquipCount.text = NumberTexts.CostText(held, needed: 1);
        m_iEquipName.text = UsefulStuff.toItemCfg(RankItem).name;
        m_itemEquipCell.init(RankItem, held);
    }
}
