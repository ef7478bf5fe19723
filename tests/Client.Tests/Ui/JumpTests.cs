using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>Jumps that don't start in the town, and jumps to what is still locked.</summary>
public sealed class JumpTests : HubGame
{
    private static readonly E_SYSTEM_TYPE[] Screens =
    [
        Summon, HeroDelete, Shop2, Beast, Sync, JJC, Tower, Adventure, Explore, WorldBoss, Stuff, Phantom, Inventory, E_SYSTEM_TYPE.Task, Friend, Rank, Road, Event,
    ];

    [Theory]
    [InlineData(Story, "StartUI")]
    [InlineData(HeroUpgrade, "StartUI")]
    [InlineData(Summon, "SummonUI")]
    [InlineData(Tower, "TowerUI")]
    public void A_jump_to_the_town_leaves_nothing_of_the_screen_before(E_SYSTEM_TYPE target, string arrival)
    {
        Player.Stage(100).Team(100);
        List<string> faults = [];
        foreach (var origin in Screens)
        {
            Jump(origin);
            Jump(target);
            string[] open = Game(OpenViews);
            if (!open.SequenceEqual([arrival])) faults.Add($"From {origin}: {string.Join(", ", open)}.");
            if (Game(static () => StartMgr.inst.battleScene != null) != (target == Tower)) faults.Add($"From {origin}: the wrong scene stands behind.");
            Jump(Story);
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Fact]
    public void A_jump_to_a_locked_screen_says_when_it_opens()
    {
        List<string> faults = [];
        foreach (var feature in Screens.Append(Rent).Where(feature => !Game(() => UsefulStuff.checkOpen((int)feature))))
        {
            Game(() => UIMgr.Ins.jumpSystem((int)feature));
            program.Pass(200);
            if (!Game(() => UIMgr.Ins.noticeShow.Exists(line => line.m_msg.text == UsefulStuff.toSystemCfg((int)feature).openDesc))) faults.Add($"{feature} says nothing.");
            program.Pass(3_000);
            if (Game(OpenViews) is not ["StartUI"]) faults.Add($"{feature} opens.");
            Jump(Story);
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    private void Jump(E_SYSTEM_TYPE feature)
    {
        Game(() => UIMgr.Ins.jumpSystem((int)feature));
        program.Pass(2_500);
    }

    private static string[] OpenViews() =>
    [
        .. UiRoot.Ins._children.OfType<UiComponent>()
            .Where(static view => view.visible && (view is UiWindow || UIMgr.Ins.UIPool.ContainsValue(view)))
            .Select(static view => view.GetType().Name),
    ];
}
