using Toybox.Client;

namespace Main;

/// <summary>Buys the next resonance slot, for diamonds or for resonance stones.</summary>
public partial class SyncUnlockDLG : ICostlyDialog
{
    private const int ForGems = 1, ForStones = 2;

    public static void Open()
    {
        if (ResonanceState.HasLockedSlot) UIMgr.Ins.openDialog<SyncUnlockDLG>();
        else UIMgr.Ins.showToast("共鸣位已全部解锁");
    }

    public UiObject CostlyButton => m_okBtn;

    public override void onStart()
    {
        m_cancelBtn.onClick.Add(close);
        m_okBtn.onClick.Add(okBtnOnClick);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this, onClose: close);
        var price = ResonanceState.NextSlot;
        ShowPrice(m_leftIcon, m_leftRes, E_ITEM_EASY.gem, price.cost1);
        ShowPrice(m_rightIcon, m_rightRes, E_ITEM_EASY.syncStone, price.cost2);
        // Prefer the stones, because they have no other use.
        m_sState.SelectedPage = ResonanceState.CanUnlockWithStones() ? "stones" : "gems";
    }

    private static void ShowPrice(UiLoader icon, UiText line, int item, int count)
    {
        icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        line.text = NumberTexts.OwnedAndNeeded(item, count);
    }

    private void okBtnOnClick()
    {
        var price = ResonanceState.NextSlot;
        var (way, item, count) = m_sState.SelectedPage == "stones"
            ? (ForStones, E_ITEM_EASY.syncStone, price.cost2)
            : (ForGems, E_ITEM_EASY.gem, price.cost1);
        close();
        if (ResonanceState.Has(item, count)) NetworkMgr.inst.unlockSyncCell(way).Forget("a resonance slot");
        else UIMgr.Ins.openFromWindow(item);
    }
}
