using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>Hides the battle screen, and changes the speed of the test.</summary>
public partial class SetControl
{
    public override void onStart()
    {
        base.onStart();
        m_timeScale.m_input.text = "1";
        m_hideUI.SelectionChanged.Add(OnSetUI);
        m_timeScale.m_input.TextEdited.Add(OnSetTimeScale);
    }

    public void OnSetUI()
    {
        if (BattleControl.battleUIExt is { } screen) screen.visible = !m_hideUI.selected;
    }

    public void OnSetTimeScale()
    {
        bool isNumber = float.TryParse(m_timeScale.m_input.text, NumberStyles.Float, CultureInfo.InvariantCulture, out float speed);
        if (isNumber && float.IsFinite(speed) && speed >= 0) GameClock.Current.TimeScale = speed;
    }
}
