using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The server takes the report of a fight, and its answer is lost. The game comes to know what has changed, and only then does
/// the player send the report again.
/// </summary>
public sealed class LostReportTests : PlayerTest
{
    private readonly UnreliableProxy proxy;

    public LostReportTests() : this(new(serverPort: 0, seed: 1)) { }

    private LostReportTests(UnreliableProxy proxy) : base(proxy.LeadTo) => this.proxy = proxy;

    [Theory]
    [InlineData(E_SYSTEM_TYPE.StroyBattle, "StartUI.m_mapUI.m_fightBtn", E_TASK_TARGET.WinStory)]
    [InlineData(E_SYSTEM_TYPE.Tower, "TowerUI.m_fright", E_TASK_TARGET.FightTower)]
    [InlineData(E_SYSTEM_TYPE.Stuff1, "StuffUI.m_stuffList[0].m_btn", E_TASK_TARGET.FightZone)]
    [InlineData(E_SYSTEM_TYPE.WorldBoss, "BossUI.m_startChallenge", E_TASK_TARGET.FightBoss)]
    [InlineData(E_SYSTEM_TYPE.JJC, "IntegralView.m_integrals[4].m_challenge", E_TASK_TARGET.FightArena)]
    [InlineData(E_SYSTEM_TYPE.Phantom, "PhantomUI.m_challenge", E_TASK_TARGET.FightPhantom)]
    public void It_still_means_the_fight_that_was_fought(E_SYSTEM_TYPE mode, string challenge, E_TASK_TARGET deed)
    {
        using var closing = proxy;
        Prepare(mode);
        LoseReport(mode, challenge);
        // Midnight passes, and he comes back to the page only later.
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(10 * 60_000);
        Tap("FightOverUI.m_retry", 3000);
        Assert.Equal(1, Done(deed));
        if (mode == E_SYSTEM_TYPE.JJC) Assert.True(UIMgr.Ins.isOpen<IntegralSettle>());
        else Assert.NotEmpty(UIMgr.Ins.getView<MapRewardUI>()!.m_ItemList.m_itemList._children);
    }

