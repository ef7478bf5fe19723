using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The server accepts a request, usually the report of a fight, but its reply is lost. The game then loads what has changed. When the player sends
/// the same request again, it must not count twice.
/// </summary>
public sealed class LostReportTests : PlayerTest
{
    /// <summary>Stands between the game and the server, and can lose replies. Each test closes it by <c>using</c>.</summary>
    private readonly UnreliableProxy proxy;

    // The proxy must exist before the base class starts the game, which connects to it. LeadTo sets the port of the server.
    public LostReportTests() : this(new(serverPort: 0, seed: 1)) { }

    private LostReportTests(UnreliableProxy proxy) : base(proxy.LeadTo) => this.proxy = proxy;

    [Theory]
    [InlineData(E_SYSTEM_TYPE.StroyBattle, "StartUI.m_mapUI.m_fightBtn", E_TASK_TARGET.WinStory)]
    [InlineData(E_SYSTEM_TYPE.Tower, "TowerUI.m_fright", E_TASK_TARGET.FightTower)]
    [InlineData(E_SYSTEM_TYPE.Stuff1, "StuffUI.m_stuffList[0].m_btn", E_TASK_TARGET.FightZone)]
    [InlineData(E_SYSTEM_TYPE.WorldBoss, "BossUI.m_startChallenge", E_TASK_TARGET.FightBoss)]
    [InlineData(E_SYSTEM_TYPE.JJC, "IntegralView.m_integrals[4].m_challenge", E_TASK_TARGET.FightArena)] // the strongest opponent
    [InlineData(E_SYSTEM_TYPE.Phantom, "PhantomUI.m_challenge", E_TASK_TARGET.FightPhantom)]
    public void A_report_that_is_sent_again_the_next_day_counts_once(E_SYSTEM_TYPE mode, string challenge, E_TASK_TARGET fightTask)
    {
        using var closing = proxy;
        Prepare(mode);
        LoseReport(mode, challenge);
        // Midnight passes, and the player leaves the question on the screen for another ten minutes.
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(10 * 60_000);
        Tap("FightOverUI.m_retry", thenMs: 3000);
        Assert.Equal(1, CountOf(fightTask));
        if (mode == E_SYSTEM_TYPE.JJC) Assert.True(UIMgr.Ins.isOpen<IntegralSettle>());
        else Assert.NotEmpty(UIMgr.Ins.getView<MapRewardUI>()!.m_ItemList.m_itemList._children);
    }

