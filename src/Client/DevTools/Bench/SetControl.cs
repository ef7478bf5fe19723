using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The settings of the test bench for skills: one hides the battle screen, and the other changes the speed of the game.</summary>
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

    /// <summary>Called after each typed character, so the text may be incomplete. Then the speed stays as it is.</summary>
    public void OnSetTimeScale()
    {
        bool isNumber = float.TryParse(m_timeScale.m_input.text, NumberStyles.Float, CultureInfo.InvariantCulture, out float speed);
        if (isNumber && float.IsFinite(speed) && speed >= 0) GameClock.Current.TimeScale = speed;
    }
}
