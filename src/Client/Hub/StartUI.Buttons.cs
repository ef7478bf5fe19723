using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

// The buttons around the town, and what is hidden until it is unlocked.
public partial class StartUI
{
    private sealed record Way(UiObject Button, E_SYSTEM_TYPE Feature, string View, bool IsDialog = false, Func<object?>? Data = null, bool IsHidden = false);

    private Way[] ways = [];

    private void BindButtons()
    {
        ways =
        [
            new(m_goldBtn, Rent, "RentUI", IsDialog: true),
            new(m_gemBtn, E_SYSTEM_TYPE.Shop, "ShopUI"),
            new(m_shopBtn, E_SYSTEM_TYPE.Shop, "ShopUI"),
            new(m_friendBtn, Friend, "FriendUI", IsHidden: true),
            new(m_rankBtn, Rank, "RankUI", IsHidden: true),
            new(m_bagBtn, Inventory, "InventoryUI", IsHidden: true),
            new(m_onlineBtn, Online, "OnlineUI", IsHidden: true),
            new(m_growBtn, Road, "GrowUI", IsDialog: true, IsHidden: true),
            new(m_mailBtn, Mail, "MailUI", IsHidden: true),
            new(m_missionBtn, E_SYSTEM_TYPE.Task, "TaskUI", IsHidden: true),
            new(m_eventBtn, Event, "ZhuJieMian_HuoDong", IsHidden: true),
            new(m_headBtn, Blog, "BlogUI", IsDialog: true, Data: static () => NetworkMgr.inst.GetUserInfo()),
        ];
        foreach (var way in ways) way.Button.onClick.Add(() => Go(way));
    }

    private static void Go(Way way)
    {
        if (UsefulStuff.tryOpen((int)way.Feature))
            UIMgr.Ins.OpenNamed(way.View, way.Data?.Invoke(), UsefulStuff.toSystemCfg((int)way.Feature).name, way.IsDialog);
    }

    /// <summary>Shows what the player has unlocked. What opens meanwhile is there at the next opening.</summary>
    public void setSystemLock()
    {
        if (!UsefulStuff.checkOpen((int)Story)) m_storyBtn.m_rednewState.selectedIndex = Locked;
        if (!UsefulStuff.checkOpen((int)Hero)) m_heroBtn.m_rednewState.selectedIndex = Locked;
        m_clubBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Club) ? Normal : Locked;
        sm.ShowOpenHouses();
        foreach (var way in ways)
        {
            bool isOpen = UsefulStuff.checkOpen((int)way.Feature);
            if (way.IsHidden) way.Button.visible = isOpen;
            else if (way.Button is sButton button) button.m_closed.visible = !isOpen;
        }
        m_chatTitle.visible = UsefulStuff.checkOpen((int)Chat);
    }
}
