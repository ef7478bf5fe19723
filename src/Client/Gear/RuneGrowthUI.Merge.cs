using Toybox.Client;

namespace Main;

// The first page (合成): merges five unused runes into this one, which raises it to the next quality. All six must have the same quality.
public partial class RuneGrowthUI
{
    /// <summary>The runes that can be merged into this one.</summary>
    public List<HttpRuneInfo> m_waitRunes = [];

    /// <summary>The <c>runeId</c> of a rune is its quality.</summary>
    private bool HasBestQuality => m_runeInfo.runeId >= GearRules.BestRune;
    private HttpRuneInfo[] ChosenRunes => [.. m_runeList.SelectedIndexes().Order().Select(index => m_waitRunes[index])];

    public void setMergeList()
    {
        m_runeList.DeselectAll();
        // The one-tap selection starts at the front, so the runes that have cost the player most come last.
        var material = Player.m_httpRuneInfo!.Where(IsMaterial).OrderBy(HasUnsavedResult).ThenBy(static rune => rune.evolve);
        m_waitRunes = HasBestQuality ? [] : [.. material];
        m_runeList.numItems = m_waitRunes.Count;
        m_runeList.visible = m_mergeNote.visible = !HasBestQuality;
        m_mergeMaxTip.visible = m_mergeBtn.greyed = m_okSelectBtn.greyed = HasBestQuality;
        m_noRuneText.visible = !HasBestQuality && m_waitRunes.Count == 0;
    }

    public void renderRuneList(int index, UiObject go) => (go as runeSelectButton)?.m_runeCell.init(m_waitRunes[index]);

    public void mergeListItemOnClick() => setMergeRoot();

    /// <summary>Fills the five slots around the rune, and shows the price.</summary>
    public void setMergeRoot()
    {
        UiLoader[] slots = [m_mRune1, m_mRune2, m_mRune3, m_mRune4, m_mRune5];
        int chosen = m_runeList.SelectedIndexes().Count;
        for (int i = 0; i < slots.Length; i++) slots[i].Url = UsefulStuff.toKitUrl(i < chosen ? m_cfg.icon : "addrune");
        Cost.AllOf(m_cfg.MergeCosts).FirstOrDefault().Show(m_mergeCost);
    }

    /// <summary>一键选择: one tap selects the first five runes.</summary>
    public void okSelectBtnOnClick()
    {
        m_runeList.DeselectAll();
        for (int i = 0; i < Math.Min(GearRules.RunesForMerge, m_waitRunes.Count); i++) m_runeList.Select(i);
        setMergeRoot();
    }

    public void mergeBtnOnClick()
    {
        var chosen = ChosenRunes;
        if (HasBestQuality || chosen.Length < GearRules.RunesForMerge)
        {
            UIMgr.Ins.showToast(HasBestQuality ? "法宝已达最高品质" : "合成材料不足");
            return;
        }
        if (!Cost.AllOf(m_cfg.MergeCosts).FirstOrDefault().Check()) return;
        GrowthScreens.ConfirmLoss(MergeLoss(chosen), () => Merge([.. chosen.Select(static rune => rune.id)]).Forget());
    }

    /// <summary>What the player would lose if he merged these runes into the shown one; null when there is nothing to lose.</summary>
    private string? MergeLoss(HttpRuneInfo[] chosen)
    {
        if (chosen.Append(m_runeInfo).Any(HasUnsavedResult)) return "没保存的重铸结果会消失";
        if (chosen.Any(static rune => rune.evolve > 0)) return "材料里有淬炼过的法宝";
        return m_runeInfo.evolve > 0 ? "这件法宝的淬炼会归零" : null;
    }

    private async Task Merge(string[] costRune)
    {
        if (!await GrowthScreens.RunRequest(this, () => Player.mergeRune(m_runeInfo.id, costRune))) return;
        Celebration.Burst(m_targetRune, "Eff_FuWenBurst", "ui_unlock");
    }

    /// <summary>Whether the rune was remade, and the player hasn't saved the result yet.</summary>
    private static bool HasUnsavedResult(HttpRuneInfo rune) => rune.rebuildStatus != null;

    /// <summary>Whether no hero wears the rune, and it has the same quality as the shown one.</summary>
    private bool IsMaterial(HttpRuneInfo rune) => string.IsNullOrEmpty(rune.heroId) && rune.runeId == m_runeInfo.runeId && rune.id != m_runeInfo.id;
}
