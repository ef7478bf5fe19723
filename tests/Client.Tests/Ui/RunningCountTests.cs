/*
 * Checks on the hub and two other screens that a gem counter passes through values in between and
 * settles on the latest amount. The amount is changed through Player.Item, and the shown number is
 * read from the text at the given path.
 */
using System.Globalization;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Counters that run to a new amount.</summary>
public sealed class RunningCountTests : PlayerTest
{
    /// <param name="feature">The screen with the counter; null for the hub.</param>
    [Theory]
    [InlineData(null, "StartUI.m_gemText")]
    [InlineData(E_SYSTEM_TYPE.Task, "TaskUI.m_gems.m_value")]
    [InlineData(E_SYSTEM_TYPE.HeroDelete, "HeroMgrUI.m_gemRes.m_count")]
    public void A_counter_runs_to_a_new_amount_even_if_the_amount_changes_again_meanwhile(E_SYSTEM_TYPE? feature, string path)
    {
        Player.Stage(40).Item(E_ITEM_EASY.gem, 1000);
        OpenHub();
        if (feature != null) UIMgr.Ins.jumpSystem((int)feature);
        Wait(2000);
        Assert.Equal(1000, Shown());

        Player.Item(E_ITEM_EASY.gem, 9000);
        Wait(100);
        Assert.InRange(Shown(), 1001, 8999);
        // Player.Item sets the amount and does not add to it. The run towards 9000 is still going
        // on, and it must give way to the new target instead of finishing later.
        Player.Item(E_ITEM_EASY.gem, 50);
        Wait(600);
        Assert.Equal(50, Shown());

        int Shown() => int.Parse(UiPath.Find(path).text, CultureInfo.InvariantCulture);
    }
}
