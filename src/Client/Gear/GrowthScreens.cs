using Main;

namespace Toybox.Client;

/// <summary>What the growth screens share. Other screens also use its question before something is lost.</summary>
internal static class GrowthScreens
{
    public const int LockedTab = 3;

    public static void SelectTab(Controller pages, int page, params mButton[] tabs)
    {
        pages.SelectPage(page);
        for (int i = 0; i < tabs.Length; i++) tabs[i].m_selectState.selectedIndex = i == page ? 1 : 0;
    }

    public static void ShowMoney(resCell gold, resCell gems)
    {
        gold.setInfo(E_ITEM_EASY.gold, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold), null);
        gems.setInfo(E_ITEM_EASY.gem, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem), null);
    }

    /// <summary>Whether the player has enough of an item. If not, a window shows where to get it.</summary>
    public static bool CheckCost(int item, long count)
    {
        if (NetworkMgr.inst.getItemCount(item) >= count) return true;
        UIMgr.Ins.openFromWindow(item);
        return false;
    }

    /// <summary>Continues immediately, or asks first when the player would lose something that he has paid for.</summary>
    public static void ConfirmLoss(string? loss, Action then)
    {
        if (loss == null) then();
        else UIMgr.Ins.openCCWindow($"{loss}，仍要继续吗？", confirmCb: then);
    }

    /// <summary>Runs a paid request of a screen. Returns true when it has succeeded and the screen is still open.</summary>
    public static async Task<bool> RunRequest(UiComponent screen, Func<Task<bool>> request) => await request() && !screen.IsDisposed;
}
