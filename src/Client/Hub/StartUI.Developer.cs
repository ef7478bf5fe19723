using Toybox.Client;

namespace Main;

// The developer's controls. Any player can find them, but the server decides what they may do, and each can be left again.
public partial class StartUI
{
    private const int TapsToToggle = 20;

    /// <summary>The number of taps on the combat power that are left until the controls are shown or hidden.</summary>
    public int gmOpenCount = TapsToToggle;

    private void BindDeveloperControls()
    {
        m_ceText.onClick.Add(ceTextOnClick);
        m_testBtn.onClick.Add(ReadWelfareAgain);
        m_MessageBtn.onClick.Add(ShowBareWorld);
    }

    public void ceTextOnClick()
    {
        if (--gmOpenCount > 0) return;
        gmOpenCount = TapsToToggle;
        ShowDeveloperControls(!m_gmTool.visible);
    }

    private void ShowDeveloperControls(bool areShown)
    {
        // m_FightBtn has no function.
        UiObject[] controls = [m_developerPlate, m_testBtn, m_FightBtn, m_MessageBtn, m_gmTool];
        foreach (var control in controls) control.visible = areShown;
    }

    /// <summary>Reads beasts, growth road, daily gifts and rent from the server again.</summary>
    private static void ReadWelfareAgain()
    {
        var net = NetworkMgr.inst;
        net.getBeastInfo().Forget();
        net.getGrowRoadInfo().Forget();
        net.getDailyGiftInfo().Forget();
        net.getRentInfo().Forget();
    }

    /// <summary>Shows the town without the hub's buttons.</summary>
    private void ShowBareWorld()
    {
        UIMgr.Ins.OpenView<BareWorldUI>();
        close();
    }
}