    [Fact]
    public void A_victory_counts_also_if_the_player_does_not_send_its_report_again()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Stuff1);
        LoseReport(E_SYSTEM_TYPE.Stuff1, "StuffUI.m_stuffList[0].m_btn");
        Tap("FightOverUI.m_leave", thenMs: 3000);
        // The stage is passed, so this tap is a sweep. It counts as a second fight.
        Tap("StuffUI.m_stuffList[0].m_btn", thenMs: 1000);
        Assert.True(UIMgr.Ins.isOpen<MapRewardUI>());
        Assert.Equal(2, CountOf(E_TASK_TARGET.FightZone));
    }

    [Fact]
    public void A_phantom_stage_is_passed_also_if_the_player_does_not_send_its_report_again()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Phantom);
        LoseReport(E_SYSTEM_TYPE.Phantom, "PhantomUI.m_challenge");
        Tap("FightOverUI.m_leave", thenMs: 3000);
        ExpectText("挑战第2层");
        Assert.Equal(1, CountOf(E_TASK_TARGET.FightPhantom));
    }

    /// <summary>The victory has raised the player's level, and the next stage needs that level.</summary>
    [Fact]
    public void After_a_won_stage_whose_report_is_not_sent_again_the_next_stage_can_be_fought()
    {
        using var closing = proxy;
        Player.Stage(32).Team(100);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(3000);
        LoseReport(E_SYSTEM_TYPE.StroyBattle, "StartUI.m_mapUI.m_fightBtn");
        Tap("FightOverUI.m_leave", thenMs: 3000);
        if (UIMgr.Ins.isOpen<PlayerLevelUpUI>()) Tap("PlayerLevelUpUI.m_closeButton", thenMs: 1000);
        Assert.Equal(Server.World.ReadAccount(Player.Uid)!.Profile.level, NetworkMgr.inst.UserLv);
        Tap("StartUI.m_mapUI.m_fightBtn", thenMs: 5000);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
    }

    /// <summary>The game learns of a new level only when the player has already started the next fight.</summary>
    [Fact]
    public void A_level_up_is_shown_above_the_formation_screen_and_can_be_closed()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.StroyBattle);
        Tap("StartUI.m_mapUI.m_fightBtn", thenMs: 0);
        NetworkScreens.Ins.ShowLevelUp(oldLevel: 5);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(600);
        Tap("PlayerLevelUpUI.m_closeButton");
        Tap("ReadyUI.m_fightBtn"); // Fails if anything covers the button.
    }

    /// <summary>The next stage needs a higher level. The idle rewards raise the player to it, but the reply to his claim is lost.</summary>
    [Fact]
    public void A_level_from_a_claim_with_a_lost_reply_unlocks_the_next_stage()
    {
        using var closing = proxy;
        // Stage 33 needs level 7, so the player has one level too few.
        Player.Stage(33).Team(100).Change(static account => account.Profile.level = 6);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(3000);
        Player.PassTime(TimeSpan.FromHours(2));
        Tap("StartUI.m_mapUI.m_afkBtn", thenMs: 1000);
        proxy.LosesAnswers = true;
        Tap("AfkInfoUI.m_rewardBtn", thenMs: 1500);
        proxy.LosesAnswers = false;
        Host.Until(UIMgr.Ins.isOpen<PlayerLevelUpUI>, 60_000, "the new level");
        Wait(600);
        Tap("PlayerLevelUpUI.m_closeButton");
        Tap("AfkInfoUI.m_closeBtn");
        Tap("StartUI.m_mapUI.m_fightBtn", thenMs: 5000);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
    }

    /// <summary>
    /// The reply to the last sweep of a day is lost. The same tap on the next day then gets the lost reply, and must not use one of the new sweeps.
    /// </summary>
    [Fact]
    public void A_lost_reply_from_yesterday_uses_none_of_todays_sweeps()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Stuff1);
        Player.Change(static account => account.Part<ZoneState>().passed.Add(account.World.Tables.stuffInfos[StuffType.Coin][0].id));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Sweep();
        proxy.LosesAnswers = true;
        Tap("StuffUI.m_stuffList[0].m_btn", thenMs: 3000);
        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(5000);

        // The first tap only shows the result of yesterday's second sweep. After it, both sweeps of the new day are left.
        Sweep();
        Assert.Equal(2, CountOf(E_TASK_TARGET.FightZone));
        Sweep();
        Sweep();
        Assert.Equal(4, CountOf(E_TASK_TARGET.FightZone));

        void Sweep()
        {
            Tap("StuffUI.m_stuffList[0].m_btn", thenMs: 2000);
            Tap("MapRewardUI.m_okBtn", thenMs: 1000);
        }
    }

    /// <summary>
    /// Between the lost reply and the second tap, a new day begins, other players attack, and the player opens the formation screen. The second tap
    /// must still count as a repetition.
    /// </summary>
    [Fact]
    public void Ten_summons_with_a_lost_reply_are_paid_once_and_shown_at_the_next_tap()
    {
        using var closing = proxy;
        int ticket = SummonStock.Row(SummonPools.High).item;
        Prepare(E_SYSTEM_TYPE.Summon);
        Player.Item(ticket, 20);
        int heroesBefore = NetworkMgr.inst.m_httpRoleInfo!.Count;
        proxy.LosesAnswers = true;
        Tap("SummonUI.m_tenBtn", thenMs: 3000);
        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(10 * 60_000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(1000);
        Tap("StartUI.m_mapUI.m_fightBtn", thenMs: 5000);
        Tap("ReadyUI.m_returnBtn", thenMs: 3000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Wait(3000);

        Tap("SummonUI.m_tenBtn", thenMs: 5000);
        Assert.True(StartMgr.inst.isInSummonning);
        Assert.Equal(10, NetworkMgr.inst.getItemCount(ticket));
        Assert.Equal(10, NetworkMgr.inst.m_httpRoleInfo!.Count - heroesBefore);
    }

    /// <summary>
    /// The player buys room for five heroes, and the reply is lost. The game shows the new room, but the player may not have noticed it. So a second
    /// purchase first tells him that the first one was successful; a third one buys again.
    /// </summary>
    [Fact]
    public void After_a_purchase_with_a_lost_reply_the_next_one_only_says_that_the_first_was_successful()
    {
        using var closing = proxy;
        const string hint = "上次其实成功了";
        OpenHub();
        Player.Item(E_ITEM_EASY.gem, 9000).Await(NetworkMgr.inst.getHeroLimit);
        int room = NetworkMgr.inst.m_httpHeroLimit!.playerMax;
        proxy.LosesAnswers = true;
        Buy();
        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Player.PassTime(TimeSpan.FromHours(1));
        Wait(10_000);
        Assert.Equal(room + 5, NetworkMgr.inst.m_httpHeroLimit!.playerMax);

        // The second purchase.
        Buy();
        ExpectText(hint);
        Assert.Equal(room + 5, NetworkMgr.inst.m_httpHeroLimit!.playerMax);
        Wait(5000);
        // The third purchase.
        Buy();
        Assert.DoesNotContain(UiReader.Texts(), static text => text.Contains(hint));
        Assert.Equal(room + 10, NetworkMgr.inst.m_httpHeroLimit!.playerMax);

        void Buy()
        {
            Toybox.Client.HeroCapacity.OfferMoreRoom();
            Wait(600);
            Tap("bbWindow.m_confirmBtn", thenMs: 1000);
        }
    }

    /// <summary>How often the server has counted something for the player's tasks.</summary>
    private int CountOf(E_TASK_TARGET target) => (int)Server.World.ReadAccount(Player.Uid)!.ReadOnly<TaskCounters>().done[(int)target];

    /// <summary>Opens a mode's screen, for a player who wins there.</summary>
    private void Prepare(E_SYSTEM_TYPE mode)
    {
        // In the arena, a much stronger team wins without a fight. So the team there is weaker.
        int teamLevel = mode == E_SYSTEM_TYPE.JJC ? 12 : 100;
        Player.Stage(32).Team(teamLevel).Change(static account => account.Profile.level = 60);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)mode);
        Wait(3000);
    }

    /// <summary>
    /// Fights, and loses the reply to the report. Returns when the connection is back, and the player is asked whether to send the report again.
    /// </summary>
    /// <param name="challenge">The button that starts the fight.</param>
    private void LoseReport(E_SYSTEM_TYPE mode, string challenge)
    {
        Tap(challenge);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(600);
        // Meanwhile, other players attack the bosses. The game loads that after reconnecting.
        Player.PassTime(TimeSpan.FromMinutes(21));
        Tap("ReadyUI.m_fightBtn");
        Host.Until(static () => BattleControl.Inst.Fight != null, 20_000, "the fight");
        BattleControl.Inst.Skip();
        // A phantom stage pauses three times, so that the player can choose a buff.
        int pauses = mode == E_SYSTEM_TYPE.Phantom ? 3 : 0;
        for (int pause = 1; pause <= pauses; pause++)
        {
            Host.Until(UIMgr.Ins.isOpen<PhantomBuffSelect>, 60_000, "the choice of a buff");
            Wait(600);
            Tap("PhantomBuffSelect.m_list[0]");
            // After the last choice the fight ends at once, so its report may already be sent during this tap.
            bool isLastPause = pause == pauses;
            proxy.LosesAnswers = isLastPause;
            Tap("PhantomBuffSelect.m_comfirm", thenMs: 0);
        }
        // The report is sent when time goes on.
        proxy.LosesAnswers = true;
        Host.Until(UIMgr.Ins.isOpen<FightOverUI>, 60_000, "the question whether to send the report again");

        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Wait(5000);
    }
}
