using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The story, the idle rewards and the rent, in cases that need a real server: lost answers, and the beginning of a new day.</summary>
public sealed class CampaignTests : HubGame
{
    /// <summary>The stage that the player fights next: the last one of chapter 1.</summary>
    private const int Stage = 12;

    private static readonly FightResult Victory = new(TeamSide.OwnSide, Turns: 1, Rounds: 1, Wave: 0, MaxWave: 1, Fighters: []);

    public CampaignTests()
    {
        OnServer(static player => player.Part<Story>().stage = Stage);
        Game(static () => NetworkMgr.inst.RefreshAfk().Forget());
        program.Until(() => Game(static () => NetworkMgr.inst.m_HttpAfkCheck!.stageId == Stage), 5_000, "the stage");
    }

    [Fact]
    public void When_the_answer_to_a_victory_was_lost_the_result_still_names_the_right_stage()
    {
        // Starts the fight: with its enemies, the mode remembers the stage. The server counts the victory, but the client doesn't hear of it and
        // reports it again.
        Game(static () => BattleModes.Ins[E_BATTLE_STAGE.Story].Enemies());
        OnServer(static player => player.Part<Story>().stage++);
        // The mode whose result is shown.
        Game(static () => StartMgr.inst.stage = E_BATTLE_STAGE.Story);
        Game(static () => BattleModes.Ins[E_BATTLE_STAGE.Story].Report(Victory, Task.CompletedTask).Forget());
        program.Until(IsOpen<MapRewardUI>, 5_000, "the result");
        Game(static () =>
        {
            Assert.Equal("【探险】" + CfgMgr.inst.mapCfg.getItem(Stage).num, UIMgr.Ins.getView<MapRewardUI>()!.m_levelID.text);
            Assert.True(NetworkMgr.inst.enterNewStage, "The globe would not turn to the next chapter.");
        });
        program.Until(() => Game(static () => NetworkMgr.inst.m_HttpAfkCheck!.stageId == Stage + 1), 5_000, "the next stage");
    }

    [Fact]
    public void A_victory_is_stored_immediately_and_shown_after_the_last_scene_of_the_fight()
    {
        var lastScene = new TaskCompletionSource();
        Game(static () => StartMgr.inst.stage = E_BATTLE_STAGE.Story);
        Game(() => BattleModes.Ins[E_BATTLE_STAGE.Story].Report(Victory, lastScene.Task).Forget());
        program.Pass(500);
        OnServer(static player => Assert.Equal(Stage + 1, player.Part<Story>().stage));
        Assert.False(IsOpen<MapRewardUI>());
        Game(lastScene.SetResult);
        program.Until(IsOpen<MapRewardUI>, 5_000, "the result");
    }

    [Theory]
    [InlineData(2, 30)]
    [InlineData(3, 80)]
    public void Rent_that_costs_diamonds_needs_the_players_consent(int type, int price)
    {
        long Gems() => Game(static () => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem));
        Player.Item(E_ITEM_EASY.gem, 100);
        Game(static () => UIMgr.Ins.openDialog<RentUI>());
        program.Pass(600);
        // The player first refuses, and then agrees.
        foreach (string answer in (string[])["m_cancelBtn", "m_confirmBtn"])
        {
            Tap($"RentUI.m_rentBtn{type}", thenMs: 1_000);
            Assert.Equal(100, Gems());
            Tap("bbWindow." + answer, thenMs: 1_000);
        }
        Assert.Equal(100 - price, Gems());
    }

    [Fact]
    public void On_a_new_day_a_player_who_is_still_logged_in_gets_new_claims()
    {
        // All 6 quick claims of the day are used, and all claims of the three types of rent.
        OnServer(static player => (player.Part<Story>().quickClaims, player.Part<RentState>().taken) = (6, [2, 3, 3]));
        Game(static () => UIMgr.Ins.OpenView<AfkQuickUI>());
        Game(static () => UIMgr.Ins.openDialog<RentUI>());
        ExpectClaimsLeft("今日剩余次数: 0", "0 0 0");
        World.Clock.Advance(TimeSpan.FromDays(1));
        // The first quick claim of a day is free, and the dialog then shows only the number of free ones.
        ExpectClaimsLeft("今日免费次数: 1", "2 3 3");
        Game(static () => UIMgr.Ins.CloseView<AfkQuickUI>());
        Game(static () => UIMgr.Ins.OpenView<AfkQuickUI>());
        ExpectClaimsLeft("今日免费次数: 1", "2 3 3");
        program.Pass(1_500);
        Tap("AfkQuickUI.m_quickBtn");
        program.Until(() => Game(static () => NetworkMgr.inst.checkAfkFreeCount() == 0), 5_000, "the use of the free claim");
    }

    [Fact]
    public void Without_a_server_the_player_is_told_why_he_gets_no_idle_rewards_and_can_try_again()
    {
        const int hourMs = 3_600_000;
        OnServer(static player => player.Part<Story>().idleSince -= hourMs);
        Game(static () => UIMgr.Ins.OpenView<AfkInfoUI>());
        program.Until(() => Game(static () => UIMgr.Ins.getView<AfkInfoUI>()!.checkInfo.duration > 3600), 5_000, "the rewards of an hour");
        program.Server!.Stop();
        Tap("AfkInfoUI.m_rewardBtn");
        program.Until(() => UiReader.Texts().Any(static text => text.Contains("服务器")), 40_000, "a message about the server");
        program.Server.Start().GetAwaiter().GetResult();
        program.Pass(3_000);
        program.Until(() => !IsOpen<ccWindow>(), 40_000, "the connection");
        Tap("AfkInfoUI.m_rewardBtn");
        program.Until(IsOpen<AfkRewardUI>, 20_000, "the rewards");
        program.Until(() => Game(static () => NetworkMgr.inst.checkAfkTime() < 60), 5_000, "an empty chest on the map");
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    /// <summary>The server's world. Start returns the running server.</summary>
    private World World => program.Server!.Start().GetAwaiter().GetResult().World;

    private void OnServer(Action<Player> change) => World.Change(Game(static () => NetworkMgr.inst.GetUserId()), change).GetAwaiter().GetResult();

    /// <summary>Waits until both dialogs show how many claims are left.</summary>
    /// <param name="quickClaims">The text about quick claims.</param>
    /// <param name="rentClaims">The numbers for the three types of rent.</param>
    private void ExpectClaimsLeft(string quickClaims, string rentClaims) => program.Until(() => Game(() =>
    {
        var rent = UIMgr.Ins.getView<RentUI>()!;
        string shownRent = $"{rent.m_leftCount1.text} {rent.m_leftCount2.text} {rent.m_leftCount3.text}";
        return UIMgr.Ins.getView<AfkQuickUI>()!.m_leftQuickText.text == quickClaims && shownRent == rentClaims;
    }), 5_000, $"{quickClaims}, {rentClaims}");
}
