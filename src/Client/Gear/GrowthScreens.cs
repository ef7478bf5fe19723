using Main;

namespace Toybox.Client;

/// <summary>What the growth screens share. Other screens also use its question before something is lost.</summary>
internal static class GrowthScreens
{
    /// <summary>The page "locked" of a tab's mark. The pages before it are "normal", "red" and "new".</summary>
    public const int LockedTab = 3;

    /// <summary>Shows a page of a screen, and marks its tab. The tabs are in the order of the pages.</summary>
    public static void SelectTab(Controller pages, int page, params mButton[] tabs)
    {
        pages.SelectPage(page);
        for (int i = 0; i < tabs.Length; i++) tabs[i].m_selectState.selectedIndex = i == page ? 1 : 0;
    }

    public static void ShowMoney(resCell gold, resCell gems)
    {
        gold.setInfo(E_ITEM_EASY.gold, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gold), onClick: null);
        gems.setInfo(E_ITEM_EASY.gem, NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem), onClick: null);
    }

    /// <summary>Whether the player has enough of an item. If not, a window shows where to get it.</summary>
    public static bool CheckCost(int item, long count)
    {
        if (NetworkMgr.inst.getItemCount(item) >= count) return true;
        UIMgr.Ins.openFromWindow(item);
        return false;
    }

    /// <summary>Calls <paramref name="proceed"/>. If the player would lose something valuable by it, he is asked first.</summary>
    /// <param name="loss">Says what the player would lose; null when there is nothing to lose.</param>
    public static void ConfirmLoss(string? loss, Action proceed)
    {
        if (loss == null) proceed();
        else UIMgr.Ins.openCCWindow($"{loss}，仍要继续吗？", confirmCb: proceed);
    }

    /// <summary>Runs a paid request of a screen. Returns true when it has succeeded and the screen is still open.</summary>
    public static async Task<bool> RunRequest(UiComponent screen, Func<Task<bool>> request) => await request() && !screen.IsDisposed;
}
