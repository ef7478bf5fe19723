using Toybox.Client;

namespace Main;

// The first page: merges five unused runes of the same quality to raise this one to the next quality.
public partial class RuneGrowthUI
{
    public List<HttpRuneInfo> m_waitRunes = [];

    private bool HasBestQuality => m_runeInfo.runeId >= GearRules.BestRune;
    private HttpRuneInfo[] ChosenRunes => [.. m_runeList.SelectedIndexes().Order().Select(index => m_waitRunes[index])];

    public void setMergeList()
    {
        m_runeList.DeselectAll();
        // One tap selects from the front, so the runes that cost the player most come last.
        m_waitRunes = HasBestQuality ? [] : [.. Player.m_httpRuneInfo!.Where(IsMaterial).OrderBy(IsUnsaved).ThenBy(static rune => rune.evolve)];
        m_runeList.numItems = m_waitRunes.Count;
        m_runeList.visible = m_mergeNote.visible = !HasBestQuality;
        m_mergeMaxTip.visible = m_mergeBtn.greyed = m_okSelectBtn.greyed = HasBestQuality;
        m_noRuneText.visible = !HasBestQuality && m_waitRunes.Count == 0;
    }

    public void renderRuneList(int index, UiObject go) => (go as runeSelectButton)?.m_runeCell.init(m_waitRunes[index]);

    public void mergeListItemOnClick() => setMergeRoot();

    public void setMergeRoot()
    {
        UiLoader[] slots = [m_mRune1, m_mRune2, m_mRune3, m_mRune4, m_mRune5];
        int chosen = m_runeList.SelectedIndexes().Count;
        for (int i = 0; i < slots.Length; i++) slots[i].Url = UsefulStuff.toKitUrl(i < chosen ? m_cfg.icon : "addrune");
        Cost.AllOf(m_cfg.MergeCosts).FirstOrDefault().Show(m_mergeCost);
    }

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
        string? loss = chosen.Append(m_runeInfo).Any(IsUnsaved) ? "没保存的重铸结果会消失"
            : chosen.Any(static rune => rune.evolve > 0) ? "材料里有淬炼过的法宝"
            : m_runeInfo.evolve > 0 ? "这件法宝的淬炼会归零"
            : null;
        GrowthScreens.ConfirmLoss(loss, () => Merge([.. chosen.Select(static rune => rune.id)]).Forget());
    }

    private async Task Merge(string[] costRune)
    {
        if (!await GrowthScreens.RunRequest(this, () => Player.mergeRune(m_runeInfo.id, costRune))) return;
        Celebration.Burst(m_targetRune, "Eff_FuWenBurst", "ui_unlock");
    }

    private static bool IsUnsaved(HttpRuneInfo rune) => rune.rebuildStatus != null;

    private bool IsMaterial(HttpRuneInfo rune) => string.IsNullOrEmpty(rune.heroId) && rune.runeId == m_runeInfo.runeId && rune.id != m_runeInfo.id;
}
