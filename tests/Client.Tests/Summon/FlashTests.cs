using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.UiKit;

namespace Toybox.Tests;

[Collection(StartTests.WithWindow)]
public sealed class FlashTests : PlayerTest
{
    [Fact]
    public void The_window_does_not_flash_while_the_player_taps_quickly_through_summoned_heroes()
    {
        const int tapMs = 400, pictureMs = 50;
        foreach (var row in CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero)) Player.Hero(row.id);
        Player.Item(SummonStock.Row(SummonPools.Normal).item, SummonStock.Ten);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Wait(1000);
        Tap("SummonUI.m_nSummonTagBtn");
        Tap("SummonUI.m_tenBtn");
        Host.Until(static () => UIMgr.Ins.isOpen<SummonResult>(), what: "the first hero");

        using var window = GameWindow.Offscreen(width: 45, height: 80);
        window.Frame(Host, seconds: 0);
        double last = Brightness();
        int direction = 0, changes = 0;
        for (int ms = 0; ms < 2000; ms += pictureMs)
        {
            if (ms % tapMs == 0) Finger.Tap(new Vector2(360, 900));
            Wait(pictureMs);
            double now = Brightness();
            int way = Math.Sign(now - last);
            // Only turns by at least a tenth of white count.
            if (way != direction && Math.Abs(now - last) < .1) continue;
            if (way != direction) changes++;
            (last, direction) = (now, way);
        }
        // A flash is a rise and a fall. More than three in a second can cause a seizure, so three in these two seconds are safe.
        Assert.InRange(changes / 2, 0, 3);

        double Brightness()
        {
            window.Show(Host);
            using var picture = window.Screenshot();
            return picture.Pixels.Average(static pixel => Math.Pow(pixel.Green / 255.0, 2.2));
        }
    }
}
