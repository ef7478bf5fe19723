using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Cases that only occur with a real server: lost answers, and the change of the day.</summary>
public sealed class CampaignTests : HubGame
{
    private const int Stage = 12;

    public CampaignTests()
    {
        OnServer(static player => player.Part<Story>().stage = Stage);
        Game(static () => NetworkMgr.inst.RefreshAfk().Forget());
        program.Until(() => Game(static () => NetworkMgr.inst.m_HttpAfkCheck!.stageId == Stage), 5_000, "the stage");
    }

    [Fact]
    public void A_victory_whose_answer_was_lost_is_shown_as_the_stage_that_was_fought()
    {
        Game(static () => BattleModes.Ins[E_BATTLE_STAGE.Story].Enemies());
        OnServer(static player => player.Part<Story>().stage++);
        Game(static () => StartMgr.inst.stage = E_BATTLE_STAGE.Story);
        Game(static () => BattleModes.Ins[E_BATTLE_STAGE.Story].Report(new(TeamSide.OwnSide, 1, 1, 0, 1, []), Task.CompletedTask).Forget());
        program.Until(IsOpen<MapRewardUI>, 5_000, "the result");
        Game(static () =>
        {
            Assert.Equal("【探险】" + CfgMgr.inst.mapCfg.getItem(Stage).num, UIMgr.Ins.getView<MapRewardUI>()!.m_levelID.text);
            Assert.True(NetworkMgr.inst.enterNewStage, "The globe would not turn to the next chapter.");
        });
        program.Until(() => Game(static () => NetworkMgr.inst.m_HttpAfkCheck!.stageId == Stage + 1), 5_000, "the next stage");
    }

    [Fact]
    public void A_victory_counts_before_the_closing_pause_is_over_and_is_shown_after_it()
    {
        var closing = new TaskCompletionSource();
        Game(static () => StartMgr.inst.stage = E_BATTLE_STAGE.Story);
        Game(() => BattleModes.Ins[E_BATTLE_STAGE.Story].Report(new(TeamSide.OwnSide, 1, 1, 0, 1, []), closing.Task).Forget());
        program.Pass(500);
        OnServer(static player => Assert.Equal(Stage + 1, player.Part<Story>().stage));
        Assert.False(IsOpen<MapRewardUI>());
        Game(closing.SetResult);
        program.Until(IsOpen<MapRewardUI>, 5_000, "the result");
    }

    [Theory]
    [InlineData(2, 30)]
    [InlineData(3, 80)]
    public void A_paid_rent_asks_before_it_takes_diamonds(int size, int price)
    {
        long Gems() => Game(static () => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem));
        Player.Item(E_ITEM_EASY.gem, 100);
        Game(static () => UIMgr.Ins.openDialog<RentUI>());
        program.Pass(600);
        foreach (string answer in (string[])["m_cancelBtn", "m_confirmBtn"])
        {
            Tap($"RentUI.m_rentBtn{size}", 1_000);
            Assert.Equal(100, Gems());
            Tap("bbWindow." + answer, 1_000);
        }
        Assert.Equal(100 - price, Gems());
    }

    [Fact]
    public void A_new_day_brings_new_claims_to_players_who_never_left()
    {
        OnServer(static player => (player.Part<Story>().quickClaims, player.Part<RentState>().taken) = (6, [2, 3, 3]));
        Game(static () => UIMgr.Ins.OpenView<AfkQuickUI>());
        Game(static () => UIMgr.Ins.openDialog<RentUI>());
        ExpectLeft("今日剩余次数: 0", "0 0 0");
        World.Clock.Advance(TimeSpan.FromDays(1));
        ExpectLeft("今日免费次数: 1", "2 3 3");
        Game(static () => UIMgr.Ins.CloseView<AfkQuickUI>());
        Game(static () => UIMgr.Ins.OpenView<AfkQuickUI>());
        ExpectLeft("今日免费次数: 1", "2 3 3");
        program.Pass(1_500);
        Tap("AfkQuickUI.m_quickBtn");
        program.Until(() => Game(static () => NetworkMgr.inst.checkAfkFreeCount() == 0), 5_000, "no dot for a claim that is used");
    }

    [Fact]
    public void Claims_without_a_server_say_why_and_can_be_tried_again()
    {
        OnServer(static player => player.Part<Story>().idleSince -= 3_600_000);
        Game(static () => UIMgr.Ins.OpenView<AfkInfoUI>());
        program.Until(() => Game(static () => UIMgr.Ins.getView<AfkInfoUI>()!.checkInfo.duration > 3600), 5_000, "the hour");
        program.Server!.Stop();
        Tap("AfkInfoUI.m_rewardBtn");
        program.Until(() => UiReader.Texts().Any(static text => text.Contains("服务器")), 40_000, "a reason");
        program.Server.Start().GetAwaiter().GetResult();
        program.Pass(3_000);
        program.Until(() => !IsOpen<ccWindow>(), 40_000, "the connection");
        Tap("AfkInfoUI.m_rewardBtn");
        program.Until(IsOpen<AfkRewardUI>, 20_000, "the rewards");
        program.Until(() => Game(static () => NetworkMgr.inst.checkAfkTime() < 60), 5_000, "an empty chest on the map");
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }

    private World World => program.Server!.Start().GetAwaiter().GetResult().World;

    private void OnServer(Action<Player> change) => World.Change(Game(static () => NetworkMgr.inst.GetUserId()), change).GetAwaiter().GetResult();

    private void ExpectLeft(string quick, string rent) => program.Until(() => Game(() =>
    {
        var rents = UIMgr.Ins.getView<RentUI>()!;
        return UIMgr.Ins.getView<AfkQuickUI>()!.m_leftQuickText.text == quick
            && $"{rents.m_leftCount1.text} {rents.m_leftCount2.text} {rents.m_leftCount3.text}" == rent;
    }), 5_000, $"{quick}, {rent}");
}
