using Toybox.Client;

namespace Main;

/// <summary>The dialog in which the player buys the next resonance slot, for diamonds or for resonance stones.</summary>
public partial class SyncUnlockDLG : ICostlyDialog
{
    /// <summary>The two ways to pay, as the server knows them.</summary>
    private const int WithGems = 1, WithStones = 2;

    public static void Open()
    {
        if (ResonanceState.HasLockedSlot) UIMgr.Ins.openDialog<SyncUnlockDLG>();
        else UIMgr.Ins.showToast("共鸣位已全部解锁");
    }

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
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
        // The stones are preferred, because they have no other use.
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
            ? (WithStones, E_ITEM_EASY.syncStone, price.cost2)
            : (WithGems, E_ITEM_EASY.gem, price.cost1);
        close();
        if (ResonanceState.Has(item, count)) NetworkMgr.inst.unlockSyncCell(way).Forget("a resonance slot");
        // openFromWindow shows where the player can get an item.
        else UIMgr.Ins.openFromWindow(item);
    }
}
