using Toybox.Client;

namespace Main;

// The page "gear" (装备): the hero's four pieces of equipment and two runes.
// "Hero" is the server's record of the hero that m_roleInfo describes.
public partial class HeroGrowthUI
{
    private const string NothingToWear = "没有装备可穿";

    /// <summary>The ids of the gear that the six slots show; an empty text for a free slot. Filled when the first hero is shown.</summary>
    private string[] shownGear = [];

    private equipButton[] EquipSlots => [m_equipBtn1, m_equipBtn2, m_equipBtn3, m_equipBtn4];
    private runeButton[] RuneSlots => [m_runeBtn1, m_runeBtn2];

    private void BindGear()
    {
        foreach (var (index, slot) in EquipSlots.Index()) slot.onClick.Add(() => equipBtnOnClick(index + 1));
        foreach (var (index, slot) in RuneSlots.Index()) slot.onClick.Add(() => runeBtnOnClick(index + 1));
        m_okEquipBtn.onClick.Add(okEquipBtnOnClick);
        m_okUnwieldBtn.onClick.Add(okUnwieldBtnOnClick);
    }

    /// <summary>Shows the piece in this slot (1 to 4), or a list of pieces for an empty slot.</summary>
    public void equipBtnOnClick(int position)
    {
        if (WornPiece(position) is { } piece) UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(piece));
        else if (UsefulStuff.checkEquipWait(position)) UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(position, m_roleInfo));
        else UIMgr.Ins.showToast(NothingToWear);
    }

    /// <summary>Shows the rune in this slot (1 or 2), or a list of runes for an empty slot.</summary>
    public void runeBtnOnClick(int runePos)
    {
        if (RuneSlots[runePos - 1].m_state.SelectedPage == "locked") return;
        if (WornRune(runePos) is { } rune) UIMgr.Ins.openDialog<RuneInfoUI>(view => view.onOpened(rune));
        // The picker numbers the rune slots after the equipment slots.
        else UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(SelectEquipUI.EquipSlots + runePos, m_roleInfo));
    }

    /// <summary>一键穿戴: one tap puts on the best equipment. The runes stay as they are.</summary>
    public async Task okEquipBtnOnClick()
    {
        // The heroId of a piece is the hero who wears it.
        bool hasUnusedPiece = NetworkMgr.inst.m_httpEquipInfo?.Exists(static piece => string.IsNullOrEmpty(piece.heroId)) == true;
        if (!hasUnusedPiece) UIMgr.Ins.showToast(NothingToWear);
        else if (await NetworkMgr.inst.okUseEquip(Hero.id)) UIMgr.Ins.showToast("一键穿戴完成");
    }

    /// <summary>一键脱下: one tap takes off all equipment and runes.</summary>
    public async Task okUnwieldBtnOnClick()
    {
        bool wearsGear = Hero.equipment.Concat(Hero.runes).Any(UsefulStuff.isNotNullCfgValue);
        if (wearsGear) await NetworkMgr.inst.okUnwieldEquip(Hero.id);
        else UIMgr.Ins.showToast("没有装备可脱");
    }

    private HttpEquipInfo? WornPiece(int position) => NetworkMgr.inst.m_httpEquipInfoDic?.GetValueOrDefault(Hero.equipment[position - 1]);

    private HttpRuneInfo? WornRune(int runePos) => NetworkMgr.inst.m_httpRuneInfoDic?.GetValueOrDefault(Hero.runes[runePos - 1]);

    /// <param name="celebrates">Whether slots with new gear show an effect.</param>
    private void setEquipInfo(bool celebrates)
    {
        foreach (var (index, slot) in EquipSlots.Index()) ShowPiece(slot, index + 1);
        foreach (var (index, slot) in RuneSlots.Index()) ShowRune(slot, index + 1);

        string[] wornGear = [.. Hero.equipment, .. Hero.runes];
        if (celebrates && ShownPage == Page.Gear) CelebrateNewGear(wornGear);
        shownGear = wornGear;
    }

    private void CelebrateNewGear(string[] wornGear)
    {
        UiObject[] slots = [.. EquipSlots, .. RuneSlots];
        var changedSlots = slots.Where((_, i) => wornGear[i].Length > 0 && wornGear[i] != shownGear[i]).ToList();
        if (changedSlots.Count > 0) UiStage.Current.PlaySound("ui_equip");
        foreach (var slot in changedSlots) Celebration.Burst(slot, slot is runeButton ? "Eff_FuWenBurst" : "Eff_UIBurst", scale: .55f);
    }

    private void ShowPiece(equipButton slot, int position)
    {
        var piece = WornPiece(position);
        slot.m_pos.selectedIndex = position;
        slot.m_state.SelectedPage = piece != null ? "filled" : "empty";
        if (piece != null) slot.m_equipCell.init(piece);
        // There is a better piece, the worn one can be improved, or an empty slot can be filled.
        slot.m_red.visible = piece != null
            ? UsefulStuff.checkEquipReplace(piece.id) || UsefulStuff.checkEquipGrowth(piece.id)
            : UsefulStuff.checkEquipWait(position);
    }

    private void ShowRune(runeButton slot, int runePos)
    {
        var rune = WornRune(runePos);
        string? unlockCondition = HeroBadges.RuneSlotLock(m_roleInfo.m_level, m_roleInfo.m_star, runePos);
        bool isLocked = unlockCondition != null;
        slot.m_state.SelectedPage = isLocked ? "locked" : rune != null ? "filled" : "empty";
        slot.m_title.text = unlockCondition ?? "";
        // A slot that is locked again, because the hero's level has fallen, still shows its rune.
        slot.m_worn.SelectedPage = rune != null ? "yes" : "no";
        if (rune != null) slot.m_runeCell.init(rune);
        bool canBeImproved = rune != null
            ? UsefulStuff.checkRuneReplace(rune.id) || UsefulStuff.checkRuneGrowth(rune.id)
            : UsefulStuff.checkRuneWait();
        slot.m_red.visible = canBeImproved && !isLocked;
    }
}
