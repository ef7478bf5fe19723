/*
 * Opens the growth page, fills four stat cells with fixed sample texts, and then taps the gear tab
 * in a second step that needs the page to be open.
 */
using Test;

namespace Toybox.Tests;

/// <summary>An example of a game screen that is built from layouts only.</summary>
public sealed class GrowthScene : ElementScene<GrowthPage>
{
    protected override void Steps()
    {
        Step("open", () =>
        {
            Open();
            SetStat(Screen.m_hp, value: "48,620", gain: "+1,260");
            SetStat(Screen.m_atk, value: "9,845", gain: "+214");
            SetStat(Screen.m_def, value: "3,210", gain: "+86");
            // With an empty gain, the label beside the value is blank.
            SetStat(Screen.m_spd, value: "286", gain: "");
        });
        Step("another tab", () => Tap(Screen.m_gearTab));
    }

    private static void SetStat(StatCell cell, string value, string gain)
    {
        cell.m_value.text = value;
        cell.m_gain.text = gain;
    }
}
