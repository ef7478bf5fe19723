using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

// The buttons around the town, and what is hidden until it is unlocked.
public partial class StartUI
{
    /// <summary>A button that opens a feature; see <see cref="FeatureAttribute"/>.</summary>
    private sealed record FeatureButton(UiObject Button, E_SYSTEM_TYPE Feature, bool IsHidden = false);

    private FeatureButton[] featureButtons = [];

    private void BindButtons()
    {
        featureButtons =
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
        foreach (var entry in featureButtons) entry.Button.onClick.Add(() => Go(entry));
    }

    private static void Go(FeatureButton entry)
    {
        if (UsefulStuff.tryOpen((int)entry.Feature)) UIMgr.Ins.OpenFeature(entry.Feature);
    }

    /// <summary>Shows what the player has unlocked. A feature that is unlocked later appears when the hub opens again.</summary>
    public void setSystemLock()
    {
        m_storyBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Story) ? Normal : Locked;
        m_heroBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Hero) ? Normal : Locked;
        m_clubBtn.m_rednewState.selectedIndex = UsefulStuff.checkOpen((int)Club) ? Normal : Locked;
        sm.ShowOpenHouses();
        foreach (var entry in featureButtons)
        {
            bool isOpen = UsefulStuff.checkOpen((int)entry.Feature);
            if (entry.IsHidden) entry.Button.visible = isOpen;
            else if (entry.Button is sButton button) button.m_closed.visible = !isOpen;
        }
        m_chatTitle.visible = UsefulStuff.checkOpen((int)Chat);
    }
}
