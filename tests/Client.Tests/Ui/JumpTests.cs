using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>Jumps from one screen to another, and jumps to features that are still locked.</summary>
public sealed class JumpTests : HubGame
{
    /// <summary>All features with a screen of their own.</summary>
    private static readonly E_SYSTEM_TYPE[] Screens =
    [
        Summon, HeroDelete, Shop2, Beast, Sync, JJC, Tower, Adventure, Explore, WorldBoss, Stuff, Phantom,
        Inventory, E_SYSTEM_TYPE.Task, Friend, Rank, Road, Event,
    ];

    /// <summary>Screens and tabs of the town from which the player jumps.</summary>
    private static readonly E_SYSTEM_TYPE[] Places = [Story, HeroUpgrade, Summon, HeroDelete, Beast, Sync, JJC, Tower, Adventure, Inventory];

    [Theory]
    [InlineData(Story, "StartUI")]
    [InlineData(HeroUpgrade, "StartUI")]
    [InlineData(Summon, "SummonUI")]
    [InlineData(Tower, "TowerUI")]
    public void A_jump_to_a_place_in_the_town_closes_the_previous_screen(E_SYSTEM_TYPE target, string expectedView)
    {
        Player.Stage(100).Team(level: 100);
        List<string> faults = [];
        foreach (var origin in Screens)
        {
            Jump(origin);
            Jump(target);
            string[] open = Game(OpenViews);
            if (!open.SequenceEqual([expectedView])) faults.Add($"From {origin}: {string.Join(", ", open)}.");
            // Only the tower is shown on a battlefield.
            bool hasBattlefield = Game(static () => StartMgr.inst.battleScene != null);
            if (hasBattlefield != (target == Tower)) faults.Add($"From {origin}: the wrong scene is loaded.");
            Jump(Story);
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Theory]
    [InlineData(Shop2)]
    [InlineData(Explore)]
    [InlineData(WorldBoss)]
    [InlineData(Stuff)]
    [InlineData(Phantom)]
    [InlineData(E_SYSTEM_TYPE.Task)]
    [InlineData(Event)]
    public void A_screen_that_opens_on_top_leads_back_to_where_the_player_was(E_SYSTEM_TYPE target)
    {
        Player.Stage(100).Team(level: 100);
        List<string> faults = [];
        foreach (var origin in Places)
        {
            Jump(origin);
            string before = Game(ViewsAndScene);
            Jump(target);
            for (int taps = 0; taps < 2 && Game(ViewsAndScene) != before; taps++) GoBack();
            string after = Game(ViewsAndScene);
            if (after != before) faults.Add($"From {origin}: {before} became {after}.");
            Jump(Story);
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Fact]
    public void A_fight_can_be_entered_from_a_screen_above_any_other()
    {
        Player.Stage(100).Team(level: 100);
        foreach (var origin in Places)
        {
            Jump(origin);
            Jump(Stuff);
            Game(static () => ChallengeBattle.Of<StuffBattle>().Challenge(JsonManager.stuffInfos[StuffType.Coin][0]));
            program.Pass(3_000);
            Assert.Equal(["BattleUI", "ReadyUI"], Game(OpenViews));
            for (int taps = 0; taps < 3; taps++) GoBack();
            Assert.Equal(["StartUI"], Game(OpenViews));
            Assert.Null(Game(static () => StartMgr.inst.battleScene));
        }
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    [Fact]
    public void A_jump_to_a_locked_screen_says_when_it_opens()
    {
        List<string> faults = [];
        var lockedFeatures = Screens.Append(Rent).Where(feature => !Game(() => UsefulStuff.checkOpen((int)feature)));
        foreach (var feature in lockedFeatures)
        {
            Game(() => UIMgr.Ins.jumpSystem((int)feature));
            program.Pass(200);
            string reason = Game(() => UsefulStuff.toSystemCfg((int)feature).openDesc);
            if (!Game(() => UIMgr.Ins.noticeShow.Exists(line => line.m_msg.text == reason))) faults.Add($"{feature} says nothing.");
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

    /// <summary>Taps the button that closes the topmost view, if there is one.</summary>
    private void GoBack()
    {
        var exit = Game(static () => Exits(Topmost()!).LastOrDefault());
        if (exit != null) Game(() => new TouchSimulator(program.Pass).Tap(exit));
        program.Pass(2_500);
    }

    private static string[] OpenViews() => [.. Views().Select(static view => view.GetType().Name)];

    private static string ViewsAndScene() => $"{string.Join('+', OpenViews())} in scene {StartMgr.inst.curSceneID}";
}