    [Fact]
    public void Who_leaves_it_has_won_all_the_same_and_the_next_sweep_is_a_new_one()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Stuff1);
        LoseReport(E_SYSTEM_TYPE.Stuff1, "StuffUI.m_stuffList[0].m_btn");
        Tap("FightOverUI.m_leave", 3000);
        Tap("StuffUI.m_stuffList[0].m_btn", 1000);
        Assert.True(UIMgr.Ins.isOpen<MapRewardUI>());
        Assert.Equal(2, Done(E_TASK_TARGET.FightZone));
    }

    [Fact]
    public void A_realm_that_is_left_after_the_last_wave_is_passed_and_counts_for_its_tasks()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Phantom);
        LoseReport(E_SYSTEM_TYPE.Phantom, "PhantomUI.m_challenge");
        Tap("FightOverUI.m_leave", 3000);
        ExpectText("挑战第2层");
        Assert.Equal(1, Done(E_TASK_TARGET.FightPhantom));
    }

    /// <summary>The victory has given a level, and the next stage needs it.</summary>
    [Fact]
    public void Who_leaves_a_won_stage_fights_the_next_one_at_his_new_level()
    {
        using var closing = proxy;
        Player.Stage(32).Team(100);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(3000);
        LoseReport(E_SYSTEM_TYPE.StroyBattle, "StartUI.m_mapUI.m_fightBtn");
        Tap("FightOverUI.m_leave", 3000);
        if (UIMgr.Ins.isOpen<PlayerLevelUpUI>()) Tap("PlayerLevelUpUI.m_closeButton", 1000);
        Assert.Equal(Server.World.ReadAccount(Player.Uid)!.Profile.level, NetworkMgr.inst.UserLv);
        Tap("StartUI.m_mapUI.m_fightBtn", 5000);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
    }

    /// <summary>The player has left the won stage, and taps 挑战 before the game knows his new level.</summary>
    [Fact]
    public void A_level_that_is_heard_of_on_the_way_into_the_next_battle_is_told_above_it()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.StroyBattle);
        Tap("StartUI.m_mapUI.m_fightBtn", 0);
        NetworkScreens.Ins.ShowLevelUp(5);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(600);
        Tap("PlayerLevelUpUI.m_closeButton");
        Tap("ReadyUI.m_fightBtn");
    }

    /// <summary>The story needs a higher level. The chest has given it, but the answer was lost.</summary>
    [Fact]
    public void A_level_that_came_with_a_lost_chest_opens_the_next_stage()
    {
        using var closing = proxy;
        Player.Stage(33).Team(100).Change(static account => account.Profile.level = 6);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(3000);
        Player.PassTime(TimeSpan.FromHours(2));
        Tap("StartUI.m_mapUI.m_afkBtn", 1000);
        proxy.LosesAnswers = true;
        Tap("AfkInfoUI.m_rewardBtn", 1500);
        proxy.LosesAnswers = false;
        Host.Until(UIMgr.Ins.isOpen<PlayerLevelUpUI>, 60_000, "the new level");
        Wait(600);
        Tap("PlayerLevelUpUI.m_closeButton");
        Tap("AfkInfoUI.m_closeBtn");
        Tap("StartUI.m_mapUI.m_fightBtn", 5000);
        Assert.True(UIMgr.Ins.isOpen<ReadyUI>());
    }

    /// <summary>The first tap of the morning gets the lost answer from the evening, when no sweeps were left.</summary>
    [Fact]
    public void Yesterdays_lost_answer_takes_none_of_todays_sweeps()
    {
        using var closing = proxy;
        Prepare(E_SYSTEM_TYPE.Stuff1);
        Player.Change(static account => account.Part<ZoneState>().passed.Add(account.World.Tables.stuffInfos[StuffType.Coin][0].id));
        Player.Await(NetworkInstance.inst.PlayerZoneInfo);
        Sweep();
        proxy.LosesAnswers = true;
        Tap("StuffUI.m_stuffList[0].m_btn", 3000);
        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(5000);

        Sweep();
        Assert.Equal(2, Done(E_TASK_TARGET.FightZone));
        Sweep();
        Sweep();
        Assert.Equal(4, Done(E_TASK_TARGET.FightZone));

        void Sweep()
        {
            Tap("StuffUI.m_stuffList[0].m_btn", 2000);
            Tap("MapRewardUI.m_okBtn", 1000);
        }
    }

    /// <summary>A new day begins, inhabitants attack, and the player opens the formation screen. None of this is a new request.</summary>
    [Fact]
    public void Ten_summons_are_paid_once_and_shown_by_the_next_tap()
    {
        using var closing = proxy;
        int ticket = SummonStock.Row(SummonPools.High).item;
        Prepare(E_SYSTEM_TYPE.Summon);
        Player.Item(ticket, 20);
        int heroes = NetworkMgr.inst.m_httpRoleInfo!.Count;
        proxy.LosesAnswers = true;
        Tap("SummonUI.m_tenBtn", 3000);
        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Player.PassTime(TimeSpan.FromHours(15));
        Wait(10 * 60_000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.StroyBattle);
        Wait(1000);
        Tap("StartUI.m_mapUI.m_fightBtn", 5000);
        Tap("ReadyUI.m_returnBtn", 3000);
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Wait(3000);

        Tap("SummonUI.m_tenBtn", 5000);
        Assert.True(StartMgr.inst.isInSummonning);
        Assert.Equal((10, 10), ((int)NetworkMgr.inst.getItemCount(ticket), NetworkMgr.inst.m_httpRoleInfo!.Count - heroes));
    }

    /// <summary>The player has seen that there is more room, so he really wants to buy again.</summary>
    [Fact]
    public void Who_buys_again_after_a_lost_answer_reads_that_the_first_one_had_counted()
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

        Buy();
        ExpectText(hint);
        Assert.Equal(room + 5, NetworkMgr.inst.m_httpHeroLimit!.playerMax);
        Wait(5000);
        Buy();
        Assert.DoesNotContain(UiReader.Texts(), static text => text.Contains(hint));
        Assert.Equal(room + 10, NetworkMgr.inst.m_httpHeroLimit!.playerMax);

        void Buy()
        {
            Toybox.Client.HeroCapacity.OfferMoreRoom();
            Wait(600);
            Tap("bbWindow.m_confirmBtn", 1000);
        }
    }

    private int Done(E_TASK_TARGET deed) => (int)Server.World.ReadAccount(Player.Uid)!.ReadOnly<TaskCounters>().done[(int)deed];

    private void Prepare(E_SYSTEM_TYPE mode)
    {
        // In the arena, opponents give up against a much stronger team.
        Player.Stage(32).Team(mode == E_SYSTEM_TYPE.JJC ? 12 : 100).Change(static account => account.Profile.level = 60);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)mode);
        Wait(3000);
    }

    /// <summary>Ends when the connection is back, before the player is asked whether to send the report again.</summary>
    private void LoseReport(E_SYSTEM_TYPE mode, string challenge)
    {
        Tap(challenge);
        Host.Until(UIMgr.Ins.isOpen<ReadyUI>, 20_000, "the formation screen");
        Wait(600);
        // Inhabitants attack the bosses in the meantime, and the game reads that after reconnecting.
        Player.PassTime(TimeSpan.FromMinutes(21));
        Tap("ReadyUI.m_fightBtn");
        Host.Until(static () => BattleControl.Inst.Fight != null, 20_000, "the fight");
        BattleControl.Inst.Skip();
        // A realm halts its fight three times for a blessing.
        for (int halt = 1; mode == E_SYSTEM_TYPE.Phantom && halt <= 3; halt++)
        {
            Host.Until(UIMgr.Ins.isOpen<PhantomBuffSelect>, 60_000, "the blessings");
            Wait(600);
            Tap("PhantomBuffSelect.m_list[0]");
            proxy.LosesAnswers = halt == 3;
            Tap("PhantomBuffSelect.m_comfirm", 0);
        }
        proxy.LosesAnswers = true;
        Host.Until(UIMgr.Ins.isOpen<FightOverUI>, 60_000, "the news that no answer came");

        proxy.LosesAnswers = false;
        Host.Until(static () => NetworkMgr.inst.socket!.IsConnected, 60_000, "the connection");
        Wait(5000);
    }
}
