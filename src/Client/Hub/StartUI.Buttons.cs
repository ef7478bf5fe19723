using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

// The buttons around the town, and what is hidden until it is unlocked.
public partial class StartUI
{
    /// <summary>A button that opens a feature. Until the feature is unlocked, the button is hidden or shows a lock.</summary>
    private sealed record FeatureButton(UiObject Button, E_SYSTEM_TYPE Feature, bool HidesWhenLocked = false);

    private FeatureButton[] featureButtons = [];

    private void BindButtons()
    {
        featureButtons =
        [
            // The buttons beside the player's gold and gems lead to where he gets more: the free gold, and the shop.
            new(m_goldBtn, Rent),
            new(m_gemBtn, E_SYSTEM_TYPE.Shop),
            new(m_shopBtn, E_SYSTEM_TYPE.Shop),
            new(m_friendBtn, Friend, HidesWhenLocked: true),
            new(m_rankBtn, Rank, HidesWhenLocked: true),
            new(m_bagBtn, Inventory, HidesWhenLocked: true),
            new(m_onlineBtn, Online, HidesWhenLocked: true),
            new(m_growBtn, Road, HidesWhenLocked: true),
            new(m_mailBtn, Mail, HidesWhenLocked: true),
            new(m_missionBtn, E_SYSTEM_TYPE.Task, HidesWhenLocked: true),
            new(m_eventBtn, Event, HidesWhenLocked: true),
            // The player's own page: picture, name and settings.
            new(m_headBtn, Blog),
        ];
        foreach (var entry in featureButtons) entry.Button.onClick.Add(() => OpenFeature(entry.Feature));
    }

    private static void OpenFeature(E_SYSTEM_TYPE feature)
    {
        // If the feature is still locked, tryOpen tells the player.
        if (UsefulStuff.tryOpen((int)feature)) UIMgr.Ins.OpenFeature(feature);
    }

    /// <summary>Shows what the player has unlocked. A feature that is unlocked later appears when the hub opens again.</summary>
    public void setSystemLock()
    {
        m_storyBtn.m_rednewState.SelectedPage = UsefulStuff.checkOpen((int)Story) ? Normal : Locked;
        m_heroBtn.m_rednewState.SelectedPage = UsefulStuff.checkOpen((int)Hero) ? Normal : Locked;
        m_clubBtn.m_rednewState.SelectedPage = UsefulStuff.checkOpen((int)Club) ? Normal : Locked;
        sm.ShowOpenHouses();
        foreach (var entry in featureButtons)
        {
            bool isOpen = UsefulStuff.checkOpen((int)entry.Feature);
            if (entry.HidesWhenLocked) entry.Button.visible = isOpen;
            // The gold, the gems and the player's picture are other buttons, without a lock.
            else if (entry.Button is sButton button) button.m_closed.visible = !isOpen;
        }
        m_chatTitle.visible = UsefulStuff.checkOpen((int)Chat);
    }
}
