using Toybox.Client;

namespace Main;

// What the hero wears.
public partial class HeroGrowthUI
{
    private const string NothingToWear = "没有装备可穿";

    private equipButton[] Slots => [m_equip1, m_equip2, m_equip3, m_equip4];
    private static IEnumerable<HttpEquipInfo> FreePieces => (NetworkMgr.inst.m_httpEquipInfo ?? []).Where(piece => !UsefulStuff.isNotNullCfgValue(piece.heroId));

    private void BindGear()
    {
        for (int i = 0; i < Slots.Length; i++)
        {
            int position = i + 1;
            Slots[i].onClick.Add(() => equipBtnOnClick(position));
        }
        m_wearBtn.onClick.Add(okEquipBtnOnClick);
        m_takeOffBtn.onClick.Add(okUnwieldBtnOnClick);
    }

    /// <summary>Explains what is worn there, or offers what could be.</summary>
    public void equipBtnOnClick(int position)
    {
        if (Worn(position) is { } piece) UIMgr.Ins.openDialog<EquipInfoUI>(view => view.onOpened(piece));
        else if (FreePieces.Any(piece => piece.position == position)) UIMgr.Ins.OpenView<SelectEquipUI>(picker => picker.onOpened(position, m_roleInfo));
        else UIMgr.Ins.showToast(NothingToWear);
    }

    public async Task okEquipBtnOnClick()
    {
        if (!FreePieces.Any()) UIMgr.Ins.showToast(NothingToWear);
        else if (await Wear(NetworkMgr.inst.okUseEquip)) UIMgr.Ins.showToast("一键穿戴完成");
    }

    public async Task okUnwieldBtnOnClick()
    {
        if (!Hero.equipment.Concat(Hero.runes).Any(UsefulStuff.isNotNullCfgValue)) UIMgr.Ins.showToast("没有装备可脱");
        else await Wear(NetworkMgr.inst.okUnwieldEquip);
    }

    private async Task<bool> Wear(Func<string, Task<bool>> request)
    {
        if (isAsking) return false;
        isAsking = true;
        try
        {
            return await request(Hero.id);
        }
        finally
        {
            isAsking = false;
        }
    }

    private HttpEquipInfo? Worn(int position) =>
        Hero.equipment.ElementAtOrDefault(position - 1) is { } uid && UsefulStuff.isNotNullCfgValue(uid) ? NetworkMgr.inst.m_httpEquipInfoDic?.GetValueOrDefault(uid) : null;

    private void ShowGear()
    {
        for (int i = 0; i < Slots.Length; i++)
        {
            var (slot, piece) = (Slots[i], Worn(i + 1));
            slot.m_pos.selectedIndex = i + 1;
            slot.m_state.selectedPage = piece != null ? "filled" : "empty";
            if (piece != null) slot.m_equipCell.init(piece);
            slot.m_red.visible = piece != null ? UsefulStuff.checkEquipReplace(Hero.equipment[i]) : UsefulStuff.checkEquipWait(i + 1);
        }
    }
}
