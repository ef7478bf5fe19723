using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

// The buttons around the town, and what is hidden until it is unlocked.
public partial class StartUI
{
    /// <summary>A button that opens a feature; see <see cref="FeatureAttribute"/>.</summary>
    private sealed record Way(UiObject Button, E_SYSTEM_TYPE Feature, bool IsHidden = false);

    private Way[] ways = [];

    private void BindButtons()
    {
        ways =
        [
            new(m_goldBtn, Rent),
            new(m_gemBtn, E_SYSTEM_TYPE.Shop),
            new(m_shopBtn, E_SYSTEM_TYPE.Shop),
            new(m_friendBtn, Friend, IsHidden: true),
            new(m_rankBtn, Rank, IsHidden: true),
            new(m_bagBtn, Inventory, IsHidden: true),
            new(m_onlineBtn, Online, IsHidden: true),
            new(m_growBtn, Road, IsHidden: true),
            new(m_mailBtn, Mail, IsHidden: true),
            new(m_missionBtn, E_SYSTEM_TYPE.Task, IsHidden: true),
            new(m_eventBtn, Event, IsHidden: true),
            new(m_headBtn, Blog),
        ];
        foreach (var way in ways) way.Button.onClick.Add(() => Go(way));
    }

    private static void Go(Way way)
    {
        if (UsefulStuff.tryOpen((int)way.Feature)) UIMgr.Ins.OpenFeature(way.Feature);
    }

    /// <summary>Shows what the player has unlocked. A feature that is unlocked later appears when the hub opens again.</summary>
    public void setSystemLock()
    {
        m_storyBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Story) ? Normal : Locked;
        m_heroBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Hero) ? Normal : Locked;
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
