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
            foreach (var (cell, value, gain) in new[] { (Screen.m_hp, "48,620", "+1,260"), (Screen.m_atk, "9,845", "+214"),
                (Screen.m_def, "3,210", "+86"), (Screen.m_spd, "286", "") })
                (cell.m_value.text, cell.m_gain.text) = (value, gain);
        });
        Step("another tab", () => Tap(Screen.m_gearTab));
    }
}
