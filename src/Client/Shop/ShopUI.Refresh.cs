using Toybox.Client;

namespace Main;

// The bar above a shop's goods: the time until new goods arrive, and the refresh button.
public partial class ShopUI
{
    private const string PaidRefreshKey = "Shop_Refresh_Check";
    private const int DaySeconds = 86_400, HourSeconds = 3600;

    public void OnRefreshPlayerInfo(ShopType shopType)
    {
        if (shopType == curShop) OnCheckRefresh();
    }

    public void OnCheckRefresh()
    {
        if (curShopInfo is not { playerInfo: { } counters } shop || m_refresh.SelectedPage == "NO") return;
        m_refreshCount.text = $"{counters.refreshCount}/{counters.maxRefreshCount}";
        m_refreshBtn.m_status.SelectedPage = counters.freeRefreshCountLeft > 0 ? "Free" : "Paid";
        m_refreshBtn.title = $"{counters.freeRefreshCountLeft}";
        m_refreshBtn.m_payIcon.Url = ShopGoodsNode2.CoinOnButton(shop.costId);
        m_refreshBtn.m_pay.text = $"{counters.nextRefreshCost}";
    }

    public void DoRefreshShop()
    {
        if (curShopInfo is not { playerInfo: { } counters } shop) return;
        bool isPaid = counters.freeRefreshCountLeft <= 0;
        if (isPaid && NetworkMgr.inst.getItemCount(shop.costId) < counters.nextRefreshCost)
            MessageUI.Ins.AddMessage(new MessageInfo
            {
                header = "您的", icon = ItemLook.Of(shop.costId, 0).Icon,
                describe = "[color=#ffffff]不足无法刷新[/color]"
            });
        else if (isPaid && counters.refreshCount >= counters.maxRefreshCount) MessageUI.Ins.AddMessage("您今日的刷新次数已到达上限");
        else if (isPaid && ShopCheckUI.AsksToday(PaidRefreshKey))
            ShopCheckUI.OpenWithBox().Init(shop.costId, "刷新", counters.nextRefreshCost, Refresh, "进行",
                recordCheck: static asks => ShopCheckUI.Record(PaidRefreshKey, asks));
        else Refresh();

        void Refresh() => Service.OnRefreshShop([curShop]).Forget("new goods");
    }

    private void OnUpdateRefreshTime(ShopInfo shop)
    {
        if (m_refresh.SelectedPage == "YES")
        {
            long left = Math.Max(0, (shop.playerInfo?.nextFreeRefreshTime ?? 0) - NetworkMgr.inst.serverTime);
            m_freeTime.text = UsefulStuff.formatHMS((int)(left / 1000));
            return;
        }
        int seconds = ServerCalendar.inst.SecondsUntil(shop.expireAt);
        string time = seconds >= DaySeconds ? $"{seconds / DaySeconds}天{seconds % DaySeconds / HourSeconds}小时" : UsefulStuff.formatHMS(seconds);
        m_renewal.text = shop.expireAt == 0 ? "" : $"{time} 后补货";
    }
}
