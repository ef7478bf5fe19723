using Toybox.Client;

namespace Main;

// The bar above a shop's goods: the time until new goods arrive, and the refresh button, which replaces the goods immediately.
public partial class ShopUI
{
    /// <summary>The preference that stores the player's answer "don't ask again today" before a paid refresh.</summary>
    private const string PaidRefreshKey = "Shop_Refresh_Check";
    private const int DaySeconds = 86_400, HourSeconds = 3600;

    public void OnRefreshPlayerInfo(ShopType shopType)
    {
        if (shopType == curShop) OnCheckRefresh();
    }

    /// <summary>Shows on the refresh button how many free refreshes are left, or the price.</summary>
    public void OnCheckRefresh()
    {
        bool hasRefreshButton = m_refresh.SelectedPage != "NO";
        if (!hasRefreshButton || curShopInfo is not { playerInfo: { } counters } shop) return;
        m_refreshCount.text = $"{counters.refreshCount}/{counters.maxRefreshCount}";
        m_refreshBtn.m_status.SelectedPage = counters.freeRefreshCountLeft > 0 ? "Free" : "Paid";
        m_refreshBtn.title = $"{counters.freeRefreshCountLeft}";
        m_refreshBtn.m_payIcon.Url = ShopGoodsNode2.CoinOnButton(shop.costId);
        m_refreshBtn.m_pay.text = $"{counters.nextRefreshCost}";
    }

    /// <summary>Replaces the goods. If that isn't free, the player is asked first.</summary>
    public void DoRefreshShop()
    {
        if (curShopInfo is not { playerInfo: { } counters } shop) return;
        bool isFree = counters.freeRefreshCountLeft > 0;
        if (isFree) Refresh();
        else if (NetworkMgr.inst.getItemCount(shop.costId) < counters.nextRefreshCost)
            MessageUI.Ins.AddMessage(new MessageInfo
            {
                header = "您的", icon = ItemLook.Of(shop.costId, count: 0).Icon,
                describe = "[color=#ffffff]不足无法刷新[/color]"
            });
        else if (counters.refreshCount >= counters.maxRefreshCount) MessageUI.Ins.AddMessage("您今日的刷新次数已到达上限");
        else if (ShopCheckUI.AsksToday(PaidRefreshKey))
            ShopCheckUI.OpenWithBox().Init(shop.costId, "刷新", counters.nextRefreshCost, Refresh, doText: "进行",
                recordCheck: static asks => ShopCheckUI.Record(PaidRefreshKey, asks));
        else Refresh();

        void Refresh() => Service.OnRefreshShop([curShop]).Forget("new goods");
    }

    /// <summary>Shows the time until the next free refresh. In a shop without a refresh button, it is the time until new goods arrive.</summary>
    private void OnUpdateRefreshTime(ShopInfo shop)
    {
        if (m_refresh.SelectedPage == "YES")
        {
            long nextTime = shop.playerInfo?.nextFreeRefreshTime ?? 0;
            long msLeft = Math.Max(0, nextTime - NetworkMgr.inst.serverTime);
            bool hasAll = nextTime == 0;
            m_freeTime.text = hasAll ? "已满" : UsefulStuff.formatHMS((int)(msLeft / 1000));
            return;
        }
        int seconds = ServerCalendar.inst.SecondsUntil(shop.expireAt);
        string time = seconds >= DaySeconds ? $"{seconds / DaySeconds}天{seconds % DaySeconds / HourSeconds}小时" : UsefulStuff.formatHMS(seconds);
        bool getsNewGoods = shop.expireAt != 0;
        m_renewal.text = getsNewGoods ? $"{time} 后补货" : "";
    }
}
